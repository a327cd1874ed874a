import { HeroState } from '../../citywar/HeroState';
import { BattleType } from '../../core/BattleType';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { getHeroById, heroesById, sortByStrength } from '../heroes/ownHeroes';

// Which troops each hero leads. A hero leads one troop type at most, and a troop type has one hero at most. The fields
// `itArmy` of a hero and `ithero` of a troop type name the other one; 0 for none. The maps `troopOfHero` and
// `heroOfTroop` also keep the previous one. `setTroopOfHero` changes this. `HeroGetArmyNum` says whether heroes and
// troops are free.

type Id = number | string;
/** Which heroes can lead certain troops. */
export enum TroopFamily {
  CLOSE_COMBAT = 1,
  OTHER,
}

/**
 * Which troops a hero leads (in `troopOfHero`), or which hero leads the troops (in `heroOfTroop`). `id` names the
 * present ones, `oldID` the previous ones.
 */
export interface HeroBindInfo {
  id: number;
  oldID: number;
}

const NO_PREVIOUS = 0;

export const troopOfHero = new Map<number, HeroBindInfo>();
export const heroOfTroop = new Map<number, HeroBindInfo>();

/** Notes which troops each hero leads, after the player's heroes have arrived. */
export function initHeroBindInfo(): void {
  troopOfHero.clear();
  heroOfTroop.clear();
  for (const hero of Object.values(heroesById)) {
    const { id: heroId, itArmy: troopId } = hero;
    const leadsTroops = troopId > 0;
    if (!leadsTroops) continue;
    troopOfHero.set(heroId, { id: troopId, oldID: NO_PREVIOUS });
    heroOfTroop.set(troopId, { id: heroId, oldID: NO_PREVIOUS });
    // If the troops arrived before their heroes, their data lacks the hero who leads them: set him now.
    const troop = ManageBasis.classes.CampData.inst.getCamp(troopId);
    if (troop) troop.ithero = heroId;
  }
}

/** Stores which troops a hero leads; 0 for none. Returns whether anything has changed. */
export function updateHeroBindInfo(heroId: number, troop: number): boolean {
  const hadNoHero = troop > 0 && !heroOfTroop.has(troop);
  const hasOtherTroop = storeBinding(troopOfHero, heroId, troop);
  if (troop > 0) storeBinding(heroOfTroop, troop, heroId);
  return hadNoHero || hasOtherTroop;
}

/** Stores the troops of a hero, or the hero of the troops. Returns whether this has changed. */
function storeBinding(bindings: Map<number, HeroBindInfo>, key: number, id: number): boolean {
  const previous = bindings.get(key);
  if (previous?.id === id) return false;
  bindings.set(key, { id, oldID: previous?.id ?? 0 });
  return true;
}

/** Lets a hero lead other troops, or none if `troop` is 0. */
export function setTroopOfHero(hero: HeroDataClass, troop: number): void {
  const { inst } = ManageBasis.classes.CampData;
  const previousTroop = inst.getCamp(hero.itArmy);
  // After an exchange, the other hero may already lead the previous troops.
  if (previousTroop?.ithero === hero.id) previousTroop.ithero = 0;
  const newTroop = inst.getCamp(troop);
  if (newTroop) newTroop.ithero = hero.id;
  hero.itArmy = troop;
  hero.strength = hero.power + troopPower(troop);
  updateHeroBindInfo(hero.id, troop);
}

const familyOf = ({ job }: { job: number }): TroopFamily =>
  job <= GameDataConfig.CLOSE_HERO_MAX ? TroopFamily.CLOSE_COMBAT : TroopFamily.OTHER;

/**
 * Whether there is a hero without troops, and a troop type that no hero leads. If `found` is given, its `Job` receives
 * the family of the strongest free troop type.
 */
export function HeroGetArmyNum(found?: { Job?: number }): boolean {
  if (!isOpen(FunctionManageIdx.HOME_CAMP)) return false;
  const heroes = Object.values(heroesById);
  const troops = ManageBasis.classes.CampData.inst.getActiveArmy();
  if (found) {
    const freeTroops = troops.filter((troop) => !troop.ithero);
    const [strongestTroop] = freeTroops.sort((a, b) => b.power - a.power);
    if (strongestTroop) found.Job = familyOf(strongestTroop);
  }
  const heroesWithTroops = heroes.filter((hero) => hero.itArmy > 0).length;
  // Each of these heroes leads one troop type.
  const troopsWithHero = heroesWithTroops;
  const isHeroFree = heroesWithTroops < heroes.length;
  const isTroopFree = troopsWithHero < troops.length;
  return isHeroFree && isTroopFree;
}

export function HeroIsHaveArmy(heroId: Id): boolean {
  return !getHeroById(heroId)?.itArmy && HeroGetArmyNum();
}

/** Id of the strongest idle hero without troops, -1 if there is none. */
export function getHeroState(): number {
  const idle = Object.values(heroesById).filter((hero) => !hero.itArmy && hero.heroState === HeroState.NORMAL);
  return idle.sort(sortByStrength)[0]?.id ?? -1;
}

/** Whether every hero in the campaign team leads troops. */
export function getZXIsEmptyArmy(): boolean {
  const team = ManageBasis.classes.HeroTeamLogic.getHeroTeam(BattleType.COMBAT_TYPE_ZX);
  return team.every((id) => !(id > 0) || (getHeroById(id)?.itArmy ?? 0) > 0);
}

export function troopPower(troop: number): number {
  return troop ? (ManageBasis.classes.CampData.inst.getCamp(troop)?.power ?? 0) : 0;
}
