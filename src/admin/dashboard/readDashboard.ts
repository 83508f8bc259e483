import type {
  DashboardMetricDetail,
  DashboardOperations,
  DashboardTopAgent,
  DashboardUserRow,
} from '#core/api/admin/dashboard.ts';
import {
  fieldsOf,
  nonEmptyText,
  hasTexts,
  isRecord,
  type Loose,
  number,
  numberOrNull,
  optionalText,
  readList,
  records,
  text,
  texts,
} from '#core/lib/read.ts';
import { readPagination } from '../frame/data/readPagedList.ts';

const count = (value: unknown) => number(value, 0);

function readUserRow(raw: Loose): DashboardUserRow | undefined {
  if (!hasTexts(raw, 'id')) return undefined;
  return {
    id: raw.id,
    displayName: text(raw.displayName),
    email: nonEmptyText(raw.email),
    phone: nonEmptyText(raw.phone),
    activitySegment: text(raw.activitySegment),
    activeDays7d: count(raw.activeDays7d),
    totalOnlineMinutes: count(raw.totalOnlineMinutes),
    sessionCount: count(raw.sessionCount),
    messageCount: count(raw.messageCount),
    conversationCount: count(raw.conversationCount),
    primaryPlatform: nonEmptyText(raw.primaryPlatform),
    lastOnlineAt: nonEmptyText(raw.lastOnlineAt),
    lastMessageAt: nonEmptyText(raw.lastMessageAt),
    registeredAt: nonEmptyText(raw.registeredAt),
    inviteCodeUsed: nonEmptyText(raw.inviteCodeUsed),
    channelName: nonEmptyText(raw.channelName),
    dailyOnline: readList(raw.dailyOnline, (each) => ({ day: text(each.day), minutes: count(each.minutes) })),
    dailyMessages: readList(raw.dailyMessages, (each) => ({ day: text(each.day), count: count(each.count) })),
    recentSessions: readList(raw.recentSessions, (each) => ({
      id: text(each.id),
      platform: text(each.platform),
      deviceName: text(each.deviceName),
      minutes: count(each.minutes),
      startedAt: text(each.startedAt),
      endedAt: text(each.endedAt),
    })),
    topAgents: readList(raw.topAgents, (each) => ({
      id: text(each.id),
      displayName: text(each.displayName),
      messageCount: count(each.messageCount),
    })),
  };
}

const readTopAgent = (raw: Loose): DashboardTopAgent => ({
  id: text(raw.id),
  displayName: text(raw.displayName),
  agentCount: count(raw.agentCount),
  owners: readList(raw.owners, (each) => ({ ownerName: text(each.ownerName), agentCount: count(each.agentCount) })),
  messageCount: count(raw.messageCount),
  userCount: count(raw.userCount),
  conversationCount: count(raw.conversationCount),
});

export function readDashboardOperations(answer: unknown): DashboardOperations {
  const raw = fieldsOf(answer);
  const { kpis } = raw;
  if (!isRecord(kpis)) throw new Error('The answer holds no figures.');
  const { platforms, inviteChannels } = fieldsOf(raw.filterOptions);
  return {
    kpis: {
      todayOnlineUsers: count(kpis.todayOnlineUsers),
      activeUsers7d: count(kpis.activeUsers7d),
      onlinePeakToday: count(kpis.onlinePeakToday),
      averageOnlineMinutes: count(kpis.averageOnlineMinutes),
      todayChatUsers: count(kpis.todayChatUsers),
      todayMessages: count(kpis.todayMessages),
      todayNewUsers: count(kpis.todayNewUsers),
      totalUsers: count(kpis.totalUsers),
      windowMessages: count(kpis.windowMessages),
      windowActiveConversations: count(kpis.windowActiveConversations),
      averageMessagesPerChatUser: count(kpis.averageMessagesPerChatUser),
    },
    retention: readList(raw.retention, (each) => ({
      key: text(each.key),
      label: text(each.label),
      rate: count(each.rate),
      users: count(each.users),
      baseUsers: count(each.baseUsers),
    })),
    filters: { days: number(fieldsOf(raw.filters).days, records(raw.onlineTrend).length) },
    onlineTrend: readList(raw.onlineTrend, (each) => ({
      day: text(each.day),
      onlineUsers: count(each.onlineUsers),
      chatUsers: count(each.chatUsers),
    })),
    activityComposition: readList(raw.activityComposition, (each) => ({
      key: text(each.key),
      label: text(each.label),
      userCount: count(each.userCount),
    })),
    hourlyOnline: readList(raw.hourlyOnline, (each) => ({
      hour: count(each.hour),
      userCount: count(each.userCount),
      totalOnlineMinutes: count(each.totalOnlineMinutes),
    })),
    weeklyFrequency: readList(raw.weeklyFrequency, (each) => ({
      activeDays: count(each.activeDays),
      userCount: count(each.userCount),
    })),
    topAgents: readList(raw.topAgents, readTopAgent),
    userRows: readList(raw.userRows, readUserRow),
    pagination: isRecord(raw.pagination) ? readPagination(raw.pagination) : undefined,
    filterOptions: {
      platforms: texts(platforms).filter(Boolean),
      inviteChannels: readList(inviteChannels, (each) =>
        hasTexts(each, 'id') ? { id: each.id, name: text(each.name, each.id) } : undefined,
      ),
    },
  };
}

export function readMetricDetail(answer: unknown): DashboardMetricDetail {
  const raw = fieldsOf(answer);
  return {
    title: text(raw.title),
    category: text(raw.category),
    description: text(raw.description),
    summary: readList(raw.summary, ({ label, value }) => ({
      label: text(label),
      value: numberOrNull(value) ?? text(value),
    })),
    columns: readList(raw.columns, (each) =>
      hasTexts(each, 'key') ? { key: each.key, label: text(each.label), align: optionalText(each.align) } : undefined,
    ),
    rows: records(raw.rows),
    pagination: readPagination(raw.pagination),
  };
}
