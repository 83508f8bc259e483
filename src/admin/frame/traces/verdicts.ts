import { MESSAGE_VERDICT_KEYS, type MessageVerdict } from '#core/api/admin/verdicts.ts';

const VERDICTS = {
  good: { mark: '👍', label: '好', tone: 'success' },
  acceptable: { mark: '🆗', label: '可接受', tone: 'info' },
  needs_fix: { mark: '🛠', label: '需修复', tone: 'warning' },
  bad: { mark: '👎', label: '坏', tone: 'destructive' },
} as const satisfies Record<MessageVerdict, object>;

/** Given in the conversation inspector, counted on the quality dashboard. */
export const MESSAGE_VERDICTS = MESSAGE_VERDICT_KEYS.map((key) => ({ key, ...VERDICTS[key] }));
