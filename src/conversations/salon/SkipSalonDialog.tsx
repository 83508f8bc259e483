import { useMutation } from '@tanstack/react-query';
import { useNavigate } from 'react-router';
import { paths } from '#shell/navigation/paths.ts';
import { FormDialog } from '#shell/overlays/FormDialog.tsx';
import { skipOnboardingMutation } from './salonQueries.ts';

export function SkipSalonDialog({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const navigate = useNavigate();
  const skip = useMutation(skipOnboardingMutation);
  return (
    <FormDialog
      isOpen={isOpen}
      onClose={onClose}
      title="你确定要跳过吗？"
      description="这是一个深入交流的好机会——小栗会帮你找到你最想要的那几个角色。不过后续你也可以随时回来和小栗聊。"
      onSubmit={() => skip.mutate(undefined, { onSuccess: () => navigate(paths.home, { replace: true }) })}
      isPending={skip.isPending}
      submitLabel="正式进入"
      pendingLabel="处理中…"
      cancelLabel="再聊会儿"
      testId="onboarding-salon-skip-dialog"
      submitTestId="onboarding-salon-skip-confirm"
      cancelTestId="onboarding-salon-skip-cancel"
      desktopClassName="max-w-md"
    />
  );
}
