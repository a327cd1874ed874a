import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { prompt } from '../core/prompt';
import { PalaceData } from '../court/PalaceData';
import { ServerMissionLogic } from '../events/ServerMissionLogic';
import { CharData } from '../player/CharData';
import { redraw, MapResPos, SpecialMapResPos } from './elements';
import { cellCentre, cellOfKey, cellOfText } from './grid';
import type { ManResClass } from './ManResClass';
import { getMarchingStation2 } from './marchIndex';
import { field } from './shownMap';

const NO_TREASURE_TEXT = 802087;
const SUMMONED_MONSTER = 3;
const MISSION_OF_GODS = 4;

/** Removes the treasures of a kind, except those on which a march stands. Returns whether none is left. */
export function DeleteSpecialRes(kind: number): boolean {
  const special = SpecialMapResPos.get(kind);
  if (!special) return false;
  for (const key of [...special.keys()]) {
    const { x, y } = cellOfKey(key);
    if (getMarchingStation2(x, y, 0)) continue;
    special.delete(key);
    MapResPos.get(0)?.delete(key);
  }
  if (!field.map?.MapType) redraw();
  return !special.size;
}

/**
 * Moves the view to a special element. `text` is "kind_item". For summoned monsters, `item` is the item that has
 * summoned the monster. For other kinds, the most valuable treasure is shown.
 */
export function JumpSpecialRes(text: string): void {
  if (!field.map) return;
  const [kind, item] = text.split('_').map(Number);
  const elements = [...(SpecialMapResPos.get(kind)?.values() ?? [])];
  const [found] =
    kind === SUMMONED_MONSTER ? elements.filter(({ callItemId }) => callItemId === item) : elements.sort(byWorth);
  if (found) {
    const { x, y } = found.point;
    jumpToCell(x, y);
    if (kind !== SUMMONED_MONSTER) return;
    field.map.ShowSeleteIlluminate(x, y, true);
    field.map.MoveOffSeleteItem = true;
  } else if (kind !== SUMMONED_MONSTER) {
    prompt(NO_TREASURE_TEXT);
    const place = PalaceData.inst.getTreasureInfo(kind)?.AreaPos;
    if (place) {
      const { x, y } = cellOfText(place);
      jumpToCell(x, y);
    }
  }
}

function jumpToCell(x: number, y: number): void {
  const centre = cellCentre(x, y);
  field.map?.MapJumpToPixelPoint(centre.x, centre.y);
}

function byWorth(a: ManResClass, b: ManResClass): number {
  const isTaken = ({ point }: ManResClass) => (getMarchingStation2(point.x, point.y, 0) ? 1 : 0);
  return (
    isTaken(b) - isTaken(a) ||
    (b.ResTM?.lv ?? 0) - (a.ResTM?.lv ?? 0) ||
    (b.ResTM?.id ?? 0) - (a.ResTM?.id ?? 0) ||
    b.remainder - a.remainder
  );
}

/** Event that has brought legendary heroes to the map: 1 the server mission, 2 the activity, 0 none. */
export function isGodHeroOpen(): 0 | 1 | 2 {
  const now = CharData.time;
  const { inst } = ServerMissionLogic;
  const isMissionOpen =
    inst.getChapterStarTime(MISSION_OF_GODS) <= now && now <= inst.getChapterEndTime(MISSION_OF_GODS);
  if (isMissionOpen && FunctionManage.inst.IsOpen(FunctionManageIdx.SERVER_MISSION)) return 1;
  const activity = ManageBasis.ActivityLogic?.getDataByDefineType(ActivityDefineType.GOD_HERO);
  return activity && activity.startTime <= now && ManageBasis.ActivityLogic.isStart(activity.activityId) ? 2 : 0;
}
