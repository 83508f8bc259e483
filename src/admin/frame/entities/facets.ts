import type { AdminEntityDomain, AdminEntityKind } from './kinds.ts';

/** An area of work, and the kinds that take part in it. */
interface AdminEntityFacet {
  id: string;
  title: string;
  description: string;
  domain: AdminEntityDomain;
  entityKinds: readonly AdminEntityKind[];
}

const ADMIN_ENTITY_FACETS: readonly AdminEntityFacet[] = [
  {
    id: 'identity.summary',
    title: '身份摘要',
    description: '实体的基础身份、状态、归属和关键标识。',
    domain: 'people_access',
    entityKinds: ['user', 'characterAgent', 'characterTemplate', 'conversation', 'llmTrace'],
  },
  {
    id: 'identity.access',
    title: '权限与访问',
    description: '角色、可见性、访问范围、设备和凭据入口。',
    domain: 'people_access',
    entityKinds: ['user', 'adminRole', 'device', 'apiKey', 'featureFlag'],
  },
  {
    id: 'content.roles',
    title: '角色关系域',
    description: '围绕用户、模板和角色实例的创作、拥有、实例化、触达关系。',
    domain: 'agent_content',
    entityKinds: ['user', 'characterAgent', 'characterTemplate', 'character', 'world'],
  },
  {
    id: 'content.lineage',
    title: '内容血缘',
    description: '模板、版本、世界书、资产、分类和派生实例的来源链路。',
    domain: 'agent_content',
    entityKinds: [
      'character',
      'characterAgent',
      'characterTemplate',
      'characterCardVersion',
      'worldbookCollection',
      'worldbookEntry',
      'classification',
      'sticker',
      'stickerPack',
    ],
  },
  {
    id: 'operations.conversations',
    title: '会话与接管',
    description: '私聊、群聊、消息、人工接管和运营处理上下文。',
    domain: 'operations',
    entityKinds: ['user', 'characterAgent', 'conversation', 'message', 'marketingSession'],
  },
  {
    id: 'operations.activity',
    title: '运营活动',
    description: '动态、公告、活动链接、反馈、文件和外部触点。',
    domain: 'operations',
    entityKinds: ['user', 'feedPost', 'feedTopic', 'announcement', 'marketingPlay', 'feedback', 'file'],
  },
  {
    id: 'runtime.modeling',
    title: '模型运行',
    description: '工具、模型供应商、套餐、路由场景、配额和生图模板。',
    domain: 'model_runtime',
    entityKinds: [
      'tool',
      'modelProvider',
      'providerInstance',
      'providerModel',
      'modelPackage',
      'modelRoutingScene',
      'agentQuotaPolicy',
      'imageTemplate',
      'llmTrace',
    ],
  },
  {
    id: 'observability.traces',
    title: '观测与追踪',
    description: 'LLM trace、调优会话、错误和关联消息链路。',
    domain: 'observability',
    entityKinds: ['user', 'characterAgent', 'conversation', 'message', 'llmTrace', 'promptTuningSession', 'appError'],
  },
  {
    id: 'system.audit',
    title: '系统与审计',
    description: '配置、开关、供应商、凭据和审计线索。',
    domain: 'system',
    entityKinds: ['user', 'searchProviderInstance', 'smtpConfig', 'apiKey', 'featureFlag'],
  },
];

export const getAdminFacetsForKind = (kind: AdminEntityKind): AdminEntityFacet[] =>
  ADMIN_ENTITY_FACETS.filter(({ entityKinds }) => entityKinds.includes(kind));
