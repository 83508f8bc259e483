import { Check, Copy, Share2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { toAbsoluteUrl, type ShareResource } from '#conversations/share/shareResource.ts';
import { ShareSheet } from '#conversations/share/ShareSheet.tsx';
import type { CurrentUser } from '#core/session/types.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { paths } from '#shell/navigation/paths.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { QrCode } from '#shell/ui/QrCode.tsx';
import { usePageNotice } from '#shell/ui/usePageNotice.tsx';
import { useAppearance } from '#shell/useAppearance.ts';
import { PROFILE_NOTICE_MS, useCopy } from './notices.ts';
import { useOwnProfile } from './ownProfileQueries.ts';

const INVITATION = '扫一扫加我为好友';

function friendCardOf({ userHandle, nickname, avatarUrl }: CurrentUser, defaultName: string): ShareResource | null {
  if (!userHandle) return null;
  return {
    type: 'user_friend_card',
    id: userHandle,
    title: `${nickname || defaultName} 的好友卡片`,
    description: INVITATION,
    url: toAbsoluteUrl(paths.addFriend(userHandle)),
    thumbUrl: avatarUrl,
    qrFilename: `vesk-friend-${userHandle}.png`,
  };
}

export function ProfileQrcodePage() {
  const { me } = useI18n();
  const user = useOwnProfile();
  const card = user && friendCardOf(user, me.default_user);
  const [isSharing, setIsSharing] = useState(false);
  const [notice, showNotice] = usePageNotice(PROFILE_NOTICE_MS, 'profile-qrcode-toast');
  const { isCopied, copy } = useCopy('好友链接已复制', showNotice);
  useEffect(() => trackEvent('profile_qrcode_viewed'), []);

  return (
    <StackPage
      title="我的二维码"
      headerTestId="profile-qrcode-header"
      backButtonTestId="profile-qrcode-back"
      contentTestId="profile-qrcode-page"
      contentClassName="mx-auto max-w-96 gap-4"
    >
      <div className="bg-surface rounded-2xl border p-6">
        {card ? (
          <FriendCard user={user} link={card.url} />
        ) : (
          <p className="text-muted py-24 text-center text-sm">好友二维码暂时不可用</p>
        )}
      </div>
      <div className="flex flex-wrap gap-3 *:flex-1">
        <Button data-testid="profile-friend-card-share" disabled={!card} onClick={() => setIsSharing(true)}>
          <Share2 size={18} />
          分享好友卡片
        </Button>
        <Button
          variant="secondary"
          data-testid="profile-friend-card-copy-link"
          disabled={!card}
          onClick={() => card && void copy(card.url)}
        >
          {isCopied ? <Check size={18} /> : <Copy size={18} />}
          复制链接
        </Button>
      </div>
      <ShareSheet
        isOpen={isSharing}
        resource={card}
        testIdPrefix="profile-friend-share"
        onClose={() => setIsSharing(false)}
        onToast={showNotice}
      />
      {notice}
    </StackPage>
  );
}

function FriendCard({ user, link }: { user: CurrentUser; link: string }) {
  const { me } = useI18n();
  const isDark = useAppearance() === 'dark';
  const name = user.nickname || me.not_set_nickname;
  return (
    <>
      <div data-testid="profile-friend-card-user" className="flex items-center gap-3">
        <Avatar src={user.avatarUrl} variants={user.avatarVariants} name={name} size="xl" />
        <div className="min-w-0">
          <p data-testid="profile-friend-card-nickname" className="truncate text-lg font-medium">
            {name}
          </p>
          <p data-testid="profile-friend-card-handle" className="text-muted truncate text-xs">
            ID: {user.userHandle}
          </p>
        </div>
      </div>
      <div data-testid="profile-friend-card-qr" className="my-8 flex justify-center">
        <QrCode value={link} label="我的二维码" size={240} level="M" fill={isDark ? '#ffffff' : '#000000'} />
      </div>
      <p className="text-2sm text-muted text-center">{INVITATION}</p>
    </>
  );
}
