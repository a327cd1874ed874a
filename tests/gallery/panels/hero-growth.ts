/*
 * Builds arguments for panels about a hero's talents, unions and second job. The samples start
 * from the first stored hero, 1001, and layer fields on him: heroWithTalent sets the talent site,
 * and heroWithUnion adds stars and union lines on top. Each sample sets up its state when it is
 * called, not on import.
 */
import { HeroData } from '../../../src/hero/heroes/HeroData';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

/** A hero with the first level of his talent skill. */
function heroWithTalent() {
  const [hero] = heroes();
  return Object.assign(hero, { talentSite: 12 });
}

/** A hero whose first union line has reached level 2. Union lines are bonuses that players raise with souls. */
function heroWithUnion() {
  // Pairs are [lv, num], and the position gives the type: [2, 3] becomes type 1, level 2, num 3.
  const hero = Object.assign(heroWithTalent(), {
    star: 6,
    heroUnion: [
      [2, 3],
      [1, 4],
      [0, 7],
      [0, 1],
    ].map(([lv, num], i) => ({ type: i + 1, lv, num })),
  });
  // Takes no arguments, so it must follow the assignment of the new lines.
  hero.refreshHeroActUnion();
  return hero;
}

export const panels: PanelSamples = {
  COMMON_HERO_TALENTSKILL: () => {
    const { id, talentSkill } = heroWithTalent();
    return {
      ID: id,
      skillLv: 1,
      skillIDs: HeroData.getTalentSkillAry(talentSkill, 18),
      preskillIDs: HeroData.getTalentSkillAry(talentSkill, 17),
    };
  },
  HERO_TALENT_SKILL_PRE: () => ({ heroID: heroWithTalent().id }),
  HERO_TALENTINTRPOPUP: () => ({ heroID: heroWithTalent().id }),
  HERO_UNION_PROP: () => ({ heroData: heroWithUnion() }),
  HERO_UNION_SKILL: () => ({ heroUnion: heroWithUnion().heroUnion[1] }),
  HERO_UNION_STAR: () => {
    heroWithUnion();
    return { type: 1, lv: 2, num: 1 };
  },
  HERO_JOB_DETAIL: () => ({ LV: 2, heroData: Object.assign(heroWithTalent(), { secondJob: 101, jobSite: 101023 }) }),
  HERO_JOB_STAR: () => ({
    LV: 2,
    siteID: 101019,
    isLast: 1,
    heroData: Object.assign(heroWithTalent(), { secondJob: 101, jobSite: 101019 }),
  }),
};
