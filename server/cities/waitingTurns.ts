import { AutoState } from '../../src/citywar/AutoState';
import { HeroState } from '../../src/citywar/HeroState';
import { turnMinutes, yieldShares } from '../../src/citywar/rules';
import { BattleType } from '../../src/core/BattleType';
import { MINUTE } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text, type TextId } from '../../src/core/texts';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { battleFood } from '../../src/hero/teams/teamRules';
import { attributesOf, FOOD, LEVEL } from '../player/attributes';
import type { AutoRun } from './autoOrders';
import { endRun } from './autoRuns';
import { addJournalEntry, storeOf } from './autoRewards';
import { type City, cityById, cityRow } from './cities';
import type { GameServer } from '../core/GameServer';
import { callHome, changeGroup, type Group } from '../troops/groups';
import { legionOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { canPay, ITEM, pay, parseRewards } from '../player/rewards';
import { numberSetting, row } from '../core/tables';
import { hasSlot } from './autoSlots';
import { countWaiting } from './waitingGroups';
import { belongsToLegion, goToBestCity } from './waitingCities';

// Turns of a group that waits in a city on automatic orders: after each turn it is paid, and needs food for the next
// one.

// The end of a turn

const EARNED_TEXT = 109105;

/** Fatigue in percent that a group loses in a turn without war. */
const RECOVERY_PER_TURN = 10;

/**
 * Ends a turn, the time after which a waiting group is paid, and starts the next one. Returns false when the group's
 * orders have ended.
 */
export function endTurn(server: GameServer, player: Player, group: Group, run: AutoRun): boolean {
  const orders = run.cities!;
  const city = cityById(server, orders.post);
  if (city) {
    run.left -= minutesPerTurn();
    // Fighting groups do not recover from their fatigue.
    if (group.state !== HeroState.CITY_WAR) orders.tired = Math.max(0, orders.tired - RECOVERY_PER_TURN);
    const earned = rewardOfTurn(server, player, city);
    addJournalEntry(server, player, AutoState.CITY, EARNED_TEXT, [group.name, nameOf(city)], earned, run.until);
  }
  run.until += turnSeconds();
  // A group that was defeated in this turn may fight again in the next one.
  orders.rests = false;

  const reasonToEnd = endAfterTurn(player, run) || startTurn(server, player, group, run);
  if (!reasonToEnd) return true;
  if (group.state === HeroState.CITY_WAR) {
    // The group first fights to the end of the war. Then `runSecond` calls it home.
    run.over = reasonToEnd;
    sendOrders(server, player, group);
  } else endAndCallHome(server, player, group, reasonToEnd);
  return false;
}

/** Id of the text that says why a group's orders end after this turn; 0 if they continue. */
function endAfterTurn(player: Player, { left }: AutoRun): TextId {
  const mostRewards = numberSetting(Setting.MOST_CITY_REWARDS) * slotsOf(player);
  const isStoreFull = storeOf(player, AutoState.CITY).count >= mostRewards;
  if (left <= 0) return Text.ORDERS_ENDED;
  return isStoreFull ? Text.HOME_WITH_FULL_STORE : 0;
}

const NO_FOOD_TEXT = 109109;

/**
 * Chooses the city for a group's next turn, and takes the food for it. Returns the id of the text that says why the
 * group's orders end instead; 0 if they continue.
 */
function startTurn(server: GameServer, player: Player, group: Group, run: AutoRun): TextId {
  if (group.state !== HeroState.CITY_WAR) goToBestCity(server, player, group, run);
  // A group that finds no city stays at home and needs no food.
  const needsFood = run.cities!.post > 0;
  return needsFood && !payFood(server, player) ? NO_FOOD_TEXT : 0;
}

export function endAndCallHome(server: GameServer, player: Player, group: Group, why: TextId): void {
  endRun(server, player, group, why);
  callHome(server, player, group);
}

/** Sends the group to its player, after its orders were changed in place. */
export const sendOrders = (server: GameServer, player: Player, group: Group) => changeGroup(server, player, group, {});

// Pay and food

/**
 * Number of turns in which a group with the basic yield earns as much as a city's full store (`maxRes`). A turn lasts
 * `turnMinutes`.
 */
const TURNS_PER_STORE = 20;

/** What a group earns by waiting in the city for one turn (`turnMinutes`). */
function rewardOfTurn(server: GameServer, player: Player, city: City): string {
  const isOwnLegions = belongsToLegion(city, legionOf({ server, player }));
  const { base, legion, crowd } = yieldShares(isOwnLegions, countWaiting(server, city), numberSetting);
  const shareOfStore = (base + legion + crowd) / 10_000 / TURNS_PER_STORE;
  return parseRewards(cityRow(city.id).maxRes)
    .map(({ type, id, count }) => `${type}:${id}:${Math.max(1, Math.round(count * shareOfStore))}`)
    .join(',');
}

/** Takes the food for a group's next turn. Returns false if the player does not have enough. */
export function payFood(server: GameServer, player: Player): boolean {
  const cost = `${ITEM}:${FOOD}:${foodPerTurn(player)}`;
  if (!canPay(player, cost)) return false;
  changePlayer(server, player, (context) => pay(context, cost));
  return true;
}

/** The food that a group of this player needs for a turn. */
export function foodPerTurn(player: Player): number {
  const foodPerHero = row('HEROLV', attributesOf(player)[LEVEL])?.needFood ?? 0;
  return battleFood(BattleType.COMBAT_TYPE_GCZ, MAX_TEAM_HEROES, foodPerHero);
}

// Times and slots

export const minutesPerTurn = () => turnMinutes(numberSetting);

export const turnSeconds = () => MINUTE * minutesPerTurn();

const MOST_SLOTS = 5;

/** Number of groups to which the player may give automatic orders for cities. */
export const slotsOf = (player: Player): number =>
  Array.from({ length: MOST_SLOTS }, (_, slot) => hasSlot(player, slot)).filter(Boolean).length;

export const nameOf = ({ id }: City) => cityRow(id).name;
