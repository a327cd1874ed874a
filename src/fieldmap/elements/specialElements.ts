import { ActivityDefineType } from '../../core/ActivityDefineType';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { PalaceData } from '../../court/PalaceData';
import { ServerMissionLogic } from '../../events/ServerMissionLogic';
import { Legends } from '../../events/godHeroRules';
import { CharData } from '../../player/CharData';
import { redraw } from './elements';
import { cellCentre, cellOfKey, cellOfText, type Point } from '../grid';
import type { ManResClass } from './ManResClass';
import { getMarchingStation2 } from '../marches/marchIndex';
import { field, type TiledResInt, TREASURE_VARIANT } from '../shownMap';
import { MapResPos, SpecialMapResPos } from './elementStore';

const NO_TREASURE_TEXT = 802087;
const SUMMONED_MONSTER = 3;
/** Chapter of the server mission that brings legendary heroes to the map. */
const MISSION_OF_GODS = 4;

/** Whether a march stands on a cell of the treasure map. */
const hasMarch = ({ x, y }: Point): boolean => !!getMarchingStation2(x, y, TREASURE_VARIANT);

/** Removes the treasures of a kind, except those on which a march stands. Returns whether none is left. */
export function DeleteSpecialRes(kind: number): boolean {
  const treasures = SpecialMapResPos.get(kind);
  if (!treasures) return false;
  for (const key of [...treasures.keys()]) {
    if (hasMarch(cellOfKey(key))) continue;
    treasures.delete(key);
    MapResPos.get(TREASURE_VARIANT)?.delete(key);
  }
  // Maps of the king war do not show these treasures.
  const isKingWarShown = !!field.map?.MapType;
  if (!isKingWarShown) redraw();
  return !treasures.size;
}

/** Moves the view to a monster and marks its cell until the view moves again. */
function jumpToMonster(cell: Point, map: TiledResInt): void {
  jumpToCell(cell);
  map.ShowSeleteIlluminate(cell.x, cell.y, true);
  map.MoveOffSeleteItem = true;
}

/**
 * Moves the view to a special element. `text` is "kind_item". For summoned monsters, `item` is the item that has
 * summoned the monster. For other kinds, the most valuable treasure is shown.
 */
export function JumpSpecialRes(text: string): void {
  if (!field.map) return;
  const [kind, item] = text.split('_').map(Number);
  const elements = [...(SpecialMapResPos.get(kind)?.values() ?? [])];
  if (kind === SUMMONED_MONSTER) {
    const monster = elements.find(({ callItemId }) => callItemId === item);
    if (monster) jumpToMonster(monster.point, field.map);
    return;
  }
  const [bestTreasure] = elements.sort(byWorth);
  if (bestTreasure) jumpToCell(bestTreasure.point);
  else showEmptyArea(kind);
}

/** Notifies the player that all treasures of a kind are gone, and moves the view to the area in which they were. */
function showEmptyArea(kind: number): void {
  prompt(NO_TREASURE_TEXT);
  const areaOfTreasures = PalaceData.inst.getTreasureInfo(kind)?.AreaPos;
  if (areaOfTreasures) jumpToCell(cellOfText(areaOfTreasures));
}

function jumpToCell({ x, y }: Point): void {
  const centre = cellCentre(x, y);
  field.map?.MapJumpToPixelPoint(centre.x, centre.y);
}

/**
 * Sorts treasures: first those on which a march is, then the higher level, the higher id, and the one with more left to
 * gather.
 */
function byWorth(a: ManResClass, b: ManResClass): number {
  return (
    Number(hasMarch(b.point)) - Number(hasMarch(a.point)) ||
    (b.ResTM?.lv ?? 0) - (a.ResTM?.lv ?? 0) ||
    (b.ResTM?.id ?? 0) - (a.ResTM?.id ?? 0) ||
    b.remainder - a.remainder
  );
}

function isMissionOfGodsRunning(now: number): boolean {
  const { inst: missions } = ServerMissionLogic;
  return missions.getChapterStarTime(MISSION_OF_GODS) <= now && now <= missions.getChapterEndTime(MISSION_OF_GODS);
}

/** The kind of legendary heroes that are on the map; 0 if there are none. */
export function isGodHeroOpen(): Legends.MISSION | Legends.WEEKLY | 0 {
  const now = CharData.time;
  const canPlayMissions = FunctionManage.inst.IsOpen(FunctionManageIdx.SERVER_MISSION);
  if (canPlayMissions && isMissionOfGodsRunning(now)) return Legends.MISSION;
  const activity = ManageBasis.ActivityLogic?.getDataByDefineType(ActivityDefineType.GOD_HERO);
  const isActivityRunning =
    !!activity && activity.startTime <= now && ManageBasis.ActivityLogic.isStart(activity.activityId);
  return isActivityRunning ? Legends.WEEKLY : 0;
}
