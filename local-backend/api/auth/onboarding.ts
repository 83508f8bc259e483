import { randomUUID } from 'node:crypto';
import { demoWorld } from '../../demo/data.ts';
import { adopt, offerCharacters, templates } from '../../records/templates.ts';
import { conversationFor, mainConversation, tellMembers } from '../../records/conversations.ts';
import { addMessage, messages, type Message } from '../../records/messages.ts';
import { users, type Gate, type User } from '../../records/users.ts';
import { characters } from '../../records/characters.ts';
import { now, say, timeText } from '../../server/context.ts';
import { filled, isRecord, parseJson, pick, text, texts, type Loose } from '../../server/read.ts';
import { refuse } from '../../server/refusal.ts';
import { openRoutes, userRoutes } from '../../server/router.ts';
import { callerOf, guests, guestToken, type Guest } from '../../server/sessions.ts';
import { hashToken, randomToken } from '../../server/secrets.ts';
import { collection } from '../../server/store.ts';

/** Answers given before there is an account. The token that the device holds is known here by its hash alone. */
interface Draft {
  id: string;
  deviceFingerprint: string;
  form: Loose;
}

const drafts = collection<Draft>('drafts');
const DAY = 24 * 60 * 60 * 1000;
const TRIAL_MESSAGES = 10;

const draftOf = (token: unknown): Draft =>
  drafts.get(hashToken(text(token))) ?? refuse(404, 'DRAFT_NOT_FOUND', 'This draft is gone.');

/** The answers that belong to a user's profile. */
const profileIn = (form: Loose): Partial<User> => ({
  ...pick<User, 'nickname' | 'gender' | 'interestTags' | 'avatarUrl'>(form, ['nickname', 'gender', 'interestTags']),
  ...(form['gender'] === 'undisclosed' && { gender: 'unspecified' }),
  ...(filled(form['avatarUrl']) && { avatarUrl: text(form['avatarUrl']), avatarVariants: null }),
});

const done: Gate = { action: 'allow_pass', stage: 'completed' };
const toPick: Gate = { action: 'pick_character', stage: 'pick' };

export const guestView = ({ id, remaining }: Guest) => ({
  guestAccountId: id,
  nickname: say(demoWorld.users.find(({ role }) => role === 'guest')?.nickname ?? ''),
  capabilities: { 'chat.send-message': { remaining } },
});

export const preRegisterRoutes = openRoutes({
  'POST /onboarding/pre-register/draft/bootstrap': ({ body }) => {
    const existing = filled(body['existingDraftToken']);
    if (existing && drafts.get(hashToken(existing))) return { draftToken: existing };
    const draftToken = randomToken();
    drafts.put({ id: hashToken(draftToken), deviceFingerprint: text(body['deviceFingerprint']), form: {} });
    return { draftToken };
  },

  'PUT /onboarding/pre-register/draft': ({ request, body }) => {
    const draft = draftOf(request.headers.get('X-Draft-Token'));
    const form = isRecord(body['formData']) ? body['formData'] : {};
    drafts.patch(draft.id, { form: { ...draft.form, ...form } });
  },

  'POST /guest/session/init': ({ body }) => {
    const { deviceFingerprint } = draftOf(body['draftToken']);
    const guest = guests.put({ id: randomUUID(), deviceFingerprint, remaining: TRIAL_MESSAGES, createdAt: timeText() });
    return { token: guestToken(guest), guestAccountId: guest.id };
  },
});

export const onboardingRoutes = userRoutes({
  /** What the guest has tried moves to the account, and the guest is gone. */
  'POST /guest/session/upgrade': ({ body }) => {
    const caller = callerOf(text(body['guestToken']));
    if (caller.kind === 'guest') guests.delete(caller.guest.id);
  },

  'POST /onboarding/pre-register/draft/commit': ({ user, request }) => {
    const draft = draftOf(request.headers.get('X-Draft-Token'));
    const { interests, ...form } = draft.form;
    users.patch(user.id, { ...profileIn({ ...form, interestTags: texts(interests) }), gate: toPick });
    drafts.delete(draft.id);
  },

  'GET /onboarding/gate-decision': ({ user }) =>
    user.remindAfter && user.remindAfter > now() ? { ...user.gate, action: 'allow_pass' } : user.gate,

  'POST /onboarding/defer': ({ user, body }) =>
    void users.patch(user.id, { remindAfter: now() + Number(body['days'] ?? 7) * DAY }),

  'POST /onboarding/form': ({ user, body }) =>
    void users.patch(user.id, { ...profileIn(body), ...(body['commit'] === true && { gate: toPick }) }),

  'POST /onboarding/skip': ({ user }) => void users.patch(user.id, { gate: done }),

  /** The guide's conversation, begun with an offer of characters to choose from. */
  'POST /onboarding/salon/init': ({ user, body }) => {
    const guide = characters.need('guide');
    const conversation = mainConversation(user.id, { kind: 'agent', id: guide.id });
    const hasOffer = messages.of(conversation.id).some(({ content }) => readOffer(content));
    if (!hasOffer && body['mode'] !== 'create_character_entry') addMessage(conversation.id, offerCharacters());
    return { conversationId: conversation.id, characterId: guide.id };
  },

  'POST /onboarding/salon/presets/selection': ({ user, body }) => {
    const { conversation } = conversationFor(user, text(body['conversationId']));
    const offer = messages
      .of(conversation.id)
      .find(({ content }) => readOffer(content)?.['selectionId'] === body['selectionId']);
    if (!offer) return refuse(404, 'NOT_FOUND', 'No such selection.');
    const chosen = texts(body['selectedPresetIds']).map((id) => adopt(user, templates.need(id)));
    const selectedPresetNames = chosen.map(({ name }) => say(name));
    const content = JSON.stringify({
      ...readOffer(offer.content),
      status: 'submitted',
      selectedPresetIds: texts(body['selectedPresetIds']),
      selectedPresetNames,
    });
    messages.patch(offer.id, { content });
    tellMembers(conversation, {
      type: 'MESSAGE_UPDATED',
      payload: { conversationId: conversation.id, messageId: offer.id, content },
    });
    return { selectedPresetNames };
  },
});

const readOffer = (content: Message['content']): Loose | undefined => {
  const offer = parseJson(say(content));
  return isRecord(offer) ? offer : undefined;
};
