/*
 * Moves agents at velocities as close as possible to their `prefVelocity` while they avoid each
 * other. Each `doStep` sorts the agents into a tree, collects the neighbours of each agent, turns
 * every neighbour into a line that bounds the allowed velocities, and then looks for the best
 * velocity within these lines. If the lines contradict each other, `program3` finds a compromise.
 * Since results are compared exactly, the order of agents, the handling of ties and even the order
 * of arithmetic operations matter.
 */
import { EPSILON } from '../sim/rvo/Simulator';
import { Vector as V, type Pair } from '../sim/rvo/Vector';

interface PlainAgent {
  position: Pair;
  velocity: Pair;
  newVelocity: Pair;
  prefVelocity: Pair;
  maxSpeed: number;
  maxNeighbors: number;
  neighborDist: number;
  radius: number;
  timeHorizon: number;
  type: string;
  ignore: boolean;
  /**
   * Nearest first, at most `maxNeighbors`; equal distances stay in the order in which they were
   * found.
   */
  neighbors: [distanceSq: number, agent: PlainAgent][];
}

/**
 * Allows the velocities on the left of `direction`, which has length 1, or 0 if the line restricts
 * nothing.
 */
type Line = [point: Pair, direction: Pair];
/**
 * Covers `tree` from `begin` up to but not including `end`. Leaves keep 0 as `left` and `right`.
 */
interface Node {
  begin: number;
  end: number;
  min: Pair;
  max: Pair;
  left: number;
  right: number;
}

/** A simple, slow version of `Simulator` for comparison: both must move all agents to exactly the same positions. */
export class PlainSimulator {
  readonly agents: PlainAgent[] = [];
  /**
   * Keeps its order from step to step, as `build` only swaps entries. This order decides between
   * neighbours at equal distances.
   */
  private readonly tree: PlainAgent[] = [];
  private readonly nodes: Node[] = [];
  /**
   * Shared by all new agents, so it must not be written to. `doStep` replaces `velocity` instead
   * of changing it.
   */
  private readonly still: Pair = [0, 0];

  constructor(private readonly timeStep: number) {}

  addAgent(
    position: Pair,
    neighborDist: number,
    maxNeighbors: number,
    timeHorizon: number,
    radius: number,
    maxSpeed: number,
    type: string,
  ): PlainAgent {
    const agent: PlainAgent = {
      position: [...position],
      velocity: this.still,
      newVelocity: [0, 0],
      prefVelocity: [0, 0],
      maxSpeed,
      maxNeighbors,
      neighborDist,
      radius,
      timeHorizon,
      type,
      ignore: false,
      neighbors: [],
    };
    this.agents.push(agent);
    return agent;
  }

  doStep(): void {
    while (this.tree.length < this.agents.length) this.tree.push(this.agents[this.tree.length]);
    this.build(0, this.tree.length, 0);
    // After an agent's first move, `velocity` and `newVelocity` are the same array. Agents later
    // in this loop therefore already see the new velocities of earlier ones. Ignored agents are
    // not moved, but stay in the tree as obstacles for others.
    for (const agent of this.agents) {
      if (agent.ignore) continue;
      agent.neighbors = [];
      if (agent.maxNeighbors > 0) this.query(agent, agent.neighborDist * agent.neighborDist, 0);
      this.computeNewVelocity(agent);
    }
    for (const agent of this.agents) {
      if (agent.ignore) continue;
      agent.velocity = agent.newVelocity;
      V.shift(agent.position, V.multiply(agent.velocity, this.timeStep));
    }
  }

  private build(begin: number, end: number, node: number): void {
    const { tree } = this;
    const inside = tree.slice(begin, end).map((agent) => agent.position);
    const extreme = (pick: (...values: number[]) => number): Pair => [
      pick(...inside.map((p) => p[0])),
      pick(...inside.map((p) => p[1])),
    ];
    const min = extreme(Math.min);
    const max = extreme(Math.max);
    this.nodes[node] = { begin, end, min, max, left: 0, right: 0 };
    if (end - begin <= 10) return;

    const axis = max[0] - min[0] > max[1] - min[1] ? 0 : 1;
    const split = 0.5 * (max[axis] + min[axis]);
    let left = begin;
    let right = end - 1;
    while (left <= right) {
      while (left <= right && tree[left].position[axis] < split) left++;
      while (right >= left && tree[right].position[axis] >= split) right--;
      if (left <= right) {
        [tree[left], tree[right]] = [tree[right], tree[left]];
        left++;
        right--;
      }
    }

    // If all agents are at one point, the left part is empty. A size of at least 1 makes sure that
    // the recursion ends.
    const size = Math.max(1, left - begin);
    // A subtree of n agents needs at most 2n - 1 nodes. With 12 agents on the left of node 0, they
    // use nodes 1 to 23 at most, and the right child is node 24.
    Object.assign(this.nodes[node], { left: node + 1, right: node + 2 * size });
    this.build(begin, begin + size, node + 1);
    this.build(begin + size, end, node + 2 * size);
  }

