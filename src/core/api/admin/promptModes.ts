import { text, texts } from '#core/lib/read.ts';
import { numberOrZero, flag, shape } from '#core/lib/shape.ts';

export const readAdminPromptMode = shape({
  id: text,
  name: text,
  category: text,
  source: text,
  isPublic: flag,
  estimatedTokens: numberOrZero,
  description: text,
  tags: texts,
  content: text,
});
export type AdminPromptMode = ReturnType<typeof readAdminPromptMode>;

export interface AdminPromptModeInput extends Pick<AdminPromptMode, 'name' | 'category' | 'content' | 'isPublic'> {
  description?: string;
  tags?: string[];
}
