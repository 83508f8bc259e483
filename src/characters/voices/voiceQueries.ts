import { queryOptions, useQuery } from '@tanstack/react-query';
import { getVoicePresets, type VoicePreset } from '#core/api/voice.ts';
import { describeSelectedVoices } from './voiceLabels.ts';

export const voiceCatalogueQuery = queryOptions({
  queryKey: ['tts', 'voices'],
  queryFn: getVoicePresets,
  staleTime: 5 * 60_000,
});

/** In the order of the ids; an id that the catalogue lacks is left out. */
export const findVoices = (catalogue: readonly VoicePreset[] | undefined, ids: readonly string[]): VoicePreset[] =>
  ids.flatMap((id) => catalogue?.find(({ voiceId }) => voiceId === id) ?? []);

/** A selection in one line. */
export function useSelectedVoicesLabel(ids: readonly string[]): string {
  const { data } = useQuery({ ...voiceCatalogueQuery, enabled: ids.length > 0 });
  const found = findVoices(data?.voices, ids);
  return ids.length > 0 && found.length === 0 ? `已选 ${ids.length} 种音色` : describeSelectedVoices(found);
}
