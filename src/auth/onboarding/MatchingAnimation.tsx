import { useEffect, useEffectEvent, type CSSProperties } from 'react';

const cards = [
  { colors: 'from-tone-violet/60 to-tone-info/25', x: -60, turn: -8 },
  { colors: 'from-tone-pink/60 to-tone-magenta/25', x: 30, turn: 5 },
  { colors: 'from-tone-info/60 to-tone-cyan/25', x: -20, turn: -3 },
  { colors: 'from-tone-warning/60 to-tone-orange/25', x: 70, turn: 7 },
  { colors: 'from-tone-success/60 to-tone-cyan/25', x: -80, turn: -6 },
  { colors: 'from-tone-magenta/60 to-tone-violet/25', x: 50, turn: 4 },
];

interface MatchingAnimationProps {
  onDone: () => void;
  duration?: number;
}

/** Cards of characters rise out of the mist while the person is waiting to meet them. */
export function MatchingAnimation({ onDone, duration = 2600 }: MatchingAnimationProps) {
  const finish = useEffectEvent(onDone);
  useEffect(() => {
    const timer = setTimeout(() => finish(), duration);
    return () => clearTimeout(timer);
  }, [duration]);

  return (
    <div data-testid="ob-step-matching" className="flex min-h-140 flex-col items-center justify-center">
      <div aria-hidden="true" className="relative h-60 w-full">
        {cards.map(({ colors, x, turn }, index) => (
          <div
            key={colors}
            className={`bg-surface absolute top-12 left-1/2 -ml-12 flex h-36 w-24 translate-x-(--x) rotate-(--turn) flex-col items-center gap-2 rounded-2xl bg-linear-to-b pt-7 opacity-55 blur-[1.5px] transition duration-600 starting:translate-y-30 starting:scale-70 starting:rotate-0 starting:opacity-0 ${colors}`}
            style={{ '--x': `${x}px`, '--turn': `${turn}deg`, transitionDelay: `${index * 0.12}s` } as CSSProperties}
          >
            <span className="size-11 rounded-full bg-white/45" />
            <span className="mt-2 h-2 w-14 rounded-full bg-white/45" />
            <span className="h-2 w-9 rounded-full bg-white/45" />
          </div>
        ))}
      </div>
      <div role="status" className="mt-6 text-center transition-opacity delay-800 duration-400 starting:opacity-0">
        <p className="text-base font-semibold">正在为你寻找专属伙伴…</p>
        <p className="text-2sm text-muted mt-1.5">
          从 <span className="text-accent font-semibold tabular-nums">{cards.length * 100}</span>+ 个角色中匹配
        </p>
      </div>
      <div aria-hidden="true" className="mt-6 flex gap-2">
        {[0, 0.2, 0.4].map((delay) => (
          <span
            key={delay}
            className="animate-skeleton bg-accent size-2 rounded-full"
            style={{ animationDuration: '1.2s', animationDelay: `${delay}s` }}
          />
        ))}
      </div>
    </div>
  );
}
