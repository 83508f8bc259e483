import {
  nonEmptyText,
  hasTexts,
  isRecord,
  type Loose,
  oneOf,
  optionalText,
  parseJson,
  records,
  text,
  textOrNull,
  texts,
} from '#core/lib/read.ts';
import { flag, shape } from '#core/lib/shape.ts';

export const RICH_CARD_SCHEMA_VERSION = 'vesk.system.rich_card.v1';

const characterTexts = { id: text, title: text, description: text, characterId: text, characterName: text };

const readInvitation = shape({
  ...characterTexts,
  avatarUrl: textOrNull,
  backgroundImageUrl: textOrNull,
  tagline: textOrNull,
});
export type InvitationCard = ReturnType<typeof readInvitation> & { kind: 'character_invitation' };

const readPreset = shape({
  id: text,
  presetId: text,
  slug: text,
  title: text,
  description: textOrNull,
  avatarUrl: textOrNull,
  coverUrl: textOrNull,
  tags: texts,
  selected: flag,
});
export type PresetCard = ReturnType<typeof readPreset> & { kind: 'character_preset' };

const readWechatQr = shape({
  ...characterTexts,
  status: (value) => oneOf(['active', 'expired', 'failed', 'disabled'], value, 'waiting_scan'),
  qrcodeUrl: textOrNull,
  /** The text to encode as a QR code. */
  qrcodeScanContent: textOrNull,
  connected: flag,
  connectedAt: textOrNull,
  expiresAt: textOrNull,
  lastErrorCode: textOrNull,
  lastErrorMessage: textOrNull,
});
export type WechatQrCard = ReturnType<typeof readWechatQr> & { kind: 'wechat_qrcode' };

export type SystemRichCardItem = InvitationCard | PresetCard | WechatQrCard;

/** The user's pick among recommended characters. */
const readSelection = shape({
  selectionId: text,
  query: optionalText,
  createdAt: optionalText,
  status: (value) => oneOf(['submitted'], value, 'pending'),
  selectedPresetIds: texts,
  selectedPresetNames: texts,
});
export type RichCardSelection = ReturnType<typeof readSelection>;

export interface SystemRichCard {
  schemaVersion: typeof RICH_CARD_SCHEMA_VERSION;
  messageType: 'system_rich_card';
  layout: 'single' | 'carousel';
  cards: SystemRichCardItem[];
  selection?: RichCardSelection;
  action?: { type: 'open_conversation' | 'submit_selection'; label: string };
}

/** Gives nothing for a kind that the client doesn't know, or if a text is missing. */
function parseItem(card: Loose): SystemRichCardItem | [] {
  const { kind } = card;
  const hasCharacter = hasTexts(card, 'id', 'title', 'description', 'characterId', 'characterName');
  if (kind === 'character_invitation' && hasCharacter) return { ...card, ...readInvitation(card), kind };
  if (kind === 'character_preset' && hasTexts(card, 'id', 'presetId', 'slug', 'title'))
    return { ...readPreset(card), kind };
  if (kind === 'wechat_qrcode' && hasCharacter && hasTexts(card, 'status')) return { ...readWechatQr(card), kind };
  return [];
}

const parseSelection = (source: Loose) => (hasTexts(source, 'selectionId') ? readSelection(source) : undefined);

function readAction(action: unknown): SystemRichCard['action'] {
  if (!isRecord(action) || typeof action.label !== 'string') return undefined;
  const type = oneOf(['open_conversation', 'submit_selection'], action.type, undefined);
  return type && { type, label: action.label };
}

function richCard(
  layout: SystemRichCard['layout'],
  items: readonly Loose[],
  action: SystemRichCard['action'],
  selection?: RichCardSelection,
): SystemRichCard | null {
  const cards = items.flatMap(parseItem);
  if (cards.length === 0) return null;
  return {
    schemaVersion: RICH_CARD_SCHEMA_VERSION,
    messageType: 'system_rich_card',
    layout,
    cards,
    ...(selection && { selection }),
    ...(action && { action }),
  };
}

/** Older messages carry one of three plain forms, told apart by the content type. */
const olderForms: Readonly<Record<string, (source: Loose) => SystemRichCard | null>> = {
  character_invitation(source) {
    if (!hasTexts(source, 'characterId', 'characterName')) return null;
    const { characterId, characterName } = source;
    const card = {
      kind: 'character_invitation',
      id: `invite-card-${characterId}`,
      title: characterName,
      description: text(source.tagline).trim() || '新朋友·点击打开聊天',
      characterId,
      characterName,
      avatarUrl: textOrNull(source.avatarUrl),
      backgroundImageUrl: textOrNull(source.backgroundImageUrl),
      tagline: textOrNull(source.tagline),
    };
    return richCard('single', [card], { type: 'open_conversation', label: '点击打开聊天' });
  },
  character_preset_card_group(source) {
    const selection = parseSelection(source);
    if (!selection) return null;
    const cards = records(source.presets).map((preset) => ({
      ...preset,
      kind: 'character_preset',
      presetId: preset.id,
      title: preset.name,
      description: preset.tagline,
      selected: selection.selectedPresetIds.includes(text(preset.id)),
    }));
    return richCard('carousel', cards, { type: 'submit_selection', label: '确认选择' }, selection);
  },
  wechat_qrcode_card(source) {
    if (!hasTexts(source, 'characterId', 'characterName', 'status')) return null;
    const card = {
      ...source,
      kind: 'wechat_qrcode',
      id: `wechat-qr-${source.characterId}`,
      title: text(source.title, `带 ${source.characterName} 去微信`),
      description: text(source.description, '扫码后 ta 就能进入你的微信。'),
      qrcodeScanContent: null,
    };
    return richCard('single', [card], { type: 'open_conversation', label: '查看状态' });
  },
};

/** The card that a message's content describes, if it does. */
export function parseSystemRichCard(content: string, contentType = 'text'): SystemRichCard | null {
  // Nearly all messages are plain text, and a failed attempt to parse one is expensive.
  const source = /^\s*\{/.test(content) ? parseJson(content) : undefined;
  if (!isRecord(source)) return null;
  const { schemaVersion, messageType, layout, cards, selection, action } = source;
  if (schemaVersion === RICH_CARD_SCHEMA_VERSION && messageType === 'system_rich_card' && Array.isArray(cards)) {
    const nested = isRecord(selection) && typeof selection.status === 'string' ? parseSelection(selection) : undefined;
    return richCard(
      oneOf(['single'], layout, 'carousel'),
      records(cards),
      readAction(action),
      nested ?? parseSelection(source),
    );
  }
  return (Object.hasOwn(olderForms, contentType) && olderForms[contentType]?.(source)) || null;
}

export const isSystemRichCardContent = (content: string, contentType?: string): boolean =>
  parseSystemRichCard(content, contentType) !== null;

export function richCardPreviewText(content: string, contentType?: string): string | null {
  const cards = parseSystemRichCard(content, contentType)?.cards;
  const first = cards?.[0];
  if (!cards || !first) return null;
  if (first.kind === 'wechat_qrcode') return '[微信接入]';
  if (first.kind === 'character_preset') return cards.length > 1 ? `为你推荐了 ${cards.length} 个角色` : '[角色推荐]';
  const name = nonEmptyText(first.characterName.trim());
  return name ? `${name} · 新朋友` : '[角色邀请]';
}
