import { mergeClassNames } from '#core/lib/classNames.ts';
import { ResponsiveDialog, type ResponsiveDialogProps } from './ResponsiveDialog.tsx';

/** A dialog with the usual padding. It holds a `DialogForm`, or an `OverlayHeader` and what is to be shown. */
export const Dialog = ({ desktopClassName, ...props }: Omit<ResponsiveDialogProps, 'mobileClassName'>) => (
  <ResponsiveDialog {...props} mobileClassName="p-5" desktopClassName={mergeClassNames('p-6', desktopClassName)} />
);
