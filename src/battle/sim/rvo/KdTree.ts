const MAX_LEAF_SIZE = 10;

/**
 * A k-d tree of the agents' positions, which finds neighbours. `agents` keeps its order from one build to the next, and
 * this order decides between agents at equal distances.
 */
export class KdTree {
  static readonly MAX_LEAF_SIZE = MAX_LEAF_SIZE;

  agents = new Int32Array(0);
  private size = 0;
  private begin = new Int32Array(0);
  private end = new Int32Array(0);
  private left = new Int32Array(0);
  private right = new Int32Array(0);
  /** Four numbers for each node: minX, maxX, minY, maxY. */
  private box = new Float64Array(0);
  /** Axis on which a node is split: 0 is x, 1 is y. */
  private axis = new Uint8Array(0);
  /** For each node, two coordinates on the split axis: where its left half ends and where its right half begins. */
  private gap = new Float64Array(0);

  /**
   * Positions and kinds of the agents, in the order of the tree. Agents of kind 0 are never found as neighbours, those
   * of kind 1 only by army agents, those of kind 2 by all agents.
   */
  private treePosition = new Float64Array(0);
  private treeKind = new Uint8Array(0);

  // State of the running search
  private agent = 0;
  private readonly centre = new Float64Array(2);
  private readonly rangeSq = new Float64Array(1);
  private readonly boxSq = new Float64Array(2);
  private leastKind = 1;
  private found = 0;
  private wanted = 0;
  private base = 0;
  private distances: Float64Array = new Float64Array(0);
  private ids: Int32Array = new Int32Array(0);

  /** Builds the tree anew from the positions of `count` agents. Called in every step, because the agents move. */
  buildAgentTree(count: number, position: Float64Array, maxNeighbors: Int32Array, isHero: Uint8Array): void {
    if (count > this.agents.length) this.grow(Math.max(16, 2 * count));
    while (this.size < count) {
      this.agents[this.size] = this.size;
      this.size++;
    }
    const { agents, treePosition, treeKind } = this;
    for (let i = 0; i < count; i++) {
      treePosition[2 * i] = position[2 * agents[i]];
      treePosition[2 * i + 1] = position[2 * agents[i] + 1];
    }
    if (count > 0) this.buildAgentTreeRecursive(0, count, 0);
    // 0: no agent avoids this one, 1: only soldiers do, 2: all agents do.
    for (let i = 0; i < count; i++) treeKind[i] = maxNeighbors[agents[i]] > 0 ? 1 + isHero[agents[i]] : 0;
  }

  /** Makes room for more agents. Only `agents` keeps its contents: everything else is computed in each step. */
  private grow(capacity: number): void {
    const agents = new Int32Array(capacity);
    agents.set(this.agents);
    this.agents = agents;
    this.begin = new Int32Array(2 * capacity);
    this.end = new Int32Array(2 * capacity);
    this.left = new Int32Array(2 * capacity);
    this.right = new Int32Array(2 * capacity);
    this.box = new Float64Array(8 * capacity);
    this.axis = new Uint8Array(2 * capacity);
    this.gap = new Float64Array(4 * capacity);
    this.treePosition = new Float64Array(2 * capacity);
    this.treeKind = new Uint8Array(capacity);
  }

  /**
   * Builds the node for the agents from `begin` to `end` (excluded). A node with more than `MAX_LEAF_SIZE` agents is
   * split in the middle of its longer side: those on the left or above come first.
   */
  private buildAgentTreeRecursive(begin: number, end: number, node: number): void {
    const { agents, treePosition } = this;
    this.begin[node] = begin;
    this.end[node] = end;
    let minX = treePosition[2 * begin];
    let maxX = minX;
    let minY = treePosition[2 * begin + 1];
    let maxY = minY;
    for (let i = 2 * begin + 2; i < 2 * end; i += 2) {
      const x = treePosition[i];
      const y = treePosition[i + 1];
      if (x > maxX) maxX = x;
      else if (x < minX) minX = x;
      if (y > maxY) maxY = y;
      else if (y < minY) minY = y;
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
      while (left <= right && treePosition[2 * left + axis] < split) left++;
      while (right >= left && treePosition[2 * right + axis] >= split) right--;
      if (left > right) break;
      const agent = agents[left];
      const x = treePosition[2 * left];
      const y = treePosition[2 * left + 1];
      agents[left] = agents[right];
      treePosition[2 * left] = treePosition[2 * right];
      treePosition[2 * left + 1] = treePosition[2 * right + 1];
      agents[right] = agent;
      treePosition[2 * right] = x;
      treePosition[2 * right + 1] = y;
      left++;
      right--;
    }
    // If all agents stand at the same point, one of them goes to the left half. Otherwise the right half would contain
    // all of them again, and the recursion would never end.
    if (left === begin) left++;
    const leftNode = node + 1;
    const rightNode = node + 2 * (left - begin);
    this.left[node] = leftNode;
    this.right[node] = rightNode;
    this.buildAgentTreeRecursive(begin, left, leftNode);
    this.buildAgentTreeRecursive(left, end, rightNode);
    this.axis[node] = axis;
    this.gap[2 * node] = box[4 * leftNode + 2 * axis + 1];
    this.gap[2 * node + 1] = box[4 * rightNode + 2 * axis];
  }

