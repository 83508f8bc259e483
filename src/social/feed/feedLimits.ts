/** Pictures in one post. */
export const MAX_POST_IMAGES = 9;

/** How long a page of the feed shows its notice. */
export const FEED_NOTICE_MS = 2500;
