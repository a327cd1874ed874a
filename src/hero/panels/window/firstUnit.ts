import { BattleType } from '../../../core/BattleType';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { ManageBasis } from '../../../core/ManageBasis';
import { SysGameConfig } from '../../../core/SysGameConfig';
import type { ArmyClassData } from '../../ArmyClassData';
import { CampData } from '../../CampData';
import { HeroData } from '../../HeroData';
import type { HeroDataClass } from '../../HeroDataClass';
import { HeroTeamLogic } from '../../HeroTeamLogic';
import { fillsRank } from '../hero/training';
import type { HeroAndCampUIData } from './HeroAndCampUIData';
import type { Groups, Mode } from './unitList';

const isSet = (value: unknown) => Number(value) === 1;
const isClose = (job: number) => job <= GameDataConfig.CLOSE_HERO_MAX;
const byPower = (a: { power: number; id: number }, b: { power: number; id: number }) =>
  b.power - a.power || a.id - b.id;
const ownHeroes = () => Object.values(HeroData.getHero()).sort(HeroData.sortHero);
const heroesOf = (ids: readonly number[]) => ids.flatMap((id) => HeroData.getHeroById(id) ?? []);

/** The heroes who fight in the campaign, unless the opener names others. */
function findHeroArray({ getHeroArray }: HeroAndCampUIData): HeroDataClass[] {
  return heroesOf(getHeroArray?.length ? getHeroArray : HeroTeamLogic.getHeroTeam(BattleType.COMBAT_TYPE_ZX));
}

/** Of values below a target the nearest, else the lowest of all. Those that can rise now come first. */
function getlow<U extends { id: number }>(
  units: readonly U[],
  valueOf: (unit: U) => number,
  target: number,
  most: number,
  canRise: (unit: U) => boolean = () => true,
): number {
  const gap = (unit: U) => target - valueOf(unit);
  const below = units.filter((unit) => (target ? gap(unit) > 0 : valueOf(unit) < most));
  const order = (a: U, b: U) => (target ? gap(a) - gap(b) : valueOf(a) - valueOf(b));
  const nearest = [...below].sort(order)[0];
  const rising = target ? below.filter(canRise).sort(order)[0] : undefined;
  const chosen = rising && (!nearest || valueOf(nearest) <= valueOf(rising)) ? rising : nearest;
  return (chosen ?? units[0])?.id ?? 0;
}

const skillGap = (hero: HeroDataClass) => hero.FSkLv.reduce((sum, level) => (level ? sum + hero.lv - level : sum), 0);

/** A hero without troops: of the family asked for, else of the other. */
export function getSameJobHero(close: boolean, source: readonly HeroDataClass[]): number {
  const free = (hero: HeroDataClass) => !hero.heroState && !hero.itArmy;
  const roundInterSameJob = (heroes: readonly HeroDataClass[]) => {
    const fitting = (family: boolean) => [...heroes].filter((hero) => isClose(hero.job) === family).sort(byPower)[0];
    return (fitting(close) ?? fitting(!close))?.id;
  };
  const getTroop = () => {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS)) return undefined;
    const groups = ManageBasis.PlayerGroupsData?.getGroupsArray() ?? [];
    for (const group of groups) {
      const found = roundInterSameJob(heroesOf(group.aryValidHeroID).filter((hero) => !hero.itArmy));
      if (found) return found;
    }
    return undefined;
  };
  return (
    roundInterSameJob(source.filter(free)) ??
    getTroop() ??
    roundInterSameJob(ownHeroes().filter(free)) ??
    getPowerBestHero()
  );
}

const getPowerBestHero = () => ownHeroes().sort(byPower)[0]?.id ?? 0;
const backNoArmyHero = () => ownHeroes().find((hero) => !hero.itArmy)?.id ?? 0;
const getCampSup = () => CampData.inst.getArmyData().find((troop) => CampData.inst.isCanSup(troop))?.id ?? 0;

/** Which talent waits for the player: that of a marked hero, else the one that has come least far. */
function getTalentType(heroes: readonly HeroDataClass[]): number {
  const marked = heroes.filter((hero) => HeroData.HeroGetRed(FunctionManageIdx.HERO_TALENT, hero)).sort(byPower)[0];
  return (marked ?? [...heroes].sort((a, b) => a.talentSite - b.talentSite || byPower(a, b))[0])?.id ?? 0;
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
  const troops =
    mode === 'troop' ? team.flatMap((hero) => (hero.itArmy ? (CampData.inst.getCamp(hero.itArmy) ?? []) : [])) : [];
  const owned = groups.ActiveData as (HeroDataClass | ArmyClassData)[];
  let id = Number(record.selectID) || 0;
  if (isSet(record.selectFa)) id = owned[0]?.id ?? 0;
  if (isSet(record.selectRedP)) id = ownHeroes().find(isMarked)?.id ?? 0;
  if (isSet(record.selectTopPt)) id = [...owned].sort(byPower)[0]?.id ?? 0;
  if (isSet(record.selectSingle)) id = backNoArmyHero();
  if (isSet(record.selectLowlevel)) {
    id =
      mode === 'hero'
        ? getlow(team, (hero) => hero.lv, target, SysGameConfig.HERO_LV_MAX)
        : getlow(troops, (troop) => troop.lv, target, SysGameConfig.HERO_LV_MAX);
  }
  if (isSet(record.selectLowstar)) {
    id =
      mode === 'hero'
        ? getlow(
            team,
            (hero) => hero.star,
            target,
            GameDataConfig.HERO_STAR,
            (hero) => HeroData.isStarUp(hero),
          )
        : getlow(
            troops,
            (troop) => troop.star,
            target,
            GameDataConfig.ARMY_STAR,
            (troop) => CampData.inst.isCanUpStar(troop),
          );
  }
  if (mode === 'troop') return isSet(record.selectCampSup) ? getCampSup() : id;
  if (isSet(record.selectLowupgrade)) id = getlow(team, (hero) => hero.rank, target, HeroData.getMaxRank(), fillsRank);
  if (isSet(record.selectLowSkLevel)) id = [...team].sort((a, b) => skillGap(b) - skillGap(a))[0]?.id ?? 0;
  if (isSet(record.selectTalent)) id = getTalentType(heroesOf(record.getHeroArray ?? []));
  if (isSet(record.selectTopJobPt)) id = getSameJobHero(true, team);
  if (isSet(record.selectTopBackPt)) id = getSameJobHero(false, team);
  return id;
}
