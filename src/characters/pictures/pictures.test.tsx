import { act } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { uploadFile } from '#core/http/files.ts';
import { makeAvatarVariantFiles } from '#core/media/prepareImage.ts';
import { render } from '#core/testing/render.ts';
import { DEFAULT_FOCAL_CROP } from '#shell/images/focalCrop.ts';
import { renderCroppedImage } from '#shell/images/renderCroppedImage.ts';
import { uploadAvatarVariants } from './avatarVariants.ts';
import { uploadCharacterImages } from './characterImages.ts';
import { renderCropDialogResult } from './cropKinds.ts';
import { ImageCropDialog } from './ImageCropDialog.tsx';
import { ImageImportWizard } from './ImageImportWizard.tsx';

vi.mock(import('#core/http/files.ts'));
vi.mock(import('#core/platform/logger.ts'));
vi.mock(import('./useImagePreview.ts'), () => ({
  useImagePreview: (file) =>
    file
      ? { status: 'ready', preview: { file, url: 'blob:photo', size: { width: 4000, height: 3000 } } }
      : { status: 'noFile' },
}));
// No canvas here: each output is named after what was asked for.
vi.mock(import('#core/media/prepareImage.ts'), async (original) => ({
  ...(await original()),
  optimizeImageForUpload: async ({ name }) => new File(['x'], `optimized ${name}`),
  makeAvatarVariantFiles: vi.fn(async (file) => ({ tiny: file, small: file, medium: file })),
}));
vi.mock(import('#shell/images/renderCroppedImage.ts'), () => ({
  renderCroppedImage: vi.fn(async ({ outputWidth, outputHeight }) => new File(['x'], `${outputWidth}x${outputHeight}`)),
}));

const photo = new File(['x'], 'cat.photo.png');
const framed = { file: photo, crop: { focalX: 0.2, focalY: 0.7, zoom: 2 } };

beforeEach(() => {
  vi.clearAllMocks();
  vi.mocked(uploadFile).mockImplementation(async (_, { variant, groupKind } = {}) => ({
    id: `id-${variant}`,
    url: `/files/${variant ?? groupKind}`,
  }));
});

test.each([
  ['avatar', undefined, '1024x1024'],
  ['content', undefined, '1600x1200'],
  ['cover', undefined, 'optimized cat.photo.png'],
  ['cover', 16 / 9, '1600x900'],
  ['cover', 9 / 16, '1080x1920'],
] as const)('the dialog makes of a %s with the ratio %s: %s', async (kind, ratio, name) => {
  expect((await renderCropDialogResult(kind, framed, ratio)).name).toBe(name);
});

test('the sizes of an avatar go up as one group, and each avatar is a group of its own', async () => {
  expect(await uploadAvatarVariants(photo)).toMatchObject({
    avatarUrl: '/files/medium',
    avatarVariants: { tiny: { url: '/files/tiny', width: 56, height: 56 } },
    fileIds: { tinyFileId: 'id-tiny', smallFileId: 'id-small', mediumFileId: 'id-medium' },
  });
  await uploadAvatarVariants(photo);
  const uploads = vi.mocked(uploadFile).mock.calls.map(([, options]) => options);
  expect(uploads[0]).toMatchObject({ groupTitle: 'cat.photo', groupKind: 'avatar' });
  expect(new Set(uploads.map((options) => options?.groupKey)).size).toBe(2);
});

test('nothing is uploaded when the picture could not be drawn', async () => {
  vi.mocked(makeAvatarVariantFiles).mockRejectedValueOnce(new Error('图片处理失败'));
  await expect(uploadAvatarVariants(photo)).rejects.toThrow('图片处理失败');
  expect(uploadFile).not.toHaveBeenCalled();
});

test('a cover is cropped once: cut by its framing, it travels with the neutral crop', async () => {
  const images = await uploadCharacterImages({ avatar: framed, cover: framed, background: framed });
  expect(renderCroppedImage).toHaveBeenCalledWith(expect.objectContaining({ ...framed, aspectRatio: 16 / 6 }));
  expect(images).toMatchObject({ coverUrl: '/files/character-cover', coverCrop: DEFAULT_FOCAL_CROP });
});

const press = (name: string) =>
  act(async () => {
    const buttons = [...document.querySelectorAll('button')].filter((button) => !button.closest('[inert]'));
    buttons.find((button) => (button.getAttribute('aria-label') ?? button.textContent) === name)?.click();
  });

test('the wizard frames each target by itself, and a failed finish can be confirmed again', async () => {
  const onComplete = vi.fn<() => Promise<void>>().mockRejectedValueOnce(new Error('Upload failed'));
  const onClose = vi.fn<() => void>();
  await render(<ImageImportWizard isOpen file={photo} onClose={onClose} onComplete={onComplete} />);

  for (const name of ['开始裁剪', '放大图片', '下一步：壁纸', '完成']) await press(name);
  expect(onClose).not.toHaveBeenCalled();
  await press('完成');
  expect(onComplete).toHaveBeenNthCalledWith(2, {
    avatar: { file: expect.objectContaining({ name: '1024x1024' }), crop: { ...DEFAULT_FOCAL_CROP, zoom: 1.1 } },
    background: { file: expect.objectContaining({ name: 'optimized cat.photo.png' }), crop: DEFAULT_FOCAL_CROP },
  });
  expect(onClose).toHaveBeenCalledOnce();
});

test('a dialog lets go of an upload that is never answered, and of its late answer', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let answer: (() => void) | undefined;
  const onConfirm = () => new Promise<void>((resolve) => (answer = resolve));
  const onClose = vi.fn<() => void>();
  const texts = { title: '裁剪头像', confirmLabel: '完成' };
  await render(
    <ImageCropDialog isOpen file={photo} kind="avatar" {...texts} onClose={onClose} onConfirm={onConfirm} />,
  );

  for (const name of ['完成', '取消']) await press(name);
  expect(onClose).not.toHaveBeenCalled();
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  await press('取消');
  expect(onClose).toHaveBeenCalledOnce();
  await act(async () => answer?.());
  expect(onClose).toHaveBeenCalledOnce();
});
