import { useMutation } from '@tanstack/react-query';
import { useNavigate } from 'react-router';
import { skipOnboarding } from '#core/api/onboarding.ts';
import { onboardingQueryKeys } from '#core/query/keys.ts';
import { paths } from '#shell/navigation/paths.ts';
import { ResponsiveDialog } from '#shell/overlays/ResponsiveDialog.tsx';
import { Button } from '#shell/ui/Button.tsx';

export function SkipSalonDialog({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const navigate = useNavigate();
  const skip = useMutation({
    mutationFn: () => skipOnboarding(),
    meta: { invalidates: [onboardingQueryKeys.all], awaitsRefetch: true },
  });
  return (
    <ResponsiveDialog
      isOpen={isOpen}
      onClose={onClose}
      data-testid="onboarding-salon-skip-dialog"
      mobileClassName="p-6"
      desktopClassName="max-w-md p-6"
    >
      <h2 className="text-lg">你确定要跳过吗？</h2>
      <p className="text-muted mt-2 text-sm">
        这是一个深入交流的好机会——小栗会帮你找到你最想要的那几个角色。不过后续你也可以随时回来和小栗聊。
      </p>
      <div className="mt-6 grid grid-cols-2 gap-3">
        <Button variant="secondary" data-testid="onboarding-salon-skip-cancel" onClick={onClose}>
          再聊会儿
        </Button>
        <Button
          data-testid="onboarding-salon-skip-confirm"
          disabled={skip.isPending}
          onClick={() => skip.mutate(undefined, { onSuccess: () => navigate(paths.home, { replace: true }) })}
        >
          {skip.isPending ? '处理中…' : '正式进入'}
        </Button>
      </div>
    </ResponsiveDialog>
  );
}
