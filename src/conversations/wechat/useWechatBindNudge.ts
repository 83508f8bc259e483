import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useGivenHints } from '#conversations/chat/pageHints.ts';
import { localValue } from '#core/device/localValue.ts';
import { messagesQueryOptions } from '#core/messages/queries.ts';
import type { MessagePage } from '#core/messages/types.ts';
import { useNotice } from '#shell/ui/useNotice.ts';

const WECHAT_NUDGE_MIN_USER_MESSAGES = 10;
const WECHAT_NUDGE_MAX_PER_DAY = 2;
const WECHAT_NUDGE_VISIBLE_MS = 5000;

const hasMuchToSay = ({ messages }: MessagePage) =>
  messages.filter(({ role }) => role === 'user').length > WECHAT_NUDGE_MIN_USER_MESSAGES;

/** How often a character was recommended today, by UTC. */
const todaysCount = (characterId: string) =>
  localValue(
    `wechat-bind-nudge:${characterId}:${new Date().toISOString().slice(0, 10)}`,
    { read: Number, write: String },
    0,
  );
const getWechatNudgeCount = (characterId: string) => todaysCount(characterId).get();
const incrementWechatNudgeCount = (characterId: string) =>
  todaysCount(characterId).set(getWechatNudgeCount(characterId) + 1);

interface WechatBindNudgeOptions {
  conversationId: string;
  characterId: string | null | undefined;
  /** Undefined until it is known. */
  hasActiveWechatBinding: boolean | undefined;
}

/** Now and then invites a user who talks a lot with a character to bring it into WeChat. */
export function useWechatBindNudge(options: WechatBindNudgeOptions) {
  const { conversationId, characterId, hasActiveWechatBinding } = options;
  const { data: isTalkative } = useQuery({
    ...messagesQueryOptions(conversationId),
    enabled: false,
    select: hasMuchToSay,
  });
  const isDue = isTalkative && hasActiveWechatBinding === false;
  const givenHints = useGivenHints();
  const [guideBubble, showBubble] = useNotice(WECHAT_NUDGE_VISIBLE_MS);

  useEffect(() => {
    if (!isDue || !characterId || givenHints.has('wechat-bind')) return;
    givenHints.add('wechat-bind');
    if (getWechatNudgeCount(characterId) >= WECHAT_NUDGE_MAX_PER_DAY) return;
    incrementWechatNudgeCount(characterId);
    showBubble('点这里让角色进入你的微信 👆');
  }, [isDue, characterId, givenHints, showBubble]);

  return { guideBubble, closeGuideBubble: () => showBubble(null) };
}
