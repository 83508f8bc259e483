import type { ComponentProps, ReactNode } from 'react';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { OverlayHeader } from '#shell/overlays/OverlayHeader.tsx';
import { Surface } from '#shell/overlays/Surface.tsx';

interface ChatPanelProps {
  isOpen: boolean;
  onClose: () => void;
  /** Says how wide it is on a desktop. */
  className: string;
  children: ReactNode;
}

/** Beside the conversation on a desktop, a page of its own on a phone. */
export const ChatPanel = ({ className, ...props }: ChatPanelProps) =>
  useIsDesktop() ? (
    <Surface
      {...props}
      kind="sidePanel"
      className={`bg-floating flex flex-col rounded-l-3xl border-l shadow-lg ${className}`}
    />
  ) : (
    <Surface {...props} kind="fullscreenSheet" backdrop="clear" className="bg-page flex flex-col" />
  );

interface PanelHeaderProps extends ComponentProps<typeof OverlayHeader> {
  /** Stands below and does not scroll either. */
  children?: ReactNode;
}

export const PanelHeader = ({ children, ...header }: PanelHeaderProps) => (
  <div className="shrink-0 border-b px-5 pt-[calc(var(--page-safe-top)+8px)] pb-3">
    <OverlayHeader {...header} />
    {children}
  </div>
);
