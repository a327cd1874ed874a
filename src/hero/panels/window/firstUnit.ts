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
const isClose = (job: number) => job <= GameDataConfig.CLOSE_HERO_MAX;
const byPower = (a: { power: number; id: number }, b: { power: number; id: number }) =>
  b.power - a.power || a.id - b.id;
const ownHeroes = () => HeroData.inOrder();
const heroesOf = (ids: readonly number[]) => ids.flatMap((id) => HeroData.getHeroById(id) ?? []);

/** The heroes who fight in the campaign, unless the opener names others. */
export function findHeroArray({ getHeroArray }: HeroAndCampUIData): HeroDataClass[] {
  return heroesOf(getHeroArray?.length ? getHeroArray : HeroTeamLogic.getHeroTeam(BattleType.COMBAT_TYPE_ZX));
}

/** Who can do now what he is sought for: of the team, else of all that the player owns. When nobody can, the whole team. */
function whoCan<U>(team: readonly U[], owned: readonly U[], ...purposes: ((unit: U) => boolean)[]): readonly U[] {
  for (const can of purposes)
    for (const units of [team, owned]) {
      const able = units.filter(can);
      if (able.length) return able;
    }
  return team;
}

/** Of values below a target the nearest, else the lowest of all; `last` takes the last of those equally near. */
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

/** What he lacks lies where the way is open. */
const canWinTraining = (hero: HeroDataClass) =>
  trainingSlots(hero).some(
    ({ filled, isReached, item }) => !filled && isReached && stagesWith(item).some(({ isLocked }) => !isLocked),
  );

const skillGap = (hero: HeroDataClass) => hero.FSkLv.reduce((sum, level) => (level ? sum + hero.lv - level : sum), 0);

const isFree = (hero: HeroDataClass) => !hero.heroState && !hero.itArmy;
const strongest = (units: readonly { id: number; power: number }[]) => [...units].sort(byPower)[0]?.id ?? 0;

const roundInterSameJob = (close: boolean, heroes: readonly HeroDataClass[]) =>
  strongest(heroes.filter((hero) => isFree(hero) && isClose(hero.job) === close));
const getAllHeroSameJob = (close: boolean) => roundInterSameJob(close, ownHeroes());

/** The first group that has one; it may be on its way. */
function getTroop(close: boolean): number {
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS)) return 0;
  for (const { aryValidHeroID } of ManageBasis.PlayerGroupsData?.getGroupsArray() ?? []) {
    const found = strongest(heroesOf(aryValidHeroID).filter((hero) => !hero.itArmy && isClose(hero.job) === close));
    if (found) return found;
  }
  return 0;
}

/** A hero without troops: of the family asked for, else of the other. */
export function getSameJobHero(close: boolean, source: readonly HeroDataClass[]): number {
  for (const search of [(family: boolean) => roundInterSameJob(family, source), getTroop, getAllHeroSameJob]) {
    const found = search(close) || search(!close);
    if (found) return found;
  }
  return getPowerBestHero();
}

/** Of the best five the strongest who could take troops now. */
export const getFiveHero = () => strongest(ownHeroes().filter((hero) => isFree(hero) && HeroData.isBestFive(hero.id)));
const selectRedPointHero = (isMarked: (hero: HeroDataClass) => boolean) => ownHeroes().find(isMarked)?.id ?? 0;
const getPowerBestHero = () => strongest(ownHeroes());
const backNoArmyHero = () => ownHeroes().find((hero) => !hero.itArmy)?.id ?? 0;
const getCampSup = () => CampData.inst.getArmyData().find((troop) => CampData.inst.isCanSup(troop))?.id ?? 0;

/** Whose talents wait for the player: the strongest who can train one now, else the one that has come least far. */
function getTalentType(heroes: readonly HeroDataClass[]): number {
  const canGain = (hero: HeroDataClass) => hero.star >= TALENT_STAR && HeroData.isTrain(hero);
  const able = strongest(heroes.filter(canGain)) || strongest(ownHeroes().filter(canGain));
  return able || ([...heroes].sort((a, b) => a.talentSite - b.talentSite || byPower(a, b))[0]?.id ?? 0);
}

/** The unit that the window opens with; each selector overrides those before it, 0 leaves the first of the list. */
export function firstUnit(
  record: HeroAndCampUIData,
  mode: Mode,
  groups: Groups,
  isMarked: (hero: HeroDataClass) => boolean,
): number {
  const target = Number(record.targetNum) || 0;
  const team = findHeroArray(record);
  const owned = groups.ActiveData as Owned[];
  const heroesWho = (...purposes: ((hero: HeroDataClass) => boolean)[]) => whoCan(team, ownHeroes(), ...purposes);
  const troopsWho = (can: (troop: ArmyClassData) => boolean) =>
    whoCan(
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
      mode === 'hero' ? heroesWho(HeroData.getIsUpLevel) : troopsWho(CampData.inst.isUpLevel);
    id = getlow(units, (unit) => unit.lv, target, SysGameConfig.HERO_LV_MAX);
  }
  if (isSet(record.selectLowstar)) {
    const units: readonly Owned[] =
      mode === 'hero' ? heroesWho(HeroData.isStarUp) : troopsWho(CampData.inst.isCanUpStar);
    id = getlow(units, (unit) => unit.star, target, GameDataConfig[mode === 'hero' ? 'HERO_STAR' : 'ARMY_STAR'], true);
  }
  if (mode === 'troop') return isSet(record.selectCampSup) ? getCampSup() : id;
  if (isSet(record.selectLowupgrade)) {
    // Training itself comes before the next rank, which has to be paid only.
    const trains = (hero: HeroDataClass) => nextTraining(trainingSlots(hero)).kind === 'train';
    const units = heroesWho(trains, (hero) => canTrain(hero, 'some'), canWinTraining);
    id = getlow(units, (hero) => hero.rank, target, HeroData.getMaxRank(), true);
  }
  if (isSet(record.selectLowSkLevel)) {
    id = [...heroesWho(HeroData.isSkillLevelUp)].sort((a, b) => skillGap(b) - skillGap(a))[0]?.id ?? 0;
  }
  if (isSet(record.selectTalent)) id = getTalentType(heroesOf(record.getHeroArray ?? []));
  if (isSet(record.selectTopJobPt)) id = getSameJobHero(true, team);
  if (isSet(record.selectTopBackPt)) id = getSameJobHero(false, team);
  return id;
}
