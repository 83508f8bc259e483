import { createContext, use } from 'react';

/** The page stack answers here for every page in it. */
export const PageActivityContext = createContext(true);

/**
 * False while the page lies under another one or slides out. Such a page stays mounted but must be quiet: it marks
 * nothing read, claims no conversation and answers no back button. (Its navigations are held back by the page stack.)
 */
export const usePageIsActive = (): boolean => use(PageActivityContext);
