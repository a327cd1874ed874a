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

  /** Moves an element towards the root of the heap after its cost has fallen. */
  sinkDown(element: NavPoly): void {
    const { content, costs } = this;
    const { f } = element;
    let n = element.heapIndex;
    while (n > 0) {
      const p = (n - 1) >> 1;
      if (f >= costs[p]) break;
      costs[n] = costs[p];
      (content[n] = content[p]).heapIndex = n;
      n = p;
    }
    costs[n] = f;
    (content[n] = element).heapIndex = n;
  }

  /** Puts an element at the root of the heap and moves it down to its place. */
  private bubbleUp(element: NavPoly): void {
    const { content, costs } = this;
    const { length } = content;
    const { f } = element;
    let n = 0;
    for (let child = 1; child < length; child = 2 * n + 1) {
      if (child + 1 < length && costs[child + 1] < costs[child]) child++;
      if (costs[child] >= f) break;
      costs[n] = costs[child];
      (content[n] = content[child]).heapIndex = n;
      n = child;
    }
    costs[n] = f;
    (content[n] = element).heapIndex = n;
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
      this.search(landmark, null, landmark.centroid);
      for (const poly of ground) poly.landmarks.push(poly.visited ? poly.g : Infinity);
      let furthest = 0;
      for (const poly of ground) {
        const nearest = Math.min(...poly.landmarks);
        if (nearest <= furthest || nearest === Infinity) continue;
        furthest = nearest;
        landmark = poly;
      }
    }
  }

  /**
   * Returns the polygons of the route to `to`, without `from`; empty if there is no route. Without `to`, visits all
   * polygons that can be reached, to measure their distances.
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
        const g = current.g + (current === from ? distance(next.centroid, start) : steps[i]);
        if (next.visited && g >= next.g) continue;
        next.parent = current;
        next.g = g;
        if (next.visited) {
          next.f = g + next.h;
          heap.sinkDown(next);
        } else {
          next.visited = true;
          next.h = to ? minRouteLength(next, to) : 0;
          next.f = g + next.h;
          dirtyNodes.push(next);
          heap.push(next);
        }
      }
    }
    return [];
  }

  private cleanDirty(): void {
    for (const poly of this.dirtyNodes) {
      poly.f = poly.g = poly.h = 0;
      poly.visited = poly.closed = false;
      poly.parent = null;
    }
    this.dirtyNodes.length = 0;
  }
}

/** Minimum length of a route between two polygons, calculated from their distances to the landmarks. */
function minRouteLength(from: NavPoly, to: NavPoly): number {
  let least = 0;
  for (let i = 0; i < LANDMARK_COUNT; i++) {
    const difference = Math.abs(from.landmarks[i] - to.landmarks[i]);
    if (difference > least) least = difference;
  }
  return least;
}

function pathTo(last: NavPoly): NavPoly[] {
  const chain: NavPoly[] = [];
  for (let poly = last; poly.parent; poly = poly.parent) chain.push(poly);
  return chain.reverse();
}
