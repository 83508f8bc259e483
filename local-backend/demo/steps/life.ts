/*
 * Adds what surrounds the characters: notebook entries, timelines, prompt mode bindings and the
 * first notices. Notebook entries and bindings whose character isn't stored are passed over
 * silently, so the characters have to be loaded first.
 */
import * as v from 'valibot';
import { characters } from '../../records/characters.ts';
import { conversations, memberOf } from '../../records/conversations.ts';
import { notifyOfMembership } from '../../records/groupNotices.ts';
import { notebookEntries, timelines } from '../../records/life.ts';
import { notify } from '../../records/notifications.ts';
import { promptModeBindings } from '../../records/promptModeBindings.ts';
import { users } from '../../server/users.ts';
import { demoList, demoText, demoTime, demoValue } from '../read.ts';

const NotebookEntry = v.object({
  id: v.string(),
  characterId: v.string(),
  entryType: v.string(),
  title: v.optional(demoText),
  content: demoText,
  mood: v.optional(demoText),
  tags: v.optional(v.array(demoText), []),
  createdAt: demoTime,
});
const Binding = v.object({
  bindingId: v.string(),
  userId: v.string(),
  characterId: v.string(),
  promptModeId: v.string(),
  enabled: v.boolean(),
});
/**
 * The samples map an id to its list of events; loadLife turns each pair into a record.
 */
const Timelines = v.record(v.string(), v.array(v.object({ time: v.string(), activity: demoText })));

export function loadLife(): void {
  for (const entry of demoList('life', 'notebookEntries', NotebookEntry)) {
    if (characters.get(entry.characterId)) notebookEntries.put(entry);
  }
  for (const [id, events] of Object.entries(demoValue('life', 'timelines', Timelines))) timelines.put({ id, events });
}

export function loadPromptModeBindings(): void {
  // The sample's bindingId becomes the record's id and is taken out of the other fields, so it
  // isn't stored twice.
  for (const { bindingId, ...binding } of demoList('life', 'promptModeBindings', Binding)) {
    if (characters.get(binding.characterId)) promptModeBindings.put({ id: bindingId, ...binding });
  }
}

export function loadNotices(): void {
  const pei = users.get('pei');
  // The first group that pei owns is taken. Without such a group, or without ning in it, `ning` is
  // undefined and the membership notice is left out.
  const group = conversations.find((each) => each.type === 'group' && memberOf(each, 'pei')?.role === 'owner');
  const ning = group && memberOf(group, 'ning');
  if (pei && ning) notifyOfMembership(group, [ning], 'added', pei);
  // The welcome depends on none of the lookups above, so it is sent in either case.
  notify('ning', {
    category: 'system',
    title: { zh: '欢迎来到澜岫', en: 'Welcome to Vesk' },
    body: {
      zh: '好友请求、提及和群通知都会出现在这里。',
      en: 'Friend requests, mentions and group notices come here.',
    },
    target: { kind: 'none' },
  });
}
