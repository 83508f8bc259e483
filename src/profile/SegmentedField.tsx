import type { ComponentProps } from 'react';
import { SegmentedButtons } from '#shell/ui/SegmentedButtons.tsx';

/** One of a few choices as a field of a form, under its label. */
export const SegmentedField = <T extends string>(props: ComponentProps<typeof SegmentedButtons<T>>) => (
  <div className="space-y-2">
    <p className="text-sm leading-none font-medium">{props.label}</p>
    <SegmentedButtons {...props} className="*:min-h-10" />
  </div>
);
