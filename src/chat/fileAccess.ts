import { type QueryClient, queryOptions, skipToken } from '@tanstack/react-query';
import { getFileAccessUrl } from '#core/http/files.ts';

type AccessName = 'chat-image-access' | 'voice-access';

/**
 * Where a stored file can be loaded from. All that show a file under one name ask once, and keep the address for as long
 * as it loads: another one would load a picture again, and stop a voice that is being heard.
 */
export const fileAccessQueryOptions = (name: AccessName, fileId: string | null | undefined) =>
  queryOptions({
    queryKey: [name, fileId],
    queryFn: fileId ? () => getFileAccessUrl(fileId) : skipToken,
    staleTime: Infinity,
  });

/** Addresses are good for a while only: asks for another one after a failure, unless this one is new. */
export const renewFileAccess = (client: QueryClient, name: AccessName, fileId: string) =>
  client.fetchQuery({ ...fileAccessQueryOptions(name, fileId), staleTime: 60_000 }).catch(() => {});
