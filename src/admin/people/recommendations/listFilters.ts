import type { AdminClassificationItem, AdminUserPreferenceItem } from '#core/api/admin/classifications.ts';

export function filterUserPreferences(
  users: readonly AdminUserPreferenceItem[],
  { preference, search }: { preference: string; search: string },
) {
  const wanted = search.trim().toLowerCase();
  return users
    .filter(({ hasPreferences }) => preference === 'all' || hasPreferences === (preference === 'with'))
    .filter(({ nickname, phone }) =>
      [nickname?.toLowerCase() ?? '', phone ?? ''].some((text) => text.includes(wanted)),
    );
}

export function filterClassifications(
  items: readonly AdminClassificationItem[],
  { status, search }: { status: string; search: string },
) {
  const wanted = search.trim().toLowerCase();
  const textsOf = (item: AdminClassificationItem) => [
    item.name.toLowerCase(),
    ...item.contentDirections,
    ...item.personalityTypes,
    ...item.roleTags,
  ];
  return items
    .filter((item) => status === 'all' || item.status === status)
    .filter((item) => textsOf(item).some((text) => text.includes(wanted)));
}
