import { Camera, FileText, Images, Smile } from 'lucide-react';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { AnchoredPopover } from '#shell/overlays/AnchoredPopover.tsx';
import { mountOnOpen } from '#shell/overlays/mountOnOpen.tsx';
import { ActionTile } from '#shell/ui/ActionTile.tsx';

interface ChatActionGridProps {
  isOpen: boolean;
  onClose: () => void;
  /** Where the plus button of a desktop stands. */
  anchorRect: DOMRect | null;
  onChooseFromCamera: () => void;
  onChooseFromAlbum: () => void;
  /** Without it files can't be sent. */
  onChooseFile?: () => void;
  onOpenStickers: () => void;
  testIdPrefix: string;
}

/** What can be sent beside words. A desktop has buttons of its own for pictures and stickers. */
export const ChatActionGrid = mountOnOpen(function ChatActionGrid({
  isOpen,
  onClose,
  anchorRect,
  testIdPrefix,
  ...choose
}: ChatActionGridProps) {
  const { chat } = useI18n();
  const isDesktop = useIsDesktop();
  const actions = [
    { key: 'expand-camera', icon: Camera, label: chat.take_photo, choose: choose.onChooseFromCamera },
    { key: 'expand-img', icon: Images, label: chat.from_album, choose: choose.onChooseFromAlbum, isPhoneOnly: true },
    { key: 'expand-file', icon: FileText, label: chat.file, choose: choose.onChooseFile },
    { key: 'sticker', icon: Smile, label: chat.sticker, choose: choose.onOpenStickers, isPhoneOnly: true },
  ];
  return (
    <AnchoredPopover
      isOpen={isOpen}
      onClose={onClose}
      anchorRect={anchorRect}
      widthPx={220}
      aria-label={chat.open_more_actions}
      mobileClassName="p-4"
      desktopClassName="p-2"
    >
      <div data-testid={`${testIdPrefix}-action-grid`} className="grid grid-cols-4 md:grid-cols-2">
        {actions.map(
          ({ key, icon, label, choose: onChoose, isPhoneOnly }) =>
            onChoose &&
            !(isDesktop && isPhoneOnly) && (
              <ActionTile
                key={key}
                icon={icon}
                label={label}
                data-testid={`${testIdPrefix}-${key}`}
                onClick={() => {
                  onClose();
                  onChoose();
                }}
              />
            ),
        )}
      </div>
    </AnchoredPopover>
  );
});
