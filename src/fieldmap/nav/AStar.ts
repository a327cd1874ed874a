import type { NavPoly } from './NavPoly';
import { distance, type Spot } from './Vector2f';

/** Priority queue of the polygons that a search has to visit next, cheapest first. */
export class BinaryHeap {
  private readonly content: NavPoly[] = [];
  /** Cost of each element of `content`. A separate array makes comparisons twice as fast. */
  private readonly costs: number[] = [0.5];

  get size(): number {
    return this.content.length;
  }

  clean(): void {
    this.content.length = 0;
  }

  push(element: NavPoly): void {
    element.heapIndex = this.content.length;
    this.content.push(element);
    this.sinkDown(element);
  }

  pop(): NavPoly {
    const { content } = this;
    const top = content[0];
    const last = content.pop()!;
    if (content.length) this.bubbleUp(last);
    return top;
  }

  /** Moves an element to its place after its cost has fallen. "Down" means to lower costs: towards the root. */
  sinkDown(element: NavPoly): void {
    const { content, costs } = this;
    const { f: cost } = element;
    let index = element.heapIndex;
    while (index > 0) {
      const parent = (index - 1) >> 1;
      if (cost >= costs[parent]) break;
      // The more expensive parent changes places with the element.
      this.put(content[parent], costs[parent], index);
      index = parent;
    }
    this.put(element, cost, index);
  }

  /** Puts an element at the root of the heap, and moves it away from there until its children cost at least as much. */
  private bubbleUp(element: NavPoly): void {
    const { content, costs } = this;
    const { f: cost } = element;
    let index = 0;
    let child = this.cheaperChildOf(index);
    while (child < content.length && costs[child] < cost) {
      // The cheaper child changes places with the element.
      this.put(content[child], costs[child], index);
      index = child;
      child = this.cheaperChildOf(index);
    }
    this.put(element, cost, index);
  }

  /** Index of the child that costs less. An element without children gets an index behind the end of the heap. */
  private cheaperChildOf(index: number): number {
    const { costs } = this;
    const first = 2 * index + 1;
    const second = first + 1;
    return second < this.content.length && costs[second] < costs[first] ? second : first;
  }

  private put(element: NavPoly, cost: number, index: number): void {
    this.content[index] = element;
    this.costs[index] = cost;
    element.heapIndex = index;
  }
}

const LANDMARK_COUNT = 12;

/**
 * Finds the chain of polygons that leads from one polygon to another. `measureLandmarks` prepares the map once, so that
 * each `search` can estimate how far a polygon is from the target and look in the right direction first.
 */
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
