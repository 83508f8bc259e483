import { useQuery } from '@tanstack/react-query';
import { Users } from 'lucide-react';
import { useEffect } from 'react';
import type { CharacterRelationship } from '#core/messages/types.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { LogoutButton } from '#shell/layout/LogoutButton.tsx';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { characterProfilePath, paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { EmptyState } from '#shell/ui/EmptyState.tsx';
import { GrowingRows } from '#shell/ui/GrowingRows.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { useOpenCharacterChat } from '#social/useOpenCharacterChat.ts';
import { relationshipsQueryOptions } from './friendQueries.ts';
import { describeLastInteraction, sourceSceneLabel } from './relationshipTexts.ts';

/** The characters that the user is friends with. */
export function ProfileFriendsPage() {
  const navigation = useStackNavigation();
  const friends = useQuery(relationshipsQueryOptions('friend'));

  const friendCount = friends.data?.length;
  useEffect(() => {
    if (friendCount !== undefined) trackEvent('friend_list_viewed', { friendCount });
  }, [friendCount]);

  return (
    <StackPage
      title="AI 好友"
      headerTestId="friends-header-title"
      backButtonTestId="friends-btn-back"
      onBack={() => navigation.back({ fallbackPath: paths.profile })}
      headerRight={<LogoutButton testId="friends-header-logout" />}
    >
      <QueryState
        query={friends}
        loading={
          <p data-testid="friends-loading" className="text-muted flex items-center justify-center gap-2 py-12 text-sm">
            <Spinner />
            加载中
          </p>
        }
        isEmpty={({ length }) => length === 0}
        empty={
          <EmptyState
            testId="friends-empty"
            icon={<Users />}
            title="还没有加过 AI 好友"
            hint="去角色详情页、聊天资料卡或广场里认识一些新角色吧。"
          />
        }
      >
        {(list) => (
          <ListSection>
            <GrowingRows items={list}>
              {(relationship) => <FriendRow key={relationship.id} relationship={relationship} />}
            </GrowingRows>
          </ListSection>
        )}
      </QueryState>
    </StackPage>
  );
}

function FriendRow({ relationship }: { relationship: CharacterRelationship }) {
  const { id, systemCharacter, legacyCharacterId, lastInteractionAt, friendedAt, sourceScene } = relationship;
  const navigation = useStackNavigation();
  const chat = useOpenCharacterChat();
  const name = systemCharacter?.displayName ?? '';
  const facts = [describeLastInteraction(lastInteractionAt || friendedAt), sourceSceneLabel(sourceScene)];

  return (
    <div data-testid={`friends-item-${id}`} className="flex items-center gap-3 px-4 py-3">
      <button
        type="button"
        {...(legacyCharacterId ? navigation.linkTo(characterProfilePath(legacyCharacterId)) : { disabled: true })}
        className="flex min-w-0 flex-1 items-center gap-3 rounded-lg text-left"
      >
        <span aria-hidden="true" className="flex">
          <Avatar src={systemCharacter?.avatarUrl} name={name} size="lg" loading="lazy" />
        </span>
        <span className="min-w-0">
          <span className="flex items-center gap-2">
            <span className="text-md truncate font-medium">{name}</span>
            <span className="tag tag-neutral tag-soft tag-sm shrink-0">好友</span>
          </span>
          <span className="text-muted block text-xs break-keep">{facts.filter(Boolean).join(' · ')}</span>
        </span>
      </button>
      <Button
        size="sm"
        variant="outline"
        data-testid={`friends-item-${id}-message`}
        disabled={chat.isPending}
        onClick={() =>
          chat.mutate({ conversationId: relationship.conversationId, characterId: relationship.systemCharacterId })
        }
      >
        {chat.isPending && <Spinner />}
        聊天
      </Button>
    </div>
  );
}
