import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { cellCentre, cellOfText, type Point } from '../grid';
import type { MarchingClass } from './MarchingClass';
import { getMarchingDataByGroupUid } from './marchIndex';
import { PER_10000 } from '../rules';
import { routeLength, speedForTask, Task } from './travel';
import { distanceTravelled, pointAlong } from './ways';

// Whether a team can catch an escort, a cart with goods that moves along its route to another place.

/** Limits of the search in `canMeet`. */
const MAX_STEPS = 80;
const STEP_GROWTH = 1.4;
const SMALL_STEPS = 1;
const TOLERANCE_SECONDS = 0.1;

/** Position of an escort (a cart with goods) `ahead` seconds after `time`, in map pixels. */
export function getEscortTimingPixel(time: number, ahead: number, escort: MarchingClass): [number, number] {
  if (!escort.marchRouteInfos.length) return [escort.CurrPos.x, escort.CurrPos.y];
  const { x, y } = pointAlong(
    escort.marchRouteInfos,
    distanceTravelled(escort, time + ahead),
    escort.marchRouteDistances,
  );
  return [x, y];
}

/**
 * Whether a group that departs now can catch an escort (a cart with goods) before the escort reaches its destination.
 * `areaId`: the start area from which the group departs; 0 if it is already on the map.
 */
export function AtkEscortFollow(areaId: number, escort: MarchingClass, group: { nUID: number }): boolean {
  const now = CharData.time;
  const bonusForPursuit = numberSetting(Setting.ESCORT_CHASE) / PER_10000;
  const speed = speedForTask(group.nUID, Task.GATHER) * (1 + bonusForPursuit);
  const from = areaId ? areaCentre(areaId) : getMarchingDataByGroupUid(group.nUID)?.CurrPos;
  if (!from || speed <= 0) return false;
  /** Number of seconds by which the group would be too late if it met the escort in `seconds` from now. */
  const delayAt = (seconds: number): number => {
    const [x, y] = getEscortTimingPixel(now, seconds, escort);
    const travelSeconds = routeLength(from, { x, y }) / speed;
    return travelSeconds - seconds;
  };
  const secondsUntilArrival = escort.estimateTime - now;
  return canMeet(delayAt, secondsUntilArrival);
}

/**
 * Whether a pursuer can meet the escort before it arrives. Tries one meeting time after the other, until he would be
 * there just in time. `delayAt(time)`: by how many seconds he would be too late; below 0 if he is too early.
 */
function canMeet(delayAt: (time: number) => number, secondsUntilArrival: number): boolean {
  const search = new MeetingSearch(secondsUntilArrival);
  for (let i = 0; i < MAX_STEPS; i++) {
    const { meetingTime } = search;
    const delay = delayAt(meetingTime);
    const isBeforeArrival = meetingTime >= 0 && meetingTime < secondsUntilArrival;
    const isJustInTime = Math.abs(delay) <= TOLERANCE_SECONDS;
    if (isBeforeArrival && isJustInTime) return true;
    search.chooseNextTime(delay);
    if (!search.mayContinue()) return false;
  }
  return false;
}

/** Chooses the times that `canMeet` tries. */
class MeetingSearch {
  /** The time that is tried next, in seconds from now. */
  meetingTime = 1;
  /** 1 while a pursuer who is too late tries a later time; -1 while he tries an earlier one. */
  private direction = 1;
  private stepFactor = SMALL_STEPS;
  /** Whether a step in this direction has not made the delay longer. */
  private isDirectionTested = false;
  private lastDelay = Infinity;
  private hadLastChance = false;

  constructor(private readonly secondsUntilArrival: number) {}

  /** Tries a later time if the pursuer was too late: with small steps, 5 seconds later for a delay of 10 seconds. */
  chooseNextTime(delay: number): void {
    const hasMissedByMore = Math.abs(delay) > Math.abs(this.lastDelay);
    if (hasMissedByMore) {
      this.direction = -this.direction;
      this.stepFactor = SMALL_STEPS;
      this.isDirectionTested = false;
    } else {
      // From the second step in the same direction, the steps grow.
      if (this.isDirectionTested) this.stepFactor *= STEP_GROWTH;
      this.isDirectionTested = true;
    }
    this.lastDelay = delay;
    const step = (delay * this.stepFactor) / 2;
    this.meetingTime += this.direction * step;
  }

  /** Whether the search continues: the chosen time is before the escort's arrival, or later steps may lead back there. */
  mayContinue(): boolean {
    const isBeforeArrival = this.meetingTime >= 0 && this.meetingTime <= this.secondsUntilArrival;
    if (isBeforeArrival) return true;
    // A search that has gone too far gets another chance with small steps, but with these only once.
    const hadLargeSteps = this.stepFactor !== SMALL_STEPS;
    if (hadLargeSteps) {
      this.stepFactor = SMALL_STEPS;
      return true;
    }
    const isLastChance = !this.hadLastChance;
    this.hadLastChance = true;
    return isLastChance;
  }
}

function areaCentre(areaId: number): Point | null {
  const row = TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, areaId);
  if (!row) return null;
  const { x, y } = cellOfText(row.place);
  return cellCentre(x, y);
}
