import { afterEach, expect, it, vi } from 'vitest';
import { messageOf } from '#core/lib/messageOf.ts';
import { stubBackend } from '#core/testing/backend.ts';
import { getFileAccessUrl, updateCharacterAvatar, updateUserAvatar, uploadFile } from './files.ts';

afterEach(() => void vi.unstubAllGlobals());

it('uploads a file with the options that say something', async () => {
  const { sent } = stubBackend(() => ({ id: 'f1', url: '/files/a.txt' }));
  const file = new File(['x'], 'a.txt');
  expect(await uploadFile(file)).toEqual({ id: 'f1', url: `${location.origin}/files/a.txt` });
  await uploadFile(file, { visibility: 'private', groupKey: '', groupKind: 'avatar', variant: 'tiny' });
  expect(sent.map(({ body }) => [...(body as FormData).keys()])).toEqual([
    ['file', 'visibility'],
    ['file', 'visibility', 'groupKind', 'variant'],
  ]);
  expect(sent[0]?.headers.has('Content-Type')).toBe(false);
});

it.each([7, null, undefined])('an upload answered with the URL %j counts as one without a URL', async (url) => {
  stubBackend(() => ({ id: 'f1', url }));
  expect(await uploadFile(new File(['x'], 'a.txt'))).toEqual({ id: 'f1', url: '' });
});

it('names one file for an avatar or one for each size', async () => {
  const { sent } = stubBackend(() => ({ id: 'u1', avatarUrl: '/files/a.png' }));
  const variants = { tinyFileId: 't', smallFileId: 's', mediumFileId: 'm' };
  expect(await updateUserAvatar('f1')).toMatchObject({ avatarUrl: `${location.origin}/files/a.png` });
  await updateCharacterAvatar('c1', { variants });
  expect(sent.map(({ route, body }) => [route, body])).toEqual([
    ['POST /users/me/avatar', { fileId: 'f1' }],
    ['POST /characters/c1/avatar', { variants }],
  ]);
});

it('an avatar whose change is answered without a word has been changed', async () => {
  stubBackend(() => 204);
  await expect(updateUserAvatar('f1')).resolves.toBeDefined();
});

it.each([
  [[413, { message: 'Too large' }], 'Too large'],
  [[500, '<html>'], 'Failed to resolve file access url'],
] as const)('a refusal %j says why', async (answer, message) => {
  stubBackend(() => [...answer]);
  await expect(getFileAccessUrl('f1')).rejects.toThrow(message);
});

it('the page of a web server that takes no large files is no reason to show', async () => {
  stubBackend(() => [413, '<html>']);
  const refusal: unknown = await uploadFile(new File(['x'], 'a.txt')).catch((error: unknown) => error);
  expect(messageOf(refusal, '上传失败')).toBe('上传失败');
});
