const MAX_LEAF_SIZE = 10;
// Kinds of agents in the tree. An agent without neighbours, such as that of a dead unit, is avoided by no agent.
const AVOIDED_BY_NONE = 0;
const SOLDIER = 1;
const HERO = 2;
/** Number of the tree's first node. */
const ROOT = 0;
// Places in `boxSq` for the two halves of a node.
const LEFT = 0;
const RIGHT = 1;

/**
 * A k-d tree of the agents' positions, which finds neighbours. Each step of the simulation builds the tree once
 * (`buildAgentTree`), and then searches the neighbours of each agent (`search`). `agents` keeps its order from one build to the next, and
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

  /** Positions and kinds (`SOLDIER`, `HERO`, `AVOIDED_BY_NONE`) of the agents, in the order of the tree. */
  private treePosition = new Float64Array(0);
  private treeKind = new Uint8Array(0);

  // State of the running search. As arguments of the recursive method, these numbers would be allocated in memory.
  private agent = 0;
  private readonly centre = new Float64Array(2);
  private readonly rangeSq = new Float64Array(1);
  private readonly boxSq = new Float64Array(2);
  /** The searching agent avoids agents of this kind and of higher kinds. */
  private leastKind = SOLDIER;
  private found = 0;
  private wanted = 0;
  private firstPlace = 0;
  private distances: Float64Array = new Float64Array(0);
  private ids: Int32Array = new Int32Array(0);

  /** Builds the tree anew from the positions of `count` agents. Called in every step, because the agents move. */
  buildAgentTree(count: number, position: Float64Array, maxNeighbors: Int32Array, isHero: Uint8Array): void {
    if (count > this.agents.length) this.grow(Math.max(16, 2 * count));
    const { agents, treePosition, treeKind } = this;
    // Adds the agents that are new since the last step.
    for (; this.size < count; this.size++) agents[this.size] = this.size;
    for (let i = 0; i < count; i++) {
      treePosition[2 * i] = position[2 * agents[i]];
      treePosition[2 * i + 1] = position[2 * agents[i] + 1];
    }
    if (count > 0) this.buildAgentTreeRecursive(0, count, ROOT);

    // Building the tree has changed the order of `agents`, which the kinds must follow.
    for (let i = 0; i < count; i++) {
      const agent = agents[i];
      // An agent that avoids no others, such as that of a dead unit, is not avoided either.
      const avoidsOthers = maxNeighbors[agent] > 0;
      if (avoidsOthers) treeKind[i] = isHero[agent] ? HERO : SOLDIER;
      else treeKind[i] = AVOIDED_BY_NONE;
    }
  }

  /** Makes room for more agents. Only `agents` keeps its contents: everything else is computed in each step. */
  private grow(capacity: number): void {
    const agents = new Int32Array(capacity);
    agents.set(this.agents);
    this.agents = agents;
    this.treePosition = new Float64Array(2 * capacity);
    this.treeKind = new Uint8Array(capacity);
    // A tree has fewer than two nodes for each agent.
    const nodes = 2 * capacity;
    this.begin = new Int32Array(nodes);
    this.end = new Int32Array(nodes);
    this.left = new Int32Array(nodes);
    this.right = new Int32Array(nodes);
    this.axis = new Uint8Array(nodes);
    this.box = new Float64Array(4 * nodes);
    this.gap = new Float64Array(2 * nodes);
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
   * `distances` and `ids` from `firstPlace` on. Returns their number.
   */
  search(
    agent: number,
    position: Float64Array,
    isHero: number,
    range: Float64Array,
    wanted: number,
    firstPlace: number,
    distances: Float64Array,
    ids: Int32Array,
  ): number {
    // The recursive search reads its arguments from these fields.
    this.centre[0] = position[2 * agent];
    this.centre[1] = position[2 * agent + 1];
    this.rangeSq[0] = range[agent] * range[agent];
    this.agent = agent;
    // Heroes only avoid other heroes. Soldiers avoid both.
    this.leastKind = isHero ? HERO : SOLDIER;
    this.found = 0;
    this.wanted = wanted;
    this.firstPlace = firstPlace;
    this.distances = distances;
    this.ids = ids;
    this.queryAgentTreeRecursive(ROOT);
    return this.found;
  }

  /** Looks for neighbours in a node of the tree, which contains either agents or two halves. */
  private queryAgentTreeRecursive(startNode: number): void {
    const node = this.skipFarHalves(startNode);
    const isLeaf = this.end[node] - this.begin[node] <= MAX_LEAF_SIZE;
    if (isLeaf) {
      this.insertAgentNeighbor(this.begin[node], this.end[node]);
      return;
    }
    const left = this.left[node];
    const right = this.right[node];
    this.boxDistanceSq(left, LEFT);
    this.boxDistanceSq(right, RIGHT);
    const leftSq = this.boxSq[LEFT];
    const rightSq = this.boxSq[RIGHT];
    const isLeftNearer = leftSq < rightSq;
    const nearerHalf = isLeftNearer ? left : right;
    const fartherHalf = isLeftNearer ? right : left;
    // The nearer half comes first: the neighbours found there can reduce the range in which the other one is searched.
    if (Math.min(leftSq, rightSq) < this.rangeSq[0]) this.queryAgentTreeRecursive(nearerHalf);
    if (Math.max(leftSq, rightSq) < this.rangeSq[0]) this.queryAgentTreeRecursive(fartherHalf);
  }

  /** While one half of a node is out of range, goes on to the other half. Returns the first node with both in range. */
  private skipFarHalves(startNode: number): number {
    const rangeSq = this.rangeSq[0];
    let node = startNode;
    while (this.end[node] - this.begin[node] > MAX_LEAF_SIZE) {
      const leftHalfEnd = this.gap[2 * node];
      const rightHalfBegin = this.gap[2 * node + 1];
      const agentPlace = this.centre[this.axis[node]];
      // The distance to a half is negative if the agent stands inside it.
      const toLeftHalf = agentPlace - leftHalfEnd;
      const toRightHalf = rightHalfBegin - agentPlace;
      const isRightHalfFar = toRightHalf > 0 && toRightHalf * toRightHalf >= rangeSq;
      const isLeftHalfFar = toLeftHalf > 0 && toLeftHalf * toLeftHalf >= rangeSq;
      if (isRightHalfFar) node = this.left[node];
      else if (isLeftHalfFar) node = this.right[node];
      else break;
    }
    return node;
  }

  /**
   * Adds the agents of a leaf to the sorted list of the nearest ones. When the list is full, a nearer agent replaces
   * the farthest. At equal distances the agent that was found first stays first.
   */
  private insertAgentNeighbor(begin: number, end: number): void {
    // All agents share the arrays `distances` and `ids`. The searching agent's list begins at `firstPlace`.
    const { agents, treePosition, treeKind, distances, ids, firstPlace, wanted: limit, leastKind, agent } = this;
    let rangeSq = this.rangeSq[0];
    let found = this.found;
    const x = this.centre[0];
    const y = this.centre[1];
    for (let i = begin; i < end; i++) {
      const dx = x - treePosition[2 * i];
      const dy = y - treePosition[2 * i + 1];
      const distanceSq = dx * dx + dy * dy;
      // `leastKind` lets a hero find only other heroes.
      const isNeighbor = distanceSq < rangeSq && treeKind[i] >= leastKind && agents[i] !== agent;
      if (!isNeighbor) continue;
      if (found < limit) found++;
      // Moves the agents that are farther away back by one place. In a full list, this overwrites the last one.
      let place = firstPlace + found - 1;
      while (place > firstPlace && distances[place - 1] > distanceSq) {
        distances[place] = distances[place - 1];
        ids[place] = ids[place - 1];
        place--;
      }
      distances[place] = distanceSq;
      ids[place] = agents[i];
      const isFull = found === limit;
      if (isFull) rangeSq = distances[firstPlace + limit - 1];
    }
    this.rangeSq[0] = rangeSq;
    this.found = found;
  }

  /**
   * Writes the squared distance from the searching agent to a node's bounding box into `boxSq[half]`; 0 is inside. As a
   * return value the number would be allocated in memory.
   */
  private boxDistanceSq(node: number, half: number): void {
    const { box } = this;
    const minX = box[4 * node];
    const maxX = box[4 * node + 1];
    const minY = box[4 * node + 2];
    const maxY = box[4 * node + 3];
    const x = this.centre[0];
    const y = this.centre[1];
    let awayX = 0;
    if (x < minX) awayX = minX - x;
    else if (x > maxX) awayX = x - maxX;
    let awayY = 0;
    if (y < minY) awayY = minY - y;
    else if (y > maxY) awayY = y - maxY;
    this.boxSq[half] = awayX * awayX + awayY * awayY;
  }
}
