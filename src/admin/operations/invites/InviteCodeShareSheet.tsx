import { type ShareResource, toAbsoluteUrl } from '#conversations/share/shareResource.ts';
import { ShareSheet } from '#conversations/share/ShareSheet.tsx';
import type { InviteCode } from '#core/api/admin/invites.ts';

const INVITE_SHARE_TITLE = '邀请你来体验 澜岫·Vesk';

const shareResourceOf = ({ id, code }: InviteCode): ShareResource => ({
  type: 'invite_code',
  id,
  title: INVITE_SHARE_TITLE,
  description: `邀请码：${code}`,
  url: toAbsoluteUrl(`/login?invite=${encodeURIComponent(code)}`),
  thumbUrl: toAbsoluteUrl('/icon-192.png'),
  qrFilename: `vesk-invite-${code}.png`,
});

interface InviteCodeShareSheetProps {
  code: InviteCode | null;
  onClose: () => void;
  onToast: (message: string) => void;
}

export const InviteCodeShareSheet = ({ code, ...props }: InviteCodeShareSheetProps) => (
  <ShareSheet
    {...props}
    isOpen={code !== null}
    resource={code && shareResourceOf(code)}
    testIdPrefix="admin-invite-share"
  />
);
