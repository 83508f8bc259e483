import { clamp } from '#core/lib/clamp.ts';

const BAR_WIDTH = 3;
const BAR_GAP = 2;
const MIN_BARS = 16;
const MAX_BARS = 40;
const MIN_SECONDS = 2;
const MAX_SECONDS = 45;
/** Inner spacing, play button, and the gap between that and the waveform. */
const BESIDE_WAVEFORM = 24 + 28 + 10;

const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;

/** How long it takes to say a text. */
export function estimateVoiceDurationSec(transcript = ''): number {
  const text = transcript.trim();
  if (!text) return 3;
  const han = count(text, /[\u3400-\u9fff]/gu);
  const words = count(text, /[a-z\d]+/gi);
  const marks = count(text, /[,.!?;:，。！？；：、]/g);
  const others = count(text, /./gsu) - han;
  return clamp(0.8 + (han + 1.8 * words + 0.45 * others + 1.2 * marks) / 4.2, MIN_SECONDS, MAX_SECONDS);
}

/** A longer message has a longer bubble. */
export function voiceBubbleGeometry(seconds: number) {
  const share = clamp((seconds - MIN_SECONDS) / (MAX_SECONDS - MIN_SECONDS), 0, 1);
  const barCount = Math.round(MIN_BARS + share ** 0.72 * (MAX_BARS - MIN_BARS));
  const waveformWidth = barCount * BAR_WIDTH + (barCount - 1) * BAR_GAP;
  return { barCount, waveformWidth, bubbleWidth: BESIDE_WAVEFORM + waveformWidth };
}

/** 59″ · 1′05″ */
export function formatVoiceDuration(seconds: number): string {
  const whole = Math.round(seconds);
  return whole < 60 ? `${whole}″` : `${Math.floor(whole / 60)}′${String(whole % 60).padStart(2, '0')}″`;
}

/** FNV-1a. */
function hash(text: string): number {
  let value = 2166136261;
  for (let i = 0; i < text.length; i++) value = Math.imul(value ^ text.charCodeAt(i), 16777619);
  return value >>> 0;
}

/** The first number, 0 to 1, of a mulberry32 generator with this seed. */
function random(seed: number): number {
  const k = (seed + 1831565813) | 0;
  let t = Math.imul(k ^ (k >>> 15), k | 1);
  t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
  return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
}

/** Heights from 0 to 1: not the real sound, but the same for the same message on every device. */
export function voiceWaveformBars(messageId: string, barCount: number, transcript = ''): number[] {
  const seed = hash(`${messageId}:${transcript.trim()}`);
  const shift = random(seed + 17) * 3;
  return Array.from({ length: barCount }, (_, i) => {
    const place = barCount > 1 ? i / (barCount - 1) : 0;
    const envelope = 0.62 + Math.sin(place * Math.PI) * 0.28;
    const wave = 0.68 + Math.sin((i + shift) * 0.9) * 0.18;
    const noise = random(seed + 1013 * i) * 0.7 + random(seed + 1013 * i + 29) * 0.3;
    const spike = random(seed + 733 * i) > 0.84 ? 0.18 : 0;
    return clamp(envelope * wave * (0.58 + 0.52 * noise) + spike, 0.24, 1);
  });
}
