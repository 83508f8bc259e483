import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type {
  CharacterCardImportPreview,
  CharacterCardImportResult,
  CharacterCardSnapshot,
  CharacterCardVersionSummary,
} from '#core/api/admin/characterCards.ts';
import { activeCardVersion, cardVersions, type CardVersion } from '../../../records/cardVersions.ts';
import { createCharacter } from '../../../records/characterLifecycle.ts';
import { characters } from '../../../records/characters.ts';
import { worlds } from '../../../records/worlds.ts';
import { timeText } from '../../../server/context.ts';
import { refuse } from '../../../server/refusal.ts';
import { staffRoutes } from '../../../server/router.ts';
import { anyObject } from '../../../server/schemas.ts';
import type { User } from '../../../server/users.ts';
import { readCard, writeCard } from './cardFormats.ts';

/** The preview token is not read: an import takes the card that it brings. */
const CardImport = v.object({
  sourceFormat: v.optional(v.picklist(['auto', 'vesk', 'sillytavern']), 'auto'),
  mode: v.picklist(['preview', 'import']),
  payload: v.object({ raw: anyObject }),
  options: v.optional(v.object({ targetWorldId: v.optional(v.string()) }), {}),
});

const CardExport = v.object({
  format: v.picklist(['vesk', 'sillytavern']),
  includeWorldbook: v.optional(v.boolean(), true),
});

const snapshotOf = (version: CardVersion | undefined): CharacterCardSnapshot =>
  version?.snapshot ?? refuse(404, 'NOT_FOUND', '没有这个角色卡版本');

const versionSummary = ({ id, characterId, snapshot, importedAt }: CardVersion): CharacterCardVersionSummary => ({
  versionId: id,
  version: snapshot.metadata.version,
  sourceFormat: snapshot.metadata.sourceFormat,
  isActive: activeCardVersion(characterId)?.id === id,
  importedAt,
  worldbookEntryCount: snapshot.worldbook.entries.length,
});

const previewOf = ({ metadata, core, dialogue, worldbook }: CharacterCardSnapshot) => ({
  detectedFormat: metadata.sourceFormat,
  normalized: {
    displayName: metadata.displayName,
    description: core.description,
    exampleDialogues: dialogue.exampleDialogues,
    worldbookEntryCount: worldbook.entries.length,
  },
  importAudit: { previewToken: randomUUID() },
});

/** The card becomes a private character of whoever imports it. */
function importCard(user: User, snapshot: CharacterCardSnapshot, worldId?: string): { id: string } {
  const { metadata, core, dialogue, prompt } = snapshot;
  const { id } = createCharacter(user, {
    name: metadata.displayName,
    settingPrompt: [prompt.systemPrompt, core.description, core.personality].filter(Boolean).join('\n\n'),
    relationshipPrompt: core.scenario,
    speechStyleGuide: dialogue.exampleDialogues.join('\n\n'),
    firstMessageContent: dialogue.firstMessage,
    worldId,
  });
  cardVersions.put({ id: randomUUID(), characterId: id, snapshot, importedAt: timeText() });
  return { id };
}

export const characterCardRoutes = staffRoutes({
  'GET /v1/admin/characters/:id/card-snapshot': ({ params }) => ({
    snapshot: snapshotOf(activeCardVersion(params.id)),
  }),

  'GET /v1/admin/characters/:id/card-versions': ({ params }) => ({
    versions: cardVersions.of(characters.need(params.id).id).toReversed().map(versionSummary),
  }),

  'GET /v1/admin/characters/:id/card-versions/:versionId/card-snapshot': ({ params }) => ({
    snapshot: snapshotOf(cardVersions.of(params.id).find(({ id }) => id === params.versionId)),
  }),

  'POST /characters/import': ({ user, readBody }): CharacterCardImportPreview | CharacterCardImportResult => {
    const { sourceFormat, mode, payload, options } = readBody(CardImport);
    const { targetWorldId } = options;
    const { snapshot, warnings } = readCard(payload.raw, sourceFormat);
    if (targetWorldId && !worlds.get(targetWorldId)) return refuse(400, 'INVALID_INPUT', '目标世界不存在');
    const compatibility = { warnings };
    if (mode === 'preview') return { ...previewOf(snapshot), compatibility };
    return { character: importCard(user, snapshot, targetWorldId), compatibility };
  },

  'POST /characters/:id/export': ({ params, readBody }) => {
    const { format, includeWorldbook } = readBody(CardExport);
    const snapshot = snapshotOf(activeCardVersion(params.id));
    return writeCard(includeWorldbook ? snapshot : { ...snapshot, worldbook: { entries: [] } }, format);
  },
});
