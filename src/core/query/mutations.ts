import { MutationCache, type QueryClient, type QueryKey, type UseMutationOptions } from '@tanstack/react-query';
import { showToast } from '#core/status/toasts.ts';

/** Declared as a method, so that one cache can call the callbacks of mutations of any type. */
type Callback<Args extends unknown[], Result> = { call(...args: Args): Result }['call'];
type ValueOrCallback<Args extends unknown[], Value> = Value | Callback<Args, Value>;

export type MutationMeta<Answer = unknown, Variables = unknown> = {
  /** The key prefixes that a success makes stale. Invalidated after the mutation's own `onSuccess`. */
  invalidates?: ValueOrCallback<[variables: Variables, answer: Answer], readonly QueryKey[]>;
  /** The same for a failure: for a change that may have happened in part, or whose record may be out of date. */
  invalidatesOnError?: ValueOrCallback<[variables: Variables], readonly QueryKey[]>;
  /**
   * A mutation ends with its answer and the refetches follow. With this it stays pending until they are done, for a
   * next step that needs the fresh data. Either way, a refetch that fails never makes the mutation fail.
   */
  awaitsRefetch?: boolean;
  /** Shown as a global toast on failure. Left out where the screen shows the failure itself. */
  errorText?: ValueOrCallback<[error: Error, variables: Variables], string>;
};

declare module '@tanstack/react-query' {
  interface Register {
    mutationMeta: MutationMeta;
  }
}

interface MutationDefinition<Answer, Variables, Context> extends Omit<
  UseMutationOptions<Answer, Error, Variables, Context>,
  'meta'
> {
  meta?: NoInfer<MutationMeta<Answer, Variables>>;
}

/** The library's `mutationOptions`, with a `meta` that knows the types of the variables and the answer. */
export const mutationOptions = <Answer, Variables = void, Context = unknown>(
  options: MutationDefinition<Answer, Variables, Context>,
): UseMutationOptions<Answer, Error, Variables, Context> => options;

const resolve = <Args extends unknown[], Value extends string | readonly QueryKey[]>(
  source: ValueOrCallback<Args, Value> | undefined,
  ...args: Args
) => (typeof source === 'function' ? source(...args) : source);

const invalidate = (client: QueryClient, keys: readonly QueryKey[] = []) =>
  Promise.all(keys.map((queryKey) => client.invalidateQueries({ queryKey })));

/** Does for every mutation what its `meta` says. */
export function createMutationCache(): MutationCache {
  const cache = new MutationCache({
    onError(error, variables, _context, { meta }) {
      const text = resolve(meta?.errorText, error, variables);
      if (text) showToast('error', text);
    },
    async onSettled(answer, error, variables, _context, { meta }, { client }) {
      const keys = error ? resolve(meta?.invalidatesOnError, variables) : resolve(meta?.invalidates, variables, answer);
      const refetches = invalidate(client, keys);
      if (meta?.awaitsRefetch) await refetches;
    },
  });
  // Variables and answers can be passwords and keys: once a mutation has ended, only its component still has them.
  cache.subscribe((event) => {
    const hasEnded = event.type === 'updated' && (event.action.type === 'success' || event.action.type === 'error');
    if (hasEnded) cache.remove(event.mutation);
  });
  return cache;
}
