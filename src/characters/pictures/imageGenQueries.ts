import { queryOptions, useMutation } from '@tanstack/react-query';
import { fetchImageGenTemplates, generateImages, type ImageGenRequest } from '#core/api/imageGen.ts';
import type { MutationMeta } from '#core/query/mutations.ts';
import { askBeforeUnloadDuring } from '#shell/forms/askBeforeUnload.ts';

export const imageGenTemplatesQuery = queryOptions({
  queryKey: ['image-gen', 'templates'],
  queryFn: fetchImageGenTemplates,
  staleTime: 5 * 60_000,
});

async function generate(request: ImageGenRequest) {
  const generating = generateImages(request);
  // A picture takes long to make, and a reload would lose it.
  askBeforeUnloadDuring(generating);
  return generating;
}

export const useImageGeneration = (meta?: MutationMeta) => useMutation({ mutationFn: generate, meta });
