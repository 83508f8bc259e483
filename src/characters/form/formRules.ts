import type { CharacterDraftFields, CharacterTextField } from '#core/media/characterDraft.ts';
import type { Dictionary } from '#shell/i18n/useI18n.ts';

type Texts = Dictionary['adopt_page'];

export type FieldErrors = Partial<Record<CharacterTextField, string>>;

/** In the order of the form. A field with a lower bound is required, and measured without surrounding white space. */
export const fieldRules = {
  name: { elementId: 'cc-name', min: 1, max: 50 },
  settingPrompt: { elementId: 'cc-setting', min: 10, max: 2000 },
  relationshipPrompt: { elementId: 'cc-relationship', min: 10, max: 1000 },
  appearanceDescription: { elementId: 'cc-appearance', min: 0, max: 1000 },
  speechStyleGuide: { elementId: 'cc-speech-style', min: 0, max: 500 },
  forbiddenBehaviors: { elementId: 'cc-forbidden', min: 0, max: 1000 },
} as const satisfies Record<CharacterTextField, object>;

export const coreFields = ['name', 'settingPrompt', 'relationshipPrompt'] as const;
export const detailFields = ['appearanceDescription', 'speechStyleGuide', 'forbiddenBehaviors'] as const;
export const formFields = [...coreFields, ...detailFields];

export const isFilled = (field: CharacterTextField, text: string): boolean =>
  text.trim().length >= Math.max(fieldRules[field].min, 1);

function messagesOf(field: CharacterTextField, t: Texts) {
  const { max } = fieldRules[field];
  switch (field) {
    case 'name':
      return { blank: t.name_required, long: t.max_characters(max) };
    case 'settingPrompt':
      return {
        blank: t.setting_prompt_required,
        short: t.setting_prompt_too_short,
        long: t.setting_prompt_too_long(max),
      };
    case 'relationshipPrompt':
      return {
        blank: t.relationship_prompt_required,
        short: t.relationship_prompt_too_short,
        long: t.relationship_prompt_too_long(max),
      };
    default:
      return { long: t.max_characters(max) };
  }
}

/** The one rule that is checked while typing. */
export function checkUpperBound(field: CharacterTextField, text: string, t: Texts): string | undefined {
  const { min, max } = fieldRules[field];
  const { length } = min > 0 ? text.trim() : text;
  return length > max ? messagesOf(field, t).long : undefined;
}

export function checkField(field: CharacterTextField, text: string, t: Texts): string | undefined {
  const { length } = text.trim();
  if (length >= fieldRules[field].min) return checkUpperBound(field, text, t);
  const { blank, short } = messagesOf(field, t);
  return length === 0 ? blank : short;
}

export const checkAllFields = (values: CharacterDraftFields, t: Texts): FieldErrors =>
  Object.fromEntries(formFields.map((field) => [field, checkField(field, values[field], t)]));
