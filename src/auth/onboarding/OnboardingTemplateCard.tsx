import { Check } from 'lucide-react';
import type { DiscoverTemplate } from '#core/api/agents.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { TEMPLATES_PER_PAGE } from './discoverTemplates.ts';

const TAGLINE_LENGTH = 60;

/** What the character says of itself, in one line. */
function taglineOf({ tagline, description }: DiscoverTemplate): string {
  const line = (tagline || description || '').replace(/\r?\n/g, ' ');
  // By whole characters: half an emoji would show as a broken one.
  return Array.from(line).slice(0, TAGLINE_LENGTH).join('').trimEnd();
}

interface OnboardingTemplateCardProps {
  template: DiscoverTemplate;
  selected: boolean;
  onToggle: (template: DiscoverTemplate, index: number) => void;
  /** Its place in the list. */
  index: number;
}

export function OnboardingTemplateCard({ template, selected, onToggle, index }: OnboardingTemplateCardProps) {
  const { id, name, avatarUrl, tags = [] } = template;
  const tagline = taglineOf(template);
  // Further pages come in one after the other as the first one does, without waiting for all before them.
  const entryDelay = `${(index % TEMPLATES_PER_PAGE) * 0.06}s`;
  return (
    <button
      type="button"
      aria-pressed={selected}
      data-testid={`ob-pick-agent-${id}`}
      onClick={() => onToggle(template, index)}
      className={`flex w-full items-start gap-3.5 rounded-2xl border p-3.5 text-left transition-[opacity,translate,background-color,border-color] duration-400 starting:translate-y-6 starting:opacity-0 ${selected ? 'border-accent bg-accent-soft' : 'bg-surface hover:border-faint'}`}
      style={{ transitionDelay: `${entryDelay}, ${entryDelay}, 0s, 0s` }}
    >
      <span className="relative shrink-0">
        {avatarUrl ? (
          <CachedImage src={avatarUrl} alt="" className="size-14 rounded-xl object-cover" />
        ) : (
          <span
            aria-hidden="true"
            className="bg-raised text-muted grid size-14 place-items-center rounded-xl text-2xl font-bold"
          >
            {Array.from(name)[0]}
          </span>
        )}
        <span
          aria-hidden="true"
          className={`bg-accent text-on-accent absolute -top-1.5 -right-1.5 grid size-5 place-items-center rounded-full transition ${selected ? '' : 'scale-0'}`}
        >
          <Check className="size-3.5" strokeWidth={3} />
        </span>
      </span>
      <span className="min-w-0 flex-1">
        <span className={`text-md block truncate font-semibold ${selected ? 'text-accent' : ''}`}>{name}</span>
        {tags.length > 0 && (
          <span className="mt-1 flex flex-wrap gap-1">
            {tags.slice(0, 3).map((tag) => (
              <span key={tag} className="text-2xs text-muted border-faint/40 truncate rounded-full border px-2">
                {tag}
              </span>
            ))}
          </span>
        )}
        {tagline && <span className="text-2sm text-muted mt-1.5 line-clamp-2 text-pretty">“{tagline}”</span>}
      </span>
    </button>
  );
}
