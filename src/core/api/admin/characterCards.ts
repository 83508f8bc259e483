import {
  fieldsOf,
  nonEmptyText,
  hasTexts,
  type Loose,
  number,
  optionalText,
  records,
  text,
  texts,
} from '#core/lib/read.ts';

export type CardFormat = 'vesk' | 'sillytavern';
/** With "auto" the service detects the format. */
export type CardImportFormat = CardFormat | 'auto';

export interface CardWorldbookEntry {
  id: string;
  position: string;
  priority: number;
  keys: string[];
  content: string;
}

/** One version of a character's card. */
export interface CharacterCardSnapshot {
  metadata: { displayName: string; sourceFormat: string; version: string };
  core: { description: string; personality: string; scenario: string };
  dialogue: { firstMessage: string; exampleDialogues: string[] };
  prompt: { systemPrompt: string; creatorNotes: string };
  worldbook: { entries: CardWorldbookEntry[] };
}

export interface CharacterCardVersionSummary {
  versionId: string;
  version: string;
  sourceFormat: string;
  isActive: boolean;
  importedAt: string | null;
  worldbookEntryCount: number;
}

export interface CharacterCardImportPreview {
  detectedFormat: string;
  normalized: { displayName: string; description: string; exampleDialogues: string[]; worldbookEntryCount: number };
  compatibility: { warnings: string[] };
  importAudit: { previewToken?: string };
}

export interface CharacterCardImportResult {
  character: { id: string };
  compatibility: { warnings: string[] };
}

const readWorldbookEntry = (raw: Loose, index: number): CardWorldbookEntry => ({
  id: text(raw.id, String(index)),
  position: text(raw.position),
  priority: number(raw.priority, 0),
  keys: texts(raw.keys),
  content: text(raw.content),
});

export function readCardSnapshot(raw: Loose): CharacterCardSnapshot {
  const { displayName, sourceFormat, version } = fieldsOf(raw.metadata);
  const { description, personality, scenario } = fieldsOf(raw.core);
  const { firstMessage, exampleDialogues } = fieldsOf(raw.dialogue);
  const { systemPrompt, creatorNotes } = fieldsOf(raw.prompt);
  return {
    metadata: { displayName: text(displayName), sourceFormat: text(sourceFormat), version: text(version) },
    core: { description: text(description), personality: text(personality), scenario: text(scenario) },
    dialogue: { firstMessage: text(firstMessage), exampleDialogues: texts(exampleDialogues) },
    prompt: { systemPrompt: text(systemPrompt), creatorNotes: text(creatorNotes) },
    worldbook: { entries: records(fieldsOf(raw.worldbook).entries).map(readWorldbookEntry) },
  };
}

export function readCardVersion(raw: Loose): CharacterCardVersionSummary | undefined {
  if (!hasTexts(raw, 'versionId')) return undefined;
  return {
    versionId: raw.versionId,
    version: text(raw.version),
    sourceFormat: text(raw.sourceFormat),
    isActive: raw.isActive === true,
    importedAt: nonEmptyText(raw.importedAt),
    worldbookEntryCount: number(raw.worldbookEntryCount, 0),
  };
}

const readCompatibility = (raw: Loose) => ({ warnings: texts(fieldsOf(raw.compatibility).warnings) });

export function readCardImportPreview(raw: Loose): CharacterCardImportPreview {
  const normalized = fieldsOf(raw.normalized);
  return {
    detectedFormat: text(raw.detectedFormat),
    normalized: {
      displayName: text(normalized.displayName),
      description: text(normalized.description),
      exampleDialogues: texts(normalized.exampleDialogues),
      worldbookEntryCount: number(normalized.worldbookEntryCount, 0),
    },
    compatibility: readCompatibility(raw),
    importAudit: { previewToken: optionalText(fieldsOf(raw.importAudit).previewToken) },
  };
}

export function readCardImportResult(raw: Loose): CharacterCardImportResult | undefined {
  const id = nonEmptyText(fieldsOf(raw.character).id);
  return id ? { character: { id }, compatibility: readCompatibility(raw) } : undefined;
}
