import { randomUUID } from 'node:crypto';
import type { DiscoverTemplate } from '#core/api/agents.ts';
import { say, timeText, type Text } from '../server/context.ts';
import { refuse } from '../server/refusal.ts';
import { collection } from '../server/store.ts';
import { characters, type Character } from './characters.ts';
import { mainConversation } from './conversations.ts';
import { befriend } from './friendships.ts';
import type { NewMessage } from './messages.ts';
import type { User } from './users.ts';

/** A character that anybody can make their own. */
export interface Template {
  id: string;
  characterId: string;
  isOfficial: boolean;
  visibility: string;
  category: Text;
  claimCount: number;
}

export const templates = collection<Template>('templates');

/** Whether one of these places, a list with commas like a template's `visibility`, shows the template. */
export const isShownIn = (places: string, { visibility }: Template): boolean =>
  visibility.split(',').some((place) => places.split(',').includes(place));

/** Those that a user may see and start: what is not on show is for the creator of its character alone. */
export const templatesFor = (user?: User): Template[] =>
  templates.all().filter((template) => {
    const character = characters.get(template.characterId);
    return character && (isShownIn('public,onboarding', template) || (user && character.ownerId === user.id));
  });

export const templateFor = (user: User, id: string): Template =>
  templatesFor(user).find((template) => template.id === id) ?? refuse(404, 'NOT_FOUND', '这个角色不存在或已下架');

export function templateView({ id, characterId, isOfficial, category, claimCount, visibility }: Template) {
  const { name, avatarUrl, coverUrl, tags, tagline, publicIntro } = characters.need(characterId);
  return {
    id,
    name: say(name),
    avatarUrl,
    coverUrl,
    tags: tags.map(say),
    tagline: say(tagline),
    description: say(publicIntro),
    category: say(category),
    visibility,
    isOfficial,
    claimCount,
  } satisfies DiscoverTemplate & { visibility: string };
}

/** Gives a user a character of their own, made after a template, as a friend to talk with. */
export function adopt(user: User, template: Template): Character {
  const { sharedWith, ...model } = characters.need(template.characterId);
  const made = characters.put({
    ...model,
    id: randomUUID(),
    ownerId: user.id,
    templateId: template.id,
    isPublic: false,
    createdAt: timeText(),
  });
  templates.patch(template.id, { claimCount: template.claimCount + 1 });
  befriend({ kind: 'user', id: user.id }, { kind: 'agent', id: made.id });
  mainConversation(user.id, { kind: 'agent', id: made.id });
  return made;
}

/** A message in which the user picks among recommended characters. */
export function offerCharacters(): NewMessage {
  const presets = templatesFor()
    .slice(0, 4)
    .flatMap(({ id, characterId }) => {
      const character = characters.get(characterId);
      if (!character) return [];
      const { name, tagline, avatarUrl, coverUrl, tags } = character;
      return {
        id,
        slug: character.id,
        name: say(name),
        tagline: say(tagline),
        avatarUrl,
        coverUrl,
        tags: tags.map(say),
      };
    });
  return {
    sender: { kind: 'system', id: 'system' },
    contentType: 'character_preset_card_group',
    content: JSON.stringify({ selectionId: randomUUID(), status: 'pending', createdAt: timeText(), presets }),
  };
}
