import { useSearchParams } from 'react-router';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';

export interface SearchText {
  value: string;
  onChange: (value: string) => void;
}

/** What is typed to find a friend and a group, afresh at each opening. A link can bring the friend to look for. */
export function useContactSearch(isOpen = true): Record<'friend' | 'group', SearchText> {
  const [parameters] = useSearchParams();
  const wanted = parameters.get('add_friend') ?? '';
  const { values, set } = useRecordDraft({ friend: wanted, group: '' }, isOpen && wanted, { isWork: false });
  return {
    friend: { value: values.friend, onChange: (value) => set('friend', value) },
    group: { value: values.group, onChange: (value) => set('group', value) },
  };
}
