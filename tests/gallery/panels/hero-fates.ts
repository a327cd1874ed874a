import { HeroData } from '../../../src/hero/heroes/HeroData';
import { CharData } from '../../../src/player/CharData';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

const FATE = 3003;

/** The player owns one of the three heroes who share this fate (a common bonus). The fate has reached level 3. */
export function fates(): void {
  heroes();
  HeroData._heroFate[FATE] = 3;
}

export const panels: PanelSamples = {
  HERO_FATE_DETAIL: () => {
    fates();
    return { fateID: FATE, heroId: 1006 };
  },
  HERO_FATE_UPDATE: () => {
    fates();
    return {
      id: FATE,
      lv: 20,
      name: 'The Jade Road',
      star: 2,
      maxLv: 11,
      lastProp: 'atk_200_20,maxhp_200_400',
      newProp: 'atk_300_30,maxhp_300_600',
      openType: 1,
    };
  },
  HERO_SHARE: () => {
    fates();
    return { id: 1006, isMax: true };
  },
  HERO_WUSHENG: () => {
    Object.assign(CharData, {
      wushengLv: 3,
      totalwushengPower: 18_400,
      m_wushengInfo: '5000:15000:atk_0_120,def_0_80,maxhp_0_2400:20',
    });
  },
};
