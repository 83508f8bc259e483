import { useMutation } from '@tanstack/react-query';
import { type MutationMeta, mutationOptions } from '#core/query/mutations.ts';

type AdminMutationRow<Answer, Variables> = NoInfer<MutationMeta<Answer, Variables>> & {
  send: (variables: Variables) => Promise<Answer>;
};

/** Makes the hook of one change from its row: the request, and the `meta` that every mutation has. */
export function adminMutation<Answer, Variables = void>({ send, ...meta }: AdminMutationRow<Answer, Variables>) {
  const options = mutationOptions<Answer, Variables>({ mutationFn: (variables) => send(variables), meta });
  return function useAdminMutation() {
    return useMutation(options);
  };
}
