import type { LlmTraceDetail } from '#core/api/admin/traces.ts';
import { fieldsOf, textOrNull } from '#core/lib/read.ts';
import { AdminSections } from '../widgets/AdminSection.tsx';
import { JsonBlock } from '../widgets/JsonBlock.tsx';
import { LongText } from '../widgets/LongText.tsx';
import { TraceEmptyText, TraceSection } from './traceParts.tsx';
import { TraceError } from './TraceSummary.tsx';

export function LlmTraceResponseTab({ detail: { trace, responseSnapshot } }: { detail: LlmTraceDetail }) {
  if (!responseSnapshot) {
    return trace.errorMessage ? (
      <TraceError trace={trace} />
    ) : (
      <TraceEmptyText>无响应快照（仍在运行？）</TraceEmptyText>
    );
  }
  const { finalResponseText, rawResponseText, finishReason, providerResponse } = responseSnapshot;
  const reasoning = textOrNull(fieldsOf(providerResponse?.hiddenReasoning).text);
  return (
    <AdminSections>
      <TraceSection title="最终响应" defaultOpen>
        <LongText text={finalResponseText ?? '(空)'} />
      </TraceSection>
      {rawResponseText && rawResponseText !== finalResponseText && (
        <TraceSection title="原始响应">
          <LongText text={rawResponseText} />
        </TraceSection>
      )}
      {reasoning !== null && (
        <TraceSection title="隐藏思考" defaultOpen>
          <LongText text={reasoning} />
        </TraceSection>
      )}
      <TraceSection title={`结束原因：${finishReason ?? '-'}`}>
        <JsonBlock value={providerResponse} className="max-h-none" />
      </TraceSection>
    </AdminSections>
  );
}

export function LlmTraceRequestBodyTab({ detail: { requestBody } }: { detail: LlmTraceDetail }) {
  return requestBody === null ? (
    <TraceEmptyText>无请求体数据</TraceEmptyText>
  ) : (
    <JsonBlock value={requestBody} className="max-h-none" />
  );
}

export function LlmTraceResponseBodyTab({ detail: { trace, responseSnapshot } }: { detail: LlmTraceDetail }) {
  if (responseSnapshot) return <JsonBlock value={responseSnapshot} className="max-h-none" />;
  return <TraceEmptyText>{trace.status === 'running' ? '请求仍在运行中…' : '无响应体数据'}</TraceEmptyText>;
}
