import { BattleType } from '../../../core/BattleType';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { ManageBasis } from '../../../core/ManageBasis';
import { SysGameConfig } from '../../../core/SysGameConfig';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { TALENT_STAR } from '../../heroes/rules';
import { HeroTeamLogic } from '../../teams/HeroTeamLogic';
import { canTrain } from '../../troops/trainingRanks';
import { nextTraining, trainingSlots } from '../hero/training';
import { stagesWith } from '../hero/trainingStages';
import type { HeroAndCampUIData } from './HeroAndCampUIData';
import type { Groups, Mode } from './unitList';

type Owned = HeroDataClass | ArmyClassData;

const isSet = (value: unknown) => Number(value) === 1;
const isCloseCombat = (job: number) => job <= GameDataConfig.CLOSE_HERO_MAX;
const byPower = (a: { power: number; id: number }, b: { power: number; id: number }) =>
  b.power - a.power || a.id - b.id;
const ownHeroes = () => HeroData.sortedHeroes();
const heroesOf = (ids: readonly number[]) => ids.flatMap((id) => HeroData.getHeroById(id) ?? []);

/** The heroes to choose from: those of `getHeroArray`, or the campaign team if it is empty. */
export function findHeroArray({ getHeroArray }: HeroAndCampUIData): HeroDataClass[] {
  return heroesOf(getHeroArray?.length ? getHeroArray : HeroTeamLogic.getHeroTeam(BattleType.COMBAT_TYPE_ZX));
}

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

/**
 * Id of the unit with the highest value below `target`; without a target, of the unit with the lowest value. If several
 * units have the same value, `last` picks the last of them instead of the first, but only with a target.
 */
function getlow<U extends { id: number }>(
  units: readonly U[],
  valueOf: (unit: U) => number,
  target: number,
  most: number,
  last = false,
): number {
  const values = units.map(valueOf).filter((value) => value < (target || most));
  const wanted = target ? Math.max(...values) : Math.min(...values);
  const equal = units.filter((unit) => valueOf(unit) === wanted);
  return (equal.at(target && last ? -1 : 0) ?? units[0])?.id ?? 0;
}

/**
 * Whether an item for one of the hero's empty training slots can be won in an unlocked stage (battle of the campaign).
 */
const canWinTraining = (hero: HeroDataClass) =>
  trainingSlots(hero).some(
    ({ filled, isReached, item }) => !filled && isReached && stagesWith(item).some(({ isLocked }) => !isLocked),
  );

const skillGap = (hero: HeroDataClass) => hero.FSkLv.reduce((sum, level) => (level ? sum + hero.lv - level : sum), 0);

const isFree = (hero: HeroDataClass) => !hero.heroState && !hero.itArmy;
const strongest = (units: readonly { id: number; power: number }[]) => [...units].sort(byPower)[0]?.id ?? 0;

const roundInterSameJob = (close: boolean, heroes: readonly HeroDataClass[]) =>
  strongest(heroes.filter((hero) => isFree(hero) && isCloseCombat(hero.job) === close));
const getAllHeroSameJob = (close: boolean) => roundInterSameJob(close, ownHeroes());

/**
 * Id of the strongest hero without troops in the first troop group that has such a hero, even if this group is not at
 * home.
 */
function getTroop(close: boolean): number {
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS)) return 0;
  for (const { aryValidHeroID } of ManageBasis.PlayerGroupsData?.getGroupsArray() ?? []) {
    const found = strongest(
      heroesOf(aryValidHeroID).filter((hero) => !hero.itArmy && isCloseCombat(hero.job) === close),
    );
    if (found) return found;
  }
  return 0;
}

/**
 * Id of a hero without troops who fights at close range (`close` is true) or does not (`close` is false). If there is
 * none, a hero of the other kind is chosen.
 */
export function getSameJobHero(close: boolean, source: readonly HeroDataClass[]): number {
  for (const search of [(family: boolean) => roundInterSameJob(family, source), getTroop, getAllHeroSameJob]) {
    const found = search(close) || search(!close);
    if (found) return found;
  }
  return getPowerBestHero();
}

