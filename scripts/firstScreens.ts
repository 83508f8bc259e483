/** The entry modules of what loads first. Each brings all that it imports. */
export const firstScreens = {
  start: ['/src/app/main.tsx'],
  application: ['/src/app/AppRoot.tsx'],
  signIn: ['/src/auth/signIn/LoginPage.tsx'],
  conversationList: [
    '/src/app/gates/OnboardingGate.tsx',
    '/src/app/MainShell.tsx',
    '/src/social/messages/MessagesPage.tsx',
  ],
  /** What runs in the background of the conversation list. */
  services: ['/src/app/AppServices.tsx'],
};
