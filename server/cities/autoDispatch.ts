import { AutoState } from '../../src/citywar/AutoState';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { clamp } from '../../src/engine/clamp';
import type { Reply, Request } from '../../src/proto/Proto';
import { copyOf } from '../../src/proto/codec';
import { endRun, everyRun, autoGroupsOf } from './autoRuns';
import { sendStores, storeOf } from './autoRewards';
import type { AutoRun } from './autoOrders';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { callHome, callGroupIfIdle, changeGroup, type Group, groupOf, isInBattle } from '../troops/groups';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { boughtProducts } from '../shop/payments';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { tryStep } from '../core/atOnce';
import { everySecond } from '../core/seconds';
import { row } from '../core/tables';
import { hasGlory } from '../shop/privilege';

// Automatic orders of troop groups. There are two kinds, for cities (`autoWars`) and for the field map (`autoMarches`),
// which register their rules with `onAutoDispatch`. This file has what they share.
//
// The course: a request gives orders to some groups (`giveOrders`), and the `plan` of their kind checks and starts
// them. From then on, its `step` runs every second for each group. What a group earns is kept until the player claims
// it.

interface OrderKind {
  /**
   * Checks the orders. Returns the function that starts them, or false if they cannot start now. `otherGroupCount` is
   * the number of the player's other groups with orders of this kind.
   */
  plan(
    context: Context,
    groups: Group[],
    orders: NonNullable<Orders['groupSet']>,
    otherGroupCount: number,
  ): (() => void) | false;
  /** Runs every second for each group with orders of this kind. */
  step(server: GameServer, player: Player, group: Group, run: AutoRun): void;
  /**
   * The longest duration of the orders, and how much longer they last for a player who has bought a weekly pass (see
   * `hasCard`). Both are in the unit of `AutoRun.left`.
   */
  longest: () => [most: number, withCard: number];
}

const orderKinds = new Map<AutoState, OrderKind>();

export const onAutoDispatch = (state: AutoState, kind: OrderKind): void => void orderKinds.set(state, kind);

everySecond((server) => {
  for (const { player, group, run } of everyRun(server))
    tryStep(server, () => {
      callGroupIfIdle(server, player, group);
      orderKinds.get(run.state)!.step(server, player, group, run);
    });
});

// Giving and cancelling orders

type Orders = Request<'ProtoGroups_GroupsAutoCitySetReq'>;

/** Result of a request that gives automatic orders. */
enum Result {
  NOT_STARTED,
  STARTED,
}

on('ProtoGroups_GroupsAutoCitySetReq', (request, context) => {
  need(isOpen(context.player, FunctionManageIdx.TROOPS_AUTO_CW));
  return giveOrders(AutoState.CITY, request, context);
});

on('ProtoGroups_GroupsAutoQHSetReq', (request, context) => {
  need(isOpen(context.player, FunctionManageIdx.TROOPS_AUTO_QH));
  return giveOrders(AutoState.RMAP, request, context);
});

/**
 * Gives automatic orders of one kind to groups, or changes them. `delGroupUids`: groups whose orders are cancelled in
 * the same request.
 */
function giveOrders(
  state: AutoState,
  { groupUids, delGroupUids, groupSet }: Orders,
  context: Context,
): Partial<Reply<'ProtoGroups_GroupsAutoCitySetReq'>> {
  const { server, player } = context;
  need(groupSet && groupSet.autoState === state);
  const groups = groupUids.map((uid) => groupOf(player, uid));
  const cancelledGroups = delGroupUids.map((uid) => groupOf(player, uid));
  const cancelAll = (obsolete: Group[]) => obsolete.forEach((group) => cancelOrders(server, player, group));
  const onlyCancels = !groups.length;
  if (onlyCancels) {
    cancelAll(cancelledGroups);
    return { groupUids, result: Result.STARTED };
  }

  // Only some of the player's groups can have orders at a time. The cancelled ones make room for new ones.
  const otherGroups = autoGroupsOf(player, state).filter(
    (group) => !groups.includes(group) && !cancelledGroups.includes(group),
  );
  const duration = clamp(groupSet.num, 1, longestRun(context, state));
  const orders = { ...copyOf(groupSet), num: duration };
  const startOrders = orderKinds.get(state)!.plan(context, groups, orders, otherGroups.length);
  // If the new orders are not possible, nothing is cancelled either.
  if (!startOrders) return { groupUids, result: Result.NOT_STARTED };

  cancelAll(cancelledGroups);
  // A group has only one kind of orders at a time.
  cancelAll(groups.filter(({ auto }) => auto && auto.state !== state));
  startOrders();
  return { groupUids, result: Result.STARTED };
}

on('ProtoGroups_GroupsCancelAutoGroupsReq', ({ groupUids }, { server, player }) => {
  for (const group of groupUids.map((uid) => groupOf(player, uid))) cancelOrders(server, player, group);
  return { groupUids };
});

/** Cancels a group's automatic orders and calls it home. A group in a battle returns only after the war. */
function cancelOrders(server: GameServer, player: Player, group: Group): void {
  if (!group.auto) return;
  endRun(server, player, group);
  if (isInBattle(group)) group.goesHome = true;
  else callHome(server, player, group);
}

// How long orders last

/** The longest duration of orders that the player can give, in the unit of `AutoRun.left`. */
function longestRun(context: Context, state: AutoState): number {
  const [most, withCard] = orderKinds.get(state)!.longest();
  return hasCard(context) ? most + withCard : most;
}

/** Whether the player has a weekly pass or another privilege, with which automatic orders last longer. */
function hasCard(context: Context): boolean {
  const bought = boughtProducts(context.player);
  const isWeekCard = (id: string) => row('RECHARGE', id)?.fun === GameDataConfig.RECHARGE_CARDTYPE_ZK;
  return hasGlory(context) || Object.keys(bought).some((id) => isWeekCard(id) && bought[id].expire > context.now);
}

/**
 * Extends the running orders of this type to the longest duration again, for all groups of the player. Orders that were
 * to end after the present war (`over`) continue too.
 */
on('ProtoGroups_GroupsMaxTimesReq', ({ type }, context) => {
  need(orderKinds.has(type));
  const duration = longestRun(context, type);
  for (const group of autoGroupsOf(context.player, type))
    changeGroup(context.server, context.player, group, {
      auto: { ...group.auto!, left: duration, most: duration, over: 0 },
    });
});

// What the groups have earned

/** Gives the player the rewards that his groups have earned by automatic orders of this type. */
on('ProtoGroups_GroupsReceiveAutoGroupAwardReq', ({ type }, context) => {
  need(orderKinds.has(type));
  const store = storeOf(context.player, type);
  const { rewards } = store;
  if (rewards) give(context, rewards);
  store.rewards = '';
  store.count = 0;
  sendStores(context.server, context.player);
  return { rewards, type };
});
