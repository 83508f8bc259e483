import {
  Activity,
  Bot,
  ChartColumn,
  Flag,
  FolderOpen,
  Gauge,
  Globe,
  Headset,
  Image,
  KeyRound,
  Layers,
  LayoutDashboard,
  Link2,
  Mail,
  Megaphone,
  MessageSquareText,
  MonitorSmartphone,
  Package,
  Route,
  Search,
  Server,
  ShieldAlert,
  Sticker,
  Tags,
  Ticket,
  TriangleAlert,
  Users,
  Wrench,
} from 'lucide-react';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import type { AdminNavRow } from '#admin/frame/layout/navSections.ts';
import { lazyPage, type Page } from './lazyPage.tsx';
import { redirect } from './routeTable.tsx';

/**
 * Every page of the console. The routes are made of all rows, the navigation of those with a link, in this order.
 * A page is `lazyPage(() => import('#admin/…').then((m) => m.ThePage))`.
 */
export const adminPages: readonly (AdminNavRow & { page: Page })[] = [
  {
    path: adminPaths.dashboard,
    page: lazyPage(() => import('#admin/dashboard/AdminDashboard.tsx').then((m) => m.AdminDashboard)),
    link: {
      section: 'overview',
      key: 'dashboard',
      name: '运营总览',
      icon: LayoutDashboard,
      helpText: '运营总览：统一查看上线、活跃、留存、聊天和用户明细。',
    },
  },

  {
    path: adminPaths.users,
    page: lazyPage(() => import('#admin/people/users/AdminUsers.tsx').then((m) => m.AdminUsers)),
    link: {
      section: 'user-community',
      key: 'users',
      name: (admin) => admin.users,
      icon: Users,
      helpText: '用户管理：查看账号信息、活跃状态、权限和基础使用情况。',
    },
  },
  {
    path: adminPaths.user.pattern,
    page: lazyPage(() => import('#admin/people/userDetail/AdminUserDetail.tsx').then((m) => m.AdminUserDetail)),
  },
  {
    path: adminPaths.conversationMessages.pattern,
    page: lazyPage(() =>
      import('#admin/models/inspector/AdminConversationMessages.tsx').then((m) => m.AdminConversationMessages),
    ),
  },
  {
    path: adminPaths.userPreferences,
    page: lazyPage(() =>
      import('#admin/people/recommendations/AdminUserPreferences.tsx').then((m) => m.AdminUserPreferences),
    ),
    link: {
      section: 'user-community',
      key: 'user-preferences',
      name: '用户偏好',
      icon: Users,
      helpText: '用户偏好：查看每个用户的内容方向和人格气质偏好，预览推荐结果。',
    },
  },
  {
    path: adminPaths.plazaPosts,
    page: lazyPage(() => import('#admin/people/posts/PlazaPosts.tsx').then((m) => m.PlazaPosts)),
    link: {
      section: 'user-community',
      key: 'posts',
      name: (admin) => admin.post_management,
      icon: MessageSquareText,
      helpText: '信息流管理：审核公域/朋友圈帖子、评论，管理话题分类。',
    },
  },
  {
    path: adminPaths.contentRisk,
    page: lazyPage(() => import('#admin/people/contentRisk/AdminContentRisk.tsx').then((m) => m.AdminContentRisk)),
    link: {
      section: 'user-community',
      key: 'content-risk',
      name: '风险内容审核',
      icon: ShieldAlert,
      helpText: '风险内容审核：统一查看聊天、Feed、生图提示词、角色设定和用户资料的风险扫描结果。',
    },
  },

  {
    path: adminPaths.characters,
    page: lazyPage(() => import('#admin/people/agents/AdminCharacters.tsx').then((m) => m.AdminCharacters)),
    link: {
      section: 'character-content',
      key: 'characters',
      name: (admin) => admin.character_management,
      icon: Bot,
      helpText: '角色管理：查看、编辑和维护角色内容及资产。',
    },
  },
  {
    path: adminPaths.characterImport,
    page: lazyPage(() => import('#admin/people/cards/AdminCharacterImport.tsx').then((m) => m.AdminCharacterImport)),
  },
  {
    path: adminPaths.character.pattern,
    page: lazyPage(() =>
      import('#admin/people/legacyCharacters/AdminCharacterDetail.tsx').then((m) => m.AdminCharacterDetail),
    ),
  },
  {
    path: adminPaths.characterAssets.pattern,
    page: lazyPage(() =>
      import('#admin/people/legacyCharacters/AdminCharacterAssets.tsx').then((m) => m.AdminCharacterAssets),
    ),
  },
  {
    path: adminPaths.characterCard.pattern,
    page: lazyPage(() =>
      import('#admin/people/cards/AdminCharacterCardCurrent.tsx').then((m) => m.AdminCharacterCardCurrent),
    ),
  },
  {
    path: adminPaths.characterCardVersions.pattern,
    page: lazyPage(() =>
      import('#admin/people/cards/AdminCharacterCardVersions.tsx').then((m) => m.AdminCharacterCardVersions),
    ),
  },
  {
    path: adminPaths.characterCardVersion.pattern,
    page: lazyPage(() =>
      import('#admin/people/cards/AdminCharacterCardVersionDetail.tsx').then((m) => m.AdminCharacterCardVersionDetail),
    ),
  },
  {
    path: adminPaths.characterExport.pattern,
    page: lazyPage(() => import('#admin/people/cards/AdminCharacterExport.tsx').then((m) => m.AdminCharacterExport)),
  },
  {
    path: adminPaths.characterAgent.pattern,
    page: lazyPage(() =>
      import('#admin/people/agents/AdminCharacterAgentDetail.tsx').then((m) => m.AdminCharacterAgentDetail),
    ),
  },
  {
    path: adminPaths.templates,
    page: lazyPage(() => import('#admin/people/templates/AdminTemplates.tsx').then((m) => m.AdminTemplates)),
    link: {
      section: 'character-content',
      key: 'templates',
      name: '模板管理',
      icon: Layers,
      helpText: '模板管理：查看和管理角色模板，设定可见性、分类、发布/下架等操作。',
    },
  },
  {
    path: adminPaths.worldbookCollections,
    page: lazyPage(() =>
      import('#admin/people/worldbooks/AdminWorldbookCollections.tsx').then((m) => m.AdminWorldbookCollections),
    ),
    link: {
      section: 'character-content',
      key: 'worldbook-collections',
      name: '世界书管理',
      icon: Globe,
      helpText: '世界书管理：管理全局/分组/角色级世界书，支持导入和条目查询。',
    },
  },
  {
    path: adminPaths.promptModes,
    page: lazyPage(() => import('#admin/people/promptModes/AdminPromptModes.tsx').then((m) => m.AdminPromptModes)),
    link: {
      section: 'character-content',
      key: 'prompt-modes',
      name: '提示词模式',
      icon: Layers,
      helpText: '提示词模式：管理发言风格/回复格式等提示词规约，支持纯文本导入和角色绑定。',
    },
  },
  {
    path: adminPaths.globalPrompts,
    page: lazyPage(() =>
      import('#admin/models/globalPrompts/AdminGlobalPrompts.tsx').then((m) => m.AdminGlobalPrompts),
    ),
    link: {
      section: 'character-content',
      key: 'global-prompts',
      name: '全局系统提示词',
      icon: Layers,
      helpText:
        '全局系统提示词：编辑平台级通用约束与系统规约（沟通边界/行为哲学/工具规则等），按注入位置分槽位编辑，保存即对全平台角色生效，带版本与回滚。',
    },
  },
  {
    path: adminPaths.classifications,
    page: lazyPage(() =>
      import('#admin/people/recommendations/AdminClassifications.tsx').then((m) => m.AdminClassifications),
    ),
    link: {
      section: 'character-content',
      key: 'classifications',
      name: '角色分类',
      icon: Tags,
      helpText: '角色分类：查看每个角色的内容方向和人格气质标签。',
    },
  },
  {
    path: adminPaths.stickers,
    page: lazyPage(() => import('#admin/people/stickers/AdminStickers.tsx').then((m) => m.AdminStickers)),
    link: {
      section: 'character-content',
      key: 'stickers',
      name: '表情包管理',
      icon: Sticker,
      helpText: '表情包管理：创建、上传、分配和维护表情包内容。',
    },
  },
  {
    path: adminPaths.identityCardThemes,
    page: lazyPage(() =>
      import('#admin/people/cardThemes/AdminIdentityCardThemes.tsx').then((m) => m.AdminIdentityCardThemes),
    ),
  },

  {
    path: adminPaths.announcements,
    page: lazyPage(() =>
      import('#admin/people/announcements/AdminAnnouncements.tsx').then((m) => m.AdminAnnouncements),
    ),
    link: {
      section: 'operations',
      key: 'announcements',
      name: '公告管理',
      icon: Megaphone,
      helpText: '公告管理：创建和管理用户公告弹窗。',
    },
  },
  {
    path: adminPaths.marketingPlays,
    page: lazyPage(() =>
      import('#admin/operations/campaigns/AdminMarketingPlays.tsx').then((m) => m.AdminMarketingPlays),
    ),
    link: {
      section: 'operations',
      key: 'marketing-plays',
      name: '活动链接',
      icon: Link2,
      helpText: '活动链接：配置玩法页面、分享链接，并查看角色创建到微信接入的漏斗。',
    },
  },
  {
    path: adminPaths.inviteCodes,
    page: lazyPage(() => import('#admin/operations/invites/AdminInviteCodes.tsx').then((m) => m.AdminInviteCodes)),
    link: {
      section: 'operations',
      key: 'invite-codes',
      name: (admin) => admin.invite_codes,
      icon: Ticket,
      helpText: '邀请码管理：批量生成、查看使用情况、撤销或恢复邀请码。',
    },
  },
  {
    path: adminPaths.feedbackStats,
    page: lazyPage(() => import('#admin/operations/feedback/AdminFeedbackStats.tsx').then((m) => m.AdminFeedbackStats)),
    link: {
      section: 'operations',
      key: 'feedback-stats',
      name: '反馈统计',
      icon: MessageSquareText,
      helpText: '反馈统计：集中查看用户在前台提交的文字与图片反馈，方便运营、产品和研发回看问题。',
    },
  },
  {
    path: adminPaths.takeover,
    page: lazyPage(() => import('#admin/people/takeover/AdminTakeover.tsx').then((m) => m.AdminTakeover)),
    link: {
      section: 'operations',
      key: 'takeover',
      name: '对话接管',
      icon: Headset,
      helpText: '对话接管：搜索对话、暂停 AI 回复、以角色身份人工发消息。',
    },
  },

  {
    path: adminPaths.systemModelProviders,
    page: lazyPage(() =>
      import('#admin/models/providers/SystemModelProviders.tsx').then((m) => m.SystemModelProviders),
    ),
    link: {
      section: 'model-agent',
      key: 'system-model-providers',
      name: '系统模型供应商',
      icon: Server,
      helpText: '系统模型供应商：维护供应商、实例、模型清单、定价和场景供给。',
    },
  },
  {
    path: adminPaths.modelCatalog.pattern,
    page: lazyPage(() => import('#admin/models/catalog/ModelCatalog.tsx').then((m) => m.ModelCatalog)),
  },
  {
    path: adminPaths.routing,
    page: lazyPage(() => import('#admin/models/scenes/ModelRouting.tsx').then((m) => m.ModelRouting)),
    link: {
      section: 'model-agent',
      key: 'model-routing',
      name: '调用功能场景',
      icon: Route,
      helpText: '调用功能场景：按 agent 调用位查看输入、输出、用量和当前接入模型。',
    },
  },
  {
    path: adminPaths.routingScene.pattern,
    page: lazyPage(() => import('#admin/models/chains/ModelRoutingDetail.tsx').then((m) => m.ModelRoutingDetail)),
  },
  {
    path: adminPaths.modelPackages,
    page: lazyPage(() => import('#admin/models/packages/ModelPackages.tsx').then((m) => m.ModelPackages)),
    link: {
      section: 'model-agent',
      key: 'model-packages',
      name: '模型套餐',
      icon: Package,
      helpText: '模型套餐：配置可供用户一键选择的 agent 模型套餐。',
    },
  },
  {
    path: adminPaths.modelUserConfigs,
    page: lazyPage(() => import('#admin/models/usage/ModelUserConfigs.tsx').then((m) => m.ModelUserConfigs)),
    link: {
      section: 'model-agent',
      key: 'model-user-configs',
      name: '用户模型配置',
      icon: Users,
      helpText: '用户模型配置：查看用户自定义供应商、套餐选择和用量统计。',
    },
  },
  {
    path: adminPaths.agentQuota,
    page: lazyPage(() => import('#admin/models/quota/AgentQuotaPolicies.tsx').then((m) => m.AgentQuotaPolicies)),
    link: {
      section: 'model-agent',
      key: 'agent-quota',
      name: 'Agent 配额',
      icon: ShieldAlert,
      helpText:
        'Agent 配额策略：按 global/user/character × minute/hour/day/month 配置 token / 调用次数 / 成本上限，超额时拒绝调用。',
    },
  },
  {
    path: adminPaths.imageStudio,
    page: lazyPage(() => import('#admin/models/imageStudio/AdminImageStudio.tsx').then((m) => m.AdminImageStudio)),
    link: {
      section: 'model-agent',
      key: 'image-studio',
      name: (admin) => admin.image_studio,
      icon: Image,
      helpText: '图片工作台：调试和维护生图能力与默认参数。',
    },
  },
  {
    path: adminPaths.tools,
    page: lazyPage(() => import('#admin/models/tools/AdminTools.tsx').then((m) => m.AdminTools)),
    link: {
      section: 'model-agent',
      key: 'tools',
      name: '工具管理',
      icon: Wrench,
      helpText: '工具管理：维护工具启停、策略和注入配置。',
    },
  },
  {
    path: adminPaths.toolPolicy,
    page: lazyPage(() => import('#admin/models/tools/AdminToolPolicy.tsx').then((m) => m.AdminToolPolicy)),
  },
  {
    path: adminPaths.tool.pattern,
    page: lazyPage(() => import('#admin/models/tools/AdminToolDetail.tsx').then((m) => m.AdminToolDetail)),
  },

  {
    path: adminPaths.usageStats,
    page: lazyPage(() => import('#admin/models/usage/ModelUsage.tsx').then((m) => m.ModelUsage)),
    link: {
      section: 'analytics',
      key: 'usage-stats',
      name: (admin) => admin.usage_stats,
      icon: ChartColumn,
      helpText: '模型用量统计：查看调用量、Token 消耗和用量分布。',
    },
  },
  {
    path: adminPaths.agentAnalytics,
    page: lazyPage(() => import('#admin/models/usage/AgentAnalytics.tsx').then((m) => m.AgentAnalytics)),
    link: {
      section: 'analytics',
      key: 'agent-analytics',
      name: 'Agent 调用分析',
      icon: Activity,
      helpText: '按 Agent × ExecutionTarget 维度聚合 llm_traces，查看调用量、成功率、p50/p95 延迟、模型分布与错误TOP。',
    },
  },
  {
    path: adminPaths.quality,
    page: lazyPage(() =>
      import('#admin/operations/quality/AdminQualityDashboard.tsx').then((m) => m.AdminQualityDashboard),
    ),
    link: {
      section: 'analytics',
      key: 'quality-dashboard',
      name: '调优看板',
      icon: Gauge,
      helpText: '调优看板：聚合 AI 回复标注、问题热图和调优会话。',
    },
  },

  {
    path: adminPaths.monitor,
    page: lazyPage(() => import('#admin/operations/monitor/AdminMonitor.tsx').then((m) => m.AdminMonitor)),
    link: {
      section: 'diagnostics',
      key: 'monitor',
      name: (admin) => admin.monitor,
      icon: Activity,
      helpText: '运行监控：查看系统健康、队列状态和实时运行情况。',
    },
  },
  {
    path: adminPaths.errorMonitor,
    page: lazyPage(() => import('#admin/operations/errors/AdminErrorMonitor.tsx').then((m) => m.AdminErrorMonitor)),
    link: {
      section: 'diagnostics',
      key: 'error-monitor',
      name: '错误监控',
      icon: TriangleAlert,
      helpText: '错误监控：定位系统异常、调用失败和相关 Trace。',
    },
  },
  {
    path: adminPaths.llmTraceExplorer,
    page: lazyPage(() =>
      import('#admin/operations/traces/AdminLlmTraceExplorer.tsx').then((m) => m.AdminLlmTraceExplorer),
    ),
    link: {
      section: 'diagnostics',
      key: 'llm-trace-explorer',
      name: '调用追踪',
      icon: Search,
      helpText: '调用追踪：查看所有 AI 模型调用的提示词和响应内容，支持按用户、角色、会话、时间段筛选。',
    },
  },
  {
    path: adminPaths.devices,
    page: lazyPage(() => import('#admin/operations/devices/AdminDevices.tsx').then((m) => m.AdminDevices)),
    link: {
      section: 'diagnostics',
      key: 'devices',
      name: (admin) => admin.devices_management,
      icon: MonitorSmartphone,
      helpText: '设备管理：查看已注册设备、在线状态和设备能力。',
    },
  },
  {
    path: adminPaths.files,
    page: lazyPage(() => import('#admin/operations/files/AdminFiles.tsx').then((m) => m.AdminFiles)),
    link: {
      section: 'diagnostics',
      key: 'files',
      name: '文件管理',
      icon: FolderOpen,
      helpText: '文件管理：浏览服务器或 OSS 文件，排查资源与数据一致性。',
    },
  },

  {
    path: adminPaths.searchProviders,
    page: lazyPage(() => import('#admin/models/search/SearchProviders.tsx').then((m) => m.SearchProviders)),
    link: {
      section: 'system',
      key: 'search-providers',
      name: '搜索提供商',
      icon: Search,
      helpText: '搜索提供商管理：配置联网搜索 API Key（Tavily），支持多 Key 轮询和自动 fallback。',
    },
  },
  {
    path: adminPaths.smtpConfig,
    page: lazyPage(() => import('#admin/operations/smtp/AdminSmtpConfig.tsx').then((m) => m.AdminSmtpConfig)),
    link: {
      section: 'system',
      key: 'smtp-config',
      name: '邮件服务',
      icon: Mail,
      helpText: '邮件服务配置：配置 SMTP 邮件发送服务，用于注册验证码等邮件发送场景。',
    },
  },
  {
    path: adminPaths.apiKeys,
    page: lazyPage(() => import('#admin/models/apiKeys/AdminApiKeys.tsx').then((m) => m.AdminApiKeys)),
    link: {
      section: 'system',
      key: 'api-keys',
      name: 'API 密钥',
      icon: KeyRound,
      helpText: 'API 密钥管理：创建和管理系统 API 密钥，用于 AI Agent 等外部系统接入。',
    },
  },
  {
    path: adminPaths.featureFlags,
    page: lazyPage(() => import('#admin/operations/flags/AdminFeatureFlags.tsx').then((m) => m.AdminFeatureFlags)),
    link: {
      section: 'system',
      key: 'feature-flags',
      name: '灰度发布',
      icon: Flag,
      helpText: '灰度发布：管理功能白名单、百分比放量、全量推进与归档收口。',
    },
  },

  // Addresses of earlier releases.
  { path: '/admin/provider-instances', page: redirect(adminPaths.systemModelProviders) },
  { path: '/admin/analytics-monitor', page: redirect(adminPaths.dashboard) },
];
