import type { ReactNode } from 'react';
import { Button } from './Button.tsx';

interface SettingsActionButtonProps {
  children: ReactNode;
  disabled?: boolean;
  /** Without it the button sends its form. */
  onClick?: () => void;
  testId?: string;
}

/** The action at the end of an account row. */
export const SettingsActionButton = ({ testId, ...props }: SettingsActionButtonProps) => (
  <Button type={props.onClick ? 'button' : 'submit'} variant="outline" size="sm" data-testid={testId} {...props} />
);
