/** Pictures in one post. */
export const MAX_POST_IMAGES = 9;
