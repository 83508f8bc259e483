export type AgentCategory = 'core' | 'perception' | 'autonomous' | 'misc';

export interface AgentRow {
  label: string;
  category: AgentCategory;
  tone: 'info' | 'violet' | 'cyan' | 'warning' | 'pink' | 'success' | 'orange' | 'danger' | 'magenta' | 'neutral';
  description: string;
  /** When the service runs the agent. */
  triggerHint: string;
}

/** By the service's own names, some with underscores and some with hyphens. */
export const AGENT_ROWS: Record<string, AgentRow> = {
  conversation: {
    label: '对话',
    category: 'core',
    tone: 'info',
    description: '主对话回复，把 system + 历史 + slots 拼成 prompt 调 LLM 生成回复',
    triggerHint: '用户发送消息后进入主回复链路时触发；这是唯一直接给用户产出当前轮回复的 Agent。',
  },
  memory: {
    label: '记忆',
    category: 'perception',
    tone: 'violet',
    description: '从对话片段中萃取/归并长期记忆条目',
    triggerHint: '通常在一轮回复结束后异步触发，用来把最近对话沉淀成记忆。',
  },
  intent: {
    label: '意图',
    category: 'perception',
    tone: 'cyan',
    description: '解析用户最近一句话的意图（脱口而出 → 结构化）',
    triggerHint: '通常在用户新消息到达或 life event 发生后异步触发，用来刷新角色当下心境和下一步意图。',
  },
  life: {
    label: '生活',
    category: 'autonomous',
    tone: 'warning',
    description: '推进 NPC/AI 的生活节奏（日程、状态、情境）',
    triggerHint: '定时调度触发，例如生成今日日程、推进日内状态，或根据当前时间刷新角色生活状态。',
  },
  proactive: {
    label: '主动',
    category: 'autonomous',
    tone: 'pink',
    description: '判断是否要主动发消息（节制版主动触发）',
    triggerHint: '通常在 LifeAgent 检测到状态变化后触发，决定此刻是否值得主动联系用户。',
  },
  proactive_message: {
    label: '主动消息',
    category: 'autonomous',
    tone: 'pink',
    description: '把一次已通过策略门控的主动触达真正写成发给用户的话',
    triggerHint: '通常在 proactive task 已决定 send_now 后触发，生成最终发送给用户的那条主动消息。',
  },
  network_search: {
    label: '网络搜索',
    category: 'perception',
    tone: 'info',
    description: '显式网络搜索步骤，展示 query、provider、结果条数和摘要。',
    triggerHint: '当 cognition / research 链路决定要走外部搜索时，会在 dev 调试抽屉中显示为 network_search 节点。',
  },
  character_opening: {
    label: '开场白',
    category: 'autonomous',
    tone: 'success',
    description: '角色创建后生成首条主动开场消息',
    triggerHint: '角色刚创建完成、准备第一次进入私聊时触发。',
  },
  'character-init': {
    label: '初始化',
    category: 'autonomous',
    tone: 'success',
    description: '为新角色生成初始人格、设定、开场白',
    triggerHint: '新角色初始化时触发，用来准备角色的初始状态和基础设定。',
  },
  actionable_extractor: {
    label: '行动萃取',
    category: 'perception',
    tone: 'orange',
    description: '从对话中提取可执行动作（发朋友圈、设提醒等）',
    triggerHint: '通常在用户刚发完一条消息后异步触发，识别里面有没有“可代办/可提醒”的信号。',
  },
  'social-browse': {
    label: '社交浏览',
    category: 'autonomous',
    tone: 'danger',
    description: 'AI 角色自主浏览动态广场、点赞、评论',
    triggerHint: '通常在角色空闲、放松或下班等时段，由 LifeAgent 或调度层触发去刷广场。',
  },
  summary: {
    label: '摘要',
    category: 'perception',
    tone: 'cyan',
    description: '对长对话做阶段性总结压缩',
    triggerHint: '通常在 episodic memory 积累到阈值后触发，用来压缩近期对话和记忆摘要。',
  },
  onboarding: {
    label: '引导',
    category: 'core',
    tone: 'magenta',
    description: '新手引导 salon 中的选角导演，帮用户挑 3-5 个预置角色',
    triggerHint: '用户进入 onboarding salon 并与“选角导演”对话时触发。',
  },
  post_reply_analysis: {
    label: '回复后分析',
    category: 'perception',
    tone: 'violet',
    description: '把记忆提取、意图更新、可办事项识别合并成一次后台分析',
    triggerHint: '通常在主回复成功落库后异步触发，统一做“回复后派生分析”。',
  },
  'expression-habit-extractor': {
    label: '表达习惯',
    category: 'perception',
    tone: 'success',
    description: '从角色历史发言里提炼口头禅和表达习惯，供后续 prompt 注入',
    triggerHint: '通常在记忆提取流程尾部异步触发，用来学习角色自己的说话风格。',
  },
  'timing-gate': {
    label: '时序门控',
    category: 'core',
    tone: 'warning',
    description: '群聊里判断此刻该不该回、谁先回、要不要再等一下',
    triggerHint: '群聊收到新消息并完成候选角色初筛后触发，用来决定回复时机和顺序。',
  },
  'phone-session-peruser': {
    label: '拿起手机',
    category: 'autonomous',
    tone: 'info',
    description: '角色处理与某个用户的私域消息，决定要不要回、回哪段对话',
    triggerHint: '通常在用户上线、存在未回复消息，或角色追问超时后触发。',
  },
  sticker_selection: {
    label: '表情裁判',
    category: 'perception',
    tone: 'success',
    description: '根据当前语境判断这轮是否适合发表情，以及该发哪张',
    triggerHint: '角色准备发表情、系统已有候选表情后触发，用小模型做最终裁决。',
  },
  'group-scheduler': {
    label: '群聊调度',
    category: 'core',
    tone: 'magenta',
    description: '群聊里决定本拍由谁回、回几句、要不要等下一拍，输出 picks + followUps',
    triggerHint: '群聊消息缓冲静默窗口到期后触发；P3 阶段以一拍调度统一安排所有 AI 回复。',
  },
  sleeptime_reflection: {
    label: '睡眠反思',
    category: 'perception',
    tone: 'violet',
    description: '空闲时间对会话进行离线整理：归并记忆、压缩摘要、清洗对话',
    triggerHint: '每 6h 扫描"过去 24h 活跃但当前 idle ≥30min"的会话，逐会话异步触发。',
  },
  autonomous_action: {
    label: '自主行动',
    category: 'autonomous',
    tone: 'orange',
    description: '角色根据当下情境自主决定要不要做某件事（发动态、执行任务等）',
    triggerHint: '通常在 life event 后触发，由模型自主判断要不要采取动作。',
  },
  character_profile_builder: {
    label: '人格构建',
    category: 'autonomous',
    tone: 'success',
    description: '为新角色或角色卡片生成结构化人格画像',
    triggerHint: '角色卡导入 / 创建时触发，把原始描述提炼成结构化人格字段。',
  },
};
