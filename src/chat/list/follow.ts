import type { ChatMessage } from '#core/messages/types.ts';

/** When a list follows what is new, and what it says about messages that came while the reader was elsewhere. */

export const NEAR_BOTTOM_THRESHOLD_PX = 96;
export const JUMP_TO_LATEST_THRESHOLD_PX = 320;

type ScrollMetrics = Pick<Element, 'scrollTop' | 'clientHeight' | 'scrollHeight'>;

export const distanceFromBottom = ({ scrollTop, clientHeight, scrollHeight }: ScrollMetrics): number =>
  Math.max(0, scrollHeight - clientHeight - scrollTop);

export const isNearBottom = (metrics: ScrollMetrics, threshold = NEAR_BOTTOM_THRESHOLD_PX): boolean =>
  distanceFromBottom(metrics) <= threshold;

interface UnreadChange {
  currentCount: number;
  shouldTrackAsUnread: boolean;
  latestMessageIdChanged: boolean;
}

export function nextUnreadCount({ currentCount, shouldTrackAsUnread, latestMessageIdChanged }: UnreadChange): number {
  if (!latestMessageIdChanged) return currentCount;
  return shouldTrackAsUnread ? currentCount + 1 : 0;
}

interface JumpConditions {
  unreadMessageCount: number;
  distanceFromBottom: number;
  threshold?: number;
}

export const shouldShowJumpToLatest = (conditions: JumpConditions): boolean =>
  conditions.unreadMessageCount > 0 &&
  conditions.distanceFromBottom >= (conditions.threshold ?? JUMP_TO_LATEST_THRESHOLD_PX);

interface NewestMessage {
  isInitialLoad: boolean;
  isHistoryHydrating: boolean;
  wasHydratingLastRender: boolean;
  isAutoFollowEnabled: boolean;
  latestMessageRole?: ChatMessage['role'];
}

/** How the list goes to a new message; null: it stays where it is. */
export function resolveAutoScrollBehavior(state: NewestMessage): 'auto' | 'smooth' | null {
  if (state.latestMessageRole !== 'user' && !state.isAutoFollowEnabled) return null;
  return state.isInitialLoad || state.isHistoryHydrating || state.wasHydratingLastRender ? 'auto' : 'smooth';
}
