import type { Page } from '../ui/framework/Page';

export type PageHolder = 'com_pub' | 'com_godhero' | 'com_inn' | 'com_baye' | 'com_limithero' | 'com_army';

/**
 * A page of the tavern. The page fills the window. The window's title covers the top 64 units of the page, and the tabs
 * cover the left 200 units. `onDisplay` receives the window's record if the window has just opened.
 */
export interface PubPage extends Page {
  /** Called when the window has changed its size. */
  resize?(): void;
}

interface PageOfTab {
  holder: PageHolder;
  make: () => PubPage;
  redDot: () => boolean;
}

/** Pages by tab, which is a `PubType` or an `ActivityDefineType`. Tabs without a page are not shown. */
export const pubPages = new Map<number, PageOfTab>();
