import { GameDataConfig } from '../../../core/GameDataConfig';
import { SysGameConfig } from '../../../core/SysGameConfig';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { TALENT_STAR } from '../../heroes/rules';
import { canTrain } from '../../troops/trainingRanks';
import { nextTraining, trainingSlots } from '../hero/training';
import { stagesWith } from '../hero/trainingStages';
import type { HeroAndCampUIData } from './HeroAndCampUIData';
import type { Groups, Mode } from './unitList';
import { byPower, findHeroArray, getSameJobHero, heroesOf, ownHeroes, strongest } from './troopLeaders';

type Owned = HeroDataClass | ArmyClassData;

/** Argument `close` of `getSameJobHero`: whether the hero must fight at close range. */
const CLOSE_COMBAT = true;
const DISTANT_COMBAT = false;

/** A way to choose a unit: the field of the record that asks for it, and a function that returns the unit's id. */
type Choice = [field: keyof HeroAndCampUIData, choose: () => number];

/**
 * Id of the hero or troop type that the window shows first; 0 for the first in the list. A field `select…` of `record`
 * can ask for one of the choices below. `isMarked` says whether a hero has a red dot.
 */
export function firstUnit(
  record: HeroAndCampUIData,
  mode: Mode,
  groups: Groups,
  isMarked: (hero: HeroDataClass) => boolean,
): number {
  const ownedUnits = groups.ActiveData as Owned[];
  const firstOwned = () => ownedUnits[0]?.id ?? 0;
  const choices: Choice[] = [
    ['selectFa', firstOwned],
    ['selectRedP', () => selectRedPointHero(isMarked)],
    ['selectTopPt', () => strongest(ownedUnits)],
    ['selectSingle', backNoArmyHero],
    ...(mode === 'hero' ? heroChoices(record) : troopChoices(record, ownedUnits as ArmyClassData[])),
  ];
  // If several fields are set, the last choice in this list counts.
  const [, choose] = choices.findLast(([field]) => isSet(record[field])) ?? [];
  return choose ? choose() : Number(record.selectID) || 0;
}

/**
 * The choices of tasks and the tutorial that ask the player to improve any hero. Heroes who can gain the upgrade now
 * come first.
 */
function heroChoices(record: HeroAndCampUIData): Choice[] {
  // The task may ask for a certain level, star or rank.
  const target = Number(record.targetNum) || 0;
  const team = findHeroArray(record);
  const heroesWhoCan = (canUpgrade: (hero: HeroDataClass) => boolean) => ableUnits(team, ownHeroes(), canUpgrade);
  return [
    ['selectLowlevel', () => unitForLevel(heroesWhoCan(HeroData.getIsUpLevel), target)],
    ['selectLowstar', () => unitForStar(heroesWhoCan(HeroData.isStarUp), target, GameDataConfig.HERO_STAR)],
    ['selectLowupgrade', () => heroForRank(trainableHeroes(team), target)],
    ['selectLowSkLevel', () => withLargestSkillGap(heroesWhoCan(HeroData.isSkillLevelUp))],
    ['selectTalent', () => getTalentType(heroesOf(record.getHeroArray ?? []))],
    ['selectTopJobPt', () => getSameJobHero(CLOSE_COMBAT, team)],
    ['selectTopBackPt', () => getSameJobHero(DISTANT_COMBAT, team)],
  ];
}

/**
 * The choices of tasks and the tutorial that ask the player to improve any troops. Troops that can gain the upgrade now
 * come first.
 */
function troopChoices(record: HeroAndCampUIData, ownedTroops: readonly ArmyClassData[]): Choice[] {
  // The task may ask for a certain level or star.
  const target = Number(record.targetNum) || 0;
  const troopsOfTeam = findHeroArray(record).flatMap((hero) =>
    hero.itArmy ? (CampData.inst.getCamp(hero.itArmy) ?? []) : [],
  );
  const troopsThatCan = (canUpgrade: (troop: ArmyClassData) => boolean) =>
    ableUnits(troopsOfTeam, ownedTroops, canUpgrade);
  return [
    ['selectLowlevel', () => unitForLevel(troopsThatCan(CampData.inst.isUpLevel), target)],
    ['selectLowstar', () => unitForStar(troopsThatCan(CampData.inst.isCanUpStar), target, GameDataConfig.ARMY_STAR)],
    ['selectCampSup', getCampSup],
  ];
}

// Heroes and troops that should gain an upgrade

/**
 * Tries the `purposes` in their order, each with the team and then with all owned units. Returns the units that fit the
 * first purpose that any unit fits. If no unit fits any purpose, returns the team.
 */
