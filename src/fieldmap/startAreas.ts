import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { Reply } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { BirthClass } from './BirthClass';
import { getMapResData, redraw, setResouMapData } from './elements';
import { areaRow, elementRow } from './elementRows';
import { cellCentre, cellKey, cellOfText } from './grid';
import { ManResClass, MONSTER, RESOURCE } from './ManResClass';
import { RMapIsAtd } from './marchStore';
import { field, shownVariant, storeOf } from './shownMap';
import { MyFactionUid } from './sides';
import { factionScore } from './scores';

type PeaceStartAreas = Reply<'ProtoQinHuangTreasure_TreasureGetPeaceStartAreaInfoReq'>;

/** Start areas by map and area id. */
export const BirthStatus = new Map<number, Map<number, BirthClass>>();
export const start = {
  /** The area of the treasure map from which the player's marches set out. */
  PublicAreaID: 0,
  /** What the server last said about them. */
  StartAreaInfo: null as PeaceStartAreas | null,
};

const OPEN = 2;
/** Steps of the tutorial that wait for the map. */
const WAITS_FROM = 501;
const WAITS_TO = 503;

export const getBirthStatus = (variant = shownVariant()): Map<number, BirthClass> =>
  storeOf(BirthStatus, variant, () => new Map());

export function setBirthArrStatus(areas: readonly { areaId: number; factionUid: number }[], variant = 0): void {
  for (const { areaId, factionUid } of areas) {
    const row = areaRow(areaId, variant);
    if (!row) continue;
    const birth = storeOf(getBirthStatus(variant), areaId, () => new BirthClass());
    const point = cellOfText(row.place);
    Object.assign(birth, {
      id: areaId,
      fogStatus: OPEN,
      factionUid,
      point,
      pixelPoint: cellCentre(point.x, point.y),
      pvp: row.pvp,
      name: row.name,
      birthTM: row,
    });
    if (row.area) {
      const [x, y, width, height] = row.area.split(':').map(Number);
      birth.rect = { x, y, width: width + 1, height: height + 1 };
      const first = cellCentre(x, y);
      const last = cellCentre(x + width + 1, y + height + 1);
      birth.pixelRect = { ...first, width: last.x - first.x, height: last.y - first.y };
    }
    if (variant && factionUid) factionScore(factionUid).groupId = variant;
  }
  RMapIsAtd(variant);
}

/** Which of the areas is the player's. */
export function setPeaceStartAreaInfo(reply: PeaceStartAreas, variant = 0): void {
  const areas = reply.peaceStartInfo;
  const own = CrossServerLogic.inst.getOwnServiceID();
  const ours = areas.length === 1 ? areas[0] : areas.find(({ serverId }) => serverId === own);
  start.PublicAreaID = ours?.areaId ?? 0;
  start.StartAreaInfo = reply;
  for (const birth of getBirthStatus(variant).values()) birth.share = birth.id === start.PublicAreaID ? 1 : 0;
  RMapGuideResJudgment();
  const { GUIDE_ONGOING, GUIDE_CURSTEPID: step } = SysGameConfig;
  if (GUIDE_ONGOING && step >= WAITS_FROM && step < WAITS_TO)
    GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
}

/** From where the player's marches set out. */
export function CanStartBirthPoint(variant = shownVariant()): BirthClass | null {
  const areas = getBirthStatus(variant);
  if (!variant) return areas.get(start.PublicAreaID) ?? null;
  const own = MyFactionUid(variant);
  return [...areas.values()].find(({ factionUid }) => own > 0 && factionUid === own) ?? null;
}

/** The server whose start area it is; 0 when nobody's. */
export function getServiceIDByAreaId(areaId: number): number {
  return start.StartAreaInfo?.peaceStartInfo.find((area) => area.areaId === areaId)?.serverId ?? 0;
}

/** Seconds out, there and back, the element with its cell, and its power. */
export interface Lesson {
  out: number;
  stay: number;
  back: number;
  element: number;
  x: number;
  y: number;
  power: number;
}

/** The first thing that the tutorial sends a team to. */
export function lessonOf(kind: 'resource' | 'monster'): Lesson | null {
  const row = TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, start.PublicAreaID);
  if (!row?.[kind]) return null;
  const [out, stay, back, element, x, y, power = 0] = row[kind].split(',').map(Number);
  return { out, stay, back, element, x, y, power };
}

/** Puts up what the tutorial needs on the map, and takes it away behind it. */
export function RMapGuideResJudgment(): void {
  const resource = lessonOf('resource');
  const monster = lessonOf('monster');
  if (!resource || !monster) return;
  const elements = getMapResData(0);
  if (!SysGameConfig.GUIDE_ONGOING) {
    GameEventManager.off(GameEventType.GUIDE_STEP_JUMP, null, RMapGuideResJudgment);
    for (const { x, y } of [resource, monster])
      if (elements.has(cellKey(x, y)))
        setResouMapData([{ elementType: -1, destinationCoordinateInfo: { X: x, Y: y } }], 0);
    return;
  }
  GameEventManager.on(GameEventType.GUIDE_STEP_JUMP, null, RMapGuideResJudgment);
  if (field.guide < 1) put(resource, RESOURCE);
  if (field.guide < 2) {
    const row = elementRow(monster.element, 0);
    Object.assign(put(monster, MONSTER), {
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

function put({ element, x, y }: Lesson, type: number): ManResClass {
  const place = storeOf(getMapResData(0), cellKey(x, y), () => new ManResClass());
  return Object.assign(place, { id: element, type, point: { x, y }, ResTM: elementRow(element, 0) });
}

/** What the tutorial points at on the map: "resource" or "monster". */
export function getRmapGuideResObj(name: string): object | null {
  const lesson = name === 'resource' || name === 'monster' ? lessonOf(name) : null;
  return (lesson && field.map?.getResNode(lesson.x, lesson.y)) ?? null;
}

export function clearStartAreas(): void {
  BirthStatus.clear();
  start.PublicAreaID = 0;
  start.StartAreaInfo = null;
  GameEventManager.off(GameEventType.GUIDE_STEP_JUMP, null, RMapGuideResJudgment);
}

/** A server in the season has the area whose last digit is its place; outside one there is only the own. */
export function homeOf(serverId: number): number {
  return (
    start.StartAreaInfo?.peaceStartInfo.find((area) => area.serverId === serverId)?.areaId ??
    (serverId === CrossServerLogic.inst.getOwnServiceID() ? start.PublicAreaID : 0)
  );
}
