import { text, textOrNull, texts } from '#core/lib/read.ts';
import { shape } from '#core/lib/shape.ts';

export const readSystemApiKey = shape({
  id: text,
  name: text,
  keyPrefix: text,
  scopes: texts,
  createdAt: text,
  lastUsedAt: textOrNull,
  expiresAt: textOrNull,
  revokedAt: textOrNull,
});
export type SystemApiKey = ReturnType<typeof readSystemApiKey>;

export type ApiKeyInput = Pick<SystemApiKey, 'name' | 'scopes'>;
