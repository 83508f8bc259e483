import { useQuery } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import type { BackgroundSettings } from '#core/api/conversations.ts';
import { resolveFileUrl } from '#core/media/urls.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { profileQuery } from '#shell/ownUser.ts';

interface Background {
  url?: string;
  blur?: boolean;
}

/** The picture behind a chat: its own, else the one that the user has chosen for all chats. */
function useChatBackground(settings: BackgroundSettings = {}): Background {
  const isDesktop = useIsDesktop();
  const { data: profile } = useQuery(profileQuery);
  const [own, general] = isDesktop
    ? [
        { url: settings.backgroundUrlDesktop, blur: settings.backgroundBlurDesktop },
        { url: profile?.chatBackgroundUrlDesktop, blur: profile?.chatBackgroundBlurDesktop },
      ]
    : [
        { url: settings.backgroundUrlMobile, blur: settings.backgroundBlurMobile },
        { url: profile?.chatBackgroundUrlMobile, blur: profile?.chatBackgroundBlurMobile },
      ];
  const { url, blur } = own.url ? own : general;
  return { url: resolveFileUrl(url), blur };
}

/** Covers its positioned parent, behind everything else in it. */
export const ChatBackgroundLayer = ({ url, blur = false }: Background) =>
  url ? (
    <img
      src={url}
      alt=""
      data-testid="chat-background-layer"
      // A blurred picture is larger than its place, as its edges fade.
      className={`pointer-events-none absolute inset-0 -z-10 size-full object-cover ${blur ? 'scale-105 opacity-70 blur-[6px]' : ''}`}
    />
  ) : null;

/** Where the messages of a chat stand, with the chosen picture behind them. */
export function ChatArea({ settings, children }: { settings?: BackgroundSettings; children: ReactNode }) {
  const background = useChatBackground(settings);
  return (
    <div
      data-chat-picture={background.url && ''}
      className="relative isolate flex min-h-0 flex-1 flex-col overflow-clip"
    >
      <ChatBackgroundLayer {...background} />
      {children}
    </div>
  );
}
