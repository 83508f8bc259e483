import type { Query } from '#core/lib/path.ts';
import { adminPaths } from '../adminPaths.ts';
import { getAdminConversationHref, withQueryParams } from './hrefs.ts';
import type { AdminEntityDomain, AdminEntityKind } from './kinds.ts';

/** Filters for the list page of the target kind, or a path to another page. */
type Target = { collectionParams: (id: string) => Query } | { getHref: (id: string, relation: string) => string };

export type RelationRow = Target & {
  title: string;
  description: string;
  domain: AdminEntityDomain;
  sourceKind: AdminEntityKind;
  targetKind: AdminEntityKind;
  group: string;
};

export const ADMIN_ENTITY_RELATIONS = {
  'user.roles.ownedAgents': {
    title: '拥有的角色实例',
    description: 'ownerUserId 指向该用户的角色实例，包括有模板和无模板来源。',
    domain: 'agent_content',
    sourceKind: 'user',
    targetKind: 'characterAgent',
    group: '用户角色域',
    collectionParams: (id) => ({ ownerUserId: id }),
  },
  'user.roles.instantiatedFromOtherTemplates': {
    title: '用别人模板实例化',
    description: '用户拥有实例，但 source template 的创作者不是该用户。',
    domain: 'agent_content',
    sourceKind: 'user',
    targetKind: 'characterAgent',
    group: '用户角色域',
    collectionParams: (id) => ({ ownerUserId: id, templateCreator: 'other' }),
  },
  'user.roles.createdTemplates': {
    title: '自己创作的模板',
    description: '该用户作为创作者发布或维护的角色模板。',
    domain: 'agent_content',
    sourceKind: 'user',
    targetKind: 'characterTemplate',
    group: '用户角色域',
    collectionParams: (id) => ({ creatorUserId: id }),
  },
  'user.roles.templateInstancesByOthers': {
    title: '别人实例化其模板',
    description: '该用户创作的模板被其他用户实例化出的角色实例。',
    domain: 'agent_content',
    sourceKind: 'user',
    targetKind: 'characterAgent',
    group: '用户角色域',
    collectionParams: (id) => ({ templateCreatorUserId: id, ownerUserIdNot: id }),
  },
  'user.roles.chattedForeignAgents': {
    title: '聊过天的别人角色',
    description: '用户参与过会话，但角色实例不归该用户所有。',
    domain: 'operations',
    sourceKind: 'user',
    targetKind: 'characterAgent',
    group: '用户角色域',
    getHref: (id, relation) => withQueryParams(adminPaths.takeover, { userId: id, agentOwner: 'other', relation }),
  },
  'user.roles.groupReachableAgents': {
    title: '群聊可触达角色',
    description: '用户所在群聊中可触达的角色成员。',
    domain: 'operations',
    sourceKind: 'user',
    targetKind: 'characterAgent',
    group: '用户角色域',
    getHref: (id, relation) => withQueryParams(adminPaths.takeover, { userId: id, sessionKind: 'group', relation }),
  },
  'user.roles.orphanAgents': {
    title: '无模板归属角色',
    description: '用户拥有但没有 source template 归属的角色实例。',
    domain: 'agent_content',
    sourceKind: 'user',
    targetKind: 'characterAgent',
    group: '用户角色域',
    collectionParams: (id) => ({ ownerUserId: id, sourceTemplate: 'none' }),
  },
  'characterAgent.lineage.template': {
    title: '模板来源',
    description: '角色实例对应的 source template、模板创作者和模板版本。',
    domain: 'agent_content',
    sourceKind: 'characterAgent',
    targetKind: 'characterTemplate',
    group: '角色血缘',
    getHref: (id, relation) => withQueryParams(adminPaths.templates, { agentId: id, relation }),
  },
  'characterAgent.conversations.participated': {
    title: '参与会话',
    description: '该角色实例参与过的私聊、群聊和接管记录。',
    domain: 'operations',
    sourceKind: 'characterAgent',
    targetKind: 'conversation',
    group: '角色会话域',
    getHref: (id, relation) => withQueryParams(adminPaths.takeover, { agentId: id, relation }),
  },
  'characterAgent.observability.traces': {
    title: '模型调用 Trace',
    description: '由该角色实例触发或关联的模型调用记录。',
    domain: 'observability',
    sourceKind: 'characterAgent',
    targetKind: 'llmTrace',
    group: '角色观测域',
    getHref: (id, relation) => withQueryParams(adminPaths.llmTraceExplorer, { agentId: id, relation }),
  },
  'characterTemplate.instances.derived': {
    title: '派生角色实例',
    description: '基于该模板创建的角色实例。',
    domain: 'agent_content',
    sourceKind: 'characterTemplate',
    targetKind: 'characterAgent',
    group: '模板血缘',
    collectionParams: (id) => ({ templateId: id }),
  },
  'characterTemplate.content.classification': {
    title: '分类与推荐标签',
    description: '模板当前分类、版本状态、推荐标签和待刷新状态。',
    domain: 'agent_content',
    sourceKind: 'characterTemplate',
    targetKind: 'classification',
    group: '模板治理',
    getHref: (id, relation) => withQueryParams(adminPaths.classifications, { templateId: id, relation }),
  },
  'conversation.messages.all': {
    title: '会话消息',
    description: '会话内的消息、发送方、trace 和人工接管上下文。',
    domain: 'operations',
    sourceKind: 'conversation',
    targetKind: 'message',
    group: '会话检查',
    getHref: (id) => getAdminConversationHref(id),
  },
  'conversation.observability.traces': {
    title: '会话 Trace',
    description: '该会话关联的模型调用和错误链路。',
    domain: 'observability',
    sourceKind: 'conversation',
    targetKind: 'llmTrace',
    group: '会话检查',
    getHref: (id, relation) => withQueryParams(adminPaths.llmTraceExplorer, { conversationId: id, relation }),
  },
  'llmTrace.context.conversation': {
    title: '关联会话',
    description: '从 trace 回到会话、消息和接管检查入口。',
    domain: 'operations',
    sourceKind: 'llmTrace',
    targetKind: 'conversation',
    group: 'Trace 上下文',
    getHref: (id, relation) => withQueryParams(adminPaths.llmTraceExplorer, { traceId: id, relation }),
  },
} satisfies Record<string, RelationRow>;
