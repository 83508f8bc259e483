export type TraceMessageBlock =
  | { kind: 'text'; text: string }
  | { kind: 'tool_use'; id: string; name: string; input: string }
  | { kind: 'tool_result'; toolCallId: string; content: string };

// A line can be hundreds of kB. The patterns match only the head of a marker, where no two repeats can take the
// same character, so the time stays linear; the rest is cut by hand.
const TOOL_USE_HEAD = /^\[tool_use\s+id=(\S+)\s+name=(\S+)\s+input=/;
const TOOL_RESULT_HEAD = /^\[tool_result\s+for=(\S+)\]\s?/;

/** [tool_use id=<id> name=<name> input=<input>] */
function readToolUse(line: string): TraceMessageBlock | undefined {
  const [head, id, name] = TOOL_USE_HEAD.exec(line) ?? [];
  if (!head || !id || !name) return undefined;
  const rest = line.slice(head.length).trimEnd();
  if (!rest.endsWith(']') || rest.includes('\r')) return undefined;
  return { kind: 'tool_use', id, name, input: rest.slice(0, -1) };
}

/** [tool_result for=<id>] <content> */
function readToolResult(line: string): TraceMessageBlock | undefined {
  const [head, toolCallId] = TOOL_RESULT_HEAD.exec(line) ?? [];
  if (!head || !toolCallId) return undefined;
  const content = line.slice(head.length);
  return content.includes('\r') ? undefined : { kind: 'tool_result', toolCallId, content };
}

/** Splits a prompt message into its tool marker lines and the text between them. */
export function parseTraceMessageBlocks(content: string | null | undefined): TraceMessageBlock[] {
  const blocks: TraceMessageBlock[] = [];
  let plainLines: string[] = [];
  const flush = () => {
    const text = plainLines.join('\n').trim();
    if (text) blocks.push({ kind: 'text', text });
    plainLines = [];
  };

  for (const line of content?.split('\n') ?? []) {
    const marker = readToolUse(line) ?? readToolResult(line);
    if (marker) {
      flush();
      blocks.push(marker);
    } else {
      plainLines.push(line);
    }
  }
  flush();
  return blocks;
}
