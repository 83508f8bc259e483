import { useState } from 'react';
import { getPublicUserProfile } from '#core/api/account.ts';
import { getAgentPublicDetail } from '#core/api/agents.ts';
import { nonEmptyText } from '#core/lib/read.ts';

export interface Party {
  name: string;
  avatarUrl?: string | null;
}

export type PartyResolver = (kind: string, id: string) => Promise<Party>;

const shortId = (id: string) => id.slice(0, 8);

/** Stands for a name that is not known, or not yet. */
export const placeholderName = (kind: string, id: string): string => `${kind}:${shortId(id)}`;

async function fetchParty(kind: string, id: string): Promise<Party> {
  if (kind === 'agent') {
    const { agent } = await getAgentPublicDetail(id);
    return { name: nonEmptyText(agent.displayName) ?? shortId(id), avatarUrl: nonEmptyText(agent.avatarUrl) };
  }
  const { user } = await getPublicUserProfile(id);
  return { name: nonEmptyText(user.nickname) ?? shortId(id), avatarUrl: nonEmptyText(user.avatarUrl) };
}

function createResolver(): PartyResolver {
  const parties = new Map<string, Promise<Party>>();
  return (kind, id) => {
    const key = `${kind}:${id}`;
    const party = parties.get(key) ?? fetchParty(kind, id).catch(() => ({ name: placeholderName(kind, id) }));
    parties.set(key, party);
    return party;
  };
}

/** A request carries only ids. Each party is looked up once for the life of the page, also when that fails. */
export function useFriendRequestPartyNames(): PartyResolver {
  const [resolver] = useState(createResolver);
  return resolver;
}
