import { queryOptions, skipToken } from '@tanstack/react-query';
import { getFileAccessUrl } from '#core/http/files.ts';

/** Where a stored file can be loaded from for a while. All that show a file under one name ask once. */
export const fileAccessQueryOptions = (name: 'chat-image-access' | 'voice-access', fileId: string | null | undefined) =>
  queryOptions({
    queryKey: [name, fileId],
    queryFn: fileId ? () => getFileAccessUrl(fileId) : skipToken,
    staleTime: 60_000,
  });
