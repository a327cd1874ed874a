import { BinaryHeap } from './BinaryHeap';
import type { NavPoly } from './NavPoly';
import { distance, type Spot } from './Vector2f';

// First part of the search for a route over a field map: which polygons of the ground does it cross? `Channel` then
// finds the exact way through them.
//
// `AStar` always continues with the polygon from which the whole route seems shortest. To estimate the rest of a route,
// it uses landmarks: polygons at the ends of the map, whose distances from all others `measureLandmarks` has measured
// once.

const LANDMARK_COUNT = 12;

/** Finds the chain of polygons that leads from one polygon to another. */
export class AStar {
  private readonly heap = new BinaryHeap();
  /** Polygons that the last search has changed. */
  private readonly dirtyNodes: NavPoly[] = [];

  /**
   * Measures the distance of every polygon from some landmarks at the ends of the map. Searches use these distances to
   * estimate detours around rivers and mountains.
   */
  measureLandmarks(ground: readonly NavPoly[]): void {
    let [landmark] = ground;
    if (!landmark) return;
    for (let i = 0; i < LANDMARK_COUNT; i++) {
      // A search without a target visits all polygons, and leaves the length of the route to each of them in `g`.
      this.search(landmark, null, landmark.centroid);
      for (const poly of ground) poly.landmarks.push(poly.visited ? poly.g : Infinity);
      landmark = furthestFromLandmarks(ground) ?? landmark;
    }
  }

  /**
   * Returns the polygons of the route to `to`, without `from`; empty if there is no route. Without `to`, visits all
   * polygons that can be reached, to measure their distances. `start`: the point in `from` where the route begins.
   */
  search(from: NavPoly, to: NavPoly | null, start: Spot): NavPoly[] {
    const { heap, dirtyNodes } = this;
    this.cleanDirty();
    heap.clean();
    from.visited = true;
    heap.push(from);
    dirtyNodes.push(from);
    while (heap.size) {
      // `heap` returns the polygon with the shortest estimated route first.
      const current = heap.pop();
      if (current === to) return pathTo(current);
      current.closed = true;
      this.reachNeighbours(current, to, current === from ? start : null);
    }
    return [];
  }

  /**
   * Continues the route from a polygon to its neighbours. For each of them, `g` is the length of the shortest known route,
   * `h` the estimated length from there to the target, and `f` their sum. `start`: only for the first polygon, where the
   * route begins.
   */
  private reachNeighbours(poly: NavPoly, to: NavPoly | null, start: Spot | null): void {
    const { neighbors, steps: distances } = poly;
    for (let i = 0; i < neighbors.length; i++) {
      const next = neighbors[i];
      if (next.closed) continue;
      const length = poly.g + (start ? distance(next.centroid, start) : distances[i]);
      const isKnown = next.visited;
      if (isKnown && length >= next.g) continue;
      if (!isKnown) next.h = to ? minRouteLength(next, to) : 0;
      next.parent = poly;
      next.g = length;
      next.f = length + next.h;
      if (isKnown) {
        this.heap.sinkDown(next);
        continue;
      }
      next.visited = true;
      this.dirtyNodes.push(next);
      this.heap.push(next);
    }
  }

  /** Resets what the last search has written into the polygons. */
  private cleanDirty(): void {
    for (const poly of this.dirtyNodes) {
      poly.f = poly.g = poly.h = 0;
      poly.visited = poly.closed = false;
      poly.parent = null;
    }
    this.dirtyNodes.length = 0;
  }
}

/** The polygon with the greatest distance from its nearest landmark. Ignores polygons that no route reaches. */
function furthestFromLandmarks(ground: readonly NavPoly[]): NavPoly | undefined {
  let furthest: NavPoly | undefined;
  let greatestDistance = 0;
  for (const poly of ground) {
    const toNearestLandmark = Math.min(...poly.landmarks);
    if (toNearestLandmark <= greatestDistance || toNearestLandmark === Infinity) continue;
    greatestDistance = toNearestLandmark;
    furthest = poly;
  }
  return furthest;
}

/**
 * Minimum length of a route between two polygons. If one is 500 pixels from a landmark and the other 200, the route is
 * at least 300 pixels long.
 */
function minRouteLength(from: NavPoly, to: NavPoly): number {
  let longest = 0;
  for (let i = 0; i < LANDMARK_COUNT; i++) {
    const difference = Math.abs(from.landmarks[i] - to.landmarks[i]);
    if (difference > longest) longest = difference;
  }
  return longest;
}

/** Follows the parents back from the last polygon of a route to the first. */
function pathTo(last: NavPoly): NavPoly[] {
  const chain: NavPoly[] = [];
  for (let poly = last; poly.parent; poly = poly.parent) chain.push(poly);
  return chain.reverse();
}
