import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { type Point } from '../../src/fieldmap/grid';
import { OCCUPY_PLOT_ORDER, Errand, MarchStatus } from '../../src/fieldmap/rules';
import { SystemConfigurationDefineType } from '../../src/player/SystemConfigurationDefineType';
import { endRun } from '../cities/autoRuns';
import type { Context } from '../core/Context';
import { isPeaceful, placeOfArea } from './land';
import { type Order, orderMarch } from './marchOrders';
import type { March } from './March';
import { cellOf } from './marchRecord';
import { holderOf, keeperOf, marchByKey } from './marches';
import { saveMarch } from './marchUpdates';
import { homeOf, OWN_REALM } from './realms';
import { siteAt } from './sites';
import { meetingOf, turnBack } from './marchWays';
import { keyOf, newMarch } from './marchTeams';
import { canTake, plotFlags } from './plots';
import { isOpen } from '../player/functions';
import type { Messages } from '../../src/generated/proto/messages';
import type { GameServer } from '../core/GameServer';
import { groupOf } from '../troops/groups';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { isPreferenceOn } from '../player/preferences';
import { need } from '../core/Refusal';
import { canPay } from '../player/rewards';

// Orders that players give to their marches on the treasure map. `marchOrders` checks and carries out those that send a
// group to a target.

// Sending groups

/** The player sends a group to a cell or after another march. */
on('ProtoQinHuangTreasure_TreasureCollectOrHuntReq', (request, context) => {
  const { groupUid, destinationCoordinateInfo, otherHeroIdsStr: pursued, status, collectOrHuntType, seen } = request;
  const cell = cellOf(destinationCoordinateInfo);
  if (seen && !pursued) needAsSeen(context.server, cell, seen);
  // An order to the own start area is a recall.
  const home = placeOfArea(homeOf(OWN_REALM));
  const isHome = !pursued && cell.x === home.x && cell.y === home.y;
  const march = marchByKey(context.server, keyOf(groupOf(context.player, groupUid)));
  if (march && isHome) {
    recall(context, march);
    return;
  }
  // Without an explicit order the player's settings decide.
  const takesPlot = collectOrHuntType ? collectOrHuntType === OCCUPY_PLOT_ORDER : !pursued && wantsPlot(context, cell);
  const otherErrand = status === Errand.AMBUSH ? Errand.AMBUSH : Errand.GO;
  orderByHand(context, { groupUid, cell, errand: takesPlot ? Errand.OCCUPY : otherErrand, follows: pursued });
});

/** The player sends a group to a monster that a player has tracked down. */
on('ProtoQinHuangTreasure_TreasureHuntMonsterReq', (request, context) => {
  const { groupUid, index, destinationCoordinateInfo, collectOrHuntType } = request;
  const cell = cellOf(destinationCoordinateInfo);
  need(siteAt(context.server, cell)?.quarry?.slot === index, Text.NO_TARGET);
  orderByHand(context, { groupUid, cell, errand: collectOrHuntType === OCCUPY_PLOT_ORDER ? Errand.OCCUPY : Errand.GO });
});

/** Carries out an order of the player. The group is then no longer automatic. */
function orderByHand(context: Context, order: Order): void {
  orderMarch(context, order);
  endRun(context.server, context.player, groupOf(context.player, order.groupUid));
}

type Seen = Messages['ProtoQinHuangTreasure.SeenTarget'];

/** Refuses the order if the cell has changed since the client showed it. Players do not see ambushes of enemies. */
function needAsSeen(server: GameServer, cell: Point, { resourceId: siteSeen, heroIdsStr: marchSeen }: Seen): void {
  const site = siteAt(server, cell);
  const holder = keeperOf(server, cell, OWN_REALM);
  const isHidden = holder?.status === MarchStatus.AMBUSHES && holder.leader.server !== OWN_REALM;
  const visibleMarch = isHidden ? '' : (holder?.key ?? '');
  need((site?.id ?? 0) === siteSeen && visibleMarch === marchSeen, Text.HAS_CHANGED);
}

/** Whether the player's settings say that marches take free plots, and he can take this one. */
function wantsPlot({ server, player }: Context, cell: Point): boolean {
  return (
    isPreferenceOn(player, SystemConfigurationDefineType.defaultQHType) &&
    isOpen(player, FunctionManageIdx.RMAP_OCCUPIED) &&
    !siteAt(server, cell) &&
    !holderOf(server, cell) &&
    canTake(server, OWN_REALM, cell) &&
    canPay(player, plotFlags())
  );
}

/** Whether a group can reach a moving march before that march arrives at its target. */
on('ProtoQinHuangTreasure_TreasureCheckMarchRouteReq', ({ groupUid, otherHeroUidStr }, { server, player, now }) => {
  const group = groupOf(player, groupUid);
  const march = marchByKey(server, keyOf(group)) ?? newMarch(player, group, placeOfArea(homeOf(OWN_REALM)), now);
  const other = marchByKey(server, otherHeroUidStr);
  need(other, Text.NO_TARGET);
  const meeting = meetingOf(march, other, now);
  return { follow: !!meeting && meeting.time < other.until };
});

// Orders to marches on the map

on('ProtoQinHuangTreasure_TreasureRecallMarchReq', ({ heroIdsStr }, context) =>
  recall(context, needOwnMarch(context.server, context.player, heroIdsStr)),
);

function recall({ server, now }: Pick<Context, 'server' | 'now'>, march: March): void {
  need(march.status !== MarchStatus.FIGHTS, Text.TEAM_FIGHTS);
  if (march.status !== MarchStatus.RETURNS) turnBack(server, march, now);
}

on('ProtoQinHuangTreasure_TreasureAmbushReq', ({ heroIdsStr }, { server, player }) => {
  const march = needOwnMarch(server, player, heroIdsStr);
  need(march.status === MarchStatus.STATIONED && !siteAt(server, march.target), Text.NO_TARGET);
  need(!isPeaceful(march.target), Text.PEACEFUL_START_AREA);
  saveMarch(server, march, { status: MarchStatus.AMBUSHES, errand: Errand.AMBUSH, coverUntil: 0 });
});

on('ProtoQinHuangTreasure_TreasureRemoveAmbushReq', ({ heroIdsStr }, { server, player }) => {
  const march = needOwnMarch(server, player, heroIdsStr);
  need(march.status === MarchStatus.AMBUSHES, Text.NO_TARGET);
  saveMarch(server, march, { status: MarchStatus.STATIONED, errand: Errand.GO });
});

/** The player's march with this key. Refuses the request if it is not his, or an escort: those take no orders. */
export function needOwnMarch(server: GameServer, player: Player, key: string): March {
  const march = marchByKey(server, key);
  need(march && march.leader.uid === player.uid && !march.cart, Text.NO_TARGET);
  return march;
}
