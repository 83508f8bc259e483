/*
 * Shows a button to the WeChat transcript while the thread's last message is recent, and renders
 * nothing otherwise.
 */
import { ChevronRight, MessagesSquare } from 'lucide-react';
import type { WechatThread } from '#core/messages/types.ts';
import { serviceNow } from '#core/status/serviceClock.ts';

/**
 * Three hours in milliseconds, 10,800,000.
 */
const RECENT_WECHAT_WINDOW_MS = 3 * 60 * 60_000;

/**
 * Both ends of the window count: an age of zero or of exactly three hours is recent. A time ahead
 * of `now` gives a negative age and is not. A time that can't be parsed gives NaN, which fails
 * both comparisons, so it needs no check of its own.
 */
export function isRecentWechatActivity(time: string | null | undefined, now = serviceNow()): boolean {
  const age = now - Date.parse(time ?? '');
  return age >= 0 && age <= RECENT_WECHAT_WINDOW_MS;
}

/** Over a chat whose two sides have just talked in WeChat: leads to what they said there. */
export const RecentWechatEntry = ({ thread, onOpen }: { thread: WechatThread; onOpen: () => void }) =>
  isRecentWechatActivity(thread.lastMessageAt) && (
    <button
      type="button"
      data-testid="chat-open-wechat-transcript"
      onClick={onOpen}
      className="bg-surface hover:bg-raised flex w-full shrink-0 items-center gap-3 border-b px-4 py-2.5 text-left transition-colors md:px-6"
    >
      <span className="bg-wechat grid size-7 shrink-0 place-items-center rounded-lg text-black/80">
        <MessagesSquare size={16} />
      </span>
      <span className="min-w-0 flex-1">
        <span className="text-2sm block font-medium">微信记录</span>
        {thread.lastMessagePreview?.trim() && (
          <span className="text-muted block truncate text-xs">{thread.lastMessagePreview.trim()}</span>
        )}
      </span>
      <ChevronRight size={16} className="text-faint shrink-0" />
    </button>
  );
