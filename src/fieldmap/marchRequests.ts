import { Proto } from '../proto/Proto';
import { AutoState } from '../citywar/AutoState';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { cellCentre, type Point } from './grid';
import { AREA } from './ManResClass';
import { type MarchingClass, MarchStatus } from './MarchingClass';
import { REQUEST_CODES, sendForFamily } from './requests';
import { ResouMapData } from './ResouMapData';
import { BOSS_KEY, MarchKind } from './rules';
import { field, shownVariant, TREASURE_VARIANT } from './shownMap';
import { Family, shownFamily } from './sides';
import type { TeamMoveData } from './TeamMoveData';
import { marchOfTeam } from './travel';

// Requests that send a team of the player over a field map. `teamOrders.ts` has found the team and checked the order.
//
// The target of an order is a march or a cell. `sendCollectOrHunt` finds out which request it needs: one for monsters
// of the monster hunt, one for all other targets on the treasure map, and one for the maps of the king war.

const { API } = Proto;
const DEPARTURE_SOUND = 105;
/** Number of the middle cell among the nine cells of a start area. */
const MIDDLE_CELL = 5;

/** Sends the team of an order to its target: another march, a start area, a hunted monster, or any other cell. */
export function sendCollectOrHunt(move: TeamMoveData): void {
  if (!field.map) return;
  const { areaId: startAreaId, groupUid: team, aimsHeroUidStr: targetMarch } = move;
  const departsFromHome = startAreaId > 0;
  if (departsFromHome) QF_SoundManager.playOtherSound(DEPARTURE_SOUND);
  // An order on the map ends the group's automatic city war.
  const group = typeof team === 'number' ? PlayerGroupsData.inst.getGroupsByUID(team) : null;
  const isInAutomaticCityWar = group?.autoInfo.autoState === AutoState.CITY;
  if (isInAutomaticCityWar) ManageBasis.PlayerGroupsLogic.sendCancelAutoGroupsReq([group.nUID]);

  const ownMarch = marchOfTeam(team);
  const element = targetMarch ? null : ResouMapData.getMapResDataToXY(move.aimsX, move.aimsY);
  const isSentHome = element?.type === AREA;
  const isAtHome = !ownMarch;
  if (isSentHome && isAtHome) return;
  if (element?.monsterHunterType && !isSentHome) {
    sendToHuntedMonster(move, element.index);
    return;
  }

  const { targetKey, cell } = targetOf(move);
  const target = targetKey ? ResouMapData.getMarchingDataByUid(targetKey) : null;
  const hasTargetDisappeared = !!targetKey && !target;
  if (hasTargetDisappeared) return;
  if (SysGameConfig.MAP_SHOW_DEBUG_INFO) {
    // Shows developers the route of the order.
    const start = startAreaId ? ResouMapData.getBirthStatus().get(startAreaId)?.pixelPoint : ownMarch?.CurrPos;
    if (start) field.map.showWay(start, cellCentre(cell.x, cell.y));
  }
  if (shownFamily() === Family.TREASURE) sendOverTreasureMap(move, target, cell);
  else sendOverKingMap(move, target, cell);
}

/**
 * Where an order sends a team: after a march (`targetKey`), or to a cell. If the boss of the treasure map is on the
 * cell, he is the target.
 */
function targetOf({ aimsX: x, aimsY: y, aimsHeroUidStr }: TeamMoveData): { targetKey: string; cell: Point } {
  if (aimsHeroUidStr) return { targetKey: aimsHeroUidStr, cell: { x, y } };
  const element = ResouMapData.getMapResDataToXY(x, y);
  const middleOfArea =
    element?.type === AREA ? ResouMapData.AreaInfo.get(shownVariant())?.get(`${element.id}${MIDDLE_CELL}`) : null;
  const cell = middleOfArea?.point ?? { x, y };
  const isTreasureMap = shownVariant() === TREASURE_VARIANT;
  const isBossThere =
    isTreasureMap && ResouMapData.getMarchingStation2(cell.x, cell.y)?.marchingType === MarchKind.BOSS;
  // An order to a march needs no cell.
  return isBossThere ? { targetKey: BOSS_KEY, cell: { x: 0, y: 0 } } : { targetKey: '', cell };
}

/**
 * Sends a team to a monster of the monster hunt. `monsterIndex`: position in the monster list of the player who has
 * found the monster.
 */
function sendToHuntedMonster(move: TeamMoveData, monsterIndex: number): void {
  Requests.send(
    API.ProtoQinHuangTreasure_TreasureHuntMonsterReq,
    {
      startAreaId: move.areaId,
      index: monsterIndex,
      destinationCoordinateInfo: { X: move.aimsX, Y: move.aimsY },
      status: move.status,
      groupUid: Number(move.groupUid),
      collectOrHuntType: move.collectOrHuntType,
    },
    { once: move.groupUid },
  );
}

/** Sends a team over the treasure map: after the march `target`, or to a cell. */
function sendOverTreasureMap(move: TeamMoveData, target: MarchingClass | null, { x, y }: Point): void {
  Requests.send(
    API.ProtoQinHuangTreasure_TreasureCollectOrHuntReq,
    {
      startAreaId: move.areaId,
      groupUid: Number(move.groupUid),
      status: move.status,
      collectOrHuntType: move.collectOrHuntType,
      seen: move.seen,
      destinationCoordinateInfo: target ? {} : { X: x, Y: y },
      ...(target && { otherPlayerUid: BigInt(target.playerID), otherHeroIdsStr: target.heroUIdsStr }),
    },
    { once: move.groupUid },
  );
}

/**
 * Sends a team over a map of the king war. It follows a moving march. It attacks a stationary march by going to its cell.
 */
function sendOverKingMap(move: TeamMoveData, target: MarchingClass | null, cell: Point): void {
  const isStationary = target?.status === MarchStatus.COLLECTS || target?.status === MarchStatus.STATIONED;
  const { x, y } = target ? target.aimsData.point : cell;
  const destination =
    target && !isStationary
      ? { followPlayerUid: BigInt(target.playerID), followHeroUidStr: target.heroUIdsStr }
      : { destinationCoordinateInfo: { X: x, Y: y } };
  sendForFamily(
    REQUEST_CODES.setOff,
    { ownHeroUidStr: String(move.groupUid), status: move.status, ...destination },
    { once: move.groupUid },
  );
}

/**
 * Places a new team on a cell of the king war map. `ownHeroUidStr`: key of its march. `marchRouteViewStr`: "hero,troop",
 * the figures that the march shows instead of its own; -1 for none.
 */
export function sendCreateCollectOrHunt(
  marchName: string,
  ownHeroUidStr: string,
  marchRouteViewStr: string,
  x = 0,
  y = 0,
): void {
  const destinationCoordinateInfo = { X: x, Y: y };
  sendForFamily(
    REQUEST_CODES.setOff,
    { destinationCoordinateInfo, ownHeroUidStr, marchName, marchRouteViewStr },
    { once: ownHeroUidStr },
  );
}
