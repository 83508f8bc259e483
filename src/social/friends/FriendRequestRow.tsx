import { Clock } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { FriendshipRequest, RequestDirection } from '#core/api/friends.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { counterpartOf, friendRequestStatusBadge, isPending } from './friendRequests.ts';
import { type Party, type PartyResolver, placeholderName } from './useFriendRequestPartyNames.ts';

interface RequestActions {
  request: FriendshipRequest;
  view: RequestDirection;
  onAccept: (requestId: string) => void;
  onReject: (requestId: string) => void;
}

interface FriendRequestRowProps extends RequestActions {
  resolver: PartyResolver;
  onOpenProfile: (kind: string, id: string) => void;
}

const defaultMessages = { received: '请求加为好友', sent: '已发送好友请求' };
const toneClasses = { green: 'tag-success', muted: 'tag-neutral text-muted', neutral: 'tag-neutral' };

function useParty(resolver: PartyResolver, kind: string, id: string): Party | undefined {
  const [party, setParty] = useState<Party>();
  useEffect(() => {
    let isWanted = true;
    void resolver(kind, id).then((found) => isWanted && setParty(found));
    return () => {
      isWanted = false;
    };
  }, [resolver, kind, id]);
  return party;
}

const initialsOf = (name: string) => Array.from(name).slice(0, 2).join('').toUpperCase();

export function FriendRequestRow({ resolver, onOpenProfile, ...actions }: FriendRequestRowProps) {
  const { request, view } = actions;
  const { kind, id } = counterpartOf(request, view);
  const party = useParty(resolver, kind, id);
  const name = party?.name ?? placeholderName(kind, id);
  const profileLink = { disabled: kind !== 'user' && kind !== 'agent', onClick: () => onOpenProfile(kind, id) };
  const createdAt = new Date(request.createdAt);

  return (
    <div className="flex flex-wrap items-center gap-3 px-4 py-3">
      <button
        type="button"
        aria-label={name}
        data-testid={`friend-request-avatar-${request.id}`}
        {...profileLink}
        className="bg-accent-soft text-accent grid size-10 shrink-0 place-items-center self-start overflow-hidden rounded-full text-xs font-medium"
      >
        {party?.avatarUrl ? <Avatar src={party.avatarUrl} name={name} size="lg" /> : initialsOf(party?.name ?? id)}
      </button>
      <div className="min-w-0 flex-1 basis-36">
        <button
          type="button"
          data-testid={`friend-request-name-${request.id}`}
          {...profileLink}
          className="text-md block max-w-full truncate font-medium"
        >
          {name}
        </button>
        <p className="text-2sm text-muted wrap-anywhere">{request.message || defaultMessages[view]}</p>
        <p className="text-2xs text-muted mt-1 flex flex-wrap items-center gap-x-2">
          {kind && <span className="tag tag-neutral tag-soft tag-sm max-w-full truncate">{kind}</span>}
          {!Number.isNaN(createdAt.getTime()) && createdAt.toLocaleDateString()}
        </p>
      </div>
      <div className="ml-auto flex items-center gap-2">
        <RequestStatus {...actions} />
      </div>
    </div>
  );
}

function RequestStatus({ request, view, onAccept, onReject }: RequestActions) {
  const { id, status } = request;
  const { label, tone } = friendRequestStatusBadge(status, view);
  if (!isPending(request)) {
    return (
      <span data-testid={`friend-request-status-${id}`} className={`tag tag-soft ${toneClasses[tone]}`}>
        {label}
      </span>
    );
  }
  if (view === 'sent') {
    return (
      <span className="text-muted flex items-center gap-1 text-xs">
        <Clock aria-hidden="true" size={14} />
        {label}
      </span>
    );
  }
  return (
    <>
      <Button size="sm" data-testid={`friend-request-accept-${id}`} onClick={() => onAccept(id)}>
        接受
      </Button>
      <Button size="sm" variant="outline" data-testid={`friend-request-reject-${id}`} onClick={() => onReject(id)}>
        拒绝
      </Button>
    </>
  );
}
