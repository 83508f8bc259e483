import { useState } from 'react';
import { AdminButton } from './AdminButton.tsx';
import { AdminToolbarSearch } from './AdminToolbar.tsx';

interface AdminSearchWithButtonProps {
  /** The search in force when the box appears. */
  initialValue: string;
  /** Gets the trimmed text, on Enter and from the button. */
  onSubmit: (value: string) => void;
  placeholder: string;
  testId: string;
}

export function AdminSearchWithButton({ initialValue, onSubmit, placeholder, testId }: AdminSearchWithButtonProps) {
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
