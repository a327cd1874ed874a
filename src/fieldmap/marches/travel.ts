import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { report } from '../../engine/report';
import { HeroData } from '../../hero/heroes/HeroData';
import { type Point } from '../grid';
import type { HMapMarchData } from '../kingWar/HMapMarchData';
import { ManResClass } from '../elements/ManResClass';
import type { MarchingClass } from './MarchingClass';
import { getMarchingDataByGroupUid, getMarchingDataByUid, getMyOwnMarchingData } from './marchIndex';
import { HERO_SPEED_SETTING, marchSpeed, PER_10000, SPEED_FACTOR_SETTING } from '../rules';
import { field, NavMesh, shownVariant } from '../shownMap';
import { getBirthStatus } from '../startAreas/startAreas';
import { distanceBetween, wayLength } from './ways';
import { RESOURCE } from '../elements/elementTypes';
import { getMapResDataToXY } from '../elements/elementStore';

// How fast the player's teams are, and how far they have to go.

/** A team: the uid of a troop group, or in the king war the key of a march. */
type Team = number | string;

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
export function speedForTask(team: Team, task: Task): number {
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
