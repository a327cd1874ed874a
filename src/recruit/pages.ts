import type { UiComponent } from '../engine/ui/UiComponent';
import type { PubPage } from './PubPage';

export type PageHolder = 'com_pub' | 'com_godhero' | 'com_inn' | 'com_baye' | 'com_limithero' | 'com_army';

// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type AnyPubPage = PubPage<any>;

interface PageOfTab {
  holder: PageHolder;
  make: (holder: UiComponent) => AnyPubPage;
  redDot: () => boolean;
}

/** The pages of the tavern by their tab, `PubType` or `ActivityDefineType`. A tab without a page does not show. */
export const pubPages = new Map<number, PageOfTab>();
