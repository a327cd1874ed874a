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
import { RESOURCE } from './ManResClass';
import type { MarchingClass } from './MarchingClass';
import { getMarchingDataByGroupUid, getMarchingDataByUid, getMyOwnMarchingData } from './marchIndex';
import { HERO_SPEED_SETTING, marchSpeed, PER_10000, SPEED_FACTOR_SETTING } from './rules';
import { field, NavMesh, shownVariant } from './shownMap';
import { getBirthStatus } from './startAreas';
import { distanceBetween, pointAlong, distanceTravelled, wayLength } from './ways';

type Team = number | string;

const MAX_STEPS = 80;
const TOLERANCE_SECONDS = 0.1;

/** The player's teams in the king war. */
export const HMapMarchInfo: HMapMarchData[] = [];

export const speedFactor = (): number => numberSetting(SPEED_FACTOR_SETTING) / PER_10000;
export const kingWarFactor = (): number => numberSetting(Setting.KING_WAR_SPEED) / PER_10000 + 1;

const heroesOf = (team: Team): readonly number[] =>
  (typeof team === 'number'
    ? PlayerGroupsData.inst.getGroupsByUID(team)?.aryValidHeroID
    : HMapMarchInfo.find(({ heroUidStr }) => heroUidStr === team)?.aryValidHeroID) ?? [];

/** Speed of a team on the way to a cell. `kind`: 1 gathers, 2 hunts, 0 depends on the element on the cell. */
export function getTeamSpeed(team: Team, x: number, y: number, kind = 0): number {
  const element = kind ? null : getMapResDataToXY(x, y);
  if (element?.isLimitedHero) return numberSetting(HERO_SPEED_SETTING) * speedFactor();
  const gathers = kind ? kind === 1 : !element || (!element.monsterHunterType && element.ResTM?.type === RESOURCE);
  const attribute = gathers ? GameDataConfig.PROPENTY_S_TYPE_P_P : GameDataConfig.PROPENTY_S_TYPE_P_H;
  return marchSpeed(
    HeroData.getTeamAttr(attribute, heroesOf(team)),
    speedFactor() * (shownVariant() ? kingWarFactor() : 1),
  );
}

/** Length of the route around all obstacles; 0 if there is no route. */
export function routeLength(from: Point, to: Point, variant = shownVariant()): number {
  const mesh = NavMesh.get(variant);
  if (!mesh) return distanceBetween(from, to);
  return wayLength(mesh.findPath(from, to) ?? []);
}

export function RMapGetMarchRoute(x: number, y: number): void {
  if (!field.map) return;
  for (const march of getMyOwnMarchingData()) {
    march.moveDistance = routeLength(march.CurrPos, { x, y });
    if (!march.moveDistance && distanceBetween(march.CurrPos, { x, y }) > 1)
      report('No route from a march to its target: check the navigation data of the map');
  }
}

export function RMapGetMarchRoute2(heroUids: string): void {
  const target = getMarchingDataByUid(heroUids);
  if (target) RMapGetMarchRoute(target.CurrPos.x, target.CurrPos.y);
}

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

/** Whether a group that departs now can catch an escort before the escort reaches its destination. */
export function AtkEscortFollow(areaId: number, escort: MarchingClass, group: { nUID: number }): boolean {
  const now = CharData.time;
  const speed = getTeamSpeed(group.nUID, 0, 0, 1) * (1 + numberSetting(Setting.ESCORT_CHASE) / PER_10000);
  const secondsLeft = escort.estimateTime - now;
  const from = areaId ? areaCentre(areaId) : getMarchingDataByGroupUid(group.nUID)?.CurrPos;
  if (!from || speed <= 0) return false;
  // Searches for the seconds (`guess`) after which group and escort reach the same point.
  let guess = 1;
  let direction = 1;
  let factor = 1;
  let lastError = 0;
  let stepsInDirection = 0;
  let hasLeftRange = false;
  for (let i = 0; i < MAX_STEPS; i++) {
    const [x, y] = getEscortTimingPixel(now, guess, escort);
    const error = routeLength(from, { x, y }) / speed - guess;
    if (Math.abs(error) <= TOLERANCE_SECONDS && guess >= 0 && guess < secondsLeft) return true;
    stepsInDirection++;
    if (lastError && Math.abs(error) > Math.abs(lastError)) [direction, factor, stepsInDirection] = [-direction, 1, 0];
    else if (lastError && stepsInDirection > 1) factor *= 1.4;
    lastError = error;
    guess += (direction * error * factor) / 2;
    if (guess >= 0 && guess <= secondsLeft) continue;
    if (factor !== 1) factor = 1;
    else if (hasLeftRange) return false;
    else hasLeftRange = true;
  }
  return false;
}

function areaCentre(areaId: number): Point | null {
  const row = TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, areaId);
  if (!row) return null;
  const { x, y } = cellOfText(row.place);
  return cellCentre(x, y);
}
