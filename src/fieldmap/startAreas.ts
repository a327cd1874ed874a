import { RMapGuideResJudgment } from './tutorialTargets';
import { type PeaceStartAreas, start } from './ownStartArea';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { SysGameConfig } from '../core/SysGameConfig';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { BirthClass } from './BirthClass';
import { areaRow, type AreaRow } from './elementRows';
import { cellCentre, cellOfText } from './grid';
import { RMapIsAtd } from './marchDangers';
import { shownVariant, storeOf, TREASURE_VARIANT } from './shownMap';
import { MyFactionUid } from './sides';
import { factionScore } from './scores';
import { AreaInfo, MIDDLE_CELL } from './elementStore';
import { ManResClass } from './ManResClass';

// A start area is where the marches of a server or legion begin and end. The tables say where the areas are, and the
// server says who has them.
//
// `setBirthArrStatus` receives this for a map. For the treasure map, `setPeaceStartAreaInfo` also finds out which area
// belongs to the player's server (`start.PublicAreaID`). The tutorial waits for this, because it sends the player to
// targets near his area (`tutorialTargets.ts`).

/** Start areas by map variant (0 treasure map, 1 to 4 king war) and area id. */
export const BirthStatus = new Map<number, Map<number, BirthClass>>();

/** Value of `fogStatus`. All start areas have it, whatever the server has sent. */
const OPEN_STATUS = 2;
/** Tutorial steps from `FIRST_WAITING_STEP` to before `STEP_AFTER_WAITING` wait until the start areas are known. */
const FIRST_WAITING_STEP = 501;
const STEP_AFTER_WAITING = 503;

export const getBirthStatus = (variant = shownVariant()): Map<number, BirthClass> =>
  storeOf(BirthStatus, variant, () => new Map());

/**
 * Stores the start areas of a map. `variant`: 0 for the treasure map, 1 to 4 for a map of the king war. `factionUid`: in
 * the king war the legion or server that has the area; otherwise 0.
 */
export function setBirthArrStatus(
  areas: readonly { areaId: number; factionUid: number }[],
  variant = TREASURE_VARIANT,
): void {
  const isKingWar = variant !== TREASURE_VARIANT;
  for (const { areaId, factionUid } of areas) {
    const row = areaRow(areaId, variant);
    if (!row) continue;
    const startArea = storeOf(getBirthStatus(variant), areaId, () => new BirthClass());
    startArea.factionUid = factionUid;
    fillFromTable(startArea, row);
    // The ranking of the king war lists the factions by the map on which they fight.
    if (isKingWar && factionUid) factionScore(factionUid).groupId = variant;
  }
  // Updates the warnings at the player's marches that enemies are about to attack.
  RMapIsAtd(variant);
}

/** Sets what the table contains about a start area: its place, size, name and rules. */
function fillFromTable(startArea: BirthClass, row: AreaRow): void {
  const point = cellOfText(row.place);
  Object.assign(startArea, {
    id: row.id,
    fogStatus: OPEN_STATUS,
    point,
    pixelPoint: cellCentre(point.x, point.y),
    pvp: row.pvp,
    name: row.name,
    birthTM: row,
  });
  if (!row.area) return;
  // "x:y:width:height", with the last cells included.
  const [x, y, width, height] = row.area.split(':').map(Number);
  startArea.rect = { x, y, width: width + 1, height: height + 1 };
  const topLeft = cellCentre(x, y);
  const bottomRight = cellCentre(x + width + 1, y + height + 1);
  startArea.pixelRect = { ...topLeft, width: bottomRight.x - topLeft.x, height: bottomRight.y - topLeft.y };
}

/**
 * Stores which server has which start area of the treasure map, and finds the area of the player's server. The tutorial may
 * have waited for it.
 */
export function setPeaceStartAreaInfo(reply: PeaceStartAreas, variant = TREASURE_VARIANT): void {
  const { peaceStartInfo: areas } = reply;
  const ownServer = CrossServerLogic.inst.getOwnServiceID();
  // Outside a season (a contest of four servers) there is only the area of the player's own server.
  const ownArea = areas.length === 1 ? areas[0] : areas.find(({ serverId }) => serverId === ownServer);
  start.PublicAreaID = ownArea?.areaId ?? 0;
  start.StartAreaInfo = reply;
  for (const area of getBirthStatus(variant).values()) {
    const isOwn = area.id === start.PublicAreaID;
    // 1 marks the area that all players of this server share.
    area.share = isOwn ? 1 : 0;
  }

  // Adds the resource and the monster of the tutorial near the start area.
  RMapGuideResJudgment();
  const { GUIDE_ONGOING, GUIDE_CURSTEPID: step } = SysGameConfig;
  const isTutorialWaiting = GUIDE_ONGOING && step >= FIRST_WAITING_STEP && step < STEP_AFTER_WAITING;
  // Ends the waiting step.
  if (isTutorialWaiting) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
}

/**
 * The start area from which the player's marches depart: on the treasure map that of his server, in the king war that
 * of his legion or server. Null if there is none.
 */
export function CanStartBirthPoint(variant = shownVariant()): BirthClass | null {
  const areas = getBirthStatus(variant);
  const isTreasureMap = variant === TREASURE_VARIANT;
  if (isTreasureMap) return areas.get(start.PublicAreaID) ?? null;
  const ownFaction = MyFactionUid(variant);
  return [...areas.values()].find(({ factionUid }) => ownFaction > 0 && factionUid === ownFaction) ?? null;
}

/** The server that has a start area; 0 if no server has it. */
export function getServiceIDByAreaId(areaId: number): number {
  return start.StartAreaInfo?.peaceStartInfo.find((area) => area.areaId === areaId)?.serverId ?? 0;
}

/**
 * Id of a server's start area; 0 if it has none. Outside a season (a contest of four servers) only the player's own
 * server has one.
 */
export function startAreaIdOf(serverId: number): number {
  return (
    start.StartAreaInfo?.peaceStartInfo.find((area) => area.serverId === serverId)?.areaId ??
    (serverId === CrossServerLogic.inst.getOwnServiceID() ? start.PublicAreaID : 0)
  );
}

/** The middle cell of a server's start area on the treasure map, or null if the server has none. */
export function getAreaByServiceID(server: number): ManResClass | null {
  return AreaInfo.get(0)?.get(`${startAreaIdOf(server)}${MIDDLE_CELL}`) ?? null;
}

/** Number of the start area that a server has on the map, from 1. It decides the server's flag, colour and pictures. */
export const getAreaIdByServiceID = (server: number): number => startAreaIdOf(server) % 10;

export function clearStartAreas(): void {
  BirthStatus.clear();
  start.PublicAreaID = 0;
  start.StartAreaInfo = null;
  GameEventManager.off(GameEventType.GUIDE_STEP_JUMP, null, RMapGuideResJudgment);
}
