import { RMapIsAtd } from './marchDangers';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { itemName } from '../../core/names';
import { prompt } from '../../core/prompt';
import { SceneType } from '../../core/SceneType';
import type { Messages } from '../../generated/proto/messages';
import { AddAmbushAreaInfo, DeleteAmbushAreaInfo, LeginChangeCalculationAmbushArea } from '../ambushAreas';
import { cellKey } from '../grid';
import { MarchingClass, type MarchRecord } from './MarchingClass';
import {
  getMarchingData,
  getMarchingDataByUid,
  getMarchingMoveData,
  getMarchingStationedData,
  getMyOwnMarchingData,
} from './marchIndex';
import { MarchKind, MarchStatus } from '../rules';
import { field, shownVariant } from '../shownMap';
import { showMarchingHelp } from './marchingHelp';

// Keeps the marches of each map up to date. A march is a team of heroes on a field map. Its key (`heroUidStr`) consists
// of the uids of its heroes and the kind of the march, for example "101,102,103,0,0,0,0". `marchIndex.ts` holds all
// marches, and lists of those that stand on a cell, move, or belong to the player.
//
// The server sends a record whenever a march has changed, which `setMarchingData` receives. It updates these lists,
// lets the map draw the march again, and notifies the panels that list the player's marches. A record with the status
// `GONE` ends the march.

const IS_BACK_TEXT = 800264;
const BROUGHT_HOME_TEXT = 800265;

/**
 * Updates the marches on a map from records of the server. `variant`: 0 for the treasure map, 1 to 4 for a map of the
 * king war. `refresh`: whether the marches are drawn again. `full`: whether the records contain all marches on the map.
 */
export function setMarchingData(records: readonly MarchRecord[], variant = 0, refresh = true, full = false): void {
  if (full) {
    // Marches without a record have ended.
    const listedKeys = new Set(records.map(({ heroUidStr }) => heroUidStr));
    for (const march of [...getMarchingData(variant).values()])
      if (!listedKeys.has(march.heroUIdsStr)) removeMarch(march, variant);
  }
  for (const record of records) {
    const existing = getMarchingDataByUid(record.heroUidStr, variant);
    const hasEnded = record.marchingStatus === MarchStatus.GONE;
    if (!hasEnded) updateMarch(existing ?? new MarchingClass(), record, variant, refresh);
    else if (existing) endMarch(existing, record, variant);
  }
  // The changes can have brought the player's marches into danger, or out of it.
  RMapIsAtd(variant);
}

/** Updates a march from a record. `refresh`: whether the march is drawn again. */
function updateMarch(march: MarchingClass, record: MarchRecord, variant: number, refresh: boolean): void {
  getMarchingData(variant).set(record.heroUidStr, march);
  // The march leaves its old cell first, because the record may contain a new one.
  leaveCell(march, variant);
  march.init(record, refresh, variant);
  if (march.getMarchIsStationed()) enterCell(march, variant);

  // Marks the cells around an ambush, if the player may know about it. After he has changed his legion, the areas of all
  // ambushes are found again, including this one.
  const areAllUpdated = LeginChangeCalculationAmbushArea();
  if (!areAllUpdated) {
    const isVisibleAmbush = march.isHiddenState() && !march.isUnseen();
    if (isVisibleAmbush) AddAmbushAreaInfo(march);
    else DeleteAmbushAreaInfo(march);
  }

  if (march.IsMy()) setListed(getMyOwnMarchingData(variant), march, true);
  // The march that carries the grail counts as moving, even while it stands.
  const isMoving = march.getMarchIsOperational();
  const carriesGrail = march.holyGrailId > 0;
  setListed(getMarchingMoveData(variant), march, isMoving || carriesGrail);

  if (!refresh) return;
  if (variant === shownVariant()) field.map?.MapMarchingUpData(march.heroUIdsStr);
  if (march.IsMy()) {
    // The panels that list the player's marches update themselves.
    GameEventManager.event(GameEventType.RMAP_MARCHING_UPDATA);
    showMarchingHelp(march);
  }
}

