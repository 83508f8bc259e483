/** The modules that bring the first screens, each with all that it imports. */
export const firstScreens = {
  start: ['/src/app/main.tsx'],
  application: ['/src/app/AppRoot.tsx'],
  signIn: ['/src/auth/signIn/LoginPage.tsx'],
  conversationList: [
    '/src/app/gates/OnboardingGate.tsx',
    '/src/app/MainShell.tsx',
    '/src/social/messages/MessagesPage.tsx',
  ],
  /** Work beside the conversation list. */
  services: ['/src/app/AppServices.tsx'],
};
