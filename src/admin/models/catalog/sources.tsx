import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { useI18n } from '#shell/i18n/useI18n.ts';

const HARDCODED = { value: 'hardcoded', textKey: 'hardcoded_fallback', variant: 'default' } as const;

/** Where an entry of the catalog can come from. */
export const MODEL_SOURCES = [
  { value: 'fetched', textKey: 'fetched_from_api', variant: 'success' },
  { value: 'manual', textKey: 'manually_added', variant: 'warning' },
  HARDCODED,
] as const;

export function SourceBadge({ source }: { source: string }) {
  const texts = useI18n().admin.model_catalog_meta;
  const { textKey, variant } = MODEL_SOURCES.find(({ value }) => value === source) ?? HARDCODED;
  return <AdminBadge variant={variant}>{texts[textKey]}</AdminBadge>;
}
