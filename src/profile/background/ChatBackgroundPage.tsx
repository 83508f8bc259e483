import { useQuery } from '@tanstack/react-query';
import { useParams, useSearchParams } from 'react-router';
import { conversationMemberSettingsQuery, conversationSettingsQuery } from '#conversations/chat/conversationQueries.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { profileQuery } from '#shell/ownUser.ts';
import { ChatBackgroundEditor } from './ChatBackgroundEditor.tsx';

const useLayout = () => (useIsDesktop() ? 'Desktop' : 'Mobile');

/** The background of one conversation, or the user's own in a group. */
export function ChatBackgroundPage() {
  const { conversationId = '' } = useParams();
  const [searchParams] = useSearchParams();
  const scope = searchParams.get('scope') === 'member' ? 'member' : 'conversation';
  const layout = useLayout();
  const conversation = useQuery(conversationSettingsQuery(scope === 'conversation' ? conversationId : ''));
  const member = useQuery(conversationMemberSettingsQuery(scope === 'member' ? conversationId : ''));
  const query = scope === 'member' ? member : conversation;
  const settings = query.data?.settings;
  return (
    <ChatBackgroundEditor
      key={`${scope} ${conversationId} ${layout}`}
      target={{ scope, conversationId, layout }}
      query={query}
      currentBackgroundUrl={settings?.[`backgroundUrl${layout}`]}
      currentBlur={settings?.[`backgroundBlur${layout}`]}
    />
  );
}

/** The background of all chats. */
export function SettingsChatBackgroundPage() {
  const layout = useLayout();
  const query = useQuery(profileQuery);
  const user = query.data;
  return (
    <ChatBackgroundEditor
      key={layout}
      target={{ scope: 'global', conversationId: '', layout }}
      query={query}
      currentBackgroundUrl={user?.[`chatBackgroundUrl${layout}`]}
      currentBlur={user?.[`chatBackgroundBlur${layout}`]}
    />
  );
}
