import { RefreshCw } from 'lucide-react';
import type { WechatBinding } from '#core/api/characters.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Dialog } from '#shell/overlays/Dialog.tsx';
import { mountOnOpen } from '#shell/overlays/mountOnOpen.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { describeWechatBindingStatus } from './bindingStatus.ts';

interface WechatStatusDialogProps {
  isOpen: boolean;
  onClose: () => void;
  binding: WechatBinding | null | undefined;
  isRefreshing: boolean;
  onRefreshStatus: () => void;
  onRebind: () => void;
  /** Opens what was said in WeChat, where there is such a record. @reserved */
  onOpenWechatTranscript?: (() => void) | undefined;
}

/** How a character's link to WeChat is, and what can be done about it. */
export const WechatStatusDialog = mountOnOpen(function WechatStatusDialog({
  isOpen,
  onClose,
  binding,
  isRefreshing,
  ...props
}: WechatStatusDialogProps) {
  const { title, description, tone, icon: Icon } = describeWechatBindingStatus(binding);
  const openTranscript = binding?.status === 'active' ? props.onOpenWechatTranscript : undefined;
  return (
    <Dialog isOpen={isOpen} onClose={onClose}>
      <span aria-hidden="true" className="bg-line mx-auto mb-4 block h-1.5 w-12 rounded-full md:hidden" />
      <span className={`mb-4 grid size-12 place-items-center rounded-xl ${tone}`}>
        <Icon size={24} />
      </span>
      <h2 data-testid="wechat-binding-dialog-title" className="text-lg">
        {title}
      </h2>
      <p data-testid="wechat-binding-dialog-description" className="text-muted mt-2 text-sm">
        {description}
      </p>
      {binding?.lastErrorMessage && (
        <p className="text-2sm text-muted bg-raised mt-4 rounded-lg px-3 py-2 wrap-anywhere">
          {binding.lastErrorMessage}
        </p>
      )}
      <div className="mt-6 grid gap-2">
        {openTranscript && (
          <Button
            data-testid="wechat-binding-dialog-open-transcript"
            onClick={() => {
              onClose();
              openTranscript();
            }}
          >
            查看微信记录
          </Button>
        )}
        <Button
          variant="secondary"
          data-testid="wechat-binding-dialog-refresh"
          disabled={isRefreshing}
          onClick={props.onRefreshStatus}
        >
          <RefreshCw size={16} className={mergeClassNames(isRefreshing && 'animate-spin')} />
          刷新状态
        </Button>
        <Button
          variant="secondary"
          data-testid="wechat-binding-dialog-rebind"
          disabled={isRefreshing}
          onClick={props.onRebind}
        >
          重新扫码连接
        </Button>
        <Button variant="ghost" data-testid="wechat-binding-dialog-close" onClick={onClose}>
          先这样
        </Button>
      </div>
    </Dialog>
  );
});
