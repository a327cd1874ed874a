import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { numberSetting } from '../core/tables';
import { hasResearched } from '../home/city';
import { staminaOf } from '../player/attributes';
import { isOpen } from '../player/functions';
import { canPay, countInBag } from '../player/rewards';
import { needFreeGroup, type Group } from '../troops/groups';
import { healthOf, type March } from './March';
import { Errand, MarchStatus, ElementType } from '../../src/fieldmap/rules';
import { areEnemies } from './encounters';
import { escortLimits, raidsLeft } from './escortTrade';
import { canStand, isPeaceful, isPeacefulPixel } from './land';
import type { Order, Target } from './marchOrders';
import { teamsAllowed } from './marchTeams';
import { meetingOf } from './marchWays';
import { marchesOf } from './marches';
import { HUNTED_LEVEL } from './monsterFights';
import { canTake, plotFlags } from './plots';
import { isReservedForOthers, RESERVED_TEXT, needHunter } from './quarries';
import { OWN_REALM } from './realms';
import { siteKindOf, siteRow } from './sites';

// Which orders a player may give to his troop groups on the treasure map. Each function refuses an order
// that is not possible now.

const TOO_MANY_TEAMS_TEXT = 800291;

/** Refuses the order if the group cannot march now. `currentMarch` is its march, if it is already on the map. */
export function needReadyGroup({ server, player }: Context, { uid }: Group, currentMarch: March | undefined): void {
  if (currentMarch) {
    need(currentMarch.status !== MarchStatus.FIGHTS, Text.TEAM_FIGHTS);
    need(healthOf(currentMarch) > 0, Text.BEATEN_CANNOT_MARCH);
    return;
  }
  needFreeGroup(player, uid);
  const teamsOnMap = marchesOf(server, player).filter(({ cart }) => !cart).length;
  need(teamsOnMap < teamsAllowed(player), TOO_MANY_TEAMS_TEXT);
}

const OPENS_LATER_TEXT = 802088;
const NOT_RESEARCHED_TEXT = 800305;

/**
 * Refuses an order that the player may not give for this cell or site. Returns the stamina that it costs: only hunts
 * do.
 */
export function needErrand(context: Context, { cell, errand, follows }: Order, { site, defender }: Target): number {
  const { server, player, now } = context;
  need(follows || canStand(cell), Text.NO_TARGET);
  // The chests of a treasure can be gathered only some time after they have appeared.
  const isClosedChest = (site?.from ?? 0) > now;
  need(!isClosedChest, OPENS_LATER_TEXT);
  need(errand !== Errand.AMBUSH || !isPeaceful(cell), Text.PEACEFUL_START_AREA);

  // Legendary heroes are also of the kind `MONSTER`, but have no limit of the level and cost no stamina.
  const monster = site && siteKindOf(site) === ElementType.MONSTER && !site.legend ? site : undefined;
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

const NO_FIGHT_TEXT = 800296;

/** Refuses the order if the march may not attack this enemy. */
export function needAttackable(march: March, enemy: March, now: number): void {
  need(areEnemies(march, enemy), Text.ALLY_STANDS);
  need(enemy.coverUntil <= now, Text.MARCH_PROTECTED);
  need(!isPeaceful(enemy.target), NO_FIGHT_TEXT);
}

/** Refuses the order if the march cannot meet its moving target, or may not attack it at the place of the meeting. */
export function needMeeting({ player, now }: Context, march: March, target: March, speed: number): void {
  const meeting = meetingOf(march, target, now, speed);
  need(meeting, Text.NO_TARGET);
  if (target.cart) {
    need(target.cart.raids < escortLimits().perCart && raidsLeft(player, now) > 0, Text.NO_ATTEMPT_LEFT);
    need(!isPeacefulPixel(meeting.place), NO_FIGHT_TEXT);
  }
}
