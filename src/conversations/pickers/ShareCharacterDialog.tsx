/*
 * Lets the user send one character to one friend by handing the shared picker its texts, its
 * contacts and a mutation. Conversations become sections, a tap fills the selection held here, and
 * the selected item supplies the target user id. The picker runs the mutation, closes and clears
 * the selection, and only then does the conversation id from the answer go to `onShared`.
 */
import { useMutation } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import type { Conversation } from '#core/messages/types.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { shareCharacterMutation } from '../chat/conversationQueries.ts';
import { buildContactPickerSections, type ContactPickerItem } from './contactSections.ts';
import { TwoPanePicker } from './TwoPanePicker.tsx';

/**
 * The keys double as the `shareType` that goes out in the request, so renaming one changes more
 * than a text.
 */
const kinds = {
  template: { title: '分享模板', description: '将角色的模板分享给好友，对方可以基于模板创建自己的角色。' },
  with_memory: { title: '分享角色', description: '将包含当前记忆的角色分享给好友。' },
};

interface ShareCharacterDialogProps {
  isOpen: boolean;
  onClose: () => void;
  characterId: string;
  characterName: string;
  characterAvatarUrl?: string | null;
  shareType: keyof typeof kinds;
  conversations: readonly Conversation[];
  /** Gets the chat in which the friend finds the character. */
  onShared: (conversationId: string) => void;
}

/** Sends a character to a friend. */
export function ShareCharacterDialog(props: ShareCharacterDialogProps) {
  const { isOpen, onClose, characterId, characterName, shareType, conversations } = props;
  const { chat } = useI18n();
  const [selected, setSelected] = useState<readonly ContactPickerItem[]>([]);
  // `isSingle` keeps the list to one item at most, so this is the whole choice, or undefined. A
  // chosen character has no `peerUserId`, which leaves `target` undefined and confirming disabled.
  const [friend] = selected;
  // The picker memoizes its search on this array, so a new one on each render would filter again
  // each time.
  const sections = useMemo(
    () => buildContactPickerSections(conversations, { sharedCharacter: { id: characterId, name: characterName } }),
    [conversations, characterId, characterName],
  );
  const share = useMutation(shareCharacterMutation);

  return (
    <TwoPanePicker
      isOpen={isOpen}
      onClose={onClose}
      testIdPrefix="share-character"
      texts={{
        ...kinds[shareType],
        close: '关闭分享浮层',
        back: chat.return_to_messages,
        search: '搜索联系人',
        empty: '暂无可分享的联系人',
        chosen: '分享给',
        noneChosen: '选择联系人后会显示在这里',
        cancel: chat.cancel,
        confirm: '确定',
        failed: '分享失败，请稍后再试',
      }}
      sections={sections}
      selected={selected}
      onSelect={setSelected}
      isSingle
      summary={friend?.label ?? '未选择'}
      mobileSummary={friend ? `分享给：${friend.label}` : '未选择联系人'}
      emblem={<Avatar src={props.characterAvatarUrl} name={characterName} />}
      note="分享后，对方将在你们的聊天中收到角色卡片，点击即可查看角色详情。"
      mutation={share}
      target={friend?.peerUserId ? { characterId, shareType, targetUserId: friend.peerUserId } : undefined}
      onConfirmed={({ conversationId }) => props.onShared(conversationId)}
    />
  );
}
