export const MAX_LEAF_SIZE = 10;
// Kinds of agents in the tree. An agent without neighbours, such as that of a dead unit, is avoided by no agent.
const AVOIDED_BY_NONE = 0;
export const SOLDIER = 1;
export const HERO = 2;
/** Number of the tree's first node. */
export const ROOT = 0;

/**
 * A k-d tree of the agents' positions. Each node has two halves, which contain the agents on both sides of a line,
 * until a node (then called a leaf) has at most `MAX_LEAF_SIZE` agents. The order of `agents` stays from one build to
 * the next, and decides between agents at equal distances.
 */
export class AgentTree {
  agents = new Int32Array(0);
  /** Number of agents. */
  private size = 0;

  // The nodes, by their numbers
  /** The agents of a node are those in `agents` from `begin` to `end` (excluded). */
  protected begin = new Int32Array(0);
  protected end = new Int32Array(0);
  /** Numbers of its two halves. */
  protected left = new Int32Array(0);
  protected right = new Int32Array(0);
  /** Four numbers for each node: minX, maxX, minY, maxY. */
  protected box = new Float64Array(0);
  /** Axis on which a node is split: 0 is x, 1 is y. */
  protected axis = new Uint8Array(0);
  /** For each node, two coordinates on the split axis: where its left half ends and where its right half begins. */
  protected gap = new Float64Array(0);

  /** Positions and kinds (`SOLDIER`, `HERO`, `AVOIDED_BY_NONE`) of the agents, in the order of the tree. */
  protected treePosition = new Float64Array(0);
  protected treeKind = new Uint8Array(0);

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
    this.begin[node] = begin;
    this.end[node] = end;
    this.measure(node);
    if (end - begin <= MAX_LEAF_SIZE) return;

    const { agents, treePosition, box } = this;
    const minX = box[4 * node];
    const maxX = box[4 * node + 1];
    const minY = box[4 * node + 2];
    const maxY = box[4 * node + 3];
    const axis = maxX - minX > maxY - minY ? 0 : 1;
    const split = axis === 0 ? 0.5 * (maxX + minX) : 0.5 * (maxY + minY);
    // Sorts the agents into both halves: `left` stops at an agent that belongs to the right half, `right` at one for
    // the left half, and these two change places.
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

  /** Writes the bounding box of a node's agents into `box`. */
  private measure(node: number): void {
    const { box, treePosition } = this;
    const begin = this.begin[node];
    const end = this.end[node];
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
    box[4 * node] = minX;
    box[4 * node + 1] = maxX;
    box[4 * node + 2] = minY;
    box[4 * node + 3] = maxY;
  }
}
