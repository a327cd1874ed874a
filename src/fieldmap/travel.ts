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

/** Speed of a team on the way to a cell. Heroes have separate speeds for gathering and for hunting. */
export function getTeamSpeed(team: Team, x: number, y: number, kind = Task.OF_CELL): number {
  const element = kind === Task.OF_CELL ? getMapResDataToXY(x, y) : null;
  // All teams have the same speed on the way to a legendary hero.
  if (element?.isLimitedHero) return numberSetting(HERO_SPEED_SETTING) * speedFactor();
  const task = kind === Task.OF_CELL ? taskAt(element) : kind;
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
 * Whether a group that departs now can catch an escort before the escort reaches its destination. `areaId`: the start
 * area from which the group departs; 0 if it is already on the map.
 */
export function AtkEscortFollow(areaId: number, escort: MarchingClass, group: { nUID: number }): boolean {
  const now = CharData.time;
  const bonusForPursuit = numberSetting(Setting.ESCORT_CHASE) / PER_10000;
  // Teams pursue other marches at their speed for gathering.
  const speed = getTeamSpeed(group.nUID, 0, 0, Task.GATHER) * (1 + bonusForPursuit);
  const from = areaId ? areaCentre(areaId) : getMarchingDataByGroupUid(group.nUID)?.CurrPos;
  if (!from || speed <= 0) return false;
  // How much later than the escort the group reaches the point where the escort is after some seconds.
  const delayAt = (seconds: number): number => {
    const [x, y] = getEscortTimingPixel(now, seconds, escort);
    return routeLength(from, { x, y }) / speed - seconds;
  };
  const secondsLeft = escort.estimateTime - now;
  return canMeet(delayAt, secondsLeft);
}

/**
 * Whether a pursuer can meet the escort within `secondsLeft`. `delayAt(seconds)`: how many seconds he is too late at
 * the point where the escort is after `seconds`; below 0 if he is too early. The search tries other values of `seconds`
 * until he arrives just in time.
 */
function canMeet(delayAt: (seconds: number) => number, secondsLeft: number): boolean {
  const search = new MeetingSearch(secondsLeft);
  for (let i = 0; i < MAX_STEPS; i++) {
    const delay = delayAt(search.seconds);
    const isBeforeArrival = search.seconds >= 0 && search.seconds < secondsLeft;
    if (isBeforeArrival && Math.abs(delay) <= TOLERANCE_SECONDS) return true;
    search.takeStep(delay);
    if (!search.canContinue()) return false;
  }
  return false;
}

/** Chooses the times that `canMeet` tries. */
class MeetingSearch {
  /** The time that is tried next, in seconds from now. */
  seconds = 1;
  /** 1 while a pursuer who is too late tries a later time; -1 while he tries an earlier one. */
  private direction = 1;
  private stepFactor = 1;
  private stepsInDirection = 0;
  /** 0 before the first step. */
  private lastDelay = 0;
  private hasLeftRange = false;

  constructor(private readonly secondsLeft: number) {}

  /**
   * Chooses the next time to try: moves on by half the delay. Steps grow while the delay becomes shorter. When it
   * becomes longer, the search turns back with small steps.
   */
  takeStep(delay: number): void {
    const { lastDelay } = this;
    const isFirstStep = !lastDelay;
    const isLonger = !isFirstStep && Math.abs(delay) > Math.abs(lastDelay);
    this.stepsInDirection++;
    if (isLonger) {
      this.direction = -this.direction;
      this.stepFactor = 1;
      this.stepsInDirection = 0;
    } else if (!isFirstStep && this.stepsInDirection > 1) this.stepFactor *= STEP_GROWTH;
    this.lastDelay = delay;
    this.seconds += (this.direction * delay * this.stepFactor) / 2;
  }

  /** Whether another time can be tried. The search may leave the time until the escort's arrival, but only once. */
  canContinue(): boolean {
    const isInRange = this.seconds >= 0 && this.seconds <= this.secondsLeft;
    if (isInRange) return true;
    // Large steps may have missed the meeting: continue with small ones.
    if (this.stepFactor !== 1) {
      this.stepFactor = 1;
      return true;
    }
    const isFirstTime = !this.hasLeftRange;
    this.hasLeftRange = true;
    return isFirstTime;
  }
}

function areaCentre(areaId: number): Point | null {
  const row = TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, areaId);
  if (!row) return null;
  const { x, y } = cellOfText(row.place);
  return cellCentre(x, y);
}
