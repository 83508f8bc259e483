import { LongText } from '../widgets/LongText.tsx';
import { parseTraceMessageBlocks, type TraceMessageBlock } from './messageBlocks.ts';

/** One prompt message, with its tool calls and their results set apart. */
export function TraceMessageView({ content }: { content: string }) {
  const blocks = parseTraceMessageBlocks(content);
  if (blocks.length === 0) return <p className="text-muted">(空)</p>;
  return blocks.map((block, index) => <Block key={index} block={block} />);
}

function Block({ block }: { block: TraceMessageBlock }) {
  if (block.kind === 'text') return <LongText text={block.text} />;
  if (block.kind === 'tool_use') {
    return (
      <div className="border-tone-info/25 bg-tone-info/6 rounded-md border px-2.5 py-1.5">
        <p className="text-2xs/5 flex gap-2 font-mono">
          <b className="text-tone-info font-semibold">tool_use</b>
          <span className="truncate">{block.name}</span>
          <span className="text-muted ml-auto">{block.id.slice(0, 12)}</span>
        </p>
        <LongText text={block.input} />
      </div>
    );
  }
  return (
    <div className="border-tone-success/25 bg-tone-success/6 rounded-md border px-2.5 py-1.5">
      <p className="text-2xs/5 flex gap-2 font-mono">
        <b className="text-tone-success font-semibold">tool_result</b>
        <span className="text-muted ml-auto">↳ {block.toolCallId.slice(0, 12)}</span>
      </p>
      <LongText text={block.content} />
    </div>
  );
}
