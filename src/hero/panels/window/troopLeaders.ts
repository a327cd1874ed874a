import { BattleType } from '../../../core/BattleType';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { ManageBasis } from '../../../core/ManageBasis';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroTeamLogic } from '../../teams/HeroTeamLogic';
import type { HeroAndCampUIData } from './HeroAndCampUIData';

// Each hero can lead one troop type. These functions find a hero without troops who could lead the player's free ones.
// Heroes with the jobs up to `CLOSE_HERO_MAX` fight at close range, and suit troops that do so too.

/** The heroes to choose from: those of `getHeroArray`, or the campaign team if it is empty. */
export function findHeroArray({ getHeroArray }: HeroAndCampUIData): HeroDataClass[] {
  return heroesOf(getHeroArray?.length ? getHeroArray : HeroTeamLogic.getHeroTeam(BattleType.COMBAT_TYPE_ZX));
}

/**
 * Id of a hero without troops who fights at close range (`close` is true) or does not (`close` is false). If there is
 * none, a hero of the other kind is chosen. Searches `team` first, then the troop groups, then all heroes. If all have
 * troops, returns the strongest hero.
 */
export function getSameJobHero(close: boolean, team: readonly HeroDataClass[]): number {
  const searchTeam = (isClose: boolean) => roundInterSameJob(isClose, team);
  for (const search of [searchTeam, getTroop, getAllHeroSameJob]) {
    const heroId = search(close) || search(!close);
    if (heroId) return heroId;
  }
  return getPowerBestHero();
}

/**
 * Id of the strongest hero without troops in the first troop group that has such a hero, even if this group is not at
 * home. `close` says whether he must fight at close range, or must not.
 */
function getTroop(close: boolean): number {
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS)) return 0;
  const suits = (hero: HeroDataClass) => !hero.itArmy && isCloseCombat(hero.job) === close;
  for (const { aryValidHeroID } of ManageBasis.PlayerGroupsData?.getGroupsArray() ?? []) {
    const heroId = strongest(heroesOf(aryValidHeroID).filter(suits));
    if (heroId) return heroId;
  }
  return 0;
}

const getAllHeroSameJob = (close: boolean) => roundInterSameJob(close, ownHeroes());

const roundInterSameJob = (close: boolean, heroes: readonly HeroDataClass[]) =>
  strongest(heroes.filter((hero) => isFree(hero) && isCloseCombat(hero.job) === close));

const getPowerBestHero = () => strongest(ownHeroes());

/** The strongest of the player's best five heroes who has no troops and is not away. */
export const getFiveHero = () => strongest(ownHeroes().filter((hero) => isFree(hero) && HeroData.isBestFive(hero.id)));

const isFree = (hero: HeroDataClass) => !hero.heroState && !hero.itArmy;

const isCloseCombat = (job: number) => job <= GameDataConfig.CLOSE_HERO_MAX;

export const ownHeroes = () => HeroData.sortedHeroes();

export const heroesOf = (ids: readonly number[]) => ids.flatMap((id) => HeroData.getHeroById(id) ?? []);

export const strongest = (units: readonly { id: number; power: number }[]) => [...units].sort(byPower)[0]?.id ?? 0;

export const byPower = (a: { power: number; id: number }, b: { power: number; id: number }) =>
  b.power - a.power || a.id - b.id;
