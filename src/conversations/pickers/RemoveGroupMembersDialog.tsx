import { useMutation } from '@tanstack/react-query';
import { UserRoundMinus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { removeMembersMutation } from '#conversations/group/groupQueries.ts';
import type { PickerItem } from './contactSections.ts';
import { TwoPanePicker } from './TwoPanePicker.tsx';

interface RemovableMember {
  id: string;
  name: string;
  avatar: string | null;
  isAgent: boolean;
}

interface RemoveGroupMembersDialogProps {
  isOpen: boolean;
  onClose: () => void;
  conversationId: string;
  members: readonly RemovableMember[];
}

/** Takes members out of a group, one after another. Whoever is out leaves the selection, so that a retry goes on. */
export function RemoveGroupMembersDialog({ isOpen, onClose, conversationId, members }: RemoveGroupMembersDialogProps) {
  const [selected, setSelected] = useState<readonly PickerItem[]>([]);
  const sections = useMemo(() => {
    const items = members.map(({ id, name, avatar, isAgent }) => ({
      selectionKey: id,
      label: name,
      sublabel: isAgent ? 'Agent 成员' : '真人成员',
      avatarUrl: avatar,
    }));
    return [{ id: 'members', items }];
  }, [members]);

  const deselect = (memberId: string) =>
    setSelected((chosen) => chosen.filter(({ selectionKey }) => selectionKey !== memberId));
  const remove = useMutation(removeMembersMutation(conversationId, deselect));

  return (
    <TwoPanePicker
      isOpen={isOpen}
      onClose={onClose}
      testIdPrefix="remove-group-members"
      texts={{
        title: '移除群成员',
        close: '关闭移除群成员浮层',
        back: '返回成员页',
        search: '搜索群成员',
        empty: '暂无可移除成员',
        chosen: '待移除成员',
        noneChosen: '选择群成员后会显示在这里',
        cancel: '取消',
        confirm: '移除',
        failed: '移除群成员失败，请稍后再试',
      }}
      sections={sections}
      selected={selected}
      onSelect={setSelected}
      isDestructive
      searchByNameOnly
      summary={`${selected.length} 人`}
      mobileSummary={`已选择 ${selected.length} 人`}
      emblem={<UserRoundMinus size={20} className="text-muted" />}
      mutation={remove}
      target={selected.length > 0 ? selected.map(({ selectionKey }) => selectionKey) : undefined}
    />
  );
}
