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

const WHOLE = 10_000;
/** The weakest first. */
const POTIONS = [20176, 20177, 20178];
const strengthOf = (potion: number) => Number(row('ITEM', potion)!.data);

/** What its heroes have suffered stays with the group. */
export function noteWounds(server: GameServer, march: March): void {
  const owner = groupOwner(server, march);
  const group = owner && groupsOf(owner).all[march.group];
  if (group) group.wounds = Object.fromEntries(march.team.map(({ uid, health }) => [uid, health]));
}

export function drink(context: Context, march: March, potion: number): void {
  need(POTIONS.includes(potion));
  pay(context, `${ITEM}:${potion}:1`);
  for (const member of march.team) member.health = Math.min(WHOLE, member.health + strengthOf(potion));
  noteWounds(context.server, march);
}

/**
 * As its owner has set it: the weakest potion that helps enough, else the best that he has. Home heals for nothing, so
 * whoever goes there drinks only when he is beaten and his lord may want to send him elsewhere.
 */
export function drinkIfWeak(server: GameServer, march: March, goesHome = false): void {
  const owner = groupOwner(server, march);
  if (!owner) return;
  const health = healthOf(march);
  if (goesHome && (health || groupsOf(owner).all[march.group]?.auto)) return;
  const below = drinksBelow(owner);
  if (health >= below || (!health && !isPreferenceOn(owner, Kind.useBloodBottleType))) return;
  const held = POTIONS.filter((potion) => countInBag(owner, potion));
  const potion = held.find((one) => health + strengthOf(one) >= below) ?? held.at(-1);
  if (potion) changePlayer(server, owner, (context) => drink(context, march, potion));
}
