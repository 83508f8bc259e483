/*
 * Offers a side panel to reconnect, delete or download a WeChat record, or to cancel the binding.
 * Download and cancelling run straight from the panel, while deletion goes through a confirmation
 * and reconnecting through a QR dialog. Both of these stand beside the panel, not inside it, and
 * share one state. Outcomes of the three mutations are told through `onNotice`.
 */
import { Download, RefreshCw, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { WechatQrBindDialog } from '#conversations/wechat/WechatQrBindDialog.tsx';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { OverlayHeader } from '#shell/overlays/OverlayHeader.tsx';
import { SidePanel } from '#shell/overlays/SidePanel.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { useWechatRecord } from './useWechatRecord.ts';

interface WechatRecordActionSheetProps {
  isOpen: boolean;
  onClose: () => void;
  threadId: string;
  characterId: string;
  agentName: string;
  /** Shows a short message. */
  onNotice: (message: string) => void;
}

/** What can be done with the record of a WeChat conversation, and with the link that it came through. */
export function WechatRecordActionSheet({ isOpen, onClose, onNotice, ...record }: WechatRecordActionSheetProps) {
  const { download, deleteRecord, cancelBinding } = useWechatRecord(record);
  // One value for both overlays, so they can't be open together. It is independent of `isOpen`,
  // which lets an overlay outlast the panel.
  const [opened, setOpened] = useState<'delete' | 'rebind' | null>(null);
  // One running action disables all four, so that a download can't overlap with a deletion, for
  // instance. The panel itself can still be closed.
  const isBusy = download.isPending || deleteRecord.isPending || cancelBinding.isPending;

  // Callbacks given to `mutate` are dropped if this component unmounts first, so the notice after
  // closing the panel depends on the parent keeping it mounted.
  const save = () =>
    download.mutate(undefined, {
      onSuccess(count) {
        onNotice(count ? '已下载微信记录' : '暂无可下载的微信记录');
        // A count of zero means that there was nothing to save: the user is told so and the panel
        // stays open for another action.
        if (count) onClose();
      },
      onError: () => onNotice('下载微信记录失败，请稍后再试'),
    });
  // Runs after a confirmed deletion and follows the same rule as the download: with a count of 3
  // the panel closes, with 0 it stays.
  const onDeleted = (count: number) => {
    onNotice(count ? '已删除微信记录' : '暂无可删除的微信记录');
    if (count) onClose();
  };
  const unbind = () =>
    cancelBinding.mutate(undefined, {
      onSuccess() {
        onNotice('已取消微信接入');
        // Success has no count to look at here, so the panel closes in any case; a failure leaves
        // it open for another try.
        onClose();
      },
      onError: () => onNotice('取消接入失败，请稍后再试'),
    });

  return (
    <>
      <SidePanel isOpen={isOpen} onClose={onClose} className="flex w-[min(88vw,360px)] flex-col rounded-l-3xl">
        <OverlayHeader
          title="微信记录"
          titleTestId="wechat-record-actions-title"
          closeLabel="关闭微信记录操作"
          closeTestId="wechat-record-actions-close"
          onClose={onClose}
          className="px-5 pt-[calc(var(--page-safe-top)+8px)] pb-4"
        />
        <ListSection className="px-4">
          <ListRow
            icon={<RefreshCw />}
            title="重新连接"
            testId="wechat-record-action-reconnect"
            disabled={isBusy}
            onClick={() => {
              // The panel gives way to the QR dialog. The parent must only turn `isOpen` off and
              // not unmount this component, or `opened` would be lost and the dialog would not
              // appear.
              onClose();
              setOpened('rebind');
            }}
          />
          <ListRow
            danger
            icon={<Trash2 />}
            trailing={deleteRecord.isPending && <Spinner />}
            title="删除记录"
            testId="wechat-record-action-delete"
            disabled={isBusy}
            onClick={() => setOpened('delete')}
          />
          <ListRow
            icon={<Download />}
            trailing={download.isPending && <Spinner />}
            title="下载聊天记录"
            testId="wechat-record-action-download"
            disabled={isBusy}
            onClick={save}
          />
        </ListSection>
        <Button
          variant="ghost"
          size="sm"
          data-testid="wechat-record-action-cancel-binding"
          disabled={isBusy}
          onClick={unbind}
          className="mx-auto mt-auto mb-[calc(var(--page-safe-bottom)+8px)]"
        >
          {cancelBinding.isPending ? '取消中...' : '取消接入'}
        </Button>
      </SidePanel>
      <ConfirmAction
        mutation={deleteRecord}
        target={opened === 'delete' ? record.threadId : null}
        onClose={() => setOpened(null)}
        onSuccess={onDeleted}
        onError={() => onNotice('删除微信记录失败，请稍后再试')}
        title="删除微信记录？"
        description="这会从当前页面清空你可见的微信聊天记录，不会取消微信接入。"
        confirmLabel="删除记录"
        busyLabel="删除中..."
        confirmVariant="destructive"
        confirmTestId="wechat-record-delete-confirm-btn"
        cancelTestId="wechat-record-delete-cancel-btn"
      />
      <WechatQrBindDialog
        isOpen={opened === 'rebind'}
        onClose={() => setOpened(null)}
        characterId={record.characterId}
        agentName={record.agentName}
        forceRefresh
      />
    </>
  );
}
