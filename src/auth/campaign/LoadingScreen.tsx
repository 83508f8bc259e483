import { useEffect, useState } from 'react';

export const FORTUNE_LOADING_TEXTS = [
  '正在解读你的命运密码...',
  '对照五行排列...',
  '整理命运线索...',
  '生成你的专属报告...',
] as const;

const TEXT_MS = 700;

export function LoadingScreen() {
  const [step, setStep] = useState(0);
  useEffect(() => {
    if (step + 1 === FORTUNE_LOADING_TEXTS.length) return undefined;
    const timer = setTimeout(() => setStep(step + 1), TEXT_MS);
    return () => clearTimeout(timer);
  }, [step]);
  return (
    <div className="m-auto">
      <TurningRings text={FORTUNE_LOADING_TEXTS[step] ?? ''} />
    </div>
  );
}

/** From the outside in. */
const rings = [
  { inset: 0, duration: '3s', direction: 'normal' },
  { inset: 16, duration: '2s', direction: 'reverse' },
  { inset: 32, duration: '1.2s', direction: 'normal' },
];

export const TurningRings = ({ text }: { text: string }) => (
  <div className="text-center">
    <div aria-hidden="true" className="relative mx-auto size-28">
      {rings.map(({ inset, duration, direction }) => (
        <span
          key={inset}
          className="border-t-accent absolute animate-spin rounded-full border-2"
          style={{ inset, animationDuration: duration, animationDirection: direction }}
        />
      ))}
    </div>
    <p role="status" className="text-muted mt-8 text-sm">
      {text}
    </p>
  </div>
);
