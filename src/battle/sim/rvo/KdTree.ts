import { AgentTree, HERO, MAX_LEAF_SIZE, ROOT, SOLDIER } from './AgentTree';

// Places in `boxSq` for the two halves of a node.
const LEFT = 0;
const RIGHT = 1;

/**
 * Finds the neighbours of agents. Each step of the simulation builds the tree once (`buildAgentTree`), and then
 * searches the neighbours of each agent (`search`). The search begins at the root and leaves out all nodes that are out
 * of range. `AgentTree` explains the nodes with their boxes, axes and gaps.
 */
export class KdTree extends AgentTree {
  static readonly MAX_LEAF_SIZE = MAX_LEAF_SIZE;

  // State of the running search. Fractions are in arrays, even a single one: in a plain field or as an argument of the
  // recursive method, each new value would be allocated in memory.
  private agent = 0;
  /** Position of the searching agent. */
  private readonly centre = new Float64Array(2);
  /** Square of the distance up to which neighbours are searched. Shrinks when enough of them are found. */
  private readonly rangeSq = new Float64Array(1);
  /** Squared distances to both halves of the current node, see `boxDistanceSq`. */
  private readonly boxSq = new Float64Array(2);
  /** The searching agent avoids agents of this kind and of higher kinds. */
  private leastKind = SOLDIER;
  /** Number of neighbours that were found, and the most that are wanted. */
  private found = 0;
  private wanted = 0;
  /** The sorted list of neighbours begins at this place in `distances` and `ids`. */
  private firstPlace = 0;
  private distances: Float64Array = new Float64Array(0);
  private ids: Int32Array = new Int32Array(0);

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

  /**
   * While one half of a node is out of range, goes on to the other half. Returns the first node with both in range.
   * Only compares places on the split axis, which is quicker than `boxDistanceSq` and settles most nodes.
   */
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
      // The list grows by one place until it is full. Agents that are farther away than the new one move back by one
      // place. In a full list, this overwrites the last one.
      if (found < limit) found++;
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
