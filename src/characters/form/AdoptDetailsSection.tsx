import { ChevronDown } from 'lucide-react';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { CharacterField } from './CharacterField.tsx';
import { isFilled } from './formRules.ts';
import { getDetailsProgress } from './formStatus.ts';
import { ProgressBadge } from './ProgressBadge.tsx';
import type { CharacterFields } from './useCharacterFields.ts';

export function AdoptDetailsSection({ fields }: { fields: CharacterFields }) {
  const { adopt_page: t } = useI18n();
  const { values } = fields;
  const progress = getDetailsProgress(values);
  const details = [
    {
      id: 'appearance',
      field: 'appearanceDescription',
      label: t.appearance_description,
      hint: t.appearance_description_hint,
      placeholder: t.appearance_description_placeholder,
      rows: 3,
    },
    {
      id: 'speech-style',
      field: 'speechStyleGuide',
      label: t.speech_style_label,
      hint: t.speech_style_hint,
      placeholder: t.speaking_style_placeholder,
      rows: 2,
    },
    {
      id: 'forbidden',
      field: 'forbiddenBehaviors',
      label: t.forbidden_behaviors,
      hint: t.forbidden_behaviors_hint,
      placeholder: t.forbidden_behaviors_placeholder,
      rows: 3,
    },
  ] as const;

  return (
    <section
      id="adopt-section-details"
      data-testid="adopt-section-details"
      className="bg-surface scroll-mt-4 rounded-2xl border"
    >
      <button
        type="button"
        data-testid="character-create-advanced-toggle"
        aria-expanded={values.detailsOpen}
        onClick={() => fields.update({ detailsOpen: !values.detailsOpen })}
        className="group flex w-full items-center gap-3 rounded-2xl p-4 text-left -outline-offset-4 md:p-5"
      >
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-center gap-2 text-base font-semibold">
            {t.details_section}
            <ProgressBadge testId="adopt-section-details-badge">{progress.badge}</ProgressBadge>
          </span>
          <span className="text-muted block text-xs">{t.details_section_hint}</span>
        </span>
        <ChevronDown size={20} className="text-faint shrink-0 transition-transform group-aria-expanded:rotate-180" />
      </button>
      {values.detailsOpen ? (
        <div className="space-y-5 px-4 pb-4 md:px-5 md:pb-5">
          {details.map(({ id, ...detail }) => (
            <CharacterField key={id} fields={fields} testId={`character-create-${id}`} {...detail} />
          ))}
        </div>
      ) : (
        <div
          data-testid="adopt-section-details-summary"
          className="flex flex-wrap items-center gap-2 border-t px-4 py-3 md:px-5"
        >
          <p data-testid="adopt-section-details-summary-helper" className="text-muted mr-auto text-xs">
            {progress.helperText}
          </p>
          {details
            .filter(({ field }) => isFilled(field, values[field]))
            .map(({ id, field, label }) => (
              <span
                key={id}
                data-testid={`adopt-section-details-summary-${id}`}
                title={fields.errors[field]}
                className={`tag tag-soft tag-sm ${fields.errors[field] ? 'tag-danger' : 'tag-success'}`}
              >
                {label}
              </span>
            ))}
        </div>
      )}
    </section>
  );
}
