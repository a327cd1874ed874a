import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { Reply } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { BirthClass } from './BirthClass';
import { getMapResData, redraw, setResouMapData } from './elements';
import { areaRow, type AreaRow, elementRow } from './elementRows';
import { cellCentre, cellKey, cellOfText } from './grid';
import { ManResClass, MONSTER, RESOURCE } from './ManResClass';
import { RMapIsAtd } from './marchStore';
import { ElementType } from './rules';
import { field, shownVariant, storeOf, TREASURE_VARIANT, Lesson } from './shownMap';
import { MyFactionUid } from './sides';
import { factionScore } from './scores';

// Start areas: the places of a map at which the marches of a server or legion begin and end. Their places come from the
// tables. The server sends who has them: `setBirthArrStatus` stores this for all maps, and `setPeaceStartAreaInfo` finds the
// player's own area on the treasure map. Near that area, the tutorial shows the player a resource and a monster.

type PeaceStartAreas = Reply<'ProtoQinHuangTreasure_TreasureGetPeaceStartAreaInfoReq'>;

/** Start areas by map variant (0 treasure map, 1 to 4 king war) and area id. */
export const BirthStatus = new Map<number, Map<number, BirthClass>>();
export const start = {
  /** Id of the treasure map's area from which the player's marches depart. */
  PublicAreaID: 0,
  /** Start areas of the servers, as last received. */
  StartAreaInfo: null as PeaceStartAreas | null,
};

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

/** Stores which server has which start area of the treasure map, and finds the area of the player's server. */
export function setPeaceStartAreaInfo(reply: PeaceStartAreas, variant = TREASURE_VARIANT): void {
  const { peaceStartInfo: areas } = reply;
  const ownServer = CrossServerLogic.inst.getOwnServiceID();
  // Outside a season (a contest of four servers) there is only the area of the player's own server.
  const ownArea = areas.length === 1 ? areas[0] : areas.find(({ serverId }) => serverId === ownServer);
  start.PublicAreaID = ownArea?.areaId ?? 0;
  start.StartAreaInfo = reply;
  for (const area of getBirthStatus(variant).values()) {
    const isOwn = area.id === start.PublicAreaID;
    area.share = isOwn ? 1 : 0;
  }

  RMapGuideResJudgment();
  const { GUIDE_ONGOING, GUIDE_CURSTEPID: step } = SysGameConfig;
  const isTutorialWaiting = GUIDE_ONGOING && step >= FIRST_WAITING_STEP && step < STEP_AFTER_WAITING;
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
export function homeOf(serverId: number): number {
  return (
    start.StartAreaInfo?.peaceStartInfo.find((area) => area.serverId === serverId)?.areaId ??
    (serverId === CrossServerLogic.inst.getOwnServiceID() ? start.PublicAreaID : 0)
  );
}

export function clearStartAreas(): void {
  BirthStatus.clear();
  start.PublicAreaID = 0;
  start.StartAreaInfo = null;
  GameEventManager.off(GameEventType.GUIDE_STEP_JUMP, null, RMapGuideResJudgment);
}

/** Target of a march in the tutorial: a resource or a monster. `element`: its id. `power`: power of the monster. */
export interface TutorialTarget {
  secondsToTarget: number;
  secondsAtTarget: number;
  secondsBack: number;
  element: number;
  x: number;
  y: number;
  power: number;
}

/** The first resource or monster to which the tutorial sends a team. */
export function tutorialTarget(kind: 'resource' | 'monster'): TutorialTarget | null {
  const ownArea = TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, start.PublicAreaID);
  if (!ownArea?.[kind]) return null;
  const [secondsToTarget, secondsAtTarget, secondsBack, element, x, y, power = 0] = ownArea[kind]
    .split(',')
    .map(Number);
  return { secondsToTarget, secondsAtTarget, secondsBack, element, x, y, power };
}

/**
 * Adds the resource and the monster that the tutorial still needs, and removes them when it is over. Runs again after
 * each jump to another step of the tutorial.
 */
export function RMapGuideResJudgment(): void {
  const resource = tutorialTarget('resource');
  const monster = tutorialTarget('monster');
  if (!resource || !monster) return;
  const isTutorialOver = !SysGameConfig.GUIDE_ONGOING;
  if (isTutorialOver) {
    GameEventManager.off(GameEventType.GUIDE_STEP_JUMP, null, RMapGuideResJudgment);
    removeElement(resource);
    removeElement(monster);
    return;
  }
  GameEventManager.on(GameEventType.GUIDE_STEP_JUMP, null, RMapGuideResJudgment);
  const hasGathered = field.guide > Lesson.GATHER;
  const hasHunted = field.guide > Lesson.HUNT;
  if (!hasGathered) addElement(resource, RESOURCE);
  if (!hasHunted) {
    const row = elementRow(monster.element, TREASURE_VARIANT);
    Object.assign(addElement(monster, MONSTER), {
      monsterName: row?.name,
      monsterLv: row?.lv,
      monsterLeader: row?.leader,
      monsterHPPer: 100,
    });
  }
  if (!field.map) return;
  redraw();
  GameEventManager.event(GameEventType.RMAP_GUIDE_RES_UPDATA);
}

function addElement({ element: id, x, y }: TutorialTarget, type: number): ManResClass {
  const element = storeOf(getMapResData(TREASURE_VARIANT), cellKey(x, y), () => new ManResClass());
  return Object.assign(element, { id, type, point: { x, y }, ResTM: elementRow(id, TREASURE_VARIANT) });
}

function removeElement({ x, y }: TutorialTarget): void {
  if (!getMapResData(TREASURE_VARIANT).has(cellKey(x, y))) return;
  const removal = { elementType: ElementType.REMOVED, destinationCoordinateInfo: { X: x, Y: y } };
  setResouMapData([removal], TREASURE_VARIANT);
}

/** The picture of the "resource" or "monster" at which the tutorial points. */
export function getRmapGuideResObj(name: string): object | null {
  const target = name === 'resource' || name === 'monster' ? tutorialTarget(name) : null;
  return (target && field.map?.getResNode(target.x, target.y)) ?? null;
}
