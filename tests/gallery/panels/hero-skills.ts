/*
 * Provides arguments for panels that show, raise and exchange hero skills. The samples call
 * heroes() first, because the ids they pass refer to heroes stored there.
 */
import { HeroData } from '../../../src/hero/heroes/HeroData';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

/** Heroes with skills that can be raised. The first hero uses a skill that belongs to another hero. */
function heroesWithSkills() {
  const all = heroes();
  const [first] = all;
  // Hero 1001 gets a skill of 1006, the second hero, who is also the resonance partner in
  // HERO_SKCHANGE_UPGRADE.
  HeroData.setHeroSk(first.id, 1, '1006:0');
  return all;
}

/**
 * tip(1411001, 0, 1001) gives the string '9:1411001:3:0:0:1001' and type 0.
 */
const tip = (skill: number, type: number, hero: number) => ({ str: `9:${skill}:3:0:0:${hero}`, type });

export const panels: PanelSamples = {
  COMMON_HERO_SKILL_TIPS: () => {
    heroes();
    return tip(1411001, 0, 1001);
  },
  HERO_UP_SKILL: () => {
    heroes();
    return { idx: 0, skillID: 1411001, skillLv: 4, heroID: 1001 };
  },
  HERO_UP_SKILL_ALL: () => ({ id: heroes()[0].id }),
  HERO_SKCHANGE: () => {
    const [{ id, potential }] = heroesWithSkills();
    return { idx: 0, strHero: '1005,1006,1007,1016', potential, heroId: id };
  },
  HERO_SKCHANGE_UPGRADE: () => {
    const [{ uid }, other] = heroesWithSkills();
    return {
      resp: { heroUid: BigInt(uid), resonanceUid: BigInt(other.uid), resonanceSks: '', skillIndex: 1 },
    };
  },
};
