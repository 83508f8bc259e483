import { beforeEach, expect, test } from 'vitest';
import { addImagePromptHistory, loadImagePromptHistory } from './bench/promptHistory.ts';
import { fillPromptSamples } from './promptSamples.ts';
import { withoutReference } from './references.ts';
import { isSameImageTemplateForm, newImageTemplateForm, withUploadedImages } from './templates/imageTemplateForm.ts';

const HISTORY_KEY = 'admin:image-gen:history';
beforeEach(() => localStorage.clear());

const images = (...ids: string[]) => ids.map((id) => ({ id, url: `/files/${id}` }));

function remember(prompt: string) {
  const settings = { negativePrompt: '', provider: 'local', model: 'sketch', aspectRatio: '3:4', n: 1 };
  addImagePromptHistory({ ...settings, prompt, templateId: null, templateName: null });
}
const rememberedPrompts = () => loadImagePromptHistory().map(({ prompt }) => prompt);

test('only the first upload becomes the preview, and a reference goes with all its files', () => {
  const blank = newImageTemplateForm();
  const first = { ...blank, ...withUploadedImages(blank, images('a', 'b', 'c')) };
  const second = { ...first, ...withUploadedImages(first, images('d', 'b')) };
  expect(second).toMatchObject({ previewFileId: 'a', referenceFileIds: ['b', 'c', 'd', 'b'] });
  expect(withoutReference(second, '/files/b')).toEqual({
    referenceFileIds: ['c', 'd'],
    referenceImageUrls: ['/files/c', '/files/d'],
  });
});

test('forms are compared by their values', () => {
  const form = { ...newImageTemplateForm(), referenceFileIds: ['a', 'b'] };
  expect(isSameImageTemplateForm(form, { ...form, referenceFileIds: ['a', 'b'] })).toBe(true);
  expect(isSameImageTemplateForm(form, { ...form, referenceFileIds: ['b', 'a'] })).toBe(false);
});

test('samples fill every known variable', () => {
  expect(fillPromptSamples('{{name}}{{mood}}{{name}}')).toBe('小满{{mood}}小满');
});

test('the history holds each prompt once, and the thirty latest', () => {
  for (let index = 0; index < 31; index++) remember(`prompt ${index}`);
  remember('prompt 5');
  const prompts = rememberedPrompts();
  expect([prompts.length, prompts[0], prompts[1], prompts.at(-1)]).toEqual([30, 'prompt 5', 'prompt 30', 'prompt 1']);
});

test.each(['{"prompt":"x"}', 'null', '"text"', '[null, 4]', '[{'])('a stored %s is an empty history', (stored) => {
  localStorage.setItem(HISTORY_KEY, stored);
  expect(rememberedPrompts()).toEqual([]);
  remember('a lake');
  expect(rememberedPrompts()).toEqual(['a lake']);
});