/** The strongest of the player's best five heroes who has no troops and is not away. */
export const getFiveHero = () => strongest(ownHeroes().filter((hero) => isFree(hero) && HeroData.isBestFive(hero.id)));
const selectRedPointHero = (isMarked: (hero: HeroDataClass) => boolean) => ownHeroes().find(isMarked)?.id ?? 0;
const getPowerBestHero = () => strongest(ownHeroes());
const backNoArmyHero = () => ownHeroes().find((hero) => !hero.itArmy)?.id ?? 0;
const getCampSup = () => CampData.inst.getArmyData().find((troop) => CampData.inst.isCanSup(troop))?.id ?? 0;

/** Id of the strongest hero who can gain a talent now, else of the hero with the fewest talents. */
function getTalentType(heroes: readonly HeroDataClass[]): number {
  const canGain = (hero: HeroDataClass) => hero.star >= TALENT_STAR && HeroData.isTrain(hero);
  const able = strongest(heroes.filter(canGain)) || strongest(ownHeroes().filter(canGain));
  return able || ([...heroes].sort((a, b) => a.talentSite - b.talentSite || byPower(a, b))[0]?.id ?? 0);
}

/**
 * Id of the hero or troop type that the window shows first; 0 for the first in the list. If several fields `select…` of
 * `record` are set, the one that is checked last decides.
 */
export function firstUnit(
  record: HeroAndCampUIData,
  mode: Mode,
  groups: Groups,
  isMarked: (hero: HeroDataClass) => boolean,
): number {
  const target = Number(record.targetNum) || 0;
  const team = findHeroArray(record);
  const owned = groups.ActiveData as Owned[];
  const ableHeroes = (...purposes: ((hero: HeroDataClass) => boolean)[]) => ableUnits(team, ownHeroes(), ...purposes);
  const ableTroops = (can: (troop: ArmyClassData) => boolean) =>
    ableUnits(
      team.flatMap((hero) => (hero.itArmy ? (CampData.inst.getCamp(hero.itArmy) ?? []) : [])),
      groups.ActiveData as ArmyClassData[],
      can,
    );
  let id = Number(record.selectID) || 0;
  if (isSet(record.selectFa)) id = owned[0]?.id ?? 0;
  if (isSet(record.selectRedP)) id = selectRedPointHero(isMarked);
  if (isSet(record.selectTopPt)) id = strongest(owned);
  if (isSet(record.selectSingle)) id = backNoArmyHero();
  if (isSet(record.selectLowlevel)) {
    const units: readonly Owned[] =
      mode === 'hero' ? ableHeroes(HeroData.getIsUpLevel) : ableTroops(CampData.inst.isUpLevel);
    id = getlow(units, (unit) => unit.lv, target, SysGameConfig.HERO_LV_MAX);
  }
  if (isSet(record.selectLowstar)) {
    const units: readonly Owned[] =
      mode === 'hero' ? ableHeroes(HeroData.isStarUp) : ableTroops(CampData.inst.isCanUpStar);
    id = getlow(units, (unit) => unit.star, target, GameDataConfig[mode === 'hero' ? 'HERO_STAR' : 'ARMY_STAR'], true);
  }
  if (mode === 'troop') return isSet(record.selectCampSup) ? getCampSup() : id;
  if (isSet(record.selectLowupgrade)) {
    // Heroes with a training slot that can be filled now come before those who only have to pay for the next rank.
    const trains = (hero: HeroDataClass) => nextTraining(trainingSlots(hero)).kind === 'train';
    const units = ableHeroes(trains, (hero) => canTrain(hero, 'some'), canWinTraining);
    id = getlow(units, (hero) => hero.rank, target, HeroData.getMaxRank(), true);
  }
  if (isSet(record.selectLowSkLevel)) {
    id = [...ableHeroes(HeroData.isSkillLevelUp)].sort((a, b) => skillGap(b) - skillGap(a))[0]?.id ?? 0;
  }
  if (isSet(record.selectTalent)) id = getTalentType(heroesOf(record.getHeroArray ?? []));
  if (isSet(record.selectTopJobPt)) id = getSameJobHero(true, team);
  if (isSet(record.selectTopBackPt)) id = getSameJobHero(false, team);
  return id;
}
