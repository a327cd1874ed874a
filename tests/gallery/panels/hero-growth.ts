import { HeroData } from '../../../src/hero/heroes/HeroData';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

/** A hero who has learned the first level of his talent skill. */
function gifted() {
  const [hero] = heroes();
  return Object.assign(hero, { talentSite: 12 });
}

/** His first union line has reached its second level. */
function united() {
  const hero = Object.assign(gifted(), {
    star: 6,
    heroUnion: [
      [2, 3],
      [1, 4],
      [0, 7],
      [0, 1],
    ].map(([lv, num], i) => ({ type: i + 1, lv, num })),
  });
  hero.refreshHeroActUnion();
  return hero;
}

export const panels: PanelSamples = {
  COMMON_HERO_TALENTSKILL: () => {
    const { id, talentSkill } = gifted();
    return {
      ID: id,
      skillLv: 1,
      skillIDs: HeroData.getTalentSkillAry(talentSkill, 18),
      preskillIDs: HeroData.getTalentSkillAry(talentSkill, 17),
    };
  },
  HERO_TALENT_SKILL_PRE: () => ({ heroID: gifted().id }),
  HERO_TALENTINTRPOPUP: () => ({ heroID: gifted().id }),
  HERO_UNION_PROP: () => ({ heroData: united() }),
  HERO_UNION_SKILL: () => ({ heroUnion: united().heroUnion[1] }),
  HERO_UNION_STAR: () => {
    united();
    return { type: 1, lv: 2, num: 1 };
  },
  HERO_JOB_DETAIL: () => ({ LV: 2, heroData: Object.assign(gifted(), { secondJob: 101, jobSite: 101023 }) }),
  HERO_JOB_STAR: () => ({
    LV: 2,
    siteID: 101019,
    isLast: 1,
    heroData: Object.assign(gifted(), { secondJob: 101, jobSite: 101019 }),
  }),
};
