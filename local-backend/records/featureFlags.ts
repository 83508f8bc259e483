import { createHash } from 'node:crypto';
import * as v from 'valibot';
import { collection } from '../server/store.ts';

export const FlagType = v.picklist(['product', 'ops', 'experiment', 'release']);
export const FlagStatus = v.picklist(['draft', 'canary', 'ramping', 'launched', 'disabled', 'archived']);
export const FlagRule = v.object({
  mode: v.picklist(['off', 'whitelist', 'blacklist', 'percentage', 'all']),
  whitelist: v.optional(v.array(v.string())),
  blacklist: v.optional(v.array(v.string())),
  percentage: v.optional(v.pipe(v.number(), v.minValue(0), v.maxValue(100))),
  cleanupAfter: v.optional(v.string()),
});

/** Kept and evaluated for the console only: no feature of this service asks for a flag. */
export interface Flag {
  /** The flag's key. */
  id: string;
  name: string;
  description: string | null;
  flagType: v.InferOutput<typeof FlagType>;
  status: v.InferOutput<typeof FlagStatus>;
  value: boolean;
  owner: string | null;
  metadata: v.InferOutput<typeof FlagRule>;
  expiresAt: string | null;
  updatedAt: string;
  updatedBy: string;
  /** Why it was last changed. */
  reason?: string;
}

export const featureFlags = collection<Flag>('feature-flags');

/** From 0 to 99, and always the same: raising a percentage only adds users. */
const bucketOf = (key: string, userId: string): number =>
  createHash('sha256').update(`${key}:${userId}`).digest().readUInt32BE() % 100;

/** Why the flag's rule reaches this user, if it does. */
export function matchRule({ id, metadata }: Flag, userId: string): { reason: string; bucket?: number } | undefined {
  const { mode, whitelist = [], blacklist = [], percentage = 0 } = metadata;
  if (mode === 'all') return { reason: '全量开放' };
  if (mode === 'whitelist' && whitelist.includes(userId)) return { reason: '在白名单中' };
  if (mode === 'blacklist' && !blacklist.includes(userId)) return { reason: '不在排除名单中' };
  if (mode !== 'percentage') return undefined;
  const bucket = bucketOf(id, userId);
  return bucket < percentage ? { reason: `落在 ${percentage}% 之内`, bucket } : undefined;
}
