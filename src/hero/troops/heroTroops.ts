import { HeroState } from '../../citywar/HeroState';
import { BattleType } from '../../core/BattleType';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { getHeroById, heroesById, sortByStrength } from '../heroes/ownHeroes';

type Id = number | string;

/**
 * Which troops a hero leads (in `troopOfHero`), or which hero leads the troops (in `heroOfTroop`). `id` names the
 * present ones, `oldID` the previous ones.
 */
export interface HeroBindInfo {
  id: number;
  oldID: number;
}

export const troopOfHero = new Map<number, HeroBindInfo>();
export const heroOfTroop = new Map<number, HeroBindInfo>();

export function initHeroBindInfo(): void {
  troopOfHero.clear();
  heroOfTroop.clear();
  for (const hero of Object.values(heroesById)) {
    if (!(hero.itArmy > 0)) continue;
    troopOfHero.set(hero.id, { id: hero.itArmy, oldID: 0 });
    heroOfTroop.set(hero.itArmy, { id: hero.id, oldID: 0 });
    // If the troops arrived before their heroes, their data lacks the hero who leads them: set him now.
    const troop = ManageBasis.classes.CampData.inst.getCamp(hero.itArmy);
    if (troop) troop.ithero = hero.id;
  }
}

/** Stores which troops a hero leads. Returns whether his troops have changed or had no hero before. */
export function updateHeroBindInfo(heroId: number, troop: number): boolean {
  const bind = (map: Map<number, HeroBindInfo>, key: number, id: number): 'new' | 'changed' | 'same' => {
    const known = map.get(key);
    if (known?.id === id) return 'same';
    map.set(key, { id, oldID: known?.id ?? 0 });
    return known ? 'changed' : 'new';
  };
  const hero = bind(troopOfHero, heroId, troop) !== 'same';
  return (troop > 0 && bind(heroOfTroop, troop, heroId) === 'new') || hero;
}

export function setTroopOfHero(hero: HeroDataClass, troop: number): void {
  const { inst } = ManageBasis.classes.CampData;
  // `getCamp` returns null for the id 0, which means that the hero has no troops.
  const previousTroop = inst.getCamp(hero.itArmy);
  if (previousTroop?.ithero === hero.id) previousTroop.ithero = 0;
  const newTroop = inst.getCamp(troop);
  if (newTroop) newTroop.ithero = hero.id;
  hero.itArmy = troop;
  hero.strength = hero.power + troopPower(troop);
  updateHeroBindInfo(hero.id, troop);
}

/**
 * Whether a hero without troops could lead some. `found.Job` receives the kind of the strongest free troops: 1 close
 * combat, 2 others.
 */
export function HeroGetArmyNum(found?: { Job?: number }): boolean {
  if (!isOpen(FunctionManageIdx.HOME_CAMP)) return false;
  const heroes = Object.values(heroesById);
  const leadingHeroes = heroes.filter((hero) => hero.itArmy > 0).length;
  const troops = ManageBasis.classes.CampData.inst.getActiveArmy();
  if (found) {
    const strongestTroop = troops.filter((troop) => !troop.ithero).sort((a, b) => b.power - a.power)[0];
    if (strongestTroop) found.Job = strongestTroop.job <= GameDataConfig.CLOSE_HERO_MAX ? 1 : 2;
  }
  return leadingHeroes < heroes.length && troops.length > leadingHeroes;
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

export function setTips(heroId: number, otherId: number, troop: number, otherTroopId: number): void {
  const otherTroop = otherTroopId === troop ? 0 : otherTroopId;
  const name = (table: string, id: number) => String(TemplateReader.getTemplateById(table, id)?.name ?? '');
  const hero = name(TemplateReader.HERO, heroId);
  const other = name(TemplateReader.HERO, otherId);
  const [own, others] = [troop, otherTroop].map((id) => name(TemplateReader.ARMY, id));
  if (!troop && otherTroop) {
    prompt(201189, others, hero);
    return;
  }
  if (!otherTroop) {
    if (otherId) prompt(703006, own, other, hero);
    else prompt(703004, own, hero);
  } else if (!otherId) prompt(703005, own, others, hero);
  else prompt(703007, own, hero, others, other);
  GameEventManager.event(GameEventType.HERO_BIND_SUP, [heroId, troop]);
}
