/*
 * Prepares the two halves of one growth step for the first hero: old values go into
 * HeroData.HeroPrePropstar, new ones into the argument, so atk goes from 1200 to 1344.
 */
import { HeroData } from '../../../src/hero/heroes/HeroData';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

export const panels: PanelSamples = {
  HERO_HEROTRAINING_UPDATE: () => {
    const [hero] = heroes();
    const { id, name, lv, potential, FSkId, ASkId } = hero;
    HeroData.HeroPrePropstar = { atk: 1200, def: 640, maxhp: 30_000 };
    return {
      openType: 1,
      id,
      name,
      lv,
      potential,
      star: 4,
      attributes: { atk: 1344, def: 702, maxhp: 33_600 },
      skillID: FSkId[3],
      skillSID: ASkId[1],
    };
  },
};
