/** How staff can judge a reply, in display order. */
export const MESSAGE_VERDICT_KEYS = ['good', 'acceptable', 'needs_fix', 'bad'] as const;

export type MessageVerdict = (typeof MESSAGE_VERDICT_KEYS)[number];
