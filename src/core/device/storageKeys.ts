import { persistedQueryPrefixes } from '#core/query/policies.ts';

export const storageKeys = {
  accessToken: 'vesk_access_token',
  refreshToken: 'vesk_refresh_token',
  queryCache: 'vesk-tanstack-query-cache-v2',
  /** Not a key: the version tag of the persisted query cache. */
  queryCacheBuster: 'vesk-query-cache-v2',
  userStore: 'vesk-user',
  localeStore: 'vesk-locale',
  settings: 'vesk-settings',
  rememberedAccount: 'vesk-remember-account',
  chatStore: 'vesk-chat-storage',
  messageListPrefsStore: 'vesk-message-list-prefs',
  inviteCode: 'vesk-invite-code',
  outbox: 'vesk-chat-message-outbox',
  unsentTexts: 'vesk-unsent-texts',
  unsavedEdits: 'vesk-unsaved-edits',
  unansweredTexts: 'vesk-unanswered-texts',
  notificationPrefs: 'vesk.notifPrefs.v1',
  pushSubscribedFor: 'vesk.push.subscribedFor.v1',
  localDataOwner: 'vesk.localDataOwner.v1',
  deviceFingerprint: 'vesk.deviceFingerprint.v1',
} as const;

/** The classes of data that live on the device, and what a sign-out and the reset in the settings do to each. */
export const storageDataClassPolicies = [
  {
    id: 'auth-session',
    label: 'Auth Session',
    dataClass: 'session_only',
    storage: 'session-kv',
    persistentKeys: [storageKeys.accessToken, storageKeys.refreshToken, storageKeys.userStore],
    queryPrefixes: [],
    clearOnLogout: true,
    clearOnManualReset: false,
  },
  {
    id: 'ui-preferences',
    label: 'UI Preferences',
    dataClass: 'ui_pref',
    storage: 'persistent-kv',
    persistentKeys: [
      storageKeys.localeStore,
      storageKeys.settings,
      storageKeys.rememberedAccount,
      storageKeys.messageListPrefsStore,
    ],
    queryPrefixes: [],
    clearOnLogout: false,
    clearOnManualReset: false,
  },
  {
    id: 'server-query-cache',
    label: 'Server Query Cache',
    dataClass: 'server_cache',
    storage: 'query-persist',
    persistentKeys: [storageKeys.queryCache],
    queryPrefixes: persistedQueryPrefixes,
    warmOnBootstrap: true,
    clearOnLogout: true,
    clearOnManualReset: true,
  },
  {
    id: 'conversation-local-store',
    label: 'Conversation Local Store',
    dataClass: 'local_durable',
    storage: 'indexeddb',
    persistentKeys: [storageKeys.chatStore],
    queryPrefixes: [],
    warmOnBootstrap: true,
    clearOnLogout: true,
    clearOnManualReset: true,
  },
  {
    id: 'agent-workspace-store',
    label: 'Agent Workspace Store',
    dataClass: 'local_durable',
    storage: 'indexeddb',
    persistentKeys: [],
    queryPrefixes: [],
    warmOnBootstrap: false,
    clearOnLogout: false,
    clearOnManualReset: false,
  },
] as const;

/** The reset in the settings removes every other key: it signs nobody out and keeps what the user has set. */
export const getKeysKeptOnManualReset = (): string[] => [
  ...storageDataClassPolicies.filter((policy) => !policy.clearOnManualReset).flatMap((policy) => policy.persistentKeys),
  storageKeys.outbox,
  storageKeys.unsentTexts,
  storageKeys.notificationPrefs,
  storageKeys.pushSubscribedFor,
  // Without it the next user to sign in could see this one's chats.
  storageKeys.localDataOwner,
  storageKeys.deviceFingerprint,
];
