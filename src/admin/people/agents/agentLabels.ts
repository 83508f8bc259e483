import { labelTable } from '#admin/frame/widgets/labelTable.tsx';

export const agentStatuses = labelTable({ active: '活跃', archived: '已归档', suspended: '已暂停' });

export const initStatuses = labelTable({
  pending: '等待初始化',
  running: '初始化中',
  ready: '就绪',
  failed: '初始化失败',
});

export const strangerChatPolicies = labelTable({ open: '开放', friends_only: '仅好友', closed: '关闭' });
