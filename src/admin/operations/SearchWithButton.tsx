import { useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminToolbarSearch } from '#admin/frame/widgets/AdminToolbar.tsx';

interface SearchWithButtonProps {
  /** The search in force when the box appears. */
  initialValue: string;
  /** Gets the trimmed text, on Enter and from the button. */
  onSubmit: (value: string) => void;
  placeholder: string;
  testId: string;
}

export function SearchWithButton({ initialValue, onSubmit, placeholder, testId }: SearchWithButtonProps) {
  const [typed, setTyped] = useState(initialValue);
  const submit = () => onSubmit(typed.trim());
  return (
    <div className="flex w-full gap-2 sm:w-auto">
      <AdminToolbarSearch
        value={typed}
        onChange={setTyped}
        onSubmit={submit}
        placeholder={placeholder}
        testId={testId}
      />
      <AdminButton variant="secondary" data-testid={`${testId}-btn`} onClick={submit}>
        搜索
      </AdminButton>
    </div>
  );
}
