import { useMemo } from 'react';
import { useDebouncedValue } from '#shell/ui/useDebouncedValue.ts';
import { parseAdminFilterState, serializeAdminFilterState } from '../filters/filterState.ts';
import { useAdminFilterState } from '../filters/useAdminFilterState.ts';
import { mapUserFilterTokens, USER_FILTER_FIELDS } from './userFilters.ts';

/** The state of the filter bar, and what it asks of the service. */
export function useUserFilters() {
  const bar = useAdminFilterState('users', USER_FILTER_FIELDS);
  const applied = serializeAdminFilterState({ ...bar.state, groupBy: null }, USER_FILTER_FIELDS);
  // "The last 7 days" count from when the tokens last changed; else every render would make a new query.
  const filters = useMemo(() => mapUserFilterTokens(parseAdminFilterState(applied, USER_FILTER_FIELDS)), [applied]);
  const typed = useDebouncedValue(filters.q);
  return { ...bar, filters: { ...filters, q: filters.q && typed } };
}
