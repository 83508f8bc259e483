import { expect, test } from 'vitest';
import { messagePreviewText } from './preview.ts';
import { parseSystemRichCard, RICH_CARD_SCHEMA_VERSION } from './richCards.ts';

const invitation = {
  kind: 'character_invitation',
  id: 'i',
  title: 'Mei',
  description: 'd',
  characterId: 'x',
  characterName: ' Mei ',
};
const preset = { kind: 'character_preset', id: 'p', presetId: 'p', slug: 's', title: 'Mei', tags: ['a', 1] };
const qrCode = { ...invitation, kind: 'wechat_qrcode', status: 'odd', connected: 'yes' };
const card = (cards: unknown[], fields = {}) =>
  JSON.stringify({
    schemaVersion: RICH_CARD_SCHEMA_VERSION,
    messageType: 'system_rich_card',
    cards,
    ...fields,
  });

test('a card keeps its valid items, its selection and an action that the client knows', () => {
  const action = { type: 'submit_selection', label: 'OK', more: 1 };
  const selection = { selectionId: 's', status: 'submitted', selectedPresetIds: ['p'] };
  const content = card([preset, { ...preset, slug: 1 }, { ...invitation, extra: 1 }, qrCode], { action, selection });
  expect(parseSystemRichCard(content)).toMatchObject({
    layout: 'carousel',
    cards: [{ tags: ['a'], selected: false }, { extra: 1 }, { status: 'waiting_scan', connected: false }],
    action: { type: 'submit_selection', label: 'OK' },
    selection: { status: 'submitted', selectedPresetIds: ['p'], selectedPresetNames: [] },
  });
  expect(
    parseSystemRichCard(
      card([{ ...invitation, avatarUrl: 7 }], { layout: 'single', action: { type: 'x', label: 'y' } }),
    ),
  ).toEqual({
    schemaVersion: RICH_CARD_SCHEMA_VERSION,
    messageType: 'system_rich_card',
    layout: 'single',
    cards: [{ ...invitation, avatarUrl: null, backgroundImageUrl: null, tagline: null }],
  });
});

test('older messages become the same cards', () => {
  const parse = (source: object, type: string) => parseSystemRichCard(JSON.stringify(source), type);
  expect(parse({ characterId: 'x', characterName: 'Mei', tagline: ' ' }, 'character_invitation')).toMatchObject({
    cards: [{ id: 'invite-card-x', title: 'Mei', description: '新朋友·点击打开聊天', tagline: ' ' }],
    action: { type: 'open_conversation', label: '点击打开聊天' },
  });
  const presets = [{ id: 'p', slug: 's', name: 'Mei', tagline: 't' }, { id: 'q' }];
  const group = { selectionId: 's', presets, selectedPresetIds: ['p'] };
  expect(parse(group, 'character_preset_card_group')).toMatchObject({
    layout: 'carousel',
    cards: [{ presetId: 'p', title: 'Mei', description: 't', selected: true }],
    selection: { selectionId: 's', status: 'pending' },
  });
  const binding = { characterId: 'x', characterName: 'Mei', status: 'active', qrcodeScanContent: 'ignored' };
  expect(parse(binding, 'wechat_qrcode_card')).toMatchObject({
    cards: [{ id: 'wechat-qr-x', title: '带 Mei 去微信', status: 'active', qrcodeScanContent: null }],
  });
});

test.each([
  ['Hi', 'text', 'Hi'],
  ['Now offline', 'mode_switch', 'Now offline'],
  ['https://a/b.png', 'image', '[图片]'],
  ['{"characterId":"x"}', 'character_invitation', '[角色邀请]'],
  ['[1]', 'character_preset_card_group', '[角色推荐]'],
  [card([invitation]), 'text', 'Mei · 新朋友'],
  [card([{ ...invitation, characterName: ' ' }]), undefined, '[角色邀请]'],
  [card([preset, preset]), 'text', '为你推荐了 2 个角色'],
  [card([preset]), 'text', '[角色推荐]'],
  [card([qrCode]), 'text', '[微信接入]'],
  [card([]), 'text', card([])],
])('%s of type %s reads %s in the list', (content, contentType, preview) => {
  expect(messagePreviewText({ content, contentType })).toBe(preview);
});
