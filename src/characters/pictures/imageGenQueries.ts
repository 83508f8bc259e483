import { queryOptions, useMutation } from '@tanstack/react-query';
import { fetchImageGenTemplates, generateImages } from '#core/api/imageGen.ts';

export const imageGenTemplatesQuery = queryOptions({
  queryKey: ['image-gen', 'templates'],
  queryFn: fetchImageGenTemplates,
  staleTime: 5 * 60_000,
});

export const useImageGeneration = () => useMutation({ mutationFn: generateImages });
