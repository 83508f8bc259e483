import * as v from 'valibot';
import type { FeatureFlag, FlagAction, FlagTargetUser } from '#core/api/admin/featureFlags.ts';
import type { AdminPagedList } from '#core/api/admin/lists.ts';
import { featureFlags, type Flag, FlagRule, FlagStatus, FlagType, matchRule } from '../../../records/featureFlags.ts';
import { say, timeText } from '../../../server/context.ts';
import { includesSearch } from '../../../server/lists.ts';
import { numberedPage, pageParams } from '../../../server/paging.ts';
import { refuse } from '../../../server/refusal.ts';
import { staffRoutes } from '../../../server/router.ts';
import { queryFlag } from '../../../server/schemas.ts';
import { matchesSearch, type User, users } from '../../../server/users.ts';

const optionalText = v.optional(v.string());
const Filters = v.object({ q: optionalText, includeArchived: v.optional(queryFlag) });
const NewFlag = v.object({
  key: v.pipe(v.string(), v.regex(/^\w[\w.-]{0,79}$/, 'Key 只能包含字母、数字、下划线、点和连字符')),
  name: optionalText,
  description: optionalText,
  flagType: v.optional(FlagType, 'product'),
  owner: optionalText,
  reason: optionalText,
});
const Changes = v.partial(
  v.object({ value: v.boolean(), status: FlagStatus, metadata: v.partial(FlagRule), reason: v.string() }),
);
const Action = v.object({ action: v.picklist(['start', 'promote', 'rollback', 'archive']), reason: optionalText });
type FlagChanges = v.InferOutput<typeof Changes>;

function flagView({ id, metadata, reason, ...fields }: Flag): FeatureFlag {
  const { mode, whitelist = [], blacklist = [], percentage = null, cleanupAfter = null } = metadata;
  const summaries = {
    off: '未启用',
    whitelist: `指定 ${whitelist.length} 位用户`,
    blacklist: `排除 ${blacklist.length} 位用户`,
    percentage: `${percentage ?? 0}% 的用户`,
    all: '全部用户',
  };
  return {
    ...fields,
    key: id,
    rolloutMode: mode,
    targetSummary: fields.value || mode === 'off' ? summaries[mode] : `${summaries[mode]}（尚未开始）`,
    metadata: { ...metadata, whitelist, blacklist, percentage, cleanupAfter },
  };
}

const actions: Record<FlagAction, (flag: Flag) => FlagChanges> = {
  start({ metadata: { mode } }) {
    if (mode === 'off') return refuse(409, 'NO_RULE', '请先保存灰度策略');
    const statuses = { whitelist: 'canary', blacklist: 'canary', percentage: 'ramping', all: 'launched' } as const;
    return { value: true, status: statuses[mode] };
  },
  promote: () => ({ value: true, status: 'launched', metadata: { mode: 'all' } }),
  rollback: () => ({ value: false, status: 'disabled', metadata: { mode: 'off' } }),
  archive: () => ({ value: false, status: 'archived', metadata: { mode: 'off' } }),
};

/** The rule is merged, so the lists of other modes and the note on cleaning up stay. */
function changeFlag(user: User, flag: Flag, changes: FlagChanges): { data: FeatureFlag } {
  const metadata = { ...flag.metadata, ...changes.metadata };
  const stamps = { updatedAt: timeText(), updatedBy: user.id };
  return { data: flagView(featureFlags.patch(flag.id, { ...changes, metadata, ...stamps })) };
}

export const featureFlagRoutes = staffRoutes({
  'GET /v1/admin/feature-flags': ({ readQuery }): { data: FeatureFlag[] } => {
    const { q, includeArchived } = readQuery(Filters);
    const listed = featureFlags.all().filter(({ status }) => includeArchived || status !== 'archived');
    return {
      data: listed.filter(({ id, name, description }) => includesSearch(q, id, name, description)).map(flagView),
    };
  },

  'POST /v1/admin/feature-flags': ({ user, readBody }): { data: FeatureFlag } => {
    const { key, name = '', description = null, owner = null, ...fields } = readBody(NewFlag);
    const taken = featureFlags.get(key);
    if (taken)
      return refuse(409, 'KEY_TAKEN', taken.status === 'archived' ? '该 Key 属于已归档的功能' : '该 Key 已存在');
    const flag = featureFlags.put({
      ...fields,
      id: key,
      name,
      description,
      owner,
      status: 'draft',
      value: false,
      metadata: { mode: 'off' },
      expiresAt: null,
      updatedAt: timeText(),
      updatedBy: user.id,
    });
    return { data: flagView(flag) };
  },

  'PATCH /v1/admin/feature-flags/:key': ({ user, params, readBody }) =>
    changeFlag(user, featureFlags.need(params.key), readBody(Changes)),

  'POST /v1/admin/feature-flags/:key/actions': ({ user, params, readBody }) => {
    const { action, reason } = readBody(Action);
    const flag = featureFlags.need(params.key);
    if (flag.status === 'archived') return refuse(409, 'FLAG_ARCHIVED', '该功能已归档，不能继续操作。');
    return changeFlag(user, flag, { ...actions[action](flag), reason });
  },

  'GET /v1/admin/feature-flags/:key/targets': ({ params, readQuery }): AdminPagedList<FlagTargetUser> => {
    const { q = '', ...page } = readQuery(v.object({ ...pageParams, q: optionalText }));
    const flag = featureFlags.need(params.key);
    const targets = users.all().flatMap((user) => {
      const match = matchesSearch(user, q) && matchRule(flag, user.id);
      const { id, email = null, phone = null } = user;
      return match ? [{ id, nickname: say(user.nickname), email, phone, bucket: null, ...match }] : [];
    });
    return numberedPage(targets, page);
  },
});
