/*
 * Ranks the plots to build on next: each plot's conditions shrink to one obstacle, which is the
 * first sort key.
 */
import { GameDataConfig as D } from '../core/GameDataConfig';
import type { BuildCell } from './BuildCell';
import { BuildData } from './BuildData';

/** What keeps a building from its next level. */
export enum Obstacle {
  /**
   * The numbers are a ranking: `obstacleOf` takes the largest, `buildCandidates` sorts ascending.
   */
  NONE = 0,
  RESOURCES = 1,
  BUILDING = 2,
  PLAYER_LEVEL = 3,
  TOP_LEVEL = 4,
}

const OBSTACLES: Record<number, Obstacle> = {
  [D.BUILD_UPLEVEL_NEED_ITEM]: Obstacle.RESOURCES,
  [D.BUILD_UPLEVEL_NEED_JIAN_ZHU]: Obstacle.BUILDING,
  [D.BUILD_UPLEVEL_NEED_PLAYER_LEVEL]: Obstacle.PLAYER_LEVEL,
};

/** The worst one. */
export function obstacleOf(land: BuildCell): Obstacle {
  const conditions = BuildData.getBuildUpLevelNeedItem(land.landID, land.isLockBuild);
  // Without this return, `Math.max()` of an empty list would give -Infinity.
  if (!conditions.length) return Obstacle.TOP_LEVEL;
  // Unmet resources (1) and player level (3) give 3; an unmet type missing from `OBSTACLES` counts
  // as 0.
  return Math.max(...conditions.map(({ ok, type }) => (ok ? Obstacle.NONE : (OBSTACLES[type] ?? Obstacle.NONE))));
}

/** What could be built next, the easiest first. */
export function buildCandidates(excluded = 0): { land: BuildCell; obstacle: Obstacle }[] {
  return BuildData.instance
    .getLandList()
    .filter(
      (land) =>
        land.id !== excluded &&
        (land.id === D.BUILD_ID_KONG_DI || (!land.upgradeEndTime && String(land.temBuild?.subfun ?? '0') !== '0')),
    )
    .map((land) => ({ land, obstacle: obstacleOf(land) }))
    .sort((a, b) => a.obstacle - b.obstacle || a.land.level - b.land.level || a.land.id - b.land.id);
}
