import * as v from 'valibot';
import { scriptOf } from '../../characters/scripts.ts';
import { characters } from '../../records/characters.ts';
import { agentMember, createConversation, userMember } from '../../records/conversations.ts';
import { devices } from '../../records/devices.ts';
import { addMessage } from '../../records/messages.ts';
import { visits } from '../../records/visits.ts';
import { now, timeText } from '../../server/context.ts';
import { users } from '../../server/users.ts';
import { Random } from '../random.ts';
import { demoValue } from '../read.ts';
import { sampleUsers, type SampleUser } from '../sampleUsers.ts';
import { smallTalk } from './messenger.ts';

const DAYS = 30;
/** The share of visits without a message. */
const SILENT_SHARE = 0.2;
const MINUTE = 60_000;

const Range = v.tuple([v.number(), v.number()]);
const Habit = v.object({
  weekdayChance: v.number(),
  weekendChance: v.number(),
  hours: Range,
  minutes: Range,
  messages: Range,
  quietForDays: v.optional(v.number(), 0),
});
const DeviceKind = v.object({ deviceName: v.array(v.string()), osVersion: v.array(v.string()) });

interface SampleVisit {
  start: number;
  end: number;
  /** Of both sides together. */
  messageCount: number;
}

/** When a user came: on the day of joining, and after it as their habit has it. */
function randomVisits(random: Random, user: SampleUser, habit: v.InferOutput<typeof Habit>): SampleVisit[] {
  const joined = new Date(user.createdAt);
  const starts = [joined.getTime()];
  for (let daysAgo = DAYS - 1; daysAgo >= habit.quietForDays; daysAgo--) {
    const day = new Date(now());
    day.setDate(day.getDate() - daysAgo);
    const chance = [0, 6].includes(day.getDay()) ? habit.weekendChance : habit.weekdayChance;
    const start = day.setHours(random.between(...habit.hours), random.between(0, 59), 0, 0);
    const comes = random.next() < chance;
    if (comes && day > joined && day.toDateString() !== joined.toDateString()) starts.push(start);
  }
  const sampleVisits = starts.map((start) => ({
    start,
    end: Math.min(start + random.between(...habit.minutes) * MINUTE, now()),
    messageCount: random.next() < SILENT_SHARE ? 0 : 2 * Math.ceil(random.between(...habit.messages) / 2),
  }));
  return sampleVisits.filter(({ start, end }) => start < end);
}

function addVisits(
  random: Random,
  user: SampleUser,
  kind: v.InferOutput<typeof DeviceKind>,
  sampleVisits: SampleVisit[],
): void {
  const place = { userId: user.userHandle, platform: user.platform, deviceName: random.pick(kind.deviceName) ?? '' };
  devices.put({
    ...place,
    id: random.id(),
    sessionId: '',
    deviceFingerprint: random.id(),
    osVersion: random.pick(kind.osVersion),
    appVersion: '',
    firstSeenAt: user.createdAt,
    lastSeenAt: timeText(sampleVisits.at(-1)?.end),
  });
  for (const { start, end } of sampleVisits) {
    visits.put({ ...place, id: random.id(), startedAt: timeText(start), endedAt: timeText(end) });
  }
}

function addConversation({ userHandle, characterId, createdAt }: SampleUser, sampleVisits: SampleVisit[]): void {
  const script = scriptOf(characterId);
  if (!script || !characters.get(characterId)) return;
  const times = sampleVisits.flatMap(({ start, end, messageCount }) =>
    Array.from({ length: messageCount }, (_, i) => start + ((end - start) * i) / messageCount),
  );
  const members = [{ ...userMember(userHandle), readSeq: times.length }, agentMember(characterId)];
  const { id } = createConversation(members, { id: `${userHandle}-${characterId}`, type: 'private', createdAt });
  for (const [i, message] of smallTalk(userHandle, script, times.length).entries()) {
    addMessage(id, { ...message, createdAt: timeText(times[i]) });
  }
}

/** Thirty days in the life of the sample users: their devices, visits and talks with their favourite. */
export function loadActivity(): void {
  const random = new Random(30);
  const habits = demoValue('operations', 'habits', v.record(v.string(), Habit));
  const deviceKinds = demoValue('operations', 'devices', v.record(v.string(), DeviceKind));
  for (const user of sampleUsers()) {
    const habit = habits[user.habit];
    const deviceKind = deviceKinds[user.platform];
    if (!habit || !deviceKind || !users.get(user.userHandle)) continue;
    const sampleVisits = randomVisits(random, user, habit);
    addVisits(random, user, deviceKind, sampleVisits);
    addConversation(user, sampleVisits);
  }
}
