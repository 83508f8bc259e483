import * as v from 'valibot';
import type { CardFormat, CardImportFormat, CharacterCardSnapshot } from '#core/api/admin/characterCards.ts';
import { readerOf } from '../../../server/input.ts';
import { isRecord, type Loose } from '../../../server/read.ts';
import { refuse } from '../../../server/refusal.ts';
import { filledText } from '../../../server/schemas.ts';

interface ReadCard {
  snapshot: CharacterCardSnapshot;
  /** What the card holds that a snapshot has no place for. */
  warnings: string[];
}

const FIRST_VERSION = '1.0';
const EXAMPLE_MARK = '<START>';

const cardName = filledText('角色卡缺少角色名称');
const cardText = v.nullish(v.string(), '');
const cardTexts = v.nullish(v.array(v.string()), []);
const label = v.pipe(v.union([v.string(), v.number()]), v.transform(String));

const entryFields = {
  id: v.nullish(label),
  position: v.nullish(label, 'before_char'),
  priority: v.nullish(v.number()),
  keys: cardTexts,
  content: cardText,
};

const VeskCard = v.object({
  metadata: v.object({ displayName: cardName, version: v.nullish(label, '') }),
  core: v.object({ description: cardText, personality: cardText, scenario: cardText }),
  dialogue: v.nullish(v.object({ firstMessage: cardText, exampleDialogues: cardTexts }), {}),
  prompt: v.nullish(v.object({ systemPrompt: cardText, creatorNotes: cardText }), {}),
  worldbook: v.nullish(v.object({ entries: v.nullish(v.array(v.object(entryFields)), []) }), {}),
});

const TavernEntry = v.object({
  ...entryFields,
  insertion_order: v.nullish(v.number()),
  enabled: v.nullish(v.boolean(), true),
});

/** The first form has these fields at its top, the second and third in `data`. */
const TavernFields = v.object({
  name: cardName,
  description: cardText,
  personality: cardText,
  scenario: cardText,
  first_mes: cardText,
  mes_example: cardText,
  system_prompt: cardText,
  creator_notes: cardText,
  character_version: v.nullish(label, ''),
  character_book: v.nullish(v.object({ entries: v.nullish(v.array(TavernEntry), []) }), {}),
});

/** A name and a description alone make no card: all kinds of JSON have those. */
const TAVERN_MARKS = ['personality', 'scenario', 'first_mes', 'mes_example'];
const TAVERN_EXTRAS = ['alternate_greetings', 'group_only_greetings', 'post_history_instructions', 'tags', 'assets'];

const tavernFieldsOf = (raw: Loose): Loose => (isRecord(raw['data']) ? raw['data'] : raw);

function detectFormat(raw: Loose): CardFormat | undefined {
  const { spec, metadata, core } = raw;
  if (isRecord(metadata) && isRecord(core)) return 'vesk';
  const namesItself = spec === 'chara_card_v2' || spec === 'chara_card_v3';
  return namesItself || TAVERN_MARKS.some((name) => name in tavernFieldsOf(raw)) ? 'sillytavern' : undefined;
}

const toEntry = (entry: v.InferOutput<v.ObjectSchema<typeof entryFields, undefined>>, index: number) => ({
  id: entry.id ?? String(index),
  position: entry.position,
  priority: entry.priority ?? 0,
  keys: entry.keys,
  content: entry.content,
});

function readVeskCard(raw: Loose): ReadCard {
  const { metadata, worldbook, ...texts } = readerOf(raw)(VeskCard);
  const snapshot = {
    metadata: { displayName: metadata.displayName, sourceFormat: 'vesk', version: metadata.version || FIRST_VERSION },
    ...texts,
    worldbook: { entries: worldbook.entries.map(toEntry) },
  };
  return { snapshot, warnings: [] };
}

const isFilled = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value));

function readTavernCard(raw: Loose): ReadCard {
  const fields = tavernFieldsOf(raw);
  const card = readerOf(fields)(TavernFields);
  const entries = card.character_book.entries
    .filter(({ enabled }) => enabled)
    .map((entry, index) => toEntry({ ...entry, priority: entry.priority ?? entry.insertion_order }, index));
  const examples = card.mes_example.split(new RegExp(EXAMPLE_MARK, 'i')).map((example) => example.trim());

  const warnings = TAVERN_EXTRAS.filter((name) => isFilled(fields[name])).map((name) => `字段 ${name} 不会被导入`);
  const disabledCount = card.character_book.entries.length - entries.length;
  if (disabledCount > 0) warnings.push(`${disabledCount} 条已停用的世界书条目不会被导入`);

  const snapshot = {
    metadata: { displayName: card.name, sourceFormat: 'sillytavern', version: card.character_version || FIRST_VERSION },
    core: { description: card.description, personality: card.personality, scenario: card.scenario },
    dialogue: { firstMessage: card.first_mes, exampleDialogues: examples.filter(Boolean) },
    prompt: { systemPrompt: card.system_prompt, creatorNotes: card.creator_notes },
    worldbook: { entries },
  };
  return { snapshot, warnings };
}

/** Refuses, with the reason, what is no card or not one of the wanted format. */
export function readCard(raw: Loose, wanted: CardImportFormat): ReadCard {
  const format = detectFormat(raw);
  if (!format) return refuse(400, 'INVALID_CARD', '无法识别角色卡：既不是 Vesk 格式，也不是 SillyTavern 格式');
  if (wanted !== 'auto' && wanted !== format)
    return refuse(400, 'INVALID_CARD', `这张角色卡是 ${format} 格式，不是所选的 ${wanted} 格式`);
  return format === 'vesk' ? readVeskCard(raw) : readTavernCard(raw);
}

function writeTavernCard({ metadata, core, dialogue, prompt, worldbook }: CharacterCardSnapshot) {
  const entries = worldbook.entries.map(({ id, ...entry }, index) => ({
    ...entry,
    id: index,
    insertion_order: entry.priority,
    enabled: true,
    extensions: {},
  }));
  const data = {
    name: metadata.displayName,
    ...core,
    first_mes: dialogue.firstMessage,
    mes_example: dialogue.exampleDialogues.map((example) => `${EXAMPLE_MARK}\n${example}`).join('\n'),
    system_prompt: prompt.systemPrompt,
    creator_notes: prompt.creatorNotes,
    character_version: metadata.version,
    ...(entries.length > 0 && { character_book: { entries, extensions: {} } }),
    // The format requires these, empty or not.
    post_history_instructions: '',
    alternate_greetings: [],
    tags: [],
    creator: '',
    extensions: {},
  };
  return { spec: 'chara_card_v2', spec_version: '2.0', data };
}

export const writeCard = (snapshot: CharacterCardSnapshot, format: CardFormat): object =>
  format === 'vesk' ? { spec: 'vesk_character_card', spec_version: '1.0', ...snapshot } : writeTavernCard(snapshot);
