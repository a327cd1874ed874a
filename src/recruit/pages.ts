import type { Page } from '../ui/framework/Page';

export type PageHolder = 'com_pub' | 'com_godhero' | 'com_inn' | 'com_baye' | 'com_limithero' | 'com_army';

/**
 * A page of the tavern. It covers the whole window: its head is 64 high, the tabs take the first 200 units of the width. Its record is that
 * of the window if the window has just opened.
 */
export interface PubPage extends Page {
  /** The window has another size. */
  resize?(): void;
}

interface PageOfTab {
  holder: PageHolder;
  make: () => PubPage;
  redDot: () => boolean;
}

/** The pages of the tavern by their tab, `PubType` or `ActivityDefineType`. A tab without a page does not show. */
export const pubPages = new Map<number, PageOfTab>();
