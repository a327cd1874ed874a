import type { NavPoly } from './NavPoly';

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
