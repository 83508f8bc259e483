import { useState, type Dispatch, type SetStateAction } from 'react';
import type { IdentityCardData } from '#auth/identityCard/cardData.ts';
import { IDENTITY_CARD_BASE_WIDTH, IdentityCard } from '#auth/identityCard/IdentityCard.tsx';
import { ScreenHeading } from '../ScreenHeading.tsx';
import { useCardThemes } from './cardThemes.ts';

/** As wide as the step on this screen. */
function fittingScale(): number {
  const width = Math.min(window.innerWidth, 400) - 32;
  return Math.max(0.88, Math.min(width / IDENTITY_CARD_BASE_WIDTH, 1.2));
}

export const generateIdentityCardId = (): string =>
  `QV-${Math.floor(Math.random() * 0xffffffff)
    .toString(16)
    .toUpperCase()
    .padStart(8, '0')}`;

interface IdentityCardStepProps {
  data: IdentityCardData;
  onDataChange: Dispatch<SetStateAction<IdentityCardData>>;
  themeIndex: number;
  onThemeChange: (index: number) => void;
}

export function IdentityCardStep({ data, onDataChange, themeIndex, onThemeChange }: IdentityCardStepProps) {
  const [scale] = useState(fittingScale);
  const [cardId] = useState(generateIdentityCardId);
  const { themes, chosen } = useCardThemes(themeIndex);
  return (
    <div data-testid="ob-step-identity-card">
      <ScreenHeading title="定义你的身份卡" hint="这是你 AI 伙伴对你的第一印象" />
      <div className="flex justify-center transition delay-80 duration-500 starting:translate-y-15 starting:scale-92 starting:opacity-0">
        <IdentityCard
          data={data}
          onDataChange={onDataChange}
          editable
          cardId={cardId}
          scale={scale}
          colorsOverride={chosen?.colors}
        />
      </div>
      <section
        aria-label="主题配色"
        className="mt-8 text-center transition-opacity delay-500 duration-300 starting:opacity-0"
      >
        <p className="text-muted text-xs">主题配色</p>
        <div data-testid="ob-color-strip" className="mx-auto mt-1 flex max-w-77 flex-wrap justify-center">
          {themes.map(({ id, label, swatchColor }, index) => (
            <button
              key={id}
              type="button"
              title={label}
              aria-label={label}
              aria-pressed={index === themeIndex}
              onClick={() => onThemeChange(index)}
              className="grid size-11 place-items-center rounded-full"
            >
              <span
                className="size-5.5 rounded-full border-2 transition-[scale,border-color,box-shadow] duration-150"
                style={{
                  backgroundColor: swatchColor,
                  ...(index === themeIndex
                    ? {
                        scale: 1.2,
                        borderColor: 'white',
                        outline: `2px solid ${swatchColor}`,
                        outlineOffset: 1,
                        boxShadow: `0 0 7px ${swatchColor}`,
                      }
                    : { borderColor: 'transparent' }),
                }}
              />
            </button>
          ))}
        </div>
        <p className="text-muted mt-1 min-h-4 text-xs">{chosen?.label}</p>
      </section>
    </div>
  );
}
