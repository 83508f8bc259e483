import { collection } from '../server/store.ts';

/** What somebody asked to have drawn. Kept for the risk scan. */
export interface ImageGeneration {
  id: string;
  userId: string;
  /** In full: with a template, its text around the user's description. */
  prompt: string;
  templateId: string | null;
  fileIds: readonly string[];
  createdAt: string;
}

export const imageGenerations = collection<ImageGeneration>('image-generations', ({ userId }) => userId);
