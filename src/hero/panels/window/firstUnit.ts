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

// Tasks, the tutorial and buttons of other windows open the hero and troop window with a record. Its fields `select…` can
// ask for a hero or troop type that suits their purpose: `selectLowstar`, for example, for one who should gain a star.
// `firstUnit` finds this unit. All functions below it that choose a unit return its id, or 0 if there is none.

/** Argument `close` of `getSameJobHero`: whether the hero must fight at close range. */
const CLOSE_COMBAT = true;
const DISTANT_COMBAT = false;

/**
 * Id of the hero or troop type that the window shows first; 0 for the first in the list. `isMarked` says whether a hero
 * has a red dot.
 */
export function firstUnit(
  record: HeroAndCampUIData,
  mode: Mode,
  groups: Groups,
  isMarked: (hero: HeroDataClass) => boolean,
): number {
  const ownedUnits = groups.ActiveData as (HeroDataClass | ArmyClassData)[];
  const unitToImprove = mode === 'hero' ? heroToImprove(record) : troopToImprove(record, ownedUnits as ArmyClassData[]);
  if (unitToImprove !== undefined) return unitToImprove;
  if (isSet(record.selectSingle)) return backNoArmyHero();
  if (isSet(record.selectTopPt)) return strongest(ownedUnits);
  if (isSet(record.selectRedP)) return selectRedPointHero(isMarked);
  const firstOwnedUnit = ownedUnits[0]?.id ?? 0;
  if (isSet(record.selectFa)) return firstOwnedUnit;
  return Number(record.selectID) || 0;
}

/**
 * The hero whom the player should improve in the way that `record` asks for; undefined if it asks for none. Heroes who
 * can gain the upgrade now are preferred.
 */
function heroToImprove(record: HeroAndCampUIData): number | undefined {
  const team = findHeroArray(record);
  // The task may ask for a certain level, star or rank.
  const target = Number(record.targetNum) || 0;
  // If several fields are set, the first one in this order counts.

  // A hero without troops, who could lead free ones.
  if (isSet(record.selectTopBackPt)) return getSameJobHero(DISTANT_COMBAT, team);
  if (isSet(record.selectTopJobPt)) return getSameJobHero(CLOSE_COMBAT, team);
  // A new talent, then higher levels of skills, a higher training rank, star or level.
  if (isSet(record.selectTalent)) return getTalentType(heroesOf(record.getHeroArray ?? []));
  if (isSet(record.selectLowSkLevel))
    return withLargestSkillGap(ableUnits(team, ownHeroes(), [HeroData.isSkillLevelUp]));
  if (isSet(record.selectLowupgrade)) {
    // Heroes with a training slot that can be filled now come before those who only have to pay for the next rank.
    const heroes = ableUnits(team, ownHeroes(), [canFillSlot, (hero) => canTrain(hero), canWinTraining]);
    return getlow(heroes, 'rank', target, HeroData.getMaxRank());
  }
  if (isSet(record.selectLowstar))
    return getlow(ableUnits(team, ownHeroes(), [HeroData.isStarUp]), 'star', target, GameDataConfig.HERO_STAR);
  if (isSet(record.selectLowlevel))
    return getlow(ableUnits(team, ownHeroes(), [HeroData.getIsUpLevel]), 'lv', target, SysGameConfig.HERO_LV_MAX);
  return undefined;
}

/** Like `heroToImprove`, for troop types. Those of the heroes in the team come first. */
function troopToImprove(record: HeroAndCampUIData, ownedTroops: readonly ArmyClassData[]): number | undefined {
  const { inst } = CampData;
  const target = Number(record.targetNum) || 0;
  const troopsOfTeam = findHeroArray(record).flatMap((hero) => (hero.itArmy ? (inst.getCamp(hero.itArmy) ?? []) : []));
  if (isSet(record.selectCampSup)) return getCampSup();
  if (isSet(record.selectLowstar))
    return getlow(ableUnits(troopsOfTeam, ownedTroops, [inst.isCanUpStar]), 'star', target, GameDataConfig.ARMY_STAR);
  if (isSet(record.selectLowlevel))
    return getlow(ableUnits(troopsOfTeam, ownedTroops, [inst.isUpLevel]), 'lv', target, SysGameConfig.HERO_LV_MAX);
  return undefined;
}

