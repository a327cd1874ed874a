import { Proto } from '../../proto/Proto';
import { AutoState } from '../../citywar/AutoState';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { ManageBasis } from '../../core/ManageBasis';
import { Requests } from '../../core/Requests';
import { SysGameConfig } from '../../core/SysGameConfig';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { cellCentre, type Point } from '../grid';
import type { MarchingClass } from './MarchingClass';
import { REQUEST_CODES, sendForFamily } from '../requests';
import { ResouMapData } from '../ResouMapData';
import { BOSS_KEY, MarchKind, MarchStatus } from '../rules';
import { field, shownVariant, TREASURE_VARIANT } from '../shownMap';
import { Family, shownFamily } from '../sides';
import type { TeamMoveData } from './TeamMoveData';
import { marchOfTeam } from './travel';
import { AREA } from '../elements/elementTypes';
import { MIDDLE_CELL } from '../elements/elementStore';

// Sends the player's teams over a field map. Called at the end of an order, when `teamOrders.ts` has found its team and
// checked that the order is possible.
//
// `sendCollectOrHunt` sends the team after a march or to a cell. There are three requests: one for monsters of the
// monster hunt, one for all other targets on the treasure map, and one for the maps of the king war.

const { API } = Proto;
const DEPARTURE_SOUND = 105;

/** Sends the team of an order to its target: after another march, or to a cell. */
export function sendCollectOrHunt(move: TeamMoveData): void {
  if (!field.map) return;
  const { areaId: startAreaId, groupUid: team, aimsHeroUidStr: marchToAttack } = move;
  const departsFromHome = startAreaId > 0;
  if (departsFromHome) QF_SoundManager.playOtherSound(DEPARTURE_SOUND);
  // An order on the map ends the automatic city war of its troop group.
  const group = typeof team === 'number' ? PlayerGroupsData.inst.getGroupsByUID(team) : null;
  if (group?.autoInfo.autoState === AutoState.CITY) ManageBasis.PlayerGroupsLogic.sendCancelAutoGroupsReq([group.nUID]);

  if (marchToAttack) sendAfterMarch(move, marchToAttack);
  else sendToCell(move);
}

/** Sends a team after a march, unless the march has left the map. */
function sendAfterMarch(move: TeamMoveData, marchKey: string): void {
  const target = ResouMapData.getMarchingDataByUid(marchKey);
  if (target) send(move, { x: move.aimsX, y: move.aimsY }, target);
}

/** Sends a team to what is on the cell of its order: its home, a hunted monster, the boss of the map, or anything else. */
function sendToCell(move: TeamMoveData): void {
  const { aimsX: x, aimsY: y, groupUid: team } = move;
  const element = ResouMapData.getMapResDataToXY(x, y);
  let cell: Point = { x, y };
  if (element?.type === AREA) {
    const isAtHome = !marchOfTeam(team);
    if (isAtHome) return;
    // Teams return to the middle of the start area, whichever of its cells was tapped.
    cell = ResouMapData.AreaInfo.get(shownVariant())?.get(`${element.id}${MIDDLE_CELL}`)?.point ?? cell;
  } else if (element?.monsterHunterType) {
    sendToHuntedMonster(move, element.index);
    return;
  }

  const isTreasureMap = shownVariant() === TREASURE_VARIANT;
  const marchOnCell = isTreasureMap ? ResouMapData.getMarchingStation2(cell.x, cell.y) : null;
  // The boss of the treasure map is a march too.
  if (marchOnCell?.marchingType === MarchKind.BOSS) sendAfterMarch(move, BOSS_KEY);
  else send(move, cell);
}

/** Sends a team to a cell, or after the march `target`. */
function send(move: TeamMoveData, cell: Point, target: MarchingClass | null = null): void {
  if (SysGameConfig.MAP_SHOW_DEBUG_INFO) {
    // Shows developers the route of the order.
    const startArea = ResouMapData.getBirthStatus().get(move.areaId);
    const start = move.areaId ? startArea?.pixelPoint : marchOfTeam(move.groupUid)?.CurrPos;
    if (start) field.map?.showWay(start, cellCentre(cell.x, cell.y));
  }
  if (shownFamily() === Family.TREASURE) sendOverTreasureMap(move, cell, target);
  else sendOverKingMap(move, cell, target);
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
function sendOverTreasureMap(move: TeamMoveData, { x, y }: Point, target: MarchingClass | null): void {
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
function sendOverKingMap(move: TeamMoveData, cell: Point, target: MarchingClass | null): void {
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
