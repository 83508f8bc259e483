import { ImagePlus, X } from 'lucide-react';
import { useRef } from 'react';
import { Button } from '#shell/ui/Button.tsx';
import { FileInput } from '#shell/ui/FileInput.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { MAX_FEEDBACK_SCREENSHOTS, type Screenshot } from './feedback.ts';

interface ScreenshotFieldProps {
  screenshots: Screenshot[];
  isPreparing: boolean;
  /** Gets no more files than there is room for. */
  onAdd: (files: File[]) => void;
  onRemove: (id: string) => void;
}

export function ScreenshotField({ screenshots, isPreparing, onAdd, onRemove }: ScreenshotFieldProps) {
  const input = useRef<HTMLInputElement>(null);
  const room = MAX_FEEDBACK_SCREENSHOTS - screenshots.length;
  const idleLabel = room > 0 ? '选择截图' : '已达到上传上限';
  return (
    <div className="space-y-2">
      <p className="flex items-baseline justify-between text-sm font-medium">
        上传截图<span className="text-muted text-xs font-normal">最多 {MAX_FEEDBACK_SCREENSHOTS} 张</span>
      </p>
      <FileInput
        ref={input}
        accept="image/*"
        multiple
        data-testid="feedback-file-input"
        onFiles={(files) => onAdd(files.slice(0, room))}
      />
      <Button
        variant="outline"
        disabled={room <= 0 || isPreparing}
        onClick={() => input.current?.click()}
        className="w-full border-dashed"
      >
        {isPreparing ? <Spinner /> : <ImagePlus size={16} />}
        {isPreparing ? '正在处理图片...' : idleLabel}
      </Button>
      <div className="grid grid-cols-3 gap-2">
        {screenshots.map(({ id, name, url }) => (
          <div key={id} className="relative">
            <img src={url} alt={name} className="aspect-square w-full rounded-lg border object-cover" />
            <button
              type="button"
              aria-label={`删除 ${name}`}
              onClick={() => onRemove(id)}
              className="absolute top-1 right-1 grid size-7 place-items-center rounded-full bg-black/55 text-white"
            >
              <X size={16} />
            </button>
          </div>
        ))}
      </div>
    </div>
  );
}
