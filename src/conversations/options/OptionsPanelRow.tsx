import { createContext, use, type ComponentProps } from 'react';
import { ListRow } from '#shell/ui/ListRow.tsx';

export const CloseOptionsContext = createContext(() => {});

/** A row whose action opens something else: the panel makes room for it first. */
export function OptionsPanelRow({ onClick, ...row }: ComponentProps<typeof ListRow>) {
  const close = use(CloseOptionsContext);
  const leave = () => {
    close();
    onClick?.();
  };
  return <ListRow {...row} onClick={onClick && leave} />;
}