  private query(agent: PlainAgent, rangeSq: number, at: number): number {
    const node = this.nodes[at];
    // Must be the same limit as in `build`: the child indexes of a leaf are 0 and would lead back
    // to the root.
    if (node.end - node.begin <= 10) {
      for (const other of this.tree.slice(node.begin, node.end)) {
        // Heroes only avoid heroes; other types avoid everyone. Agents with `maxNeighbors` 0 are
        // not avoided.
        if (other.maxNeighbors > 0 && (agent.type !== 'hero' || other.type === 'hero'))
          rangeSq = this.insert(agent, other, rangeSq);
      }
      return rangeSq;
    }
    // Squared distance from the agent to the node's box, 0 inside it.
    const away = ({ min, max }: Node) => {
      const outside = [
        min[0] - agent.position[0],
        agent.position[0] - max[0],
        min[1] - agent.position[1],
        agent.position[1] - max[1],
      ];
      return outside.reduce((sum, distance) => sum + Math.max(0, distance) * Math.max(0, distance), 0);
    };
    const left = away(this.nodes[node.left]);
    const right = away(this.nodes[node.right]);
    const order: [number, number][] =
      left < right
        ? [
            [left, node.left],
            [right, node.right],
          ]
        : [
            [right, node.right],
            [left, node.left],
          ];
    const entered = rangeSq;
    for (const [distance, child] of order) if (distance < entered) rangeSq = this.query(agent, rangeSq, child);
    return rangeSq;
  }

  /**
   * Returns the new search range. It shrinks once the list is full: with `maxNeighbors` 2 and
   * distances 4 and 9, a neighbour at 5 replaces the 9, and the range becomes 5.
   */
  private insert(agent: PlainAgent, other: PlainAgent, rangeSq: number): number {
    const distanceSq = V.absSq(V.subtract(agent.position, other.position));
    if (agent === other || !(distanceSq < rangeSq)) return rangeSq;
    const list = agent.neighbors;
    if (list.length === agent.maxNeighbors) list.pop();
    const after = list.findIndex(([known]) => distanceSq < known);
    list.splice(after < 0 ? list.length : after, 0, [distanceSq, other]);
    return list.length === agent.maxNeighbors ? list[list.length - 1][0] : rangeSq;
  }

  private computeNewVelocity(a: PlainAgent): void {
    const lines = a.neighbors.map(([, b]): Line => {
      const p = V.subtract(b.position, a.position);
      const v = V.subtract(a.velocity, b.velocity);
      const distanceSq = V.absSq(p);
      const bodies = a.radius + b.radius;
      const apart = distanceSq > bodies * bodies;
      // Agents that overlap must separate within one step, others only need to stay apart for
      // `timeHorizon`.
      const perTime = 1 / (apart ? a.timeHorizon : this.timeStep);
      const w = V.subtract(v, V.multiply(p, perTime));
      const lengthSq = V.absSq(w);
      const towards = V.dotProduct(w, p);
      let direction: Pair;
      let u: Pair;
      if (!apart || (towards < 0 && towards * towards > bodies * bodies * lengthSq)) {
        const length = Math.sqrt(lengthSq);
        const unit: Pair = length === 0 ? [0, 0] : V.divide(w, length);
        direction = [unit[1], -unit[0]];
        // With p = (3, 0), `bodies` 4, a step of 0.5 and both at rest, w is (-6, 0) and u is (-2,
        // 0). Each agent takes half, moves 0.5 away, and the distance becomes 4.
        u = V.multiply(unit, bodies * perTime - length);
      } else {
        const leg = Math.sqrt(distanceSq - bodies * bodies);
        // `p` turned towards the tangent: p = (5, 0) and `bodies` 3 give `leg` 4 and (20, 15),
        // which divided by 25 is (0.8, 0.6).
        const along: Pair = [p[0] * leg - p[1] * bodies, p[0] * bodies + p[1] * leg];
        direction = V.divide(V.det(p, w) > 0 ? along : V.invert(along), distanceSq);
        u = V.multiply(V.subtract(direction, v), V.dotProduct(v, direction));
      }
      return [V.add(a.velocity, V.multiply(u, 0.5)), direction];
    });
    const failed = program2(lines, a.maxSpeed, a.prefVelocity, false, a.newVelocity);
    if (failed < lines.length) program3(lines, failed, a.maxSpeed, a.newVelocity);
  }
}

