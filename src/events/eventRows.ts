import { eventKinds } from './listedEvents';
import { type EventRow, Notice, type EventInfo } from './eventInfo';
import type { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { ActivityLogic } from '../activity/ActivityLogic';
import { EventTab } from '../core/panelTabs';
import { weekdaysOf } from './listedBosses';

// Which events the event dialog lists for the player, and what it shows for each of them. `listedEvents.ts` has the
// rules of the single events.

/** What a page of the event dialog receives when it is shown: the row of its event. */
export type EventRecord = ComPublicData | EventRow | null;
export const BOSSES: readonly number[] = [EventTab.WORLD_BOSS, EventTab.FIELD_MAP_BOSS];

/** Conditions in the column `openlv`, such as "lv:18" or "fun:101600": level, unlocked feature, running activity. */
const CONDITIONS: Record<string, (value: number) => boolean> = {
  lv: (level) => CharData.lv >= level,
  fun: (id) => FunctionManage.inst.IsOpen(id),
  plan: (id) => !!ActivityLogic.inst.getDataByPlanID(id),
};

/** Column `scope`: whether an event takes place only during a season (contest of four servers) or only outside it. */
const IN_SEASON = 1;
const OUTSIDE_SEASON = 2;

/**
 * Events that the player can take part in, in their order. If both bosses are open to him, only today's boss is listed.
 */
export function openEvents(): EventRow[] {
  const open = TemplateReader.getTemplateArray(TemplateReader.EVENT).filter(isEventOpen);
  const hasBothBosses = BOSSES.every((boss) => open.some(({ id }) => id === boss));
  const today = TimeUtil.getTimeDay(CharData.time);
  const isOtherBoss = (row: EventRow) => hasBothBosses && BOSSES.includes(row.id) && !weekdaysOf(row).includes(today);
  return open.filter((row) => !isOtherBoss(row)).sort((a, b) => a.sort - b.sort);
}

/** Whether an event is held now and the player fulfils all its conditions. */
function isEventOpen({ id, scope, openlv: conditions }: EventRow): boolean {
  const kind = eventKinds.get(id);
  if (!kind || kind.isHeld?.() === false) return false;
  const isSeason = CrossServerLogic.inst.isCrossService();
  const excludedScope = isSeason ? OUTSIDE_SEASON : IN_SEASON;
  if (scope === excludedScope) return false;
  // Format: "condition:value,…". Unknown conditions count as fulfilled.
  return splitList(conditions).every((condition) => {
    const [key, value] = condition.split(':');
    return CONDITIONS[key]?.(Number(value)) ?? true;
  });
}

/** Time at which the event opens next: -1 if it is open now, 0 if the time is unknown. */
export const getEventOpenTime = (row: EventRow, now: number): number =>
  eventKinds.get(row.id)?.opensAt?.(row, now) ?? 0;

/** Id of the event that opens next; 0 if none does. */
export function getEventMixOpenTime(rows: readonly EventRow[], now: number): number {
  let nextId = 0;
  let earliest = Infinity;
  for (const row of rows) {
    const opensAt = getEventOpenTime(row, now);
    // Events that are open now, or whose time is unknown, have no time above 0.
    if (opensAt > 0 && opensAt < earliest) [nextId, earliest] = [row.id, opensAt];
  }
  return nextId;
}

/** State and text of an event in the list. `next` is the id of the event that opens next of all. */
export function getEventInfo(row: EventRow, now: number, next: number): EventInfo {
  return eventKinds.get(row.id)?.info?.(row, now, row.id === next) ?? { state: Notice.ANOTHER_DAY, text: '' };
}
