import { useMutation } from '@tanstack/react-query';
import { Camera, ImagePlus, Images, type LucideIcon, Sparkles } from 'lucide-react';
import { type ComponentProps, useRef, useState } from 'react';
import { messageOf } from '#core/lib/messageOf.ts';
import { CroppedImage } from '#shell/images/CroppedImage.tsx';
import { Dialog } from '#shell/overlays/Dialog.tsx';
import { OverlayHeader } from '#shell/overlays/OverlayHeader.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { useImagePicker } from '../../pictures/useImagePicker.tsx';
import { useWorkspace, useWorkspaceValue } from '../workspaceContext.ts';
import { mainPictureOf, uploadWorkspaceGalleryImage } from './pictures.ts';
import { useHeroCollapse } from './useHeroCollapse.ts';

function useGalleryPicker() {
  const { update, openWorkspaceMode } = useWorkspace();
  const upload = useMutation({
    mutationFn: uploadWorkspaceGalleryImage,
    onMutate: () => update({ error: '' }),
    onSuccess: (pictures) => update(pictures),
    onError: (failure) => update({ error: messageOf(failure, '图片上传失败，请重试') }),
  });
  return useImagePicker({
    testId: 'create-character-workspace-universal-image-input',
    // The picture is taken in any case; only a user who is still here is led on to place it.
    onPick: (file) => upload.mutateAsync(file, { onSuccess: () => openWorkspaceMode('layout') }).catch(() => {}),
    onBusyChange: (isUploading) => update({ isUploading }),
    onRefuse: (reason) => update({ error: reason === 'type' ? '请选择图片文件' : '无法读取图片' }),
  });
}

/** The character's picture. It sticks to the top of the form and shrinks to a band as that scrolls. */
export function ImageHero() {
  const { openWorkspaceMode } = useWorkspace();
  const shell = useRef<HTMLDivElement>(null);
  useHeroCollapse(shell);
  const [isChoosing, setIsChoosing] = useState(false);
  const picker = useGalleryPicker();
  const isBusy = useWorkspaceValue((state) => state.isUploading);
  const picture = useWorkspaceValue(mainPictureOf);

  const close = () => setIsChoosing(false);
  const choose = (openSource: () => void) => () => {
    close();
    openSource();
  };
  return (
    <div
      ref={shell}
      data-testid="create-character-workspace-image-hero-shell"
      className="page-ambient data-collapsed:border-line/70 sticky top-0 z-10 -mx-5 border-b border-transparent px-5 py-3 md:-mx-6 md:px-6 md:py-4"
    >
      <button
        type="button"
        aria-label={picture ? '设置形象' : undefined}
        data-testid="create-character-workspace-image-hero"
        disabled={isBusy}
        onClick={() => setIsChoosing(true)}
        className="group bg-surface relative mx-auto block h-(--hero-height) w-full max-w-90 overflow-hidden rounded-3xl transition-[height,max-width] duration-150 in-data-collapsed:max-w-full in-data-collapsed:rounded-2xl"
      >
        {picture ? <HeroPicture src={picture} /> : <Invitation isBusy={isBusy} />}
        {isBusy && picture && (
          <span className="absolute inset-0 grid place-items-center bg-black/45 text-white">
            <Spinner size={24} />
          </span>
        )}
      </button>
      {picker.input}
      <Dialog isOpen={isChoosing} onClose={close}>
        <OverlayHeader title="设置形象" onClose={close} />
        <div className="mt-4 grid grid-cols-2 gap-3">
          <SourceTile icon={Sparkles} data-testid="image-source-ai" onClick={choose(() => openWorkspaceMode('image'))}>
            AI 生成
          </SourceTile>
          <SourceTile icon={Images} data-testid="image-source-gallery" onClick={choose(picker.open)}>
            从相册选取
          </SourceTile>
        </div>
      </Dialog>
    </div>
  );
}

function HeroPicture({ src }: { src: string }) {
  const alt = useWorkspaceValue(({ name }) => name.trim() || '智能体形象');
  const crop = useWorkspaceValue(({ coverUrl, coverCrop }) => (coverUrl ? coverCrop : null));
  return (
    <>
      <CroppedImage src={src} alt={alt} crop={crop} className="size-full object-cover" />
      {cameraBadge}
    </>
  );
}

const cameraBadge = (
  <span className="absolute right-3 bottom-3 grid size-9 place-items-center rounded-full bg-black/45 text-white backdrop-blur-sm group-hover:bg-black/60">
    <Camera size={18} />
  </span>
);

const Invitation = ({ isBusy }: { isBusy: boolean }) => (
  <span className="border-faint/60 group-hover:border-accent flex size-full flex-col items-center justify-center rounded-[inherit] border border-dashed px-10 transition-colors in-data-collapsed:flex-row in-data-collapsed:gap-3">
    <span className="bg-accent-soft text-accent grid size-16 shrink-0 place-items-center rounded-full in-data-collapsed:size-12">
      {isBusy ? <Spinner size={24} /> : <ImagePlus strokeWidth={1.5} className="size-8 in-data-collapsed:size-6" />}
    </span>
    <b className="mt-4 text-base font-semibold in-data-collapsed:mt-0 in-data-collapsed:text-sm">设置形象</b>
    <span className="text-2sm text-muted mt-1 max-w-60 in-data-collapsed:hidden">
      头像、聊天背景、展示背景可分别配置，也可以一图三用
    </span>
  </span>
);

const SourceTile = ({ icon: Icon, children, ...props }: ComponentProps<'button'> & { icon: LucideIcon }) => (
  <button
    type="button"
    {...props}
    className="hover:border-accent flex flex-col items-center gap-3 rounded-2xl border px-2 py-6 text-sm font-medium transition active:scale-95"
  >
    <span className="bg-accent-soft text-accent grid size-12 place-items-center rounded-full">
      <Icon size={24} />
    </span>
    {children}
  </button>
);
