import { useStore } from 'zustand';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { ChoiceButton } from '../ChoiceButton.tsx';
import { ScreenHeading } from '../ScreenHeading.tsx';
import type { ScreenProps } from './campaign.ts';
import { MBTI_DIMENSIONS } from './elements.ts';

export function MbtiScreen({ campaign: { store, chooseLetter, generateFortuneResult, goTo } }: ScreenProps) {
  const { mbti, tip, isSyncing } = useStore(store);
  return (
    <>
      <Button
        variant="ghost"
        size="sm"
        data-testid="mbti-back"
        onClick={() => goTo('birth')}
        className="mt-4 -ml-3 self-start"
      >
        ← 返回
      </Button>
      <ScreenHeading
        label="第二步 · 性格密码"
        title="选择你的 MBTI 类型"
        hint="逐个选择四个维度，解锁「命理 × 性格」融合分析"
        className="theme-font-serif pt-0 pb-8"
      />
      <div className="space-y-2.5">
        {MBTI_DIMENSIONS.map((pair, row) => (
          <div
            key={pair[0].letter}
            role="group"
            aria-label={pair.map(({ description }) => description).join('或')}
            className="grid grid-cols-2 gap-2.5"
          >
            {pair.map(({ letter, description }) => (
              <ChoiceButton
                key={letter}
                data-testid={`mbti-${row}-${letter}`}
                isChosen={mbti[row] === letter}
                onClick={() => chooseLetter(row, letter)}
                className="flex min-h-16 items-baseline justify-center gap-2 pt-4"
              >
                <span className="text-xl font-semibold">{letter}</span>
                <span className="text-2sm">{description}</span>
              </ChoiceButton>
            ))}
          </div>
        ))}
      </div>
      <p role="status" className="my-auto h-20 pt-6 pl-[0.3em] text-center text-2xl font-semibold tracking-[0.3em]">
        {mbti.some(Boolean) && mbti.map((letter) => letter || '_').join('')}
      </p>
      {tip && <FormError className="mb-4">{tip}</FormError>}
      <Button
        size="lg"
        data-testid="fortune-generate"
        disabled={!mbti.every(Boolean) || isSyncing}
        onClick={generateFortuneResult}
      >
        开始推演
      </Button>
    </>
  );
}
