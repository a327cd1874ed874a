import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { cellCentre, type Point } from '../../src/fieldmap/grid';
import { PER_10000, Errand } from '../../src/fieldmap/rules';
import { STAMINA } from '../player/attributes';
import type { Context } from '../core/Context';
import { placeOfArea } from './land';
import { Goal, isMoving, type March, speedOnNewWay } from './March';
import { keeperOf, marchByKey } from './marches';
import { usePotionIfWeak } from './potions';
import { homeOf, OWN_REALM } from './realms';
import { isGathered, type Site, siteAt } from './sites';
import { chase, walk } from './marchWays';
import { keyOf, newMarch, speedOf, speedToLegend } from './marchTeams';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { type Group, groupOf, sendGroup } from '../troops/groups';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { needErrand, needMeeting, needReadyGroup, needAttackable } from './orderRules';

// Orders to troop groups on the treasure map, by players and by their automatic groups. `orderRules` says which are
// possible, and `marchSteps` carries them out.

/** An order to a troop group. */
export interface Order {
  groupUid: number;
  cell: Point;
  errand: Errand;
  /** Key of the march to pursue. */
  follows?: string;
}

/** What an order is about. */
export interface Target {
  /** The march to pursue. */
  pursued?: March;
  site?: Site;
  /** The march at the target, which has to be beaten first. Can be the group's own march. */
  defender?: March;
}

/**
 * Sends a group to a new target: from home or, if it is already on the map, from where it is. An order that is not
 * possible is refused.
 */
export function orderMarch(context: Context, order: Order): void {
  const { server, player, now } = context;
  need(isOpen(player, FunctionManageIdx.RMAP), Text.NOT_OPEN);
  const group = groupOf(player, order.groupUid);
  const currentMarch = marchByKey(server, keyOf(group));
  needReadyGroup(context, group, currentMarch);

  const target = targetOf(server, order);
  const { pursued, site, defender } = target;
  const march = currentMarch ?? newMarch(player, group, placeOfArea(homeOf(OWN_REALM)), now);
  // A group can also be sent to the cell that it holds itself.
  const enemy = defender === march ? undefined : defender;
  if (enemy) needAttackable(march, enemy, now);
  const stamina = needErrand(context, order, target);
  const pace = speedOnNewWay(march, speedTo(player, group, site, pursued));
  const isChase = !!pursued && isMoving(pursued);
  if (isChase) needMeeting(context, march, pursued, pace.speed);

  // Teams on their way home save their potions, so this one may need one for its new order.
  if (currentMarch) usePotionIfWeak(server, march);

  // A pursued march that does not move is attacked on its cell, like any other target.
  const { x, y } = pursued && !isChase ? pursued.target : order.cell;
  // On a cell without a site, only the enemy is worth the way: if he has left, the march turns back.
  const isOnlyForFight = !!enemy && !siteAt(server, { x, y });
  const changes: Partial<March> = {
    ...pace,
    stamina,
    // The march is no longer protected from attacks.
    ...(defender && { coverUntil: 0 }),
    ...(isOnlyForFight && { goal: Goal.TEAM }),
  };
  const hasSetOut = isChase
    ? chase(server, march, pursued, now, changes)
    : walk(server, march, cellCentre(x, y), now, { ...changes, target: { x, y }, errand: order.errand });
  need(hasSetOut, Text.NO_TARGET);

  // The stamina is paid last: the new march may give back the stamina of the previous hunt, and clients keep the last
  // amount that they receive.
  if (stamina) pay(context, `${ITEM}:${STAMINA}:${stamina}`);
  if (!currentMarch) sendGroup(server, player, group, { state: HeroState.RMAP, second: HeroCityWarState.RMAP });
}

/** Finds the march to pursue, or else the site on the ordered cell and the march that defends the cell. */
function targetOf(server: GameServer, { cell, follows }: Order): Target {
  if (follows) {
    const pursued = marchByKey(server, follows);
    need(pursued, Text.NO_TARGET);
    return { pursued, defender: pursued };
  }
  const site = siteAt(server, cell);
  // Marches at a legendary hero do not fight each other.
  if (site?.legend) return { site };
  // Teams of the player's own server are no defenders of a ruin: they search it together.
  return { site, defender: keeperOf(server, cell, OWN_REALM) };
}

/** Pixels per second of a group on its way to a site or, if `target` is given, to another march. */
function speedTo(player: Player, group: Group, site: Site | undefined, target: March | undefined): number {
  if (site?.legend) return speedToLegend();
  const chaseBonus = target?.cart ? numberSetting(Setting.ESCORT_CHASE) / PER_10000 : 0;
  const isHunt = !!site && !isGathered(site);
  return Math.round(speedOf(player, group, { isHunt }) * (1 + chaseBonus));
}
