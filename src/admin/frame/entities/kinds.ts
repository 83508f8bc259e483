import type { Query } from '#core/lib/path.ts';
import { adminPaths } from '../adminPaths.ts';
import { getAdminConversationHref, splitCompositeId, withQueryParams } from './hrefs.ts';

export const ADMIN_ENTITY_DOMAIN_LABELS = {
  people_access: '人员与权限',
  agent_content: '角色与内容',
  operations: '运营处理',
  model_runtime: 'Agent 与模型',
  observability: '观测与调试',
  system: '系统配置',
};

export type AdminEntityDomain = keyof typeof ADMIN_ENTITY_DOMAIN_LABELS;
export type AdminEntityRouteState = 'detail' | 'collection' | 'unrouted';

/** An unrouted kind has neither a list page nor links. */
interface Route {
  routeState: AdminEntityRouteState;
  collectionPath?: string;
  getHref?: (id: string) => string;
}

/** Each entity has a page of its own. */
const detailAt = (collectionPath: string, getHref: (id: string) => string): Route => ({
  routeState: 'detail',
  collectionPath,
  getHref,
});

/** Entities are shown on their list page, which finds one by `idParam`. */
const listedAt = (collectionPath: string, idParam?: string, fixedParams?: Query): Route => ({
  routeState: 'collection',
  collectionPath,
  getHref: (id) => withQueryParams(collectionPath, { ...fixedParams, ...(idParam && { [idParam]: id }) }),
});

function cardVersionHref(id: string): string {
  const [characterId, versionId] = splitCompositeId(id, 2) ?? [];
  if (!characterId || !versionId) return withQueryParams(adminPaths.characters, { cardVersionId: id });
  return adminPaths.characterCardVersion(characterId, versionId);
}

function routingSceneHref(id: string): string {
  const [scene = id, executionTargetKey] = splitCompositeId(id, 2) ?? [];
  return withQueryParams(adminPaths.routingScene(scene), { executionTargetKey });
}

