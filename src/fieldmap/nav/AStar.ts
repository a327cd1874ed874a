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
      this.measureFrom(landmark, ground);
      landmark = furthestFromLandmarks(ground) ?? landmark;
    }
  }

  /** Adds to each polygon its distance from a landmark; `Infinity` if no route leads there. */
  private measureFrom(landmark: NavPoly, ground: readonly NavPoly[]): void {
    // A search without a target visits all polygons, and leaves the length of the route to each of them in `g`.
    this.search(landmark, null, landmark.centroid);
    for (const poly of ground) poly.landmarks.push(poly.visited ? poly.g : Infinity);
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

  /** Continues the route from a polygon to its neighbours. `start`: only for the first polygon, where the route begins. */
  private reachNeighbours(poly: NavPoly, to: NavPoly | null, start: Spot | null): void {
    const { neighbors, steps: distances } = poly;
    for (let i = 0; i < neighbors.length; i++) {
      const next = neighbors[i];
      if (next.closed) continue;
      const step = start ? distance(next.centroid, start) : distances[i];
      this.reach(next, poly, poly.g + step, to);
    }
  }

  /**
   * Stores a route to `poly` over its neighbour `parent`, unless the search knows one that is not longer. `g` is the
   * length of this route, `h` the estimated length from `poly` to the target, and `f` their sum.
   */
  private reach(poly: NavPoly, parent: NavPoly, length: number, to: NavPoly | null): void {
    const isKnown = poly.visited;
    if (isKnown && length >= poly.g) return;
    if (!isKnown) poly.h = to ? minRouteLength(poly, to) : 0;
    poly.parent = parent;
    poly.g = length;
    poly.f = length + poly.h;
    if (isKnown) {
      this.heap.sinkDown(poly);
      return;
    }
    poly.visited = true;
    this.dirtyNodes.push(poly);
    this.heap.push(poly);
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
