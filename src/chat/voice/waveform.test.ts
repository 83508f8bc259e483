import { expect, test } from 'vitest';
import { estimateVoiceDurationSec, formatVoiceDuration, voiceBubbleGeometry, voiceWaveformBars } from './waveform.ts';

test.each([
  [2, { barCount: 16, waveformWidth: 78, bubbleWidth: 140 }],
  [3, { barCount: 18, waveformWidth: 88, bubbleWidth: 150 }],
  [60, { barCount: 40, waveformWidth: 198, bubbleWidth: 260 }],
])('a message of %d seconds has a bubble of its length', (seconds, geometry) => {
  expect(voiceBubbleGeometry(seconds)).toEqual(geometry);
});

test('how long a text takes to say', () => {
  expect(estimateVoiceDurationSec(' ')).toBe(3);
  expect(estimateVoiceDurationSec('好')).toBe(2);
  expect(estimateVoiceDurationSec('今晚八点看电影, ok?')).toBeCloseTo(4.002);
  expect(estimateVoiceDurationSec('很'.repeat(500))).toBe(45);
});

test.each([
  [59.4, '59″'],
  [59.6, '1′00″'],
  [65, '1′05″'],
])('%d seconds read %s', (seconds, label) => expect(formatVoiceDuration(seconds)).toBe(label));

test('the same message has the same waveform on every device', () => {
  const bars = voiceWaveformBars('m1', 16, ' 你好 ').map((height) => Number(height.toFixed(4)));
  expect(bars).toEqual([
    0.44, 0.4612, 0.4419, 0.5388, 0.4524, 0.5239, 0.4811, 0.3834, 0.8775, 0.7505, 0.5219, 0.3914, 0.304, 0.3045, 0.3891,
    0.6844,
  ]);
});
