import type { UploadedFile } from '#core/http/files.ts';

/** Reference images: their files and their addresses, position by position. */
export interface References {
  referenceFileIds: string[];
  referenceImageUrls: string[];
}

export const withReferences = (references: References, images: UploadedFile[]): References => ({
  referenceFileIds: [...references.referenceFileIds, ...images.map(({ id }) => id)],
  referenceImageUrls: [...references.referenceImageUrls, ...images.map(({ url }) => url)],
});

export const withoutReference = ({ referenceFileIds, referenceImageUrls }: References, url: string): References => ({
  referenceFileIds: referenceFileIds.filter((_, index) => referenceImageUrls[index] !== url),
  referenceImageUrls: referenceImageUrls.filter((other) => other !== url),
});