/** Whether the record asks for this choice. Values are texts if the main bar opens the window. */
const isSet = (field: number | string) => Number(field) === 1;

/**
 * Heroes or troops that can gain an upgrade now. Each of the `conditions` is tried with the team and then with all owned
 * units, until some units meet it. If none meets any condition, returns the team.
 */
function ableUnits<U>(
  team: readonly U[],
  owned: readonly U[],
  conditions: readonly ((unit: U) => boolean)[],
): readonly U[] {
  for (const canGain of conditions)
    for (const units of [team, owned]) {
      const able = units.filter(canGain);
      if (able.length) return able;
    }
  return team;
}

/**
 * The unit whose level, star or rank (`value`) the player should raise next. If a task asks for a certain value, such as
 * "a hero of level 30", this is the unit closest below this `target`. Without a target (0), it is the lowest unit that
 * has not reached `highest`. If no unit can be raised, returns the first one.
 */
function getlow<V extends 'lv' | 'star' | 'rank', U extends { id: number } & Record<V, number>>(
  units: readonly U[],
  value: V,
  target: number,
  highest: number,
): number {
  const unitsToRaise = units.filter((unit) => unit[value] < (target || highest));
  const values = unitsToRaise.map((unit) => unit[value]);
  const chosenValue = target ? Math.max(...values) : Math.min(...values);
  const equalUnits = unitsToRaise.filter((unit) => unit[value] === chosenValue);
  // Of units that are equally close to a target star or rank, the last one is chosen; otherwise the first one.
  const choosesLast = target > 0 && value !== 'lv';
  const chosenUnit = equalUnits.at(choosesLast ? -1 : 0) ?? units[0];
  return chosenUnit?.id ?? 0;
}

const canFillSlot = (hero: HeroDataClass) => nextTraining(trainingSlots(hero)).kind === 'train';

/**
 * Whether an item for one of the hero's empty training slots can be won in an unlocked stage (battle of the campaign).
 */
const canWinTraining = (hero: HeroDataClass) =>
  trainingSlots(hero).some(
    ({ filled, isReached, item }) => !filled && isReached && stagesWith(item).some(({ isLocked }) => !isLocked),
  );

/** The hero whose skills can gain the most levels. */
function withLargestSkillGap(heroes: readonly HeroDataClass[]): number {
  // How many levels the hero's skills can gain before they reach his own level.
  const skillGap = (hero: HeroDataClass) => hero.FSkLv.reduce((sum, level) => (level ? sum + hero.lv - level : sum), 0);
  const [heroWithMostToGain] = [...heroes].sort((a, b) => skillGap(b) - skillGap(a));
  return heroWithMostToGain?.id ?? 0;
}

/** The strongest hero who can gain a talent now, first among `heroes`, then among all. Else the one with the fewest. */
function getTalentType(heroes: readonly HeroDataClass[]): number {
  const canGain = (hero: HeroDataClass) => hero.star >= TALENT_STAR && HeroData.isTrain(hero);
  const able = strongest(heroes.filter(canGain)) || strongest(ownHeroes().filter(canGain));
  return able || ([...heroes].sort((a, b) => a.talentSite - b.talentSite || byPower(a, b))[0]?.id ?? 0);
}

/** The first hero with a red dot. */
const selectRedPointHero = (isMarked: (hero: HeroDataClass) => boolean) => ownHeroes().find(isMarked)?.id ?? 0;

/** The first hero without troops. */
const backNoArmyHero = () => ownHeroes().find((hero) => !hero.itArmy)?.id ?? 0;

/** The first troop type whose supports (upgrades that also help its hero) can be improved now. */
const getCampSup = () => CampData.inst.getArmyData().find((troop) => CampData.inst.isCanSup(troop))?.id ?? 0;
