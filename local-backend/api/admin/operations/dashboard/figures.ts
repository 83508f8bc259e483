import type { DashboardKpis, DashboardOperations, DashboardTopAgent } from '#core/api/admin/dashboard.ts';
import { characters, type Character } from '../../../../records/characters.ts';
import { senderName } from '../../../../records/messages.ts';
import { templates } from '../../../../records/templates.ts';
import { say } from '../../../../server/context.ts';
import { addDays, hourOf, today } from '../../../../server/days.ts';
import { average, groupBy, sum } from '../../../../server/lists.ts';
import {
  countConversations,
  during,
  hasChatted,
  onlineMinutes,
  peakOf,
  segmentOf,
  wasActive,
  wasOnline,
} from './activity.ts';
import { newToday, type Scope } from './scope.ts';
import { daysOnlineThisWeek } from './userRow.ts';

const TOP_AGENTS = 8;
const segmentLabels = {
  online_chat: '上线且聊天',
  online_only: '只上线未聊天',
  chat_only: '只聊天无设备会话',
  inactive: '窗口期未活跃',
};

export function kpisOf(scope: Scope): DashboardKpis {
  const online = scope.today.filter(wasOnline);
  const sent = scope.inWindow.flatMap((activity) => activity.sent);
  const weekStart = addDays(today(), -6);
  return {
    todayOnlineUsers: online.length,
    activeUsers7d: scope.ever.filter((activity) => wasActive(during(activity, weekStart, today()))).length,
    onlinePeakToday: peakOf(online).online.length,
    averageOnlineMinutes: average(sum(online.map(({ visits }) => onlineMinutes(visits))), online.length),
    todayChatUsers: scope.today.filter(hasChatted).length,
    todayMessages: sum(scope.today.map((activity) => activity.sent.length)),
    todayNewUsers: newToday(scope).length,
    totalUsers: scope.ever.length,
    windowMessages: sent.length,
    windowActiveConversations: countConversations(sent),
    averageMessagesPerChatUser: average(sent.length, scope.inWindow.filter(hasChatted).length),
  };
}

export const onlineTrendOf = ({ days, inWindow }: Scope): DashboardOperations['onlineTrend'] =>
  days.map((day) => {
    const thatDay = inWindow.map((activity) => during(activity, day));
    return { day, onlineUsers: thatDay.filter(wasOnline).length, chatUsers: thatDay.filter(hasChatted).length };
  });

export const compositionOf = ({ inWindow }: Scope): DashboardOperations['activityComposition'] =>
  Object.entries(segmentLabels).map(([key, label]) => ({
    key,
    label,
    userCount: inWindow.filter((activity) => segmentOf(activity) === key).length,
  }));

export const hourlyOnlineOf = ({ inWindow }: Scope): DashboardOperations['hourlyOnline'] =>
  Array.from({ length: 24 }, (_, hour) => {
    const byUser = inWindow
      .map(({ visits }) => visits.filter(({ startedAt }) => hourOf(startedAt) === hour))
      .filter((visits) => visits.length > 0);
    return { hour, userCount: byUser.length, totalOnlineMinutes: sum(byUser.map(onlineMinutes)) };
  });

export function weeklyFrequencyOf({ ever }: Scope): DashboardOperations['weeklyFrequency'] {
  const byDays = groupBy(ever, daysOnlineThisWeek);
  return Array.from({ length: 8 }, (_, activeDays) => ({ activeDays, userCount: byDays.get(activeDays)?.length ?? 0 }));
}

/** A character counts together with those that users made from its template. */
const originOf = (character: Character): Character =>
  characters.get(templates.get(character.templateId)?.characterId) ?? character;

export function topAgentsOf({ inWindow }: Scope): DashboardTopAgent[] {
  const toAgents = inWindow
    .flatMap((activity) => activity.sent)
    .flatMap((sent) => {
      const agent = characters.get(sent.agentId);
      return agent ? { ...sent, agent } : [];
    });
  const entries = [...groupBy(toAgents, ({ agent }) => originOf(agent))].map(([origin, sent]) => {
    const agents = new Set(sent.map(({ agent }) => agent));
    return {
      id: origin.id,
      displayName: say(origin.name),
      agentCount: agents.size,
      owners: [...groupBy(agents, ({ ownerId }) => ownerId)].map(([id, owned]) => ({
        ownerName: id ? senderName({ kind: 'user', id }) : '官方',
        agentCount: owned.length,
      })),
      messageCount: sent.length,
      userCount: new Set(sent.map(({ userId }) => userId)).size,
      conversationCount: countConversations(sent),
    };
  });
  return entries.toSorted((a, b) => b.messageCount - a.messageCount).slice(0, TOP_AGENTS);
}
