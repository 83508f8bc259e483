import { existsSync } from 'node:fs';
import { isDeepStrictEqual } from 'node:util';
import * as v from 'valibot';
import type {
  Mismatches,
  OssEntry,
  ReconcileApplyResult,
  ReconcileCapabilities,
  ReconcilePlan,
  ReconcileScanResult,
} from '#core/api/admin/objectStorage.ts';
import { files, pathOnDisk } from '../../../../records/files.ts';
import { refuse } from '../../../../server/refusal.ts';
import { staffRoutes } from '../../../../server/router.ts';
import { wholeNumber } from '../../../../server/schemas.ts';
import type { User } from '../../../../server/users.ts';
import { requireSuperAdmin } from '../../people/accountRules.ts';
import { isOrphan, objectsIn, objectView, profileOf, quarantine, type StoredObject, UPLOADS } from './buckets.ts';
import { itemView } from './bundles.ts';

const profile = v.picklist(['public', 'private']);
const Scope = v.object({ profile, prefix: v.string(), maxObjects: v.pipe(wholeNumber, v.minValue(1)) });
type Scope = v.InferOutput<typeof Scope>;

const actionIds = ['quarantine_oss_only', 'disable_db_only', 'delete_db_only'] as const;
const Repair = v.object({ ...Scope.entries, actions: v.array(v.picklist(actionIds)) });

const SAMPLES = 20;

function compare(scope: Scope) {
  const allObjects = objectsIn(scope.profile, scope.prefix);
  const allRows = files
    .all()
    .filter((file) => profileOf(file) === scope.profile && (UPLOADS + file.name).startsWith(scope.prefix));
  const [objects, rows] = [allObjects.slice(0, scope.maxObjects), allRows.slice(0, scope.maxObjects)];
  return {
    objects,
    rows,
    isCut: Math.max(allObjects.length, allRows.length) > scope.maxObjects,
    orphans: objects.filter(isOrphan),
    missing: rows.filter((file) => !existsSync(pathOnDisk(file))),
  };
}

type Findings = Pick<ReturnType<typeof compare>, 'orphans' | 'missing'>;

const mismatchesOf = ({ orphans, missing }: Findings, limit?: number): Mismatches => ({
  ossOnly: orphans.slice(0, limit).map(objectView),
  dbOnly: missing.slice(0, limit).map((file) => ({ ...itemView(file), path: UPLOADS + file.name, url: '' })),
});

const capabilitiesOf = (staff: User): ReconcileCapabilities => ({
  appEnv: 'development',
  writeEnabled: staff.role === 'SUPER_ADMIN',
  requiresRole: 'SUPER_ADMIN',
});

/** The last plan that each member of staff was shown. */
const plans = new Map<string, Findings & { scope: Scope }>();

/** Repairs what was planned and is still wrong; what has gone wrong since waits for the next plan. */
function repair(action: (typeof actionIds)[number], planned: Findings, found: Findings) {
  if (action === 'quarantine_oss_only') {
    const targets = found.orphans.filter(({ key }) => planned.orphans.some((orphan) => orphan.key === key));
    for (const target of targets) quarantine(target);
    return { action, attempted: planned.orphans.length, succeeded: targets.length };
  }
  const targets = found.missing.filter(({ id }) => planned.missing.some((file) => file.id === id));
  for (const { id } of targets) {
    if (action === 'delete_db_only') files.delete(id);
    else files.patch(id, { isDisabled: true, disabledReason: '对账：对象缺失' });
  }
  return { action, attempted: planned.missing.length, succeeded: targets.length };
}

export const objectStorageRoutes = staffRoutes({
  'GET /v1/admin/files/oss/list': ({ readQuery }): { entries: OssEntry[] } => {
    const query = readQuery(v.object({ profile, prefix: v.optional(v.string(), '') }));
    const directoryOf = ({ key }: StoredObject) => key.slice(0, key.indexOf('/', query.prefix.length) + 1);
    const objects = objectsIn(query.profile, query.prefix);
    const directories = [...new Set(objects.map(directoryOf))].filter(Boolean);
    return {
      entries: [
        ...directories.map((name) => ({
          name,
          isPrefix: true,
          size: 0,
          category: 'other',
          previewUrl: null,
          lastModified: null,
        })),
        ...objects.filter((object) => !directoryOf(object)).map(objectView),
      ],
    };
  },

  /** Every listing is read from disk: there is no cache to clear. */
  'POST /v1/admin/files/oss/cache/clear': () => undefined,

  'GET /v1/admin/files/oss/reconcile/capabilities': ({ user }) => capabilitiesOf(user),

  'POST /v1/admin/files/oss/reconcile': ({ readBody }): ReconcileScanResult => {
    const scope = readBody(Scope);
    const found = compare(scope);
    return {
      ...scope,
      ...mismatchesOf(found),
      scannedObjects: found.objects.length,
      scannedDbRows: found.rows.length,
      matched: found.objects.filter(({ file }) => file).length,
      warning: found.isCut ? `只检查了前 ${scope.maxObjects} 个，结果不完整` : null,
    };
  },

  'POST /v1/admin/files/oss/reconcile/plan': ({ user, readBody }): ReconcilePlan => {
    const scope = readBody(Scope);
    const { orphans, missing } = compare(scope);
    plans.set(user.id, { scope, orphans, missing });
    const capabilities = capabilitiesOf(user);
    const permission = {
      allowed: capabilities.writeEnabled,
      reason: capabilities.writeEnabled ? null : '只有超级管理员可以执行',
    };
    return {
      ...scope,
      capabilities,
      samples: mismatchesOf({ orphans, missing }, SAMPLES),
      actions: [
        { ...permission, action: 'quarantine_oss_only', label: '隔离 OSS 孤儿对象', targetCount: orphans.length },
        { ...permission, action: 'disable_db_only', label: '禁用 DB 孤儿记录', targetCount: missing.length },
        { ...permission, action: 'delete_db_only', label: '删除 DB 孤儿记录', targetCount: missing.length },
      ],
    };
  },

  'POST /v1/admin/files/oss/reconcile/apply': ({ user, readBody }): ReconcileApplyResult => {
    requireSuperAdmin(user);
    const { actions, ...scope } = readBody(Repair);
    const plan = plans.get(user.id);
    if (!plan || !isDeepStrictEqual(plan.scope, scope)) return refuse(409, 'PLAN_MISSING', '请先生成修复计划');
    return { applied: actions.map((action) => repair(action, plan, compare(scope))) };
  },
});
