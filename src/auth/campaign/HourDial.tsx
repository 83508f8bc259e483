import { mergeClassNames } from '#core/lib/classNames.ts';
import { BIRTH_HOUR_ELEMENTS, BIRTH_HOUR_LABELS, type BirthHour, ELEMENT_LABELS } from './elements.ts';

const hours = Object.entries(BIRTH_HOUR_LABELS) as [BirthHour, string][];
const elements = Object.entries(ELEMENT_LABELS);

interface HourDialProps {
  /** Turned to the top, with its element. */
  hour?: BirthHour | '';
  className?: string;
}

/** The twelve hours around the five elements, as on an old compass. An ornament. */
export function HourDial({ hour, className }: HourDialProps) {
  const chosen = hours.findIndex(([key]) => key === hour);
  const element = hour && BIRTH_HOUR_ELEMENTS[hour];
  return (
    <div
      aria-hidden="true"
      className={mergeClassNames(
        'theme-font-serif text-muted relative mx-auto aspect-square font-sans leading-none',
        className,
      )}
    >
      <Ring className="inset-0" turn={chosen > 0 ? (chosen > 6 ? 12 - chosen : -chosen) / 12 : 0}>
        {hours.map(([key, label]) => ({ key, label, isChosen: key === hour }))}
      </Ring>
      <Ring className="inset-[19%]" turn={0}>
        {elements.map(([key, label]) => ({ key, label, isChosen: key === element }))}
      </Ring>
      <span className="absolute inset-[38%] rounded-full border" />
    </div>
  );
}

interface RingProps {
  /** Part of a full turn. */
  turn: number;
  className: string;
  children: { key: string; label: string; isChosen: boolean }[];
}

const Ring = ({ turn, className, children: signs }: RingProps) => (
  <div
    className={`absolute rounded-full border transition-[rotate] duration-700 ${className}`}
    style={{ rotate: `${turn}turn` }}
  >
    {signs.map(({ key, label, isChosen }, index) => (
      <span
        key={key}
        className={`absolute inset-0 pt-[4%] text-center transition-colors ${isChosen ? 'text-accent font-semibold' : ''}`}
        style={{ rotate: `${index / signs.length}turn` }}
      >
        {label}
      </span>
    ))}
  </div>
);
