import { ignoreNotFound } from '#core/http/apiError.ts';
import { api } from '#core/http/request.ts';

/** Also succeeds where a colleague has deleted the record meanwhile. */
export const deleteRecord = (path: string): Promise<unknown> => api.delete(path).catch(ignoreNotFound);

/** For what lets somebody in: if the service doesn't find it, it counts as revoked only once the list agrees. */
export async function revokeAccess(path: string, isListedAsValid: () => Promise<boolean>): Promise<void> {
  try {
    await api.delete(path);
  } catch (error) {
    ignoreNotFound(error);
    if (await isListedAsValid()) throw new Error('它仍然有效，请重试');
  }
}
