import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { CharData } from '../../player/CharData';
import type { HeroDataClass } from './HeroDataClass';
import { setSkills, sendStatistics } from './heroRecord';
import { getHeroByUid } from './ownHeroes';
import { getGradeNum } from './skillOpenings';
import { getHeroAllSkill, getSkillNumByStar } from './skillSets';

type Id = number | string;

/**
 * Newly unlocked battle skills, and newly unlocked skills of stationed heroes. The key is the id of the hero followed
 * by that of the skill.
 */
export const newSkills: Record<string, boolean> = {};
export const newStationedSkills: Record<string, boolean> = {};

export function HeroStarUP(uid: Id, star: number, openedSkill: number, openedStationed: number): void {
  const hero = getHeroByUid(uid);
  if (!hero) return;
  const before = hero.star;
  hero.star = star;
  let unlocked: object = {};
  if (star > GameDataConfig.HERO_WITHOUT_UPSKILL) {
    const awakened = getSkillNumByStar(star);
    setSkills(hero);
    if (awakened > getSkillNumByStar(before))
      unlocked = { skillup: getHeroAllSkill(hero.id, hero.potential, false)[1][awakened - 1] };
  } else if (!CharData.isTV()) {
    unlocked = openSkills(hero, [openedSkill, openedStationed], before, star);
  }
  showUpgrade(hero, 1, unlocked, '升星');
}

export function HeroUpRank(uid: Id, openedSkill: number, openedStationed: number): void {
  const hero = getHeroByUid(uid);
  if (!hero) return;
  hero.rank += 1;
  hero.equ1Valid = hero.equ2Valid = hero.equ3Valid = hero.equ4Valid = 0;
  const unlocked = CharData.isTV() ? openSkills(hero, [openedSkill, openedStationed], hero.rank - 1, hero.rank) : {};
  showUpgrade(hero, 0, unlocked, '进阶');
}

/** Sets the new quality now, because the hero's new record may arrive after this reply. */
export function HeroQualityUp(hero: HeroDataClass, reached: number): void {
  if (!(reached > hero.potential)) return;
  hero.potential = reached;
  setSkills(hero);
}

/** Unlocks skills after a new star (after a new training rank if `CharData.isTV()`) and returns the new ones. */
function openSkills(
  hero: HeroDataClass,
  opened: readonly [normal: number, stationed: number],
  before: number,
  now: number,
): { skillID?: number; skillSID?: number } {
  const unlocked: { skillID?: number; skillSID?: number } = {};
  [hero.FSkLv, hero.ASkLv].forEach((levels, kind) => {
    const index = opened[kind];
    if (index > 0 && !levels[index - 1]) {
      levels[index - 1] = 1;
      if (kind === 0) hero.OldFSkLv[index - 1] = 1;
    }
    const count = getGradeNum(hero.id, kind, now);
    const skill = (kind === 0 ? hero.FSkId : hero.ASkId)[count - 1];
    if (count === getGradeNum(hero.id, kind, before) || !skill) return;
    unlocked[kind === 0 ? 'skillID' : 'skillSID'] = skill;
    (kind === 0 ? newSkills : newStationedSkills)[`${hero.id}${skill}`] = true;
    GameEventManager.event(GameEventType.HERO_RED_POINT);
  });
  return unlocked;
}

function showUpgrade(hero: HeroDataClass, openType: number, unlocked: object, reason: string): void {
  const { lv, rank, star, id, name, attributes, potential } = hero;
  openPanel(PanelManageIdx.HERO_HEROTRAINING_UPDATE, {
    lv,
    rank,
    star,
    id,
    name,
    attributes,
    potential,
    openType,
    datatype: 0,
    ...unlocked,
  });
  sendStatistics(hero, reason);
}
