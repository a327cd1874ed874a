import { HeroData } from '../../../src/hero/HeroData';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

/** A hero who has learned the first level of his talent skill. */
function gifted() {
  const [hero] = heroes();
  return Object.assign(hero, { talentSite: 12 });
}

export const panels: PanelSamples = {
  COMMON_HERO_TALENTSKILL: () => {
    const { id, talentSkill } = gifted();
    return { ID: id, skillLv: 1, skillIDs: HeroData.getTalentSkillAry(talentSkill, 18), preskillIDs: HeroData.getTalentSkillAry(talentSkill, 17) };
  },
  HERO_TALENT_SKILL_PRE: () => ({ heroID: gifted().id }),
  HERO_TALENTINTRPOPUP: () => ({ heroID: gifted().id }),
};
