import { Check, Copy, QrCode } from 'lucide-react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { CurrentUser } from '#core/session/types.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { usePageNotice } from '#shell/ui/usePageNotice.tsx';
import { heroButton } from '../heroStyles.ts';
import { PROFILE_NOTICE_MS, useCopy } from './notices.ts';
import { OwnAvatarButton } from './OwnAvatarButton.tsx';

export function OwnProfileHeader({ user }: { user: CurrentUser | null }) {
  const { me } = useI18n();
  const navigation = useStackNavigation();
  const [notice, showNotice] = usePageNotice(PROFILE_NOTICE_MS, 'profile-toast');
  const cover = user?.coverImageUrl;
  return (
    <header
      className={mergeClassNames(
        'bg-accent relative isolate flex items-end overflow-hidden text-white md:rounded-3xl',
        cover ? 'min-h-80' : 'min-h-60',
      )}
    >
      <CachedImage
        src={cover || user?.avatarUrl}
        alt=""
        className={mergeClassNames('absolute inset-0 size-full object-cover', !cover && 'scale-125 blur-2xl')}
      />
      <span className="absolute inset-0 bg-linear-to-t from-black/70 via-black/45 to-black/10" />
      <button
        type="button"
        aria-label="打开用户二维码"
        data-testid="profile-header-qrcode"
        {...navigation.linkTo(paths.profileQrcode)}
        className={`${heroButton} right-3 md:right-4`}
      >
        <QrCode size={20} />
      </button>
      <div className="relative mt-20 flex w-full items-center gap-4 px-6 pb-10 md:pb-6">
        <OwnAvatarButton
          page="profile"
          user={user}
          name={user?.nickname || me.default_user}
          avatarClassName="size-20 border-0 ring-2 ring-white/90"
          onNotice={showNotice}
        />
        <div className="min-w-0 flex-1">
          {/* Buttons can't be nested, so this one stretches over the whole row, beneath the other two. */}
          <button
            type="button"
            data-testid="profile-user-info-area"
            {...navigation.linkTo(paths.profileSettings)}
            className="block w-full text-left after:absolute after:inset-0"
          >
            <span data-testid="profile-user-name" className="relative z-1 block truncate text-2xl font-semibold">
              {user?.nickname || me.not_set_nickname}
            </span>
            <span className="text-2sm mt-0.5 line-clamp-2 wrap-anywhere text-white/90">
              {user?.profilePersona?.trim() || '完善资料'}
            </span>
          </button>
          <HandleRow handle={user?.userHandle} onNotice={showNotice} />
        </div>
      </div>
      {notice}
    </header>
  );
}

function HandleRow({ handle, onNotice }: { handle?: string; onNotice: (message: string) => void }) {
  const { isCopied, copy } = useCopy('ID 已复制', onNotice);
  return (
    <p data-testid="profile-user-handle-row" className="flex items-center text-xs text-white/80">
      <span data-testid="profile-user-handle-text" className="truncate">
        ID: {handle || '未设置'}
      </span>
      <button
        type="button"
        aria-label="复制用户 ID"
        data-testid="profile-user-handle-copy"
        onClick={() => (handle ? void copy(handle) : onNotice('ID 未设置'))}
        className="relative grid size-7 shrink-0 place-items-center rounded-md hover:bg-white/15"
      >
        {isCopied ? <Check size={14} /> : <Copy size={14} />}
      </button>
    </p>
  );
}
