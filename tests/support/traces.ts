/*
 * Supplies made-up trace data and shows it in the explorer without a real list response. The list
 * takes just the trace part of the full sample, so rows and details share the same values.
 */
import type { Page } from '@playwright/test';
import type { LlmPromptSnapshot, LlmTraceDetail } from '#core/api/admin/traces.ts';

/**
 * Overrides replace whole top-level fields of the prompt: passing one message leaves one, not
 * three.
 */
export function sampleTrace(prompt: Partial<LlmPromptSnapshot> = {}): LlmTraceDetail {
  // Built before the rest because the request body repeats its system prompt and messages. An
  // override therefore shows up in both places.
  const promptSnapshot = {
    systemPrompt: '你是梁秋禾，在河边老街开面包店。\n<b>句子短</b>，边干活边说。',
    messages: [
      { role: 'user', content: '第三个还是没发起来' },
      {
        role: 'assistant',
        content: '[tool_use id=call_7 name=get_weather input={"city":"宁波"}]\n[tool_result for=call_7] 明天多云',
      },
    ],
    slots: [{ id: 'memory', title: '长期记忆', content: '安宁在学做面包。' }],
    droppedSlots: ['worldbook', 'daily_plan'],
    tokenEstimate: 3240,
    assembledPromptHash: 'a3f09c1e77b2d4e5',
    ...prompt,
  };
  return {
    trace: {
      id: '4f9a2c71-0b5e',
      status: 'completed',
      agentName: 'conversation',
      providerId: 'north',
      modelId: 'lake-large',
      triggerType: 'proactive_message',
      startedAt: '2026-03-07T09:05:00Z',
      completedAt: '2026-03-07T09:05:02Z',
      latencyMs: 2314,
      inputTokens: 3286,
      outputTokens: 94,
      totalTokens: 3380,
    },
    related: { userLabel: '安宁', characterName: '梁秋禾', conversationId: 'c71d0a5e-77', messageId: null },
    promptSnapshot,
    responseSnapshot: {
      finalResponseText: '明天降温，多给它四十分钟。',
      rawResponseText: '明天降温，多给它四十分钟。',
      finishReason: 'stop',
      providerResponse: { hiddenReasoning: { text: '不催，只问一句。' } },
    },
    requestBody: { model: 'lake-large', system: promptSnapshot.systemPrompt, messages: promptSnapshot.messages },
    proactiveContext: { triggerTier: 'p2_unfinished_thread' },
  };
}

/** Opens the trace explorer on a list of calls with these ids. */
export async function listTraces(page: Page, ids: readonly string[]): Promise<void> {
  // Rows differ in their id alone, so ids should be unique where a test has to tell them apart.
  const data = ids.map((id) => ({ ...sampleTrace().trace, id }));
  await page.route('**/llm-traces?*', (route) => route.fulfill({ json: { data } }));
  await page.goto('/admin/llm-trace-explorer');
  // Waits until a row is visible, so the caller can act on the list at once. Pass at least one id,
  // as the wait needs a row to end.
  await page.locator('[data-row-id]').first().waitFor();
}
