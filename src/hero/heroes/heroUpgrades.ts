import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { HeroDataClass } from './HeroDataClass';
import { setSkills, sendStatistics } from './heroRecord';
import { getHeroByUid } from './ownHeroes';
import { getGradeNum, learnsByTraining, SkillKind } from './skillOpenings';
import { getHeroAllSkill, getSkillNumByStar } from './skillSets';
import { SkillList } from './rules';

// What a hero gains by a new star, training rank or quality. The exported functions are called with the values of the
// server's reply. `HeroStarUP` and `HeroUpRank` store the star or rank, find the skill that it unlocks or awakens, and
// open the window that shows the gains.
//
// The first stars unlock skills. In some editions of the game (`learnsByTraining`), training ranks do this instead. The
// later stars awaken skills: this gives a skill a stronger form with an id of its own.

type Id = number | string;

/**
 * Newly unlocked battle skills, and newly unlocked skills of stationed heroes. The key is the id of the hero followed
 * by that of the skill.
 */
export const newSkills: Record<string, boolean> = {};
export const newStationedSkills: Record<string, boolean> = {};

/** Kinds of upgrades that the window about an upgraded hero shows. */
enum Upgrade {
  TRAINING_RANK,
  STAR,
}

/** `datatype` of this window: the upgraded unit is a hero, not a troop type. */
const FOR_HERO = 0;

/** Reasons for the statistics about heroes: a new star, a new training rank. */
const STAR_RAISED = '升星';
const RANK_RAISED = '进阶';

/** Ids of the skills that a hero has gained: a battle skill, a skill for stationed heroes, an awakened battle skill. */
interface GainedSkills {
  skillID?: number;
  skillSID?: number;
  skillup?: number;
}

/**
 * Stores a hero's new star and shows what he has gained. The server names the places of the skills that the star has
 * unlocked, counted from 1; 0 for none.
 */
export function HeroStarUP(uid: Id, star: number, battlePlace: number, stationedPlace: number): void {
  const hero = getHeroByUid(uid);
  if (!hero) return;
  const previousStar = hero.star;
  hero.star = star;
  const canAwakenSkill = star > GameDataConfig.HERO_WITHOUT_UPSKILL;
  let gainedSkills: GainedSkills = {};
  if (canAwakenSkill) gainedSkills = awakenSkill(hero, previousStar);
  else if (!learnsByTraining()) gainedSkills = openSkills(hero, [battlePlace, stationedPlace], previousStar, star);
  showUpgrade(hero, Upgrade.STAR, gainedSkills, STAR_RAISED);
}

/**
 * Raises a hero to the next training rank, where his training slots are empty again, and shows what he has gained. The
 * server names the places of the skills that the rank has unlocked, counted from 1; 0 for none.
 */
export function HeroUpRank(uid: Id, battlePlace: number, stationedPlace: number): void {
  const hero = getHeroByUid(uid);
  if (!hero) return;
  hero.rank += 1;
  // The four training slots of the new rank are empty.
  hero.equ1Valid = hero.equ2Valid = hero.equ3Valid = hero.equ4Valid = 0;
  const previousRank = hero.rank - 1;
  const gainedSkills = learnsByTraining()
    ? openSkills(hero, [battlePlace, stationedPlace], previousRank, hero.rank)
    : {};
  showUpgrade(hero, Upgrade.TRAINING_RANK, gainedSkills, RANK_RAISED);
}

/** Sets the new quality now, because the hero's new record may arrive after this reply. */
export function HeroQualityUp(hero: HeroDataClass, reached: number): void {
  if (!(reached > hero.potential)) return;
  hero.potential = reached;
  setSkills(hero);
}

/** Updates the skills of a hero after a star that can awaken one. Returns the newly awakened skill, if any. */
function awakenSkill(hero: HeroDataClass, previousStar: number): GainedSkills {
  setSkills(hero);
  const awakenedSkills = getSkillNumByStar(hero.star);
  if (awakenedSkills <= getSkillNumByStar(previousStar)) return {};
  // `false` ignores exchanged skills, because the skill of another hero may be in this place now.
  const ownSkills = getHeroAllSkill(hero.id, hero.potential, false)[SkillList.BATTLE];
  return { skillup: ownSkills[awakenedSkills - 1] };
}

/**
 * Unlocks and returns the skills that a hero gains when his star or training rank rises from `before` to `now`: a
 * battle skill, a skill for stationed heroes, or both. The server sends their places; 0 for none.
 */
function openSkills(
  hero: HeroDataClass,
  [battlePlace, stationedPlace]: readonly [number, number],
  before: number,
  now: number,
): GainedSkills {
  // A battle skill has two levels: one that the player sees, and one that the server counts.
  unlock(hero.FSkLv, battlePlace);
  unlock(hero.OldFSkLv, battlePlace);
  const battleSkill = newlyOpened(hero, SkillKind.BATTLE, before, now);
  markNew(newSkills, hero, battleSkill);

  unlock(hero.ASkLv, stationedPlace);
  const stationedSkill = newlyOpened(hero, SkillKind.STATIONED, before, now);
  markNew(newStationedSkills, hero, stationedSkill);
  return { ...(battleSkill && { skillID: battleSkill }), ...(stationedSkill && { skillSID: stationedSkill }) };
}

/** Gives the skill at this place level 1 if it is still locked. `place` is counted from 1; 0 for none. */
function unlock(levels: number[], place: number): void {
  if (place > 0 && !levels[place - 1]) levels[place - 1] = 1;
}

/** The id of the skill that a new star or rank has unlocked, if any. The window and the marks need it. */
function newlyOpened(
  hero: HeroDataClass,
  kind: SkillKind.BATTLE | SkillKind.STATIONED,
  before: number,
  now: number,
): number | undefined {
  const openCount = getGradeNum(hero.id, kind, now);
  const previousCount = getGradeNum(hero.id, kind, before);
  if (openCount === previousCount) return undefined;
  // Skills open in the order of this list.
  const skills = kind === SkillKind.BATTLE ? hero.FSkId : hero.ASkId;
  return skills[openCount - 1];
}

/** If there is a new skill, the skill page marks it until the player looks at it. */
function markNew(marks: Record<string, boolean>, hero: HeroDataClass, skill: number | undefined): void {
  if (!skill) return;
  marks[`${hero.id}${skill}`] = true;
  GameEventManager.event(GameEventType.HERO_RED_POINT);
}

/** Opens the window that shows what a hero has gained by an upgrade. `reason` is for the statistics. */
function showUpgrade(hero: HeroDataClass, openType: Upgrade, gainedSkills: GainedSkills, reason: string): void {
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
    datatype: FOR_HERO,
    ...gainedSkills,
  });
  sendStatistics(hero, reason);
}
