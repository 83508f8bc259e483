export const PROMPT_MODE_CATEGORY_OPTIONS = [
  { value: 'speaking_style', label: '说话风格' },
  { value: 'response_format', label: '回复格式' },
  { value: 'persona_overlay', label: '人设覆盖' },
] as const;

export const categoryLabel = (category: string): string =>
  PROMPT_MODE_CATEGORY_OPTIONS.find(({ value }) => value === category)?.label ?? category;
