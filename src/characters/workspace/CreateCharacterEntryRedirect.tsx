import { useEffect } from 'react';
import { Navigate } from 'react-router';
import { workspaceRoute } from '#conversations/createCharacterFlow.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';

export function CreateCharacterEntryRedirect() {
  useEffect(() => trackEvent('create_entry_opened', { source: 'direct' }), []);
  return <Navigate to={workspaceRoute('quick').to} replace />;
}
