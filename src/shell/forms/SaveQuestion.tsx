import { useNativeBackRequest } from '#shell/navigation/backButton.ts';
import { LeaveDialog } from './LeaveDialog.tsx';
import { type LeaveGuardOptions, useLeaveGuard } from './useLeaveGuard.ts';

export const editLeaveTexts = {
  title: '保存修改？',
  description: '你有未保存的修改，是否保存？',
  discardLabel: '放弃修改',
  saveLabel: '保存修改',
  savingLabel: '保存中…',
  testIds: { save: 'leave-save', discard: 'leave-discard' },
};

/** For a page with a form, anywhere in it: the back buttons of the page then ask before unsaved edits are lost. */
export function SaveQuestion(options: LeaveGuardOptions) {
  const { leaveDialog, requestBack } = useLeaveGuard(options);
  useNativeBackRequest(requestBack, options.hasContent);
  return <LeaveDialog {...leaveDialog} {...editLeaveTexts} />;
}
