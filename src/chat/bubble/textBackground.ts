/** For words that stand on the page itself: over a chat picture they need a background. */
export const textBackground =
  'rounded-xl in-data-chat-picture:bg-page/85 in-data-chat-picture:px-2 in-data-chat-picture:py-0.5';
