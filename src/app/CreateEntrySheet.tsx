import { useEffect } from 'react';
import { useStore } from 'zustand';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { ShellUiStore } from '#shell/shellUiStore.ts';

/** Answers the create buttons of the navigation: it shows nothing itself and leads into the workspace. */
export function CreateEntrySheet() {
  const isOpen = useStore(ShellUiStore, (s) => s.createEntrySheetOpen);
  const navigation = useStackNavigation();
  useEffect(() => {
    if (!isOpen) return;
    ShellUiStore.getState().setCreateEntrySheetOpen(false);
    navigation.push(paths.createWorkspaceMode('quick'));
  }, [isOpen, navigation]);
  return null;
}
