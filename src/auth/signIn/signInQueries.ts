import { queryOptions } from '@tanstack/react-query';
import { getAuthCapabilities } from '#core/api/auth.ts';

/** Which ways of signing in the service offers. */
export const authCapabilitiesQuery = queryOptions({
  queryKey: ['auth', 'capabilities'],
  queryFn: getAuthCapabilities,
});
