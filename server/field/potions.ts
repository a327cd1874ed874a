import { SystemConfigurationDefineType as Kind } from '../../src/player/SystemConfigurationDefineType';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { groupsOf } from '../troops/groups';
import { drinksBelow, isPreferenceOn } from '../player/preferences';
import { need } from '../core/Refusal';
import { changePlayer } from '../core/reach';
import { ITEM, countInBag, pay } from '../player/rewards';
import { existingRow } from '../core/tables';
import { healthOf, type March, FULL_HEALTH } from './March';
import { groupOwner } from './marches';

// The health of teams on the field map, and potions that heal them

/** Item ids, the weakest potion first. */
const POTIONS = [20176, 20177, 20178];
const healingOf = (potion: number) => Number(existingRow('ITEM', potion).data);

/** Saves the health of a march's heroes in their troop group. */
export function saveWounds(server: GameServer, march: March): void {
  const owner = groupOwner(server, march);
  const group = owner && groupsOf(owner).all[march.group];
  if (group) group.wounds = Object.fromEntries(march.team.map(({ uid, health }) => [uid, health]));
}

/** Heals all heroes of a march with a potion from the player's bag. */
export function usePotion(context: Context, march: March, potion: number): void {
  need(POTIONS.includes(potion));
  pay(context, `${ITEM}:${potion}:1`);
  for (const member of march.team) member.health = Math.min(FULL_HEALTH, member.health + healingOf(potion));
  saveWounds(context.server, march);
}

/** Heals a march with a potion if its health is below the limit that its owner has set. */
export function usePotionIfWeak(server: GameServer, march: March, goesHome = false): void {
  const owner = groupOwner(server, march);
  if (!owner || !mayDrink(march, owner, goesHome)) return;
  const health = healthOf(march);
  const wantedHealth = drinksBelow(owner);
  if (health >= wantedHealth) return;
  // The weakest of the player's potions that is enough, else his strongest one.
  const potions = POTIONS.filter((potion) => countInBag(owner, potion));
  const potion = potions.find((one) => health + healingOf(one) >= wantedHealth) ?? potions.at(-1);
  if (potion) changePlayer(server, owner, (context) => usePotion(context, march, potion));
}

/** Whether a march may get a potion. Its player decides in his settings whether beaten teams get any. */
function mayDrink(march: March, owner: Player, goesHome: boolean): boolean {
  const isBeaten = healthOf(march) === 0;
  const healsBeatenTeams = isPreferenceOn(owner, Kind.useBloodBottleType);
  if (isBeaten && !healsBeatenTeams) return false;
  if (!goesHome) return true;
  // Healing at home is free. On its way there, a team needs a potion only to have the health for new orders.
  const isAutomatic = !!groupsOf(owner).all[march.group]?.auto;
  const waitsForOrders = !isAutomatic;
  return isBeaten && waitsForOrders;
}
