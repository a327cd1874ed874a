import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { cellCentre, type Point } from '../../src/fieldmap/grid';
import { PER_10000 } from '../../src/fieldmap/rules';
import { STAMINA, staminaOf } from '../player/attributes';
import type { Context } from '../core/Context';
import { canStand, isPeaceful, isPeacefulPixel, placeOfArea } from './land';
import { escortLimits, raidsLeft } from './escortTrade';
import { Errand, Goal, healthOf, isMoving, type March, speedOnNewWay, Status } from './March';
import { keeperOf, marchByKey, marchesOf } from './marches';
import { usePotionIfWeak } from './potions';
import { isReservedForOthers, RESERVED_TEXT, needHunter } from './quarries';
import { homeOf, OWN_REALM } from './realms';
import { isGathered, SiteKind, siteKindOf, siteRow, type Site, siteAt } from './sites';
import { HUNTED_LEVEL } from './monsterFights';
import { areEnemies } from './encounters';
import { chase, meetingOf, walk } from './marchWays';
import { keyOf, newMarch, speedOf, speedToLegend, teamsAllowed } from './marchTeams';
import { canTake, plotFlags } from './plots';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { hasResearched } from '../home/city';
import { needFreeGroup, type Group, groupOf, sendGroup } from '../troops/groups';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { canPay, ITEM, countInBag, pay } from '../player/rewards';
import { numberSetting } from '../core/tables';

// Orders to troop groups on the treasure map, by players and by their automatic groups. `marchSteps` carries them out.

const NO_FIGHT_TEXT = 800296;

/** An order to a troop group. */
export interface Order {
  groupUid: number;
  cell: Point;
  errand: Errand;
  /** Key of the march to pursue. */
  follows?: string;
}

/** What an order is about. */
interface Target {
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
  if (enemy) {
    need(areEnemies(march, enemy), Text.ALLY_STANDS);
    need(enemy.coverUntil <= now, Text.MARCH_PROTECTED);
    need(!isPeaceful(enemy.target), NO_FIGHT_TEXT);
  }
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

const TOO_MANY_TEAMS_TEXT = 800291;

/** Refuses the order if the group cannot march now. `currentMarch` is its march, if it is already on the map. */
function needReadyGroup({ server, player }: Context, { uid }: Group, currentMarch: March | undefined): void {
  if (currentMarch) {
    need(currentMarch.status !== Status.FIGHTS, Text.TEAM_FIGHTS);
    need(healthOf(currentMarch) > 0, Text.BEATEN_CANNOT_MARCH);
    return;
  }
  needFreeGroup(player, uid);
  const teamsOnMap = marchesOf(server, player).filter(({ cart }) => !cart).length;
  need(teamsOnMap < teamsAllowed(player), TOO_MANY_TEAMS_TEXT);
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

const OPENS_LATER_TEXT = 802088;
const NOT_RESEARCHED_TEXT = 800305;

/** Refuses an order that the player may not give for this cell or site. Returns the stamina that it costs: only hunts do. */
function needErrand(context: Context, { cell, errand, follows }: Order, { site, defender }: Target): number {
  const { server, player, now } = context;
  need(follows || canStand(cell), Text.NO_TARGET);
  // The chests of a treasure can be gathered only some time after they have appeared.
  const isClosedChest = (site?.from ?? 0) > now;
  need(!isClosedChest, OPENS_LATER_TEXT);
  need(errand !== Errand.AMBUSH || !isPeaceful(cell), Text.PEACEFUL_START_AREA);

  // Legendary heroes are also of the kind `MONSTER`, but have no limit of the level and cost no stamina.
  const monster = site && siteKindOf(site) === SiteKind.MONSTER && !site.legend ? site : undefined;
  // Players may hunt monsters up to one level above the strongest that they have beaten. A monster that a player has
  // tracked down may have any level.
  if (monster && !monster.quarry) {
    const highestHuntable = countInBag(player, HUNTED_LEVEL) + 1;
    need(siteRow(monster).lv <= highestHuntable, Text.WEAKER_MONSTERS_FIRST);
  }

  // The march only takes the plot (a map cell that a server can own), whatever is there.
  if (errand === Errand.OCCUPY) {
    need(isOpen(player, FunctionManageIdx.RMAP_OCCUPIED), Text.NOT_OPEN);
    need(canTake(server, OWN_REALM, cell), Text.PLOT_NOT_TAKEN);
    need(canPay(player, plotFlags()), Text.NOT_ENOUGH);
    return 0;
  }

  // A march that holds the site can be attacked even if the site is locked for the player.
  if (site && !defender) need(hasResearched(player, siteRow(site).tid), NOT_RESEARCHED_TEXT);
  if (!monster) return 0;
  if (monster.quarry) needHunter(context, monster.quarry);
  need(!isReservedForOthers(player.uid, monster, now), RESERVED_TEXT);
  // A tracked monster costs no stamina: its finder has already paid for it.
  const stamina = monster.quarry ? 0 : numberSetting(Setting.MONSTER_STAMINA);
  need(staminaOf(player, now) >= stamina, Text.NO_STAMINA);
  return stamina;
}

/** Pixels per second of a group on its way to a site or, if `target` is given, to another march. */
function speedTo(player: Player, group: Group, site: Site | undefined, target: March | undefined): number {
  if (site?.legend) return speedToLegend();
  const chaseBonus = target?.cart ? numberSetting(Setting.ESCORT_CHASE) / PER_10000 : 0;
  const isHunt = !!site && !isGathered(site);
  return Math.round(speedOf(player, group, { isHunt }) * (1 + chaseBonus));
}

/** Refuses the order if the march cannot meet its moving target, or may not attack it at the place of the meeting. */
function needMeeting({ player, now }: Context, march: March, target: March, speed: number): void {
  const meeting = meetingOf(march, target, now, speed);
  need(meeting, Text.NO_TARGET);
  if (target.cart) {
    need(target.cart.raids < escortLimits().perCart && raidsLeft(player, now) > 0, Text.NO_ATTEMPT_LEFT);
    need(!isPeacefulPixel(meeting.place), NO_FIGHT_TEXT);
  }
}
