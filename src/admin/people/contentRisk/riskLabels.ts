import { labelTable } from '#admin/frame/widgets/labelTable.tsx';

export const RISK_CATEGORY_LABELS = labelTable({
  sexual: '色情',
  gambling: '赌博',
  drugs: '毒品',
  political: '政治敏感',
  violence: '暴恐',
  abuse: '辱骂',
  ads: '广告',
  other: '其他',
});

export const RISK_SEVERITY_LABELS = labelTable({ low: '低', medium: ['中', 'warning'], high: ['高', 'destructive'] });

export const RISK_EVENT_STATUS_LABELS = labelTable({
  open: ['待审核', 'destructive'],
  reviewing: ['审核中', 'warning'],
  ignored: '误报',
  confirmed: ['已确认', 'accent'],
  resolved: ['已处理', 'success'],
});

export const RISK_SOURCE_LABELS = labelTable({
  message: '聊天消息',
  feed_post: 'Feed 帖子',
  feed_comment: 'Feed 评论',
  image_generation: '生图提示词',
  character: '角色设定',
  character_draft: '角色草稿',
  user_profile: '用户资料',
  llm_trace: 'LLM 输出',
  file: '文件',
});

export const SCANNABLE_SOURCES = RISK_SOURCE_LABELS.options.filter(({ value }) => value !== 'file');

export const RISK_SCAN_JOB_STATUS_LABELS = labelTable({
  queued: '排队中',
  running: ['运行中', 'warning'],
  completed: ['已完成', 'success'],
  failed: ['失败', 'destructive'],
});

export const RISK_SCAN_MODE_OPTIONS = labelTable({ time_window: '按时间范围', sample_ratio: '按比例抽样' }).options;
