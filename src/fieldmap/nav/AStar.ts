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

  /**
   * Moves an element towards the root of the heap after its cost has fallen. `costs` has the cost of each element of
   * `content` at the same index.
   */
  sinkDown(element: NavPoly): void {
    const { content, costs } = this;
    const { f: cost } = element;
    let index = element.heapIndex;
    // Each more expensive parent changes places with the element.
    while (index > 0) {
      const parent = (index - 1) >> 1;
      if (cost >= costs[parent]) break;
      costs[index] = costs[parent];
      (content[index] = content[parent]).heapIndex = index;
      index = parent;
    }
    costs[index] = cost;
    (content[index] = element).heapIndex = index;
  }

  /**
   * Puts an element at the root of the heap and moves it down to its place: below all elements that cost less. `costs`
   * has the cost of each element of `content` at the same index.
   */
  private bubbleUp(element: NavPoly): void {
    const { content, costs } = this;
    const { length } = content;
    const { f: cost } = element;
    let index = 0;
    // The children of the element at `index` are at `2 * index + 1` and `2 * index + 2`. The cheaper one moves up.
    for (let child = 1; child < length; child = 2 * index + 1) {
      const isSecondCheaper = child + 1 < length && costs[child + 1] < costs[child];
      if (isSecondCheaper) child++;
      if (costs[child] >= cost) break;
      costs[index] = costs[child];
      (content[index] = content[child]).heapIndex = index;
      index = child;
    }
    costs[index] = cost;
    (content[index] = element).heapIndex = index;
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
      // Leaves the distance of each polygon from the landmark in its field `g`.
      this.search(landmark, null, landmark.centroid);
      for (const poly of ground) poly.landmarks.push(poly.visited ? poly.g : Infinity);
      // The next landmark is the polygon that is furthest from all landmarks so far.
      let furthest = 0;
      for (const poly of ground) {
        const toNearestLandmark = Math.min(...poly.landmarks);
        if (toNearestLandmark <= furthest || toNearestLandmark === Infinity) continue;
        furthest = toNearestLandmark;
        landmark = poly;
      }
    }
  }

  /**
   * Returns the polygons of the route to `to`, without `from`; empty if there is no route. Without `to`, visits all
   * polygons that can be reached, to measure their distances. `g` of a polygon is the length of the route so far, `h`
   * the estimated length of the rest, and `f` their sum, by which `heap` chooses the next polygon.
   */
  search(from: NavPoly, to: NavPoly | null, start: Spot): NavPoly[] {
    const { heap, dirtyNodes } = this;
    this.cleanDirty();
    heap.clean();
    from.visited = true;
    heap.push(from);
    dirtyNodes.push(from);
    while (heap.size) {
      const current = heap.pop();
      if (current === to) return pathTo(current);
      current.closed = true;
      const { neighbors, steps } = current;
      for (let i = 0; i < neighbors.length; i++) {
        const next = neighbors[i];
        if (next.closed) continue;
        // `steps` has the distances between the middles of polygons. The first step begins at the point `start`.
        const length = current.g + (current === from ? distance(next.centroid, start) : steps[i]);
        const isDetour = next.visited && length >= next.g;
        if (isDetour) continue;
        next.parent = current;
        next.g = length;
        // A polygon that the search knows already now has a shorter route, so it moves up in the heap.
        if (next.visited) {
          next.f = length + next.h;
          heap.sinkDown(next);
        } else {
          next.visited = true;
          next.h = to ? minRouteLength(next, to) : 0;
          next.f = length + next.h;
          dirtyNodes.push(next);
          heap.push(next);
        }
      }
    }
    return [];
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
