export const MAX_LEAF_SIZE = 10;
// Kinds of agents in the tree. An agent without neighbours, such as that of a dead unit, is avoided by no agent.
const AVOIDED_BY_NONE = 0;
export const SOLDIER = 1;
export const HERO = 2;
/** Number of the tree's first node. */
export const ROOT = 0;

/**
 * A k-d tree of the agents' positions. Each node has two halves, which contain the agents on both sides of a line,
 * until a node (then called a leaf) has at most `MAX_LEAF_SIZE` agents.
 */
export class AgentTree {
  /**
   * The agents in the order of the tree. Each build starts from the order that the last one has left: this decides
   * between agents at equal distances, and thereby the course of a battle.
   */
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
    // Sorts the agents into both halves: `from` goes forwards and stops at an agent for the right half, `to` goes
    // backwards and stops at one for the left half, and these two change places.
    let from = begin;
    let to = end - 1;
    while (from <= to) {
      while (from <= to && treePosition[2 * from + axis] < split) from++;
      while (to >= from && treePosition[2 * to + axis] >= split) to--;
      if (from > to) break;
      const agent = agents[from];
      const x = treePosition[2 * from];
      const y = treePosition[2 * from + 1];
      agents[from] = agents[to];
      treePosition[2 * from] = treePosition[2 * to];
      treePosition[2 * from + 1] = treePosition[2 * to + 1];
      agents[to] = agent;
      treePosition[2 * to] = x;
      treePosition[2 * to + 1] = y;
      from++;
      to--;
    }
    // If all agents stand at the same point, one of them goes to the left half. Otherwise the right half would contain
    // all of them again, and the recursion would never end.
    const middle = from === begin ? begin + 1 : from;

    // A half with n agents has at most 2n - 1 nodes. The right half's numbers begin after those of the left half.
    const leftNode = node + 1;
    const rightNode = leftNode + 2 * (middle - begin) - 1;
    this.left[node] = leftNode;
    this.right[node] = rightNode;
    this.buildAgentTreeRecursive(begin, middle, leftNode);
    this.buildAgentTreeRecursive(middle, end, rightNode);

    // The boxes of the halves are known now. On the axis, the gap is between the left one's end and the right one's begin.
    const minOnAxis = 2 * axis;
    const maxOnAxis = minOnAxis + 1;
    this.axis[node] = axis;
    this.gap[2 * node] = box[4 * leftNode + maxOnAxis];
    this.gap[2 * node + 1] = box[4 * rightNode + minOnAxis];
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
