import { randomUUID } from 'node:crypto';
import {
  characterFor,
  characters,
  characterView,
  shareableCharacterFor,
  type Character,
} from '../../records/characters.ts';
import { conversations, mainConversation, systemMessage } from '../../records/conversations.ts';
import { befriend, friendshipOf, friendships, friendshipsOf, type Principal } from '../../records/friendships.ts';
import { adopt, templates, templateView } from '../../records/templates.ts';
import { users, type User } from '../../records/users.ts';
import { scriptOf } from '../../demo/data.ts';
import { addMessage } from '../../records/messages.ts';
import { deliver } from '../../characters/write.ts';
import { now, say, timeText } from '../../server/context.ts';
import { filled, pick, text, type Loose } from '../../server/read.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';
import { avatarFrom } from '../profile/account.ts';
import { bindingView } from '../../records/wechat.ts';

const formFields = [
  'name',
  'gender',
  'worldId',
  'settingPrompt',
  'relationshipPrompt',
  'appearanceDescription',
  'speechStyleGuide',
  'forbiddenBehaviors',
  'firstMessageContent',
  'voiceId',
  'avatarUrl',
  'avatarVariants',
  'coverUrl',
  'coverCrop',
  'backgroundImageUrl',
  'isPublic',
  'publicIntro',
] as const;

const mayBeNull = ['gender', 'avatarUrl', 'avatarVariants', 'coverUrl', 'coverCrop', 'backgroundImageUrl'];

/** The fields that a form sent; null clears a text. */
const fieldsIn = (body: Loose): Partial<Character> =>
  Object.fromEntries(
    Object.entries(pick<Character, (typeof formFields)[number]>(body, formFields)).map(([name, value]) => [
      name,
      value ?? (mayBeNull.includes(name) ? null : ''),
    ]),
  );

const own = (user: User, id: string): Character => {
  const character = characters.need(id);
  return character.ownerId === user.id ? character : refuse(403, 'FORBIDDEN', '只有创建者可以修改这个角色');
};

const ownedBy = (user: User): Character[] => characters.all().filter(({ ownerId }) => ownerId === user.id);

function detailFor(user: User, character: Character) {
  const friendship = friendshipOf({ kind: 'user', id: user.id }, { kind: 'agent', id: character.id });
  return {
    ...characterView(character, user.id),
    friendshipStatus: friendship?.status ?? 'none',
    relationship: friendship ? { id: friendship.id, relationshipStatus: friendship.status } : null,
    relation: { kind: 'agent', status: character.ownerId === user.id ? 'owner' : (friendship?.status ?? 'stranger') },
    wechatBinding: bindingView(user.id, character.id),
    desktopPresence: null,
  };
}

