import { fieldsOf, nonEmptyText, hasTexts, isRecord, type Loose, number, numberOrNull, text } from '#core/lib/read.ts';
import type { FocalCrop } from '#core/media/types.ts';

/** A row of the characters table, which came before agents and still carries the cards. */
export interface AdminLegacyCharacter {
  id: string;
  name: string;
  avatarUrl: string | null;
  coverUrl: string | null;
  coverCrop: FocalCrop | null;
  backgroundImageUrl: string | null;
  world: { name: string } | null;
  ownerLabel: string | null;
  isTemplate: boolean;
  initStatus: string | null;
  gender: string | null;
  characterGrain: number | null;
}

const readCrop = ({ focalX, focalY, zoom }: Loose): FocalCrop => ({
  focalX: number(focalX, 0.5),
  focalY: number(focalY, 0.5),
  zoom: number(zoom, 1),
});

export function readAdminLegacyCharacter(raw: Loose): AdminLegacyCharacter | undefined {
  if (!hasTexts(raw, 'id')) return undefined;
  const worldName = nonEmptyText(fieldsOf(raw.world).name);
  return {
    id: raw.id,
    name: text(raw.name),
    avatarUrl: nonEmptyText(raw.avatarUrl),
    coverUrl: nonEmptyText(raw.coverUrl),
    coverCrop: isRecord(raw.coverCrop) ? readCrop(raw.coverCrop) : null,
    backgroundImageUrl: nonEmptyText(raw.backgroundImageUrl),
    world: worldName ? { name: worldName } : null,
    ownerLabel: nonEmptyText(raw.ownerLabel),
    isTemplate: raw.isTemplate === true,
    initStatus: nonEmptyText(raw.initStatus),
    gender: nonEmptyText(raw.gender),
    characterGrain: numberOrNull(raw.characterGrain),
  };
}