/**
 * Finds the best point on line `index` within the circle of radius `limit` and the earlier lines.
 * Writes `result` only on success.
 */
function program1(
  lines: Line[],
  index: number,
  limit: number,
  wish: Pair,
  isDirection: boolean,
  result: Pair,
): boolean {
  const [point, direction] = lines[index];
  const dot = V.dotProduct(point, direction);
  const discriminant = dot * dot + limit * limit - V.absSq(point);
  if (discriminant < 0) return false;

  // Positions along the line where it enters and leaves the circle; each earlier line can narrow
  // this range.
  let left = -dot - Math.sqrt(discriminant);
  let right = -dot + Math.sqrt(discriminant);
  for (const [otherPoint, otherDirection] of lines.slice(0, index)) {
    const denominator = V.det(direction, otherDirection);
    const numerator = V.det(otherDirection, V.subtract(point, otherPoint));
    if (Math.abs(denominator) <= EPSILON) {
      if (numerator < 0) return false;
      continue;
    }
    if (denominator > 0) right = Math.min(right, numerator / denominator);
    else left = Math.max(left, numerator / denominator);
    if (left > right) return false;
  }

  const along = V.dotProduct(direction, isDirection ? wish : V.subtract(wish, point));
  // A direction leads to one end of the range; a wished point to the nearest position, so 7 in a
  // range from -3 to 5 gives 5.
  const t = isDirection ? (along > 0 ? right : left) : Math.min(right, Math.max(left, along));
  V.set(result, V.add(point, V.multiply(direction, t)));
  return true;
}

/**
 * Returns the index of the first line that cannot be met, or the number of lines. Before line i is
 * checked, `result` meets all lines before it, so it only changes if line i excludes it.
 */
function program2(lines: Line[], limit: number, wish: Pair, isDirection: boolean, result: Pair): number {
  if (isDirection) V.set(result, V.multiply(wish, limit));
  else V.set(result, V.absSq(wish) > limit * limit ? V.multiply(V.normalize(wish), limit) : wish);
  for (let i = 0; i < lines.length; i++) {
    const [point, direction] = lines[i];
    if (!(V.det(direction, V.subtract(point, result)) > 0)) continue;
    const kept: Pair = [...result];
    if (!program1(lines, i, limit, wish, isDirection, result)) {
      V.set(result, kept);
      return i;
    }
  }
  return lines.length;
}

/**
 * Makes the deepest violation as small as possible, starting from the result that `program2`
 * reached before line `begin`.
 */
function program3(lines: Line[], begin: number, limit: number, result: Pair): void {
  let distance = 0;
  for (let i = begin; i < lines.length; i++) {
    const [point, direction] = lines[i];
    if (!(V.det(direction, V.subtract(point, result)) > distance)) continue;
    const projected: Line[] = [];
    for (const [otherPoint, otherDirection] of lines.slice(0, i)) {
      const determinant = V.det(direction, otherDirection);
      let at: Pair;
      if (Math.abs(determinant) <= EPSILON) {
        if (V.dotProduct(direction, otherDirection) > 0) continue;
        // Opposite lines are violated equally halfway between them. Lines with the same direction
        // are skipped above.
        at = V.multiply(V.add(point, otherPoint), 0.5);
      } else
        at = V.add(point, V.multiply(direction, V.det(otherDirection, V.subtract(point, otherPoint)) / determinant));
      projected.push([at, V.normalize(V.subtract(otherDirection, direction))]);
    }
    // `program2` overwrites `result` even if it fails.
    const kept: Pair = [...result];
    if (program2(projected, limit, [-direction[1], direction[0]], true, result) < projected.length) V.set(result, kept);
    distance = V.det(direction, V.subtract(point, result));
  }
}
