import { ImagePlus } from 'lucide-react';
import { Spinner } from '#shell/ui/Spinner.tsx';

interface PickImageButtonProps {
  picker: { open: () => void; isBusy: boolean };
  label: string;
  hint?: string;
  'data-testid': string;
}

/** The large button of a dialog that has no image yet. */
export const PickImageButton = ({ picker, label, hint, ...props }: PickImageButtonProps) => (
  <button
    type="button"
    {...props}
    disabled={picker.isBusy}
    onClick={picker.open}
    className="border-faint hover:bg-raised/60 flex w-full flex-col items-center gap-1 rounded-2xl border border-dashed px-4 py-8 transition-colors"
  >
    <span className="bg-accent-soft text-accent mb-2 grid size-12 place-items-center rounded-full">
      {picker.isBusy ? <Spinner size={20} /> : <ImagePlus size={20} />}
    </span>
    <span className="text-sm font-medium">{label}</span>
    {hint && <span className="text-muted text-xs">{hint}</span>}
  </button>
);
