import type { AdminPromptMode } from '#core/api/admin/promptModes.ts';
import { say, type Text } from '../server/context.ts';
import type { Stamps } from '../server/crud.ts';
import { collection } from '../server/store.ts';

export const promptModeCategories = ['speaking_style', 'response_format', 'persona_overlay'] as const;

/** A piece of prompt that users install on their characters. */
export interface PromptMode extends Stamps {
  name: Text;
  category: (typeof promptModeCategories)[number];
  description: Text;
  content: string;
  tags: readonly string[];
  isPublic: boolean;
  source: 'system' | 'user' | 'community';
  /** Who wrote it, for the source "user". */
  userId?: string;
}

export const promptModes = collection<PromptMode>('prompt-modes');

export const promptModeView = (mode: PromptMode): AdminPromptMode => ({
  id: mode.id,
  name: say(mode.name),
  category: mode.category,
  description: say(mode.description),
  content: mode.content,
  estimatedTokens: Math.ceil(mode.content.length / 2),
  tags: [...mode.tags],
  isPublic: mode.isPublic,
  source: mode.source,
});
