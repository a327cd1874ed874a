const MAX_LEAF_SIZE = 10;

/**
 * A k-d tree over the agents' positions for the neighbour search. `agents` keeps the order that the last build left, and the
 * order in which a search offers agents decides between equal distances.
 */
export class KdTree {
  static readonly MAX_LEAF_SIZE = MAX_LEAF_SIZE;

  agents = new Int32Array(0);
  private size = 0;
  private begin = new Int32Array(0);
  private end = new Int32Array(0);
  private left = new Int32Array(0);
  private right = new Int32Array(0);
  /** minX, maxX, minY, maxY of each node. */
  private box = new Float64Array(0);

  // The running search.
  private found = 0;
  private wanted = 0;
  private base = 0;
  private distances: Float64Array = new Float64Array(0);
  private ids: Int32Array = new Int32Array(0);

  buildAgentTree(count: number, position: Float64Array): void {
    if (count > this.agents.length) this.grow(Math.max(16, 2 * count));
    while (this.size < count) {
      this.agents[this.size] = this.size;
      this.size++;
    }
    if (count > 0) this.buildAgentTreeRecursive(0, count, 0, position);
  }

  private grow(capacity: number): void {
    const agents = new Int32Array(capacity);
    agents.set(this.agents);
    this.agents = agents;
    this.begin = new Int32Array(2 * capacity);
    this.end = new Int32Array(2 * capacity);
    this.left = new Int32Array(2 * capacity);
    this.right = new Int32Array(2 * capacity);
    this.box = new Float64Array(8 * capacity);
  }

  private buildAgentTreeRecursive(begin: number, end: number, node: number, position: Float64Array): void {
    const agents = this.agents;
    this.begin[node] = begin;
    this.end[node] = end;
    let minX = position[2 * agents[begin]];
    let maxX = minX;
    let minY = position[2 * agents[begin] + 1];
    let maxY = minY;
    for (let i = begin + 1; i < end; i++) {
      const x = position[2 * agents[i]];
      const y = position[2 * agents[i] + 1];
      if (x > maxX) maxX = x;
      if (x < minX) minX = x;
      if (y > maxY) maxY = y;
      if (y < minY) minY = y;
    }
    const box = this.box;
    box[4 * node] = minX;
    box[4 * node + 1] = maxX;
    box[4 * node + 2] = minY;
    box[4 * node + 3] = maxY;
    if (end - begin <= MAX_LEAF_SIZE) return;

    const axis = maxX - minX > maxY - minY ? 0 : 1;
    const split = axis === 0 ? 0.5 * (maxX + minX) : 0.5 * (maxY + minY);
    let left = begin;
    let right = end - 1;
    while (left <= right) {
      while (left <= right && position[2 * agents[left] + axis] < split) left++;
      while (right >= left && position[2 * agents[right] + axis] >= split) right--;
      if (left <= right) {
        const swapped = agents[left];
        agents[left] = agents[right];
        agents[right] = swapped;
        left++;
        right--;
      }
    }
    if (left === begin) left++;
    this.left[node] = node + 1;
    this.right[node] = node + 2 * (left - begin);
    this.buildAgentTreeRecursive(begin, left, node + 1, position);
    this.buildAgentTreeRecursive(left, end, node + 2 * (left - begin), position);
  }

  /**
   * Writes the nearest `wanted` agents within the range into `distances` and `ids` from `base` on, nearest first, and gives
   * their number.
   */
  search(
    agent: number, rangeSq: number, wanted: number, base: number, distances: Float64Array, ids: Int32Array,
    position: Float64Array, maxNeighbors: Int32Array, isHero: Uint8Array,
  ): number {
    this.found = 0;
    this.wanted = wanted;
    this.base = base;
    this.distances = distances;
    this.ids = ids;
    this.queryAgentTreeRecursive(agent, position[2 * agent], position[2 * agent + 1], isHero[agent], rangeSq, 0, position, maxNeighbors, isHero);
    return this.found;
  }

  private queryAgentTreeRecursive(
    agent: number, x: number, y: number, hero: number, rangeSq: number, node: number,
    position: Float64Array, maxNeighbors: Int32Array, isHero: Uint8Array,
  ): number {
    const begin = this.begin[node];
    const end = this.end[node];
    if (end - begin <= MAX_LEAF_SIZE) {
      const { agents, distances, ids, base, wanted } = this;
      let found = this.found;
      for (let i = begin; i < end; i++) {
        const other = agents[i];
        if (other === agent || maxNeighbors[other] <= 0 || (hero === 1 && isHero[other] === 0)) continue;
        const dx = x - position[2 * other];
        const dy = y - position[2 * other + 1];
        const distanceSq = dx * dx + dy * dy;
        if (!(distanceSq < rangeSq)) continue;
        if (found < wanted) found++;
        let place = base + found - 1;
        while (place !== base && distanceSq < distances[place - 1]) {
          distances[place] = distances[place - 1];
          ids[place] = ids[place - 1];
          place--;
        }
        distances[place] = distanceSq;
        ids[place] = other;
        if (found === wanted) rangeSq = distances[base + wanted - 1];
      }
      this.found = found;
      return rangeSq;
    }
    const left = this.left[node];
    const right = this.right[node];
    const leftSq = this.boxDistanceSq(left, x, y);
    const rightSq = this.boxDistanceSq(right, x, y);
    const entered = rangeSq;
    if (leftSq < rightSq) {
      if (leftSq < entered) rangeSq = this.queryAgentTreeRecursive(agent, x, y, hero, rangeSq, left, position, maxNeighbors, isHero);
      if (rightSq < entered) rangeSq = this.queryAgentTreeRecursive(agent, x, y, hero, rangeSq, right, position, maxNeighbors, isHero);
    } else {
      if (rightSq < entered) rangeSq = this.queryAgentTreeRecursive(agent, x, y, hero, rangeSq, right, position, maxNeighbors, isHero);
      if (leftSq < entered) rangeSq = this.queryAgentTreeRecursive(agent, x, y, hero, rangeSq, left, position, maxNeighbors, isHero);
    }
    return rangeSq;
  }

  private boxDistanceSq(node: number, x: number, y: number): number {
    const box = this.box;
    const a = Math.max(0, box[4 * node] - x);
    const b = Math.max(0, x - box[4 * node + 1]);
    const c = Math.max(0, box[4 * node + 2] - y);
    const d = Math.max(0, y - box[4 * node + 3]);
    return a * a + b * b + c * c + d * d;
  }
}
