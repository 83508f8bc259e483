import { useStore } from 'zustand';
import { mountOnOpen } from '#shell/overlays/mountOnOpen.tsx';
import { ShellUiStore } from '#shell/shellUiStore.ts';
import { lazyComponent } from '#shell/ui/lazyComponent.tsx';

/** Loaded when it is first opened. It then reopens on the tab last chosen. */
const AdoptSheet = mountOnOpen(lazyComponent(() => import('#social/adopt/AdoptSheet.tsx').then((m) => m.AdoptSheet)));

const close = () => ShellUiStore.getState().setAdoptSheetOpen(false);

export const AdoptSheetHost = () => (
  <AdoptSheet isOpen={useStore(ShellUiStore, (s) => s.adoptSheetOpen)} onClose={close} />
);
