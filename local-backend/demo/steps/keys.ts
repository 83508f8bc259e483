/*
 * Copies the sample search instances and API keys into their collections.
 */
import * as v from 'valibot';
import { searchInstances } from '../../records/ai/searchInstances.ts';
import { apiKeys } from '../../records/apiKeys.ts';
import { demoList, demoTime } from '../read.ts';

/**
 * A time that is missing or null comes out as null, so the stored record has the field either way.
 */
const timeOrNull = v.nullish(demoTime, null);

const SearchInstance = v.object({
  id: v.string(),
  providerId: v.string(),
  name: v.string(),
  priority: v.number(),
  enabled: v.boolean(),
  status: v.string(),
  apiKeyMasked: v.string(),
  lastTestAt: timeOrNull,
  lastTestError: v.nullish(v.string(), null),
});

const ApiKey = v.object({
  id: v.string(),
  name: v.string(),
  keyPrefix: v.string(),
  scopes: v.array(v.string()),
  createdAt: demoTime,
  lastUsedAt: timeOrNull,
  expiresAt: timeOrNull,
  revokedAt: timeOrNull,
});

export function loadKeys(): void {
  for (const instance of demoList('models', 'searchInstances', SearchInstance)) searchInstances.put(instance);
  // The samples carry a prefix for each key but no hash, so the record says so with an explicit
  // null.
  for (const key of demoList('operations', 'apiKeys', ApiKey)) apiKeys.put({ ...key, keyHash: null });
}
