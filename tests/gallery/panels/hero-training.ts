/*
 * Prepares the first hero for two panels, with rank 1 instead of 2 or with potential 5.
 */
import type { PanelSamples } from '../panels';
import { campaign, heroes } from './heroes';

export const panels: PanelSamples = {
  HERO_DROP_ITEM: () => {
    campaign();
    return { heroData: Object.assign(heroes()[0], { rank: 1 }), lackIdx: 3 };
  },
  HERO_UP_QUALITY: () => ({ param: String(Object.assign(heroes()[0], { potential: 5 }).id) }),
};