const KIND_ROWS = {
  user: ['用户', 'people_access', detailAt(adminPaths.users, adminPaths.user)],
  adminRole: ['权限角色', 'people_access', listedAt(adminPaths.users, 'role')],
  inviteCode: ['邀请码', 'people_access', listedAt(adminPaths.inviteCodes, 'q')],
  inviteCodeChannel: ['邀请码渠道', 'people_access', listedAt(adminPaths.inviteCodes, 'channel')],
  device: ['设备', 'people_access', listedAt(adminPaths.devices, 'deviceId')],
  character: ['角色', 'agent_content', detailAt(adminPaths.characters, adminPaths.character)],
  characterAgent: ['角色实例', 'agent_content', detailAt(adminPaths.characters, adminPaths.characterAgent)],
  characterTemplate: ['角色模板', 'agent_content', listedAt(adminPaths.templates, 'templateId')],
  characterCardVersion: ['角色卡版本', 'agent_content', detailAt(adminPaths.characters, cardVersionHref)],
  world: ['世界', 'agent_content', { routeState: 'unrouted' }],
  worldbookCollection: ['世界书集合', 'agent_content', listedAt(adminPaths.worldbookCollections, 'collectionId')],
  worldbookEntry: ['世界书条目', 'agent_content', listedAt(adminPaths.worldbookCollections, 'entryId')],
  promptMode: ['提示词模式', 'agent_content', listedAt(adminPaths.promptModes, 'modeId')],
  globalPromptSlot: ['全局提示词槽位', 'agent_content', listedAt(adminPaths.globalPrompts, 'slot')],
  classification: ['角色分类', 'agent_content', listedAt(adminPaths.classifications, 'templateId')],
  sticker: ['表情', 'agent_content', listedAt(adminPaths.stickers, 'stickerId', { tab: 'stickers' })],
  stickerPack: ['表情包', 'agent_content', listedAt(adminPaths.stickers, 'packId', { tab: 'packs' })],
  identityCardTheme: ['身份卡主题', 'agent_content', listedAt(adminPaths.identityCardThemes, 'themeId')],
  feedPost: ['动态', 'operations', listedAt(adminPaths.plazaPosts, 'postId')],
  feedTopic: ['话题', 'operations', listedAt(adminPaths.plazaPosts, 'topicId')],
  announcement: ['公告', 'operations', listedAt(adminPaths.announcements, 'announcementId')],
  marketingPlay: ['活动链接', 'operations', listedAt(adminPaths.marketingPlays, 'playId')],
  marketingSession: ['活动会话', 'operations', listedAt(adminPaths.marketingPlays, 'sessionId')],
  feedback: ['反馈', 'operations', listedAt(adminPaths.feedbackStats, 'feedbackId')],
  file: ['文件', 'operations', listedAt(adminPaths.files, 'fileId')],
  conversation: ['会话', 'operations', detailAt(adminPaths.takeover, getAdminConversationHref)],
  message: ['消息', 'operations', listedAt(adminPaths.llmTraceExplorer, 'messageId')],
  tool: ['工具', 'model_runtime', detailAt(adminPaths.tools, adminPaths.tool)],
  modelProvider: ['模型供应商', 'model_runtime', listedAt(adminPaths.systemModelProviders, 'providerId')],
  providerInstance: ['供应商实例', 'model_runtime', detailAt(adminPaths.systemModelProviders, adminPaths.modelCatalog)],
  providerModel: ['供应商模型', 'model_runtime', listedAt(adminPaths.systemModelProviders, 'modelId')],
  modelPackage: ['模型套餐', 'model_runtime', listedAt(adminPaths.modelPackages, 'packageId')],
  modelRoutingScene: ['调用场景', 'model_runtime', detailAt(adminPaths.routing, routingSceneHref)],
  agentQuotaPolicy: ['Agent 配额策略', 'model_runtime', listedAt(adminPaths.agentQuota, 'policyId')],
  imageTemplate: ['图片模板', 'model_runtime', listedAt(adminPaths.imageStudio, 'templateId')],
  llmTrace: ['LLM Trace', 'observability', listedAt(adminPaths.llmTraceExplorer, 'traceId')],
  promptTuningSession: ['调优会话', 'observability', listedAt(adminPaths.quality, 'sessionId')],
  appError: ['应用错误', 'observability', listedAt(adminPaths.errorMonitor, 'errorId')],
  searchProviderInstance: ['搜索供应商实例', 'system', listedAt(adminPaths.searchProviders, 'instanceId')],
  smtpConfig: ['邮件服务配置', 'system', listedAt(adminPaths.smtpConfig)],
  apiKey: ['API 密钥', 'system', listedAt(adminPaths.apiKeys, 'keyId')],
  featureFlag: ['灰度开关', 'system', listedAt(adminPaths.featureFlags, 'key')],
} satisfies Record<string, [name: string, domain: AdminEntityDomain, route: Route]>;

export type AdminEntityKind = keyof typeof KIND_ROWS;

export interface AdminEntityKindEntry extends Route {
  kind: AdminEntityKind;
  /** Stands before the id in a reference. */
  refPrefix: string;
  singularName: string;
  pluralName: string;
  domain: AdminEntityDomain;
}

export function getAdminEntityKind(kind: AdminEntityKind): AdminEntityKindEntry {
  const [name, domain, route] = KIND_ROWS[kind];
  return { kind, refPrefix: kind, singularName: name, pluralName: name, domain, ...route };
}

const isKind = (name: string): name is AdminEntityKind => Object.hasOwn(KIND_ROWS, name);

export const ADMIN_ENTITY_KINDS = Object.keys(KIND_ROWS).filter(isKind).map(getAdminEntityKind);

export const ADMIN_ENTITY_KIND_BY_PREFIX = new Map(ADMIN_ENTITY_KINDS.map(({ refPrefix, kind }) => [refPrefix, kind]));
