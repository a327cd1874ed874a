import type { NavPoly } from './NavPoly';
import { distance, type Spot } from './Vector2f';

/** Open ground, that with the least cost on top. Among equals the order stays. */
export class BinaryHeap {
  private readonly content: NavPoly[] = [];

  get size(): number {
    return this.content.length;
  }

  clean(): void {
    this.content.length = 0;
  }

  push(element: NavPoly): void {
    this.content.push(element);
    element.heapIndex = this.content.length - 1;
    this.sinkDown(element);
  }

  pop(): NavPoly {
    const { content } = this;
    const top = content[0];
    const last = content.pop()!;
    if (content.length) {
      this.put(last, 0);
      this.bubbleUp(last);
    }
    return top;
  }

  /** Moves an element towards the root after its cost has fallen. */
  sinkDown(element: NavPoly): void {
    let n = element.heapIndex;
    while (n > 0) {
      const p = ((n + 1) >> 1) - 1;
      const parent = this.content[p];
      if (element.f >= parent.f) break;
      this.put(parent, n);
      n = p;
    }
    this.put(element, n);
  }

  private bubbleUp(element: NavPoly): void {
    const { content } = this;
    let n = element.heapIndex;
    while (true) {
      const second = 2 * n + 2;
      let child = -1;
      let least = element.f;
      if (second - 1 < content.length && content[second - 1].f < least)
        [child, least] = [second - 1, content[second - 1].f];
      if (second < content.length && content[second].f < least) child = second;
      if (child < 0) break;
      this.put(content[child], n);
      n = child;
    }
    this.put(element, n);
  }

  private put(element: NavPoly, at: number): void {
    this.content[at] = element;
    element.heapIndex = at;
  }
}

/** Finds the chain of ground that leads from one piece to another. */
export class AStar {
  private readonly heap = new BinaryHeap();
  /** Ground that the last search has touched. */
  private readonly dirtyNodes: NavPoly[] = [];

  /** The pieces behind the first one up to the last; empty when none leads there. */
  search(from: NavPoly, to: NavPoly, start: Spot): NavPoly[] {
    const { heap, dirtyNodes } = this;
    this.cleanDirty();
    heap.clean();
    heap.push(from);
    dirtyNodes.push(from);
    while (heap.size) {
      const current = heap.pop();
      if (current === to) return pathTo(current);
      current.closed = true;
      const here = current === from ? start : current.centroid;
      for (const next of current.neighbors) {
        if (next.closed) continue;
        const g = current.g + distance(next.centroid, here);
        if (next.visited && g >= next.g) continue;
        next.parent = current;
        next.g = g;
        if (next.visited) {
          next.f = g + next.h;
          heap.sinkDown(next);
        } else {
          next.visited = true;
          next.h = distance(next.centroid, to.centroid);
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

function pathTo(last: NavPoly): NavPoly[] {
  const chain: NavPoly[] = [];
  for (let poly = last; poly.parent; poly = poly.parent) chain.push(poly);
  return chain.reverse();
}
