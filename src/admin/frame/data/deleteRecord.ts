import { ignoreMissing } from '#core/http/apiError.ts';
import { api } from '#core/http/request.ts';

/** A record that a colleague has deleted meanwhile is gone, as was wished. */
export const deleteRecord = (path: string): Promise<unknown> => api.delete(path).catch(ignoreMissing);