/** Stores a stationary march on its cell. */
function enterCell(march: MarchingClass, variant: number): void {
  const { x, y } = march.aimsData.point;
  // Only the march's own side may know about its ambush: for other players, the cell stays empty.
  if (march.status === MarchStatus.AMBUSHES && !march.IsSameLegionOrMy()) return;
  getMarchingStationedData(variant).set(cellKey(x, y), march);
  GameEventManager.event(GameEventType.RMAP_COLL_MARCHING_UPDATE, [x, y]);
}

/** Removes a march from its cell, unless another march is there by now. */
function leaveCell(march: MarchingClass, variant: number): void {
  if (!march.getMarchIsStationed()) return;
  const { x, y } = march.aimsData.point;
  const stationed = getMarchingStationedData(variant);
  if (stationed.get(cellKey(x, y)) === march) stationed.delete(cellKey(x, y));
  GameEventManager.event(GameEventType.RMAP_COLL_MARCHING_UPDATE, [x, y]);
}

/** Called when the server reports that a march has left the map: removes it and notifies the panels. */
function endMarch(march: MarchingClass, record: MarchRecord, variant: number): void {
  if (march.marchingType === MarchKind.BOSS) GameEventManager.event(GameEventType.RMAP_BOSS_DEAD_OR_DISAPPER, [record]);
  const isMine = march.IsMy();
  const group = PlayerGroupsData.inst.getGroupsByUID(march.groupUid);
  if (isMine && group && ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP) {
    // Item ids with commas.
    const goods = record.resourceIdStr.split(',').filter(Number).map(itemName).join(', ');
    if (goods) prompt(BROUGHT_HOME_TEXT, goods, group.strName);
    else prompt(IS_BACK_TEXT, group.strName);
  }
  removeMarch(march, variant);
  if (march.onceHolyGrailId) GameEventManager.event(GameEventType.HMAP_GRAIL_MARCHING_UPDATE);
  if (isMine) GameEventManager.event(GameEventType.RMAP_MARCHING_UPDATA);
}

/** Removes a march from all lists and from the map. */
function removeMarch(march: MarchingClass, variant: number): void {
  leaveCell(march, variant);
  DeleteAmbushAreaInfo(march);
  setListed(getMyOwnMarchingData(variant), march, false);
  setListed(getMarchingMoveData(variant), march, false);
  getMarchingData(variant).delete(march.heroUIdsStr);
  if (variant === shownVariant()) field.map?.MapMarchingUpData(march.heroUIdsStr);
}

/** Adds a march to a list if `isIn` is true, otherwise removes it. */
function setListed(marches: MarchingClass[], march: MarchingClass, isIn: boolean): void {
  const place = marches.indexOf(march);
  if (isIn && place < 0) marches.push(march);
  else if (!isIn && place >= 0) marches.splice(place, 1);
}

/**
 * Updates how many marches each player has defeated in the king war. His marches show this number. `killMarchNumStr`:
 * keys of the player's marches, separated by semicolons.
 */
export function setMarchingKillNum({
  factionKingAreaIndex: variant,
  killMarchNum: players,
}: Messages['ProtoQinHuangTreasure.TreasureKillMarchNumResp']): void {
  for (const { killMarchNumStr: marchKeys, killMarchNum: defeatedMarches } of players) {
    const marches = marchKeys.split(';').flatMap((key) => getMarchingDataByUid(key, variant) ?? []);
    for (const march of marches) {
      march.killMarchNum = defeatedMarches;
      if (variant === shownVariant()) field.map?.MapMarchingUpData(march.heroUIdsStr);
    }
    if (marches.some((march) => march.IsMy())) GameEventManager.event(GameEventType.RMAP_MARCHING_UPDATA);
  }
}

export function clearMarches(variant: number): void {
  for (const store of [getMarchingData(variant), getMarchingStationedData(variant)]) store.clear();
  getMyOwnMarchingData(variant).length = getMarchingMoveData(variant).length = 0;
}
