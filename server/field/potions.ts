import { SystemConfigurationDefineType as Kind } from '../../src/player/SystemConfigurationDefineType';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { groupsOf } from '../troops/groups';
import { drinksBelow, isPreferenceOn } from '../player/preferences';
import { need } from '../core/Refusal';
import { changePlayer } from '../core/reach';
import { ITEM, countInBag, pay } from '../player/rewards';
import { row } from '../core/tables';
import { healthOf, type March } from './March';
import { groupOwner } from './marches';

const FULL_HEALTH = 10_000;
/** Item ids, the weakest potion first. */
const POTIONS = [20176, 20177, 20178];
const healingOf = (potion: number) => Number(row('ITEM', potion)!.data);

/** Saves the health of a march's heroes in their troop group. */
export function saveWounds(server: GameServer, march: March): void {
  const owner = groupOwner(server, march);
  const group = owner && groupsOf(owner).all[march.group];
  if (group) group.wounds = Object.fromEntries(march.team.map(({ uid, health }) => [uid, health]));
}

export function usePotion(context: Context, march: March, potion: number): void {
  need(POTIONS.includes(potion));
  pay(context, `${ITEM}:${potion}:1`);
  for (const member of march.team) member.health = Math.min(FULL_HEALTH, member.health + healingOf(potion));
  saveWounds(context.server, march);
}

/**
 * Heals a march according to its owner's settings: with the weakest potion that is enough, else with his strongest one.
 * Healing at home is free, so a march on its way home gets a potion only if its health is 0 and its player may want to
 * send it elsewhere.
 */
export function usePotionIfWeak(server: GameServer, march: March, goesHome = false): void {
  const owner = groupOwner(server, march);
  if (!owner) return;
  const health = healthOf(march);
  if (goesHome && (health || groupsOf(owner).all[march.group]?.auto)) return;
  const below = drinksBelow(owner);
  if (health >= below || (!health && !isPreferenceOn(owner, Kind.useBloodBottleType))) return;
  const availablePotions = POTIONS.filter((potion) => countInBag(owner, potion));
  const potion = availablePotions.find((one) => health + healingOf(one) >= below) ?? availablePotions.at(-1);
  if (potion) changePlayer(server, owner, (context) => usePotion(context, march, potion));
}
