import { PictureBookLogic } from '../../../src/hero/pictures/PictureBookLogic';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

/** Some heroes are activated in the picture book, a collection that improves attributes. Others can be activated. */
function book(): void {
  heroes();
  Object.assign(PictureBookLogic, { HeroActive: { 1001: 2, 1016: 4 }, ATK: 120, DEF: 84, MAXHP: 1600 });
}

export const panels: PanelSamples = {
  PICTRUEBOOK: book,
  PICTRUEPROP: book,
  PICTRUESINGLEPROP: () => {
    book();
    return { type: 1, id: 1001 };
  },
  COMMON_LINEUP: () => ({ tab: 1001 }),
  COMMON_PHANTOM_INFOPOPUP: () => ({ ptId: 306, state: 1, bingHero: 'Sorcha' }),
};
