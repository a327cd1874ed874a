import { DrawnRoute, MarchingClass } from './MarchingClass';
import { CharData } from '../../player/CharData';
import { Look } from './RouteArrowLayer';
import { MarchKind } from '../rules';
import { ResouMapData } from '../ResouMapData';
import { distanceBetween, distanceTravelled } from './ways';

// Which route is drawn for a march, and in which colour. `RMap_TeamLayer` calls `updateDrawnRoute` in each frame, and
// `RMap_TeamRouteLayer` draws the route.

/**
 * Chooses the route that is drawn for a march: normally its own. In the king war, the route of a march that follows
 * another one ends where the followed march is now. On the treasure map, a march that follows an escort (a cart with
 * goods) gets a straight line to it instead.
 */
export function updateDrawnRoute(march: MarchingClass): void {
  march.marchRoute = DrawnRoute.OWN;
  const isFighting = march.getMarchIsAtk();
  const isFollowing = !!march.followHeroUidStr && !isFighting;
  const target = isFollowing ? ResouMapData.getMarchingDataByUid(march.followHeroUidStr) : null;
  if (!target) return;

  const isKingWar = !!march.MapType;
  const hasRoute = march.marchRouteInfos.length > 1;
  if (isKingWar && hasRoute) {
    const [start] = march.marchRouteInfos;
    const end = target.CurrPos;
    // The march arrives later or earlier, because its route has another length now.
    march.marchRouteInfos[1] = end;
    march.marchRouteDistances[0] = distanceBetween(start, end);
    march.estimateTime = march.changeTime + march.marchRouteDistances[0] / march.speed;
    march.marchRoute = DrawnRoute.TO_FOLLOWED_MARCH;
  } else if (target.marchingType === MarchKind.ESCORT) {
    const escort = target.CurrPos;
    march.marchRouteInfos2 = [march.CurrPos, escort];
    march.marchRouteDistances2 = [distanceBetween(march.CurrPos, escort)];
    march.marchRoute = DrawnRoute.SECOND;
  }
}

/**
 * The route that is drawn for a march, the lengths of its segments, and how much of it the march has covered. A march that
 * follows an escort (a cart with goods) has a straight line to the escort instead of its route.
 */
export function drawnRouteOf(march: MarchingClass, now: number) {
  const isLineToEscort = march.marchRoute === DrawnRoute.SECOND;
  // The line always begins at the march, so the march has covered nothing of it.
  if (isLineToEscort) return { way: march.marchRouteInfos2, lengths: march.marchRouteDistances2, passedDistance: 0 };
  return {
    way: march.marchRouteInfos,
    lengths: march.marchRouteDistances,
    passedDistance: distanceTravelled(march, now),
  };
}

/** The colour of a march's route. A march that follows the player or threatens his side always has the hostile colour. */
export function getMarchingType(march: MarchingClass): Look {
  const followsPlayer = march.followPlayerUid === CharData.playerUid;
  if (followsPlayer || threatensUs(march)) return Look.HOSTILE;
  if (march.IsMy()) return Look.OWN;
  return march.IsSameLegion() ? Look.ALLIED : Look.OTHER;
}

/**
 * Whether a march of another side heads for a cell that the player or his side holds, and players can fight each other
 * there.
 */
function threatensUs(march: MarchingClass): boolean {
  if (!march.getMarchIsOperational() || march.IsSameLegionOrMy()) return false;
  const { point } = march.aimsData;
  if (!ResouMapData.getMarchingStation(point)?.IsSameLegionOrMy()) return false;
  return ResouMapData.JudgePosIsArea(point.x, point.y)?.pvp !== 0;
}
