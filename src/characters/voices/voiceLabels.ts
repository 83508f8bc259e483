import type { VoicePreset } from '#core/api/voice.ts';

const genderLabels = { female: '女', male: '男', neutral: '中性' };
const ageGroupLabels = { young: '年轻', adult: '成年', mature: '成熟', unknown: '通用' };

export const voiceGenderLabel = (gender: VoicePreset['gender']) => genderLabels[gender];
export const voiceAgeGroupLabel = (ageGroup: VoicePreset['ageGroup']) => ageGroupLabels[ageGroup];

export function describeSelectedVoices(voices: readonly Pick<VoicePreset, 'label'>[]): string {
  const [first] = voices;
  if (!first) return '未选择';
  return voices.length === 1 ? first.label : `${first.label || '已选音色'} 等 ${voices.length} 种`;
}

/** When a personal voice was made, as far as its id tells. */
export function personalVoiceLabel(voiceId: string): string {
  if (voiceId.startsWith('pv_')) return '刚刚创建';
  const date = /^(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])/.exec(voiceId.replace(/\D/g, ''));
  return date ? `${date[1]}/${date[2]}` : '个人音色';
}
