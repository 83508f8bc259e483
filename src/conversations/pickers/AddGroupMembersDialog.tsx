import { useMutation, useQuery } from '@tanstack/react-query';
import { UserRoundPlus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { addMembersMutation } from '#conversations/group/groupQueries.ts';
import { buildGroupMemberKeySet, isExistingGroupMember } from '#core/messages/groupMembers.ts';
import { groupMembersQueryOptions } from '#core/messages/queries.ts';
import type { Conversation } from '#core/messages/types.ts';
import type { OwnedAgent } from '#shell/ownUser.ts';
import { buildContactPickerSections, type ContactPickerItem, idsOfContacts } from './contactSections.ts';
import { TwoPanePicker } from './TwoPanePicker.tsx';

interface AddGroupMembersDialogProps {
  isOpen: boolean;
  onClose: () => void;
  conversationId: string;
  conversations: readonly Conversation[];
  myCharacters: readonly OwnedAgent[];
}

/** Brings people and characters into a group. Those who are in it already are shown with a tick. */
export function AddGroupMembersDialog(props: AddGroupMembersDialogProps) {
  const { isOpen, onClose, conversationId, conversations, myCharacters } = props;
  const add = useMutation(addMembersMutation(conversationId));
  const [selected, setSelected] = useState<readonly ContactPickerItem[]>([]);
  const { data } = useQuery({ ...groupMembersQueryOptions(conversationId), enabled: isOpen && conversationId !== '' });

  const sections = useMemo(() => {
    const memberKeys = buildGroupMemberKeySet(data?.members ?? []);
    return buildContactPickerSections(conversations, { ownCharacters: myCharacters }).map((section) => ({
      ...section,
      items: section.items.map((item) => ({ ...item, isTaken: isExistingGroupMember(item, memberKeys) })),
    }));
  }, [conversations, myCharacters, data]);

  return (
    <TwoPanePicker
      isOpen={isOpen}
      onClose={onClose}
      testIdPrefix="add-group-members"
      texts={{
        title: '添加群成员',
        close: '关闭添加群成员浮层',
        back: '返回成员页',
        search: '搜索联系人',
        empty: '暂无可选联系人',
        chosen: '已选联系人',
        noneChosen: '选择联系人后会显示在这里',
        cancel: '取消',
        confirm: '完成',
        failed: '添加群成员失败，请稍后再试',
      }}
      sections={sections}
      selected={selected}
      onSelect={setSelected}
      summary={`${selected.length} 人`}
      mobileSummary={`已选择 ${selected.length} 人`}
      emblem={<UserRoundPlus size={20} className="text-muted" />}
      mutation={add}
      target={selected.length > 0 ? idsOfContacts(selected) : undefined}
    />
  );
}
