import type { AdminPagination } from './lists.ts';

export interface DashboardKpis {
  todayOnlineUsers: number;
  activeUsers7d: number;
  onlinePeakToday: number;
  averageOnlineMinutes: number;
  todayChatUsers: number;
  todayMessages: number;
  todayNewUsers: number;
  /** Those who match the filters. */
  totalUsers: number;
  windowMessages: number;
  windowActiveConversations: number;
  averageMessagesPerChatUser: number;
}

export interface DashboardUserRow {
  id: string;
  displayName: string;
  email: string | null;
  phone: string | null;
  /** "online_chat", "online_only", "chat_only" or "inactive". */
  activitySegment: string;
  activeDays7d: number;
  totalOnlineMinutes: number;
  /** How often they came online. */
  sessionCount: number;
  messageCount: number;
  conversationCount: number;
  primaryPlatform: string | null;
  lastOnlineAt: string | null;
  lastMessageAt: string | null;
  registeredAt: string | null;
  inviteCodeUsed: string | null;
  channelName: string | null;
  dailyOnline: { day: string; minutes: number }[];
  dailyMessages: { day: string; count: number }[];
  recentSessions: {
    id: string;
    platform: string;
    deviceName: string;
    minutes: number;
    startedAt: string;
    endedAt: string;
  }[];
  topAgents: { id: string; displayName: string; messageCount: number }[];
}

/** A character; it may gather several agents of one or more owners. */
export interface DashboardTopAgent {
  id: string;
  displayName: string;
  agentCount: number;
  owners: { ownerName: string; agentCount: number }[];
  messageCount: number;
  userCount: number;
  conversationCount: number;
}

/** Days are written YYYY-MM-DD. */
export interface DashboardOperations {
  kpis: DashboardKpis;
  /** `rate` is in percent. */
  retention: { key: string; label: string; rate: number; users: number; baseUsers: number }[];
  /** As the service applied them. */
  filters: { days: number };
  onlineTrend: { day: string; onlineUsers: number; chatUsers: number }[];
  activityComposition: { key: string; label: string; userCount: number }[];
  hourlyOnline: { hour: number; userCount: number; totalOnlineMinutes: number }[];
  weeklyFrequency: { activeDays: number; userCount: number }[];
  topAgents: DashboardTopAgent[];
  userRows: DashboardUserRow[];
  pagination?: AdminPagination;
  filterOptions: { platforms: string[]; inviteChannels: { id: string; name: string }[] };
}

export type DashboardMetricKey =
  | 'today_online_users'
  | 'online_peak_today'
  | 'today_chat_users'
  | 'today_new_users'
  | 'window_messages'
  | 'average_messages_per_chat_user'
  | 'retention_d1'
  | 'retention_d7';

export type DashboardMetricRow = Readonly<Record<string, unknown>>;

/** The rows behind one figure. */
export interface DashboardMetricDetail {
  title: string;
  category: string;
  description: string;
  summary: { label: string; value: string | number }[];
  columns: { key: string; label: string; align?: string }[];
  rows: DashboardMetricRow[];
  pagination: AdminPagination;
}
