import type { ComponentProps } from 'react';
import { AdminBadge, type AdminBadgeVariant } from './AdminBadge.tsx';

type LabelRow = string | readonly [label: string, variant: AdminBadgeVariant];

/**
 * The words of the service with their labels, once for cells, badges and selects. A word that the table doesn't know
 * shows as it is.
 *
 *     const statuses = labelTable({ active: ['生效中', 'success'], draft: '草稿' });
 *     statuses.label(word) · <statuses.Badge value={word} /> · <AdminSelect options={statuses.optionsWithAll('全部')} />
 */
export function labelTable<Word extends string>(table: Readonly<Record<Word, LabelRow>>) {
  const words = Object.keys(table).filter((word): word is Word => word in table);
  const options = words.map((value) => {
    const row: LabelRow = table[value];
    const [label, variant] = typeof row === 'string' ? [row] : row;
    return { value, label, variant };
  });
  const find = (word?: string | null) => options.find(({ value }) => value === word);
  const label = (word: string | null | undefined, missing = '—') => find(word)?.label ?? (word || missing);
  return {
    label,
    options,
    optionsWithAll: <All extends string = ''>(allLabel: string, allValue?: All) => [
      { value: allValue ?? ('' as const), label: allLabel },
      ...options,
    ],
    Badge: ({ value, ...props }: ComponentProps<'span'> & { value: string | null | undefined }) => (
      <AdminBadge variant={find(value)?.variant} {...props}>
        {label(value)}
      </AdminBadge>
    ),
  };
}
