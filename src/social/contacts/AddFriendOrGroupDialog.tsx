import { ChevronRight, QrCode, ScanLine } from 'lucide-react';
import { useState } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { mountOnOpen } from '#shell/overlays/mountOnOpen.tsx';
import { OverlayHeader } from '#shell/overlays/OverlayHeader.tsx';
import { ResponsiveDialog } from '#shell/overlays/ResponsiveDialog.tsx';
import { ResponsiveFullscreenSheet } from '#shell/overlays/ResponsiveFullscreenSheet.tsx';
import { SheetHeader } from '#shell/overlays/SheetHeader.tsx';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { SegmentedButtons } from '#shell/ui/SegmentedButtons.tsx';
import { UnderlineTabBar } from '#shell/ui/UnderlineTabBar.tsx';
import { FriendQrCodeCard } from './FriendQrCodeCard.tsx';
import { FriendSearchPanel } from './FriendSearchPanel.tsx';
import { GroupSearchJoinPanel } from './GroupSearchJoinPanel.tsx';
import { useContactSearch } from './useContactSearch.ts';

interface AddFriendOrGroupDialogProps {
  isOpen: boolean;
  onClose: () => void;
  onJoinedGroup: (conversationId: string) => void;
}

const title = '添加好友/群聊';

/** Finds people and groups; on a phone it is a page of its own. Each layout remembers what was looked at last. */
export const AddFriendOrGroupDialog = mountOnOpen(function AddFriendOrGroupDialog({
  isOpen,
  onClose,
  onJoinedGroup,
}: AddFriendOrGroupDialogProps) {
  const isDesktop = useIsDesktop();
  const [desktopTab, setDesktopTab] = useState<'friend' | 'group' | 'qrcode'>('friend');
  const [mobileTab, setMobileTab] = useState<'friend' | 'group'>('friend');
  const search = useContactSearch(isOpen);
  const handleJoined = (conversationId: string) => {
    onClose();
    onJoinedGroup(conversationId);
  };

  if (!isDesktop) {
    return (
      <ResponsiveFullscreenSheet
        isOpen={isOpen}
        onClose={onClose}
        showBackdrop={false}
        data-testid="msg-add-friend-mobile-page"
        mobileClassName="flex flex-col"
      >
        <SheetHeader title={title} backLabel="返回消息页" backTestId="msg-add-friend-mobile-back" onBack={onClose}>
          <SegmentedButtons
            label={title}
            choices={[
              { value: 'friend', label: '好友', testId: 'msg-add-friend-mobile-tab-friend' },
              { value: 'group', label: '群聊', testId: 'msg-add-friend-mobile-tab-group' },
            ]}
            value={mobileTab}
            onChange={setMobileTab}
          />
        </SheetHeader>
        <div className="min-h-0 flex-1 space-y-4 overflow-y-auto p-4">
          {mobileTab === 'friend' ? (
            <>
              <FriendSearchPanel
                search={search.friend}
                placeholder="输入手机号、邮箱、昵称或 ID"
                testId="msg-add-friend-mobile-search"
              />
              <ListSection>
                <AddFriendQrCodeToggle />
                <ListRow
                  testId="msg-add-friend-mobile-scan-row"
                  icon={<ScanLine />}
                  title="扫一扫"
                  subtitle="用手机的相机扫好友的二维码"
                />
              </ListSection>
            </>
          ) : (
            <GroupSearchJoinPanel
              search={search.group}
              testId="msg-add-group-mobile-search"
              onJoinedGroup={handleJoined}
            />
          )}
        </div>
      </ResponsiveFullscreenSheet>
    );
  }

  return (
    <ResponsiveDialog
      isOpen={isOpen}
      onClose={onClose}
      data-testid="msg-add-friend-desktop-dialog"
      desktopClassName="flex h-[min(76vh,560px)] max-w-[720px] flex-col"
    >
      <OverlayHeader
        title={title}
        closeLabel="关闭添加好友浮层"
        closeTestId="msg-add-friend-desktop-close"
        onClose={onClose}
        className="px-6 pt-5"
      />
      <UnderlineTabBar
        tabs={[
          { id: 'friend', label: '好友' },
          { id: 'group', label: '群聊' },
          { id: 'qrcode', label: '我的二维码' },
        ]}
        activeTab={desktopTab}
        onSelect={setDesktopTab}
        tabTestIdPrefix="msg-add-friend-desktop-tab"
        className="mx-6 shrink-0"
      />
      <div className="min-h-0 flex-1 overflow-y-auto px-6 py-5">
        {desktopTab === 'friend' && <FriendSearchPanel search={search.friend} testId="msg-friend-search-desktop" />}
        {desktopTab === 'group' && (
          <GroupSearchJoinPanel search={search.group} testId="msg-group-search-desktop" onJoinedGroup={handleJoined} />
        )}
        {desktopTab === 'qrcode' && (
          <div data-testid="msg-add-friend-desktop-qrcode-panel">
            <FriendQrCodeCard />
          </div>
        )}
      </div>
    </ResponsiveDialog>
  );
});

function AddFriendQrCodeToggle() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <ListRow
        testId="msg-add-friend-mobile-qrcode-toggle"
        icon={<QrCode />}
        title="我的二维码"
        trailing={
          <ChevronRight
            aria-hidden="true"
            className={mergeClassNames('text-faint -mr-1 size-4 shrink-0 transition-transform', isOpen && 'rotate-90')}
          />
        }
        onClick={() => setIsOpen(!isOpen)}
      />
      {isOpen && (
        <div data-testid="msg-add-friend-mobile-qrcode-panel">
          <FriendQrCodeCard compact />
        </div>
      )}
    </>
  );
}
