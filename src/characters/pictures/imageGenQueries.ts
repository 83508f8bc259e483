import { queryOptions, useMutation } from '@tanstack/react-query';
import { fetchImageGenTemplates, generateImages } from '#core/api/imageGen.ts';
import type { MutationMeta } from '#core/query/mutations.ts';

export const imageGenTemplatesQuery = queryOptions({
  queryKey: ['image-gen', 'templates'],
  queryFn: fetchImageGenTemplates,
  staleTime: 5 * 60_000,
});

export const useImageGeneration = (meta?: MutationMeta) => useMutation({ mutationFn: generateImages, meta });
