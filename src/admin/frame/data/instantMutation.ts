import { optimisticMutation } from '#core/query/optimistic.ts';
import { failedChangeText, sendChange } from './adminMutation.ts';

type OptimisticChange<Data, Variables> = Parameters<typeof optimisticMutation<Data, Variables>>[0];

/**
 * For a change of a list that needs no question, as a deletion or a move: the list shows it at once. Until it did, a
 * second press, made in doubt, would hit another row or undo the first.
 */
export const instantMutation = <Data, Variables>(change: Omit<OptimisticChange<Data, Variables>, 'errorText'>) =>
  optimisticMutation<Data, Variables>({
    ...change,
    mutationFn: (variables) => sendChange(() => change.mutationFn(variables)),
    errorText: failedChangeText,
  });
