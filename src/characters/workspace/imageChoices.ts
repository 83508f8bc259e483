import { asText, localValue } from '#core/device/localValue.ts';
import { oneOf } from '#core/lib/read.ts';
import { resolveFileUrl } from '#core/media/urls.ts';

/** What the image mode works with. For a new character it stays on the device until that is created or discarded. */
export interface ImageChoices {
  appearanceDescription: string;
  imageGender: 'female' | 'male';
  styleId: string | null;
  generatedUrl: string | null;
  generatedFileId: string | null;
  referenceUrl: string | null;
  referenceFileId: string | null;
}

export const NO_IMAGE_CHOICES: ImageChoices = {
  appearanceDescription: '',
  imageGender: 'female',
  styleId: null,
  generatedUrl: null,
  generatedFileId: null,
  referenceUrl: null,
  referenceFileId: null,
};

const WORKSPACE_STORAGE_KEYS = {
  appearanceDescription: 'create-char-appearance',
  imageGender: 'create-char-image-gender',
  styleId: 'create-char-image-style',
  generatedUrl: 'create-char-image-url',
  generatedFileId: 'create-char-image-file-id',
  referenceUrl: 'create-char-ref-image-url',
  referenceFileId: 'create-char-ref-file-id',
} satisfies Record<keyof ImageChoices, string>;

const choiceNames = Object.keys(WORKSPACE_STORAGE_KEYS) as (keyof ImageChoices)[];

const stored = (name: keyof ImageChoices) => localValue(WORKSPACE_STORAGE_KEYS[name], asText, null);

export const readImageChoices = (): ImageChoices => ({
  appearanceDescription: stored('appearanceDescription').get() ?? '',
  imageGender: oneOf(['female', 'male'], stored('imageGender').get(), 'female'),
  styleId: stored('styleId').get(),
  generatedUrl: resolveFileUrl(stored('generatedUrl').get()) ?? null,
  generatedFileId: stored('generatedFileId').get(),
  referenceUrl: resolveFileUrl(stored('referenceUrl').get()) ?? null,
  referenceFileId: stored('referenceFileId').get(),
});

/** Writes those that differ from `previous`; without it, all. */
export function writeImageChoices(choices: ImageChoices, previous?: ImageChoices): void {
  for (const name of choiceNames) {
    const value = choices[name];
    if (value === previous?.[name]) continue;
    if (value) stored(name).set(value);
    else stored(name).clear();
  }
}

export function clearWorkspaceStorageKeys(): void {
  for (const name of choiceNames) stored(name).clear();
}
