/** Pictures in one post. */
export const MAX_POST_IMAGES = 9;

/** How far a finger must pull a feed down for it to load anew. */
export const TOUCH_PULL_TRIGGER_PX = 80;
