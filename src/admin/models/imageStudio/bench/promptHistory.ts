import type { ImageTemplate } from '#core/api/admin/imageTemplates.ts';
import { asJson, localValue } from '#core/device/localValue.ts';
import { number, text, textOrNull } from '#core/lib/read.ts';
import { listOf, shape } from '#core/lib/shape.ts';
import { fillPromptSamples } from '../promptSamples.ts';

const IMAGE_PROMPT_HISTORY_KEY = 'admin:image-gen:history';
const IMAGE_PROMPT_HISTORY_LIMIT = 30;
const PRESET_COUNT = 8;

const readEntry = shape({
  id: text,
  prompt: text,
  negativePrompt: text,
  provider: text,
  model: text,
  aspectRatio: (value) => text(value, '3:4'),
  n: (value) => number(value, 1),
  templateId: textOrNull,
  templateName: textOrNull,
  usedAt: text,
});
export type ImagePromptHistoryEntry = ReturnType<typeof readEntry>;

const storedHistory = localValue<ImagePromptHistoryEntry[]>(IMAGE_PROMPT_HISTORY_KEY, asJson(listOf(readEntry)), []);

export const loadImagePromptHistory = storedHistory.get;

/** Takes the place of an entry with the same prompt. A full storage drops it silently. */
export function addImagePromptHistory(entry: Omit<ImagePromptHistoryEntry, 'id' | 'usedAt'>): void {
  const now = new Date();
  const newest = { ...entry, id: `hist-${now.getTime()}`, usedAt: now.toISOString() };
  const others = loadImagePromptHistory().filter(({ prompt }) => prompt !== entry.prompt);
  storedHistory.set([newest, ...others].slice(0, IMAGE_PROMPT_HISTORY_LIMIT));
}

export const presetsOf = (templates: ImageTemplate[]): ImagePromptHistoryEntry[] =>
  templates.slice(0, PRESET_COUNT).map((template) => ({
    id: `preset-template-${template.id}`,
    prompt: fillPromptSamples(template.promptTemplate),
    negativePrompt: template.negativePrompt ?? '',
    provider: template.providerId,
    model: template.model,
    aspectRatio: '3:4',
    n: 1,
    templateId: template.id,
    templateName: `模板预设：${template.name}`,
    usedAt: template.updatedAt,
  }));
