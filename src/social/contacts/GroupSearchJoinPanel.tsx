import { useMutation, useQuery } from '@tanstack/react-query';
import { Search } from 'lucide-react';
import { groupSearchQuery, joinGroupMutation } from '#conversations/group/groupQueries.ts';
import { messageOf } from '#core/lib/messageOf.ts';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { GroupAvatar } from '#shell/ui/GroupAvatar.tsx';
import { SearchField } from '#shell/ui/SearchField.tsx';
import { SearchNote } from './SearchNote.tsx';
import type { SearchText } from './useContactSearch.ts';

interface GroupSearchJoinPanelProps {
  search: SearchText;
  testId: string;
  onJoinedGroup: (conversationId: string) => void;
}

/** Finds a group by its number and joins it. */
export function GroupSearchJoinPanel({ search, testId, onJoinedGroup }: GroupSearchJoinPanelProps) {
  const number = search.value.trim();
  const isNumber = /^\d+$/.test(number);

  const { data: group, isLoading, error } = useQuery({ ...groupSearchQuery(number), enabled: isNumber });
  const join = useMutation(joinGroupMutation);

  return (
    <section data-testid={testId}>
      <SearchField {...search} placeholder="输入群聊 ID" inputMode="numeric" data-testid="msg-group-search-input" />
      {number && !isNumber && <SearchNote testId="msg-group-search-invalid">请输入数字群聊 ID</SearchNote>}
      {isLoading && <SearchNote isLoading>搜索中...</SearchNote>}
      {(error || group === null) && (
        <SearchNote testId="msg-group-search-empty">
          {error ? messageOf(error, '群聊搜索失败，请稍后再试') : '没找到相关群聊'}
        </SearchNote>
      )}
      {group && (
        <div
          data-testid="msg-group-search-result"
          className="bg-surface mt-3 flex items-center gap-3 rounded-2xl border p-3"
        >
          <GroupAvatar src={group.avatarUrl} name={group.name ?? '群聊'} size="lg" />
          <span className="min-w-0 flex-1">
            <span className="text-md block truncate font-medium">{group.name}</span>
            <span className="text-muted block truncate text-xs tabular-nums">
              ID: {group.publicNumericId} · {group.memberCount}人
            </span>
            <span className="text-muted flex items-center gap-1 text-xs">
              <Search size={12} aria-hidden="true" />
              允许被搜索
            </span>
          </span>
          <Button
            size="sm"
            data-testid={`msg-group-search-join-${group.id}`}
            disabled={join.isPending}
            onClick={() => join.mutate(group.id, { onSuccess: () => onJoinedGroup(group.id) })}
          >
            {join.isPending ? '加入中...' : '加入群聊'}
          </Button>
        </div>
      )}
      {join.error && (
        <FormError data-testid="msg-group-search-join-error" className="mt-3">
          {messageOf(join.error, '加入群聊失败，请稍后再试')}
        </FormError>
      )}
    </section>
  );
}
