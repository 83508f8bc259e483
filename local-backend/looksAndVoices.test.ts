// @vitest-environment node
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ImageGenResult, ImageGenTemplate } from '#core/api/imageGen.ts';
import type { VoicePreset } from '#core/api/voice.ts';
import { imageGenerations } from './records/imageGenerations.ts';
import { connect, startService } from './testClient.ts';

let service: Awaited<ReturnType<typeof startService>>;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

const newUser = () => connect(service.place, 'looks-and-voices').newUser();
const download = async (path = '') => (await fetch(`http://${service.place}${path}`)).text();

test('an image differs with its prompt, its style and each try, and holds nothing of what was typed', async () => {
  const draw = async (request: object, user?: Awaited<ReturnType<typeof newUser>>) => {
    const { call } = user ?? (await newUser());
    return download((await call<ImageGenResult>('POST /image-gen', request)).imageUrls[0]);
  };
  const user = await newUser();
  const { data: styles } = await user.call<{ data: ImageGenTemplate[] }>('GET /image-gen/templates');
  const images = [
    await draw({ prompt: '银发少女' }, user),
    await draw({ prompt: '银发少女' }, user),
    await draw({ prompt: '<script>alert(1)</script>' }),
    ...(await Promise.all(styles.map(({ id }) => draw({ templateId: id, description: '' })))),
  ];
  expect(styles).toHaveLength(5);
  expect(new Set(images).size).toBe(images.length);
  for (const image of images) expect(image).toMatch(/^<svg(?!.*(script|NaN|undefined))/s);
});

test('the prompt is kept as the template makes it', async () => {
  const { call } = await newUser();
  const request = { templateId: 'style-high-morning', description: '黑发 {{genderClause}}', gender: 'male', n: 2 };
  const { fileIds } = await call<ImageGenResult>('POST /image-gen', request);
  expect(fileIds).toHaveLength(2);
  const kept = imageGenerations.find((generation) => generation.fileIds[0] === fileIds[0]);
  expect(kept?.prompt).toMatch(/^一位男性角色，黑发 \{\{genderClause\}\}。清透的浅色/);
});

test.each([
  ['POST /image-gen', { prompt: ' ' }, 400],
  ['POST /image-gen', { prompt: 'A baker', n: 5 }, 400],
  ['POST /image-gen', { templateId: 'style-cloth-sample' }, 404],
  ['POST /image-gen', { prompt: 'A baker', referenceFileIds: ['gone'] }, 404],
  ['POST /tts/synthesize', { text: 'Hello', voiceId: 'voice-ning-bus' }, 404],
])('%s with %j is refused', async (route, body, statusCode) => {
  expect(await (await newUser()).call(route, body)).toMatchObject({ statusCode });
});

test('every voice, blend, pitch and speed hums differently; personal voices stay with their owner', async () => {
  const { call } = await newUser();
  const { voices } = await call<{ voices: VoicePreset[] }>('GET /tts/voices');
  expect(voices.map(({ library }) => library)).toEqual(Array(15).fill('official'));

  const blend = (weight: number) => [
    { voiceId: 'voice-oven', weight },
    { voiceId: 'voice-cello', weight: 50 },
  ];
  const requests = [
    ...voices.map(({ voiceId }) => ({ voiceId })),
    { voiceId: 'voice-oven', pitch: 2 },
    { voiceId: 'voice-oven', speed: 1.2 },
    { timbreWeights: blend(20) },
    { timbreWeights: blend(80) },
  ];
  const hum = async (request: object) =>
    download((await call<{ fileUrl: string }>('POST /tts/synthesize', { text: '你好', ...request })).fileUrl);
  expect(new Set(await Promise.all(requests.map(hum))).size).toBe(requests.length);
});
