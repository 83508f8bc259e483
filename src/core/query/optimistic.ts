import type { QueryClient, QueryKey } from '@tanstack/react-query';

/**
 * Shows a change at once: patches the cached value, sends the request, and puts the old value back when it fails.
 * The failure goes on to the caller.
 */
export async function optimistic<Data, Answer>(
  client: QueryClient,
  key: QueryKey,
  patch: (data: Data) => Data,
  request: () => Promise<Answer>,
): Promise<Answer> {
  await client.cancelQueries({ queryKey: key, exact: true });
  const before = client.getQueryData<Data>(key);
  if (before !== undefined) client.setQueryData<Data>(key, patch(before));
  const patched = client.getQueryData<Data>(key);
  try {
    return await request();
  } catch (error) {
    // What has come in since must stay; then only a fresh answer can tell what holds.
    if (client.getQueryData<Data>(key) === patched) client.setQueryData<Data>(key, before);
    else await client.invalidateQueries({ queryKey: key, exact: true });
    throw error;
  }
}
