import * as v from 'valibot';
import type { AdminForcedLogout, AdminUserDetailRecord, AdminUserListItem } from '#core/api/admin/users.ts';
import { matchesFilter } from '../../../server/lists.ts';
import { numberedPage, pageParams } from '../../../server/paging.ts';
import { staffRoutes } from '../../../server/router.ts';
import { nonEmptyText, queryFlag, queryTime } from '../../../server/schemas.ts';
import { matchesSearch, users } from '../../../server/users.ts';
import { changeRole, requireSuperAdmin, restoreUser, signOutUser, suspendUser } from './accountRules.ts';
import { userDetail, userListItem } from './userViews.ts';

type Row = Required<AdminUserListItem>;

const Role = v.picklist(['USER', 'ADMIN', 'SUPER_ADMIN']);
const Status = v.picklist(['ACTIVE', 'SUSPENDED']);
/** "Less than 0" arrives as -1, and staff may type a fraction. */
const TokenBound = v.pipe(v.string(), v.transform(Number), v.finite());

const sortValues = {
  created_at: (row: Row) => Date.parse(row.created_at),
  last_active_at: (row: Row) => (row.lastActiveAt ? Date.parse(row.lastActiveAt) : 0),
  total_tokens: (row: Row) => row.totalTokens,
  wechat_active: (row: Row) => Number(row.wechatActive),
  is_online: (row: Row) => Number(row.isOnline),
};

const ListQuery = v.object({
  ...pageParams,
  q: v.optional(v.string(), ''),
  status: v.optional(Status),
  role: v.optional(Role),
  online: v.optional(queryFlag),
  wechatActive: v.optional(queryFlag),
  createdAfter: v.optional(queryTime),
  createdBefore: v.optional(queryTime),
  lastActiveAfter: v.optional(queryTime),
  lastActiveBefore: v.optional(queryTime),
  minTokens: v.optional(TokenBound),
  maxTokens: v.optional(TokenBound),
  sort: v.optional(
    v.picklist(['created_at', 'last_active_at', 'total_tokens', 'wechat_active', 'is_online']),
    'created_at',
  ),
  order: v.optional(v.picklist(['asc', 'desc']), 'desc'),
});

/** What has no value, such as the last visit of someone who never came, fits no bound. */
const isWithin = <Value extends string | number>(
  value: Value | null,
  min: Value | undefined,
  max: Value | undefined,
): boolean =>
  (min === undefined || (value !== null && value >= min)) && (max === undefined || (value !== null && value <= max));

const fits = (row: Row, query: v.InferOutput<typeof ListQuery>): boolean =>
  matchesFilter(query.status, row.status) &&
  matchesFilter(query.role, row.role) &&
  matchesFilter(query.online, row.isOnline) &&
  matchesFilter(query.wechatActive, row.wechatActive) &&
  isWithin(row.created_at, query.createdAfter, query.createdBefore) &&
  isWithin(row.lastActiveAt, query.lastActiveAfter, query.lastActiveBefore) &&
  isWithin(row.totalTokens, query.minTokens, query.maxTokens);

export const userAdminRoutes = staffRoutes({
  'GET /v1/admin/users': ({ readQuery }) => {
    const query = readQuery(ListQuery);
    const valueOf = sortValues[query.sort];
    const direction = query.order === 'asc' ? 1 : -1;
    const rows = users
      .all()
      .filter((user) => matchesSearch(user, query.q))
      .map(userListItem)
      .filter((row) => fits(row, query))
      .toSorted((a, b) => direction * (valueOf(a) - valueOf(b)));
    return numberedPage(rows, query);
  },

  'GET /v1/admin/users/:id': ({ params }): AdminUserDetailRecord => userDetail(users.need(params.id)),

  'PATCH /v1/admin/users/:id/role': ({ user, params, readBody }): AdminUserListItem => {
    requireSuperAdmin(user);
    const { role } = readBody(v.object({ role: Role }));
    return userListItem(changeRole(user, params.id, role));
  },

  'PATCH /v1/admin/users/:id/status': ({ user, params, readBody }): AdminUserListItem => {
    const { status, reason } = readBody(v.object({ status: Status, reason: nonEmptyText('请填写处理原因。') }));
    return userListItem(status === 'SUSPENDED' ? suspendUser(user, params.id, reason) : restoreUser(user, params.id));
  },

  'POST /v1/admin/users/:id/logout': ({ user, params }): AdminForcedLogout => ({
    invalidatedSessions: signOutUser(user, params.id),
  }),
});
