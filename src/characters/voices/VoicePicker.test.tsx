import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { getVoicePresets } from '#core/api/voice.ts';
import { ApiError } from '#core/http/apiError.ts';
import { api } from '#core/http/request.ts';
import { render } from '#core/testing/render.ts';
import { personalVoiceLabel } from './voiceLabels.ts';
import { VoicePicker } from './VoicePicker.tsx';
import { defaultVoiceMixWeight } from './voicePreview.ts';
import { useSelectedVoicesLabel, voiceCatalogueQuery } from './voiceQueries.ts';

const find = (testId: string) => document.querySelector<HTMLElement>(`[data-testid="${testId}"]`);
const click = (testId: string) => act(async () => find(testId)?.click());

let played: string[];
let syntheses: { body: unknown; resolve: (answer: unknown) => void; reject: (error: Error) => void }[];
const answer = (index: number) =>
  act(async () => syntheses[index]?.resolve({ fileUrl: `https://audio.test/${index}` }));

beforeEach(() => {
  played = [];
  syntheses = [];
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function (this: HTMLMediaElement) {
    played.push(this.src);
  });
  vi.spyOn(api, 'post').mockImplementation(
    (_, body) => new Promise((resolve, reject) => syntheses.push({ body, resolve, reject })),
  );
});

function Host({ ids, onSelect }: { ids: string[]; onSelect: ((ids: string[]) => void) | undefined }) {
  const [selected, setSelected] = useState(ids);
  const [weights, setWeights] = useState({});
  const [isShown, setIsShown] = useState(true);
  onSelect?.(selected);
  return (
    <>
      <button type="button" data-testid="leave" onClick={() => setIsShown(false)}>
        {useSelectedVoicesLabel(selected)}
      </button>
      {isShown && (
        <VoicePicker
          selectedVoiceIds={selected}
          onSelectedVoiceIdsChange={setSelected}
          voiceMixWeights={weights}
          onVoiceMixWeightsChange={setWeights}
          characterName=" 阿澈 "
        />
      )}
    </>
  );
}

async function showPicker(ids: string[] = [], previewProviderConfigured = true, onSelect?: (ids: string[]) => void) {
  const voices = [
    { voiceId: 'a', label: 'A', defaultVol: 0.55 },
    { voiceId: 'b', label: 'B' },
    { voiceId: 'c', label: 'C' },
    { voiceId: 'recorded', sampleAudioUrl: 'https://audio.test/sample' },
    { voiceId: 'own', library: 'personal' },
  ];
  vi.spyOn(api, 'get').mockResolvedValue({ previewProviderConfigured, voices });
  const client = new QueryClient();
  client.setQueryData(voiceCatalogueQuery.queryKey, await getVoicePresets());
  await render(
    <QueryClientProvider client={client}>
      <Host ids={ids} onSelect={onSelect} />
    </QueryClientProvider>,
  );
}

test.each([
  ['stop', 'voice-preview-trigger-a', []],
  ['leaving', 'leave', []],
  ['another preview', 'voice-preview-trigger-b', ['https://audio.test/1']],
])('a synthesis that answers after %s stays silent', async (_, control, heard) => {
  await showPicker();
  await click('voice-preview-trigger-a');
  await click(control);
  await answer(1);
  await answer(0);
  expect(played).toEqual(heard);
});

test('a selection is synthesised ahead, and the button waits for that request', async () => {
  await showPicker(['a']);
  await click('voice-select-trigger-b');
  await click('voice-preview-button');
  await answer(1);
  const speech = { text: '你好呀，我是阿澈，很高兴遇见你。', speed: 1, pitch: 0 };
  const timbreWeights = [
    { voiceId: 'a', weight: 55 },
    { voiceId: 'b', weight: 100 },
  ];
  expect(syntheses.map(({ body }) => body)).toEqual([
    { ...speech, voiceId: 'a', vol: 0.55 },
    { ...speech, timbreWeights },
  ]);
  expect(played).toEqual(['https://audio.test/1']);
});

test('a failed synthesis is reported, and asked for again', async () => {
  await showPicker();
  await click('voice-preview-trigger-a');
  await act(async () => syntheses[0]?.reject(new ApiError({ code: 'TTS_EMPTY_AUDIO' }, 502)));
  expect(find('voice-preview-error')?.textContent).toBe('试听服务暂时不可用，请稍后再试');
  await click('voice-preview-trigger-a');
  await answer(1);
  expect(played).toEqual(['https://audio.test/1']);
  expect(find('voice-preview-error')).toBeNull();
});

test('without a speech service only recordings play', async () => {
  await showPicker(['recorded'], false);
  expect(find('voice-preview-trigger-a')).toHaveProperty('disabled', true);
  await click('voice-preview-button');
  await click('voice-library-tab-personal');
  await click('voice-preview-trigger-own');
  expect(find('voice-preview-error')?.textContent).toBe('当前环境未配置试听服务');
  expect([played, syntheses]).toEqual([['https://audio.test/sample'], []]);
});

test('a voice that the catalogue has lost still counts towards the four', async () => {
  await showPicker(['lost', 'a', 'b', 'c']);
  await click('voice-select-trigger-recorded');
  expect(find('voice-preview-error')?.textContent).toBe('最多只能混合 4 个音色');
  await click('voice-selected-remove-a');
  await click('voice-select-trigger-recorded');
  expect(find('leave')?.textContent).toBe('B 等 3 种');
});

test('a new voice comes before one that the catalogue has lost, since the first is the one that is saved', async () => {
  const onSelect = vi.fn();
  await showPicker(['lost'], true, onSelect);
  await click('voice-select-trigger-a');
  expect(onSelect).toHaveBeenLastCalledWith(['a', 'lost']);
});

test.each([
  [0.42, 42],
  [0, 100],
  [1.7, 100],
  [0.004, 1],
])('a default volume of %d weighs %d', (defaultVol, weight) => {
  expect(defaultVoiceMixWeight({ defaultVol })).toBe(weight);
});

test.each([
  ['pv_7d2', '刚刚创建'],
  ['voice_0315_a', '03/15'],
  ['voice_1399', '个人音色'],
  ['voice_12a', '个人音色'],
])('the personal voice %s is subtitled %s', (voiceId, label) => {
  expect(personalVoiceLabel(voiceId)).toBe(label);
});