function ableUnits<U>(team: readonly U[], owned: readonly U[], ...purposes: ((unit: U) => boolean)[]): readonly U[] {
  for (const can of purposes)
    for (const units of [team, owned]) {
      const able = units.filter(can);
      if (able.length) return able;
    }
  return team;
}

/** What the player raises: the level, star or rank of a unit. */
type Value = 'lv' | 'star' | 'rank';

/**
 * Id of the unit whose level, star or rank the player should raise next: the one closest to `target`, such as "a hero
 * of level 30", or the lowest one if there is no target (0). If no unit can be raised, returns the first one. With
 * `prefersLast`, the last one of those that are equally close to the target is chosen.
 */
function getlow<V extends Value, U extends { id: number } & Record<V, number>>(
  units: readonly U[],
  value: V,
  { target, highest, prefersLast = false }: { target: number; highest: number; prefersLast?: boolean },
): number {
  const valuesBelow = (limit: number) => units.map((unit) => unit[value]).filter((reached) => reached < limit);
  let unitToRaise: U | undefined;
  if (target) {
    const closest = Math.max(...valuesBelow(target));
    unitToRaise = units.filter((unit) => unit[value] === closest).at(prefersLast ? -1 : 0);
  } else {
    // Units that have reached `highest` cannot gain more.
    const lowest = Math.min(...valuesBelow(highest));
    unitToRaise = units.find((unit) => unit[value] === lowest);
  }
  const chosenUnit = unitToRaise ?? units[0];
  return chosenUnit?.id ?? 0;
}

/** Id of the hero or troop type whose level the player should raise next. Both have the same highest level. */
const unitForLevel = (units: readonly { id: number; lv: number }[], target: number) =>
  getlow(units, 'lv', { target, highest: SysGameConfig.HERO_LV_MAX });

/** Id of the hero or troop type that should gain the next star. */
const unitForStar = (units: readonly { id: number; star: number }[], target: number, highest: number) =>
  getlow(units, 'star', { target, highest, prefersLast: true });

/** Id of the hero who should reach the next training rank. */
const heroForRank = (heroes: readonly HeroDataClass[], target: number) =>
  getlow(heroes, 'rank', { target, highest: HeroData.getMaxRank(), prefersLast: true });

/** Heroes with a training slot that can be filled now come before those who only have to pay for the next rank. */
const trainableHeroes = (team: readonly HeroDataClass[]) =>
  ableUnits(team, ownHeroes(), canFillSlot, (hero) => canTrain(hero), canWinTraining);

const canFillSlot = (hero: HeroDataClass) => nextTraining(trainingSlots(hero)).kind === 'train';

/**
 * Whether an item for one of the hero's empty training slots can be won in an unlocked stage (battle of the campaign).
 */
const canWinTraining = (hero: HeroDataClass) =>
  trainingSlots(hero).some(
    ({ filled, isReached, item }) => !filled && isReached && stagesWith(item).some(({ isLocked }) => !isLocked),
  );

/** Id of the hero whose skills can gain the most levels. */
function withLargestSkillGap(heroes: readonly HeroDataClass[]): number {
  // How many levels the hero's skills can gain before they reach his own level.
  const skillGap = (hero: HeroDataClass) => hero.FSkLv.reduce((sum, level) => (level ? sum + hero.lv - level : sum), 0);
  const [heroWithMostToGain] = [...heroes].sort((a, b) => skillGap(b) - skillGap(a));
  return heroWithMostToGain?.id ?? 0;
}

/** Id of the strongest hero who can gain a talent now, else of the hero with the fewest talents. */
function getTalentType(heroes: readonly HeroDataClass[]): number {
  const canGain = (hero: HeroDataClass) => hero.star >= TALENT_STAR && HeroData.isTrain(hero);
  const able = strongest(heroes.filter(canGain)) || strongest(ownHeroes().filter(canGain));
  return able || ([...heroes].sort((a, b) => a.talentSite - b.talentSite || byPower(a, b))[0]?.id ?? 0);
}

const selectRedPointHero = (isMarked: (hero: HeroDataClass) => boolean) => ownHeroes().find(isMarked)?.id ?? 0;
const backNoArmyHero = () => ownHeroes().find((hero) => !hero.itArmy)?.id ?? 0;
const getCampSup = () => CampData.inst.getArmyData().find((troop) => CampData.inst.isCanSup(troop))?.id ?? 0;

const isSet = (value: unknown) => Number(value) === 1;
