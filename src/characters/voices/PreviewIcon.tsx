import { Play, Square } from 'lucide-react';
import { Spinner } from '#shell/ui/Spinner.tsx';
import type { PreviewPhase } from './useVoicePreview.ts';

export function PreviewIcon({ phase }: { phase: PreviewPhase }) {
  if (phase === 'preparing') return <Spinner size={14} />;
  const Icon = phase === 'playing' ? Square : Play;
  return <Icon size={14} className="fill-current" />;
}
