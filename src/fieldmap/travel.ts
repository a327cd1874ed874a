import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { GameDataConfig } from '../core/GameDataConfig';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import { HeroData } from '../hero/heroes/HeroData';
import { CharData } from '../player/CharData';
import { getMapResDataToXY } from './elements';
import { cellCentre, cellOfText, type Point } from './grid';
import type { HMapMarchData } from './HMapMarchData';
import { RESOURCE, ManResClass } from './ManResClass';
import type { MarchingClass } from './MarchingClass';
import { getMarchingDataByGroupUid, getMarchingDataByUid, getMyOwnMarchingData } from './marchIndex';
import { HERO_SPEED_SETTING, marchSpeed, PER_10000, SPEED_FACTOR_SETTING } from './rules';
import { field, NavMesh, shownVariant } from './shownMap';
import { getBirthStatus } from './startAreas';
import { distanceBetween, pointAlong, distanceTravelled, wayLength } from './ways';

/** A team: the uid of a troop group, or in the king war the key of a march. */
type Team = number | string;

/** Limits of the search in `canMeet`. */
const MAX_STEPS = 80;
const STEP_GROWTH = 1.4;
const SMALL_STEPS = 1;
const TOLERANCE_SECONDS = 0.1;

/** The player's teams in the king war. */
export const HMapMarchInfo: HMapMarchData[] = [];

export const speedFactor = (): number => numberSetting(SPEED_FACTOR_SETTING) / PER_10000;
export const kingWarFactor = (): number => numberSetting(Setting.KING_WAR_SPEED) / PER_10000 + 1;

/** The march of a team on the displayed map; null if the team is not on the map. */
export const marchOfTeam = (team: Team): MarchingClass | null =>
  typeof team === 'number' ? getMarchingDataByGroupUid(team) : getMarchingDataByUid(team);

const heroesOf = (team: Team): readonly number[] =>
  (typeof team === 'number'
    ? PlayerGroupsData.inst.getGroupsByUID(team)?.aryValidHeroID
    : HMapMarchInfo.find(({ heroUidStr }) => heroUidStr === team)?.aryValidHeroID) ?? [];

/** What a team is going to do. Its heroes have separate speeds for gathering and for hunting. */
export enum Task {
  /** Decided by the element on the cell. */
  OF_CELL,
  GATHER,
  HUNT,
}

/** Speed of a team on the way to a cell. `kind`: what the team does there, if the cell does not decide it. */
export function getTeamSpeed(team: Team, x: number, y: number, kind = Task.OF_CELL): number {
  if (kind !== Task.OF_CELL) return speedForTask(team, kind);
  const element = getMapResDataToXY(x, y);
  // All teams have the same speed on the way to a legendary hero.
  if (element?.isLimitedHero) return numberSetting(HERO_SPEED_SETTING) * speedFactor();
  return speedForTask(team, taskAt(element));
}

/** Speed of a team. Its heroes have separate speeds for gathering and for hunting. */
function speedForTask(team: Team, task: Task): number {
  const speedAttribute = task === Task.GATHER ? GameDataConfig.PROPENTY_S_TYPE_P_P : GameDataConfig.PROPENTY_S_TYPE_P_H;
  const heroSpeeds = HeroData.getTeamAttr(speedAttribute, heroesOf(team));
  const isKingWar = shownVariant() > 0;
  return marchSpeed(heroSpeeds, speedFactor() * (isKingWar ? kingWarFactor() : 1));
}

/** What a team does at an element of the map. On an empty cell it gathers. */
function taskAt(element: ManResClass | null): Task {
  const isResource = element?.ResTM?.type === RESOURCE && !element.monsterHunterType;
  return !element || isResource ? Task.GATHER : Task.HUNT;
}

/** Length of the route around all obstacles; 0 if there is no route. */
export function routeLength(from: Point, to: Point, variant = shownVariant()): number {
  const mesh = NavMesh.get(variant);
  if (!mesh) return distanceBetween(from, to);
  return wayLength(mesh.findPath(from, to) ?? []);
}

/** Sets `moveDistance` of the player's marches to their distance from a point of the map. */
export function RMapGetMarchRoute(x: number, y: number): void {
  if (!field.map) return;
  for (const march of getMyOwnMarchingData()) {
    march.moveDistance = routeLength(march.CurrPos, { x, y });
    if (!march.moveDistance && distanceBetween(march.CurrPos, { x, y }) > 1)
      report('No route from a march to its target: check the navigation data of the map');
  }
}

/** Sets `moveDistance` of the player's marches to their distance from another march. */
export function RMapGetMarchRoute2(heroUids: string): void {
  const target = getMarchingDataByUid(heroUids);
  if (target) RMapGetMarchRoute(target.CurrPos.x, target.CurrPos.y);
}

/** Sets `moveDistance` of the start areas to their distance from a point of the map. */
export function RMapStartAreaMarchRoute(x: number, y: number): void {
  if (!field.map) return;
  for (const area of getBirthStatus().values()) area.moveDistance = routeLength(area.pixelPoint, { x, y });
}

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
    if (hasMissedByMore) this.turnAround();
    else this.continueInDirection();
    this.lastDelay = delay;
    const step = (delay * this.stepFactor) / 2;
    this.meetingTime += this.direction * step;
  }

  private turnAround(): void {
    this.direction = -this.direction;
    this.stepFactor = SMALL_STEPS;
    this.isDirectionTested = false;
  }

  /** From the second step in the same direction, the steps grow. */
  private continueInDirection(): void {
    if (this.isDirectionTested) this.stepFactor *= STEP_GROWTH;
    this.isDirectionTested = true;
  }

  /** Whether the search continues: the chosen time is before the escort's arrival, or later steps may lead back there. */
  mayContinue(): boolean {
    const isBeforeArrival = this.meetingTime >= 0 && this.meetingTime <= this.secondsUntilArrival;
    return isBeforeArrival || this.mayReturn();
  }

  /** Gives a search that has gone too far another chance: with small steps, but with these only once. */
  private mayReturn(): boolean {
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