export const characterRoutes = userRoutes({
  'GET /characters': ({ user }) => ({ characters: ownedBy(user).map((each) => characterView(each, user.id)) }),
  'GET /agents': ({ user }) => ({ data: ownedBy(user).map((each) => characterView(each, user.id)) }),
  'GET /users/me/agents': ({ user }) => ({ agents: ownedBy(user).map((each) => characterView(each, user.id)) }),
  'GET /characters/templates': () => ({ templates: templates.all().map(templateView) }),

  'POST /characters': ({ user, body }) => {
    const name = filled(body['name']) ?? refuse(400, 'NAME_MISSING', '请给角色起个名字');
    const character = characters.put({
      gender: null,
      avatarUrl: null,
      avatarVariants: null,
      coverUrl: null,
      tagline: '',
      publicIntro: '',
      tags: [],
      settingPrompt: '',
      relationshipPrompt: '',
      speechStyleGuide: '',
      appearanceDescription: '',
      firstMessageContent: { zh: '你好呀，我在。', en: 'Hello, I’m here.' },
      voiceId: '',
      isPublic: false,
      presence: 'online',
      ...fieldsIn(body),
      id: randomUUID(),
      ownerId: user.id,
      name,
      createdAt: timeText(),
    });
    befriend({ kind: 'user', id: user.id }, { kind: 'agent', id: character.id });
    mainConversation(user.id, { kind: 'agent', id: character.id });
    return { character: characterView(character, user.id) };
  },

  'GET /characters/:id': ({ user, params }) => ({ agent: detailFor(user, characterFor(user, params.id)) }),
  'GET /agents/:id': ({ user, params }) => ({ agent: detailFor(user, characterFor(user, params.id)) }),
  'PATCH /characters/:id': ({ user, params, body }) => void characters.patch(own(user, params.id).id, fieldsIn(body)),
  'PATCH /agents/:id': ({ user, params, body }) => void characters.patch(own(user, params.id).id, fieldsIn(body)),
  'POST /characters/:id/avatar': ({ user, params, body }) => {
    const { id } = own(user, params.id);
    return characterView(characters.patch(id, avatarFrom(user, body)), user.id);
  },
  'DELETE /characters/:id': ({ user, params }) => {
    const { id, name } = own(user, params.id);
    const self: Principal = { kind: 'agent', id };
    // Its conversations stay readable under its name.
    for (const { id: conversationId, type, members } of conversations.all()) {
      if (type === 'private' && members.some((member) => member.id === id))
        conversations.patch(conversationId, { name });
    }
    for (const friendship of friendshipsOf(self)) friendships.delete(friendship.id);
    characters.delete(id);
  },

  'GET /characters/:id/timeline': ({ user, params }) => {
    const character = characterFor(user, params.id);
    const day = scriptOf(character.script)?.lines['day'] ?? [];
    const hoursAgo = [1, 4, 9, 14];
    return {
      events: day.map((line, i) => ({
        time: timeText(now() - (hoursAgo[i] ?? 20) * 60 * 60 * 1000),
        activity: say(line),
      })),
    };
  },

  'GET /characters/:id/settings': ({ user, params }) => ({ settings: own(user, params.id).settings ?? {} }),
  'PATCH /characters/:id/settings': ({ user, params, body }) => {
    const { id, settings } = own(user, params.id);
    return { settings: characters.patch(id, { settings: { ...settings, ...body } }).settings };
  },
  'GET /characters/:id/proactive-settings': ({ user, params }) => ({
    settings: own(user, params.id).proactiveSettings ?? {},
  }),
  'PATCH /characters/:id/proactive-settings': ({ user, params, body }) => {
    const { id, proactiveSettings } = own(user, params.id);
    return {
      settings: characters.patch(id, { proactiveSettings: { ...proactiveSettings, ...body } }).proactiveSettings,
    };
  },

  'GET /agents/:id/edit-context': ({ user, params }) => ({
    agent: characterView(own(user, params.id), user.id),
    editPermission: 'creator',
    personalizationOverride: null,
  }),
  'PATCH /agents/:id/personalization-override': ({ user, params, body }) =>
    void characters.patch(own(user, params.id).id, fieldsIn(body)),
  'POST /agents/:id/start-conversation': ({ user, params }) => ({
    conversationId: mainConversation(user.id, { kind: 'agent', id: characterFor(user, params.id).id }).id,
  }),

  'GET /templates': ({ query }) => {
    const { visibility, category, q } = query;
    const found = templates
      .all()
      .filter((template) => !visibility || template.visibility.split(',').some((each) => visibility.includes(each)))
      .map(templateView)
      .filter((template) => !category || template.category === category)
      .filter(
        ({ name, tagline, tags }) => !q || [name, tagline, ...tags].join(' ').toLowerCase().includes(q.toLowerCase()),
      );
    const start = Number(query['cursor'] ?? 0);
    const end = start + Number(query['limit'] ?? 20);
    return { templates: found.slice(start, end), ...(end < found.length && { nextCursor: String(end) }) };
  },
  'POST /templates/:id/instantiate': ({ user, params }) => {
    const character = adopt(user, templates.need(params.id));
    return { conversationId: mainConversation(user.id, { kind: 'agent', id: character.id }).id };
  },

  /** The character comes to a friend as an invitation, in the conversation of the two. */
  'POST /share/character': ({ user, body }) => {
    const friend = users.need(text(body['targetUserId']));
    if (friend.id === user.id) return refuse(400, 'SELF', '不能分享给自己');
    const character = shareableCharacterFor(user, text(body['characterId']));
    // A card of a public character is no lasting right: it ends when the creator makes the character private.
    if (!character.isPublic)
      characters.patch(character.id, { sharedWith: [...new Set(character.sharedWith).add(friend.id)] });
    const conversation = mainConversation(user.id, { kind: 'user', id: friend.id });
    const card = { characterId: character.id, characterName: say(character.name), avatarUrl: character.avatarUrl };
    const content = JSON.stringify({ ...card, tagline: say(character.tagline) });
    deliver(conversation, addMessage(conversation.id, systemMessage(content, 'character_invitation')));
    return { conversationId: conversation.id };
  },
});