  /**
   * Finds up to `wanted` nearest agents within range. Writes their squared distances and ids, nearest first, into
   * `distances` and `ids` from `base` on. Returns their number.
   */
  search(
    agent: number,
    position: Float64Array,
    isHero: number,
    range: Float64Array,
    wanted: number,
    base: number,
    distances: Float64Array,
    ids: Int32Array,
  ): number {
    this.centre[0] = position[2 * agent];
    this.centre[1] = position[2 * agent + 1];
    this.rangeSq[0] = range[agent] * range[agent];
    this.agent = agent;
    // Heroes only avoid other heroes. Soldiers avoid both.
    this.leastKind = 1 + isHero;
    this.found = 0;
    this.wanted = wanted;
    this.base = base;
    this.distances = distances;
    this.ids = ids;
    this.queryAgentTreeRecursive(0);
    return this.found;
  }

  /** Looks for neighbours in a node. Skips halves that lie farther away than the neighbours that were already found. */
  private queryAgentTreeRecursive(node: number): void {
    const rangeSqAtStart = this.rangeSq[0];
    // While only one half of the node is near enough to contain neighbours, continues in that half. `gap` holds where
    // the left half ends and where the right half begins.
    while (this.end[node] - this.begin[node] > MAX_LEAF_SIZE) {
      const place = this.centre[this.axis[node]];
      const toRight = this.gap[2 * node + 1] - place;
      const toLeft = place - this.gap[2 * node];
      if (toRight > 0 && toRight * toRight >= rangeSqAtStart) node = this.left[node];
      else if (toLeft > 0 && toLeft * toLeft >= rangeSqAtStart) node = this.right[node];
      else break;
    }
    if (this.end[node] - this.begin[node] <= MAX_LEAF_SIZE) {
      this.insertAgentNeighbor(this.begin[node], this.end[node]);
      return;
    }
    const left = this.left[node];
    const right = this.right[node];
    // The nearer half comes first: each neighbour found there can reduce the range in which the other one is searched.
    this.boxDistanceSq(left, 0);
    this.boxDistanceSq(right, 1);
    const leftSq = this.boxSq[0];
    const rightSq = this.boxSq[1];
    if (leftSq < rightSq) {
      if (leftSq < rangeSqAtStart) this.queryAgentTreeRecursive(left);
      if (rightSq < rangeSqAtStart) this.queryAgentTreeRecursive(right);
    } else {
      if (rightSq < rangeSqAtStart) this.queryAgentTreeRecursive(right);
      if (leftSq < rangeSqAtStart) this.queryAgentTreeRecursive(left);
    }
  }

  /**
   * Adds the agents of a leaf to the sorted list of the nearest ones. When the list is full, a nearer agent replaces
   * the farthest. At equal distances the agent that was found first stays first.
   */
  private insertAgentNeighbor(begin: number, end: number): void {
    const { agents, treePosition, treeKind, distances, ids, base, wanted, leastKind, agent } = this;
    let rangeSq = this.rangeSq[0];
    let found = this.found;
    const x = this.centre[0];
    const y = this.centre[1];
    for (let i = begin; i < end; i++) {
      const dx = x - treePosition[2 * i];
      const dy = y - treePosition[2 * i + 1];
      const distanceSq = dx * dx + dy * dy;
      if (!(distanceSq < rangeSq) || treeKind[i] < leastKind || agents[i] === agent) continue;
      if (found < wanted) found++;
      let place = base + found - 1;
      while (place !== base && distanceSq < distances[place - 1]) {
        distances[place] = distances[place - 1];
        ids[place] = ids[place - 1];
        place--;
      }
      distances[place] = distanceSq;
      ids[place] = agents[i];
      if (found === wanted) rangeSq = distances[base + wanted - 1];
    }
    this.rangeSq[0] = rangeSq;
    this.found = found;
  }

  /**
   * Writes the squared distance from the searching agent to a node's bounding box into `boxSq[child]`; 0 is inside. As
   * a return value the number would be allocated in memory.
   */
  private boxDistanceSq(node: number, child: number): void {
    // Four numbers for each box: minX, maxX, minY, maxY.
    const { box } = this;
    const x = this.centre[0];
    const y = this.centre[1];
    let sum = 0;
    let away = box[4 * node] - x;
    if (away > 0) sum = away * away;
    away = x - box[4 * node + 1];
    if (away > 0) sum += away * away;
    away = box[4 * node + 2] - y;
    if (away > 0) sum += away * away;
    away = y - box[4 * node + 3];
    if (away > 0) sum += away * away;
    this.boxSq[child] = sum;
  }
}
