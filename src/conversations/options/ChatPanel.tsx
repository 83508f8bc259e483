import type { ReactNode } from 'react';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { ResponsiveFullscreenSheet } from '#shell/overlays/ResponsiveFullscreenSheet.tsx';
import { SidePanel } from '#shell/overlays/SidePanel.tsx';

interface ChatPanelProps {
  isOpen: boolean;
  onClose: () => void;
  children: ReactNode;
}

/** Beside the conversation on a desktop, a page of its own on a phone. */
export const ChatPanel = (props: ChatPanelProps) =>
  useIsDesktop() ? (
    <SidePanel {...props} className="flex w-[min(92vw,400px)] flex-col rounded-l-3xl" />
  ) : (
    <ResponsiveFullscreenSheet {...props} showBackdrop={false} mobileClassName="flex flex-col" />
  );
