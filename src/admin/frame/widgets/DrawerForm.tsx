import type { ReactNode } from 'react';
import { InertFields } from '#shell/forms/InertFields.tsx';

interface DrawerFormProps {
  /** The buttons of the bar that sticks to the drawer's bottom; without any there is no bar. */
  bar: ReactNode;
  /** While a save runs that closes the drawer. */
  isClosing?: boolean;
  children: ReactNode;
}

/** A form inside an `AdminSideDrawer`, with its buttons: the drawer's `footer` is rendered by whoever opens it. */
export const DrawerForm = ({ bar, isClosing = false, children }: DrawerFormProps) => (
  <div className="flex min-h-full flex-col gap-5">
    <InertFields isInert={isClosing}>{children}</InertFields>
    {bar && (
      <div className="bg-floating sticky -bottom-4 -mx-4 mt-auto -mb-4 flex items-center justify-end gap-2 border-t px-4 py-3 md:-mx-5 md:px-5">
        {bar}
      </div>
    )}
  </div>
);
