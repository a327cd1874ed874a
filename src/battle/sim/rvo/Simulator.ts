import { Agent } from './Agent';
import { KdTree } from './KdTree';
import type { Vec2 } from './Vector';

/** Directions with a determinant of at most this size count as parallel. */
export const EPSILON = 0.00001;

interface AgentDefaults {
  neighborDist: number;
  maxNeighbors: number;
  timeHorizon: number;
  timeHorizonObst: number;
  radius: number;
  maxSpeed: number;
  velocity: Vec2;
}

function grown<T extends Float64Array | Int32Array | Uint8Array>(old: T, length: number): T {
  const next = new (old.constructor as new (length: number) => T)(length);
  next.set(old);
  return next;
}

/**
 * Moves circular agents towards their preferred velocities without collisions. Each neighbour excludes half of all
 * velocities; small linear programs find the allowed velocity nearest to the preferred one. Movement is part of a
 * battle's outcome: the order of agents, every rounding and the order of every sum must not change. All numbers are in
 * flat arrays (x and y alternate), and a step allocates no memory.
 */
export class Simulator {
  readonly agents: Agent[] = [];
  readonly agentDefaults: AgentDefaults;
  readonly kdTree = new KdTree();
  globalTime = 0;

  position = new Float64Array(0);
  velocity = new Float64Array(0);
  prefVelocity = new Float64Array(0);
  maxSpeed = new Float64Array(0);
  radius = new Float64Array(0);
  neighborDist = new Float64Array(0);
  timeHorizon = new Float64Array(0);
  timeHorizonObst = new Float64Array(0);
  maxNeighbors = new Int32Array(0);
  isHero = new Uint8Array(0);
  ignored = new Uint8Array(0);
  private newVelocity = new Float64Array(0);
  /**
   * Whether an agent has moved in an earlier step. If so, agents that are computed after it already use its new
   * velocity.
   */
  private moved = new Uint8Array(0);
  private neighborCount = new Int32Array(0);
  private neighborDistSq = new Float64Array(0);
  private neighborIds = new Int32Array(0);
  private capacity = 0;
  private neighborLimit = 8;

  /** Constraint lines with four numbers each: x and y of a point, x and y of the direction. */
  private orcaLines = new Float64Array(4 * this.neighborLimit);
  private projectedLines = new Float64Array(4 * this.neighborLimit);
  // Arrays pass numbers from one linear program to the next: as arguments they would be allocated in memory.
  private readonly result = new Float64Array(2);
  private readonly preferred = new Float64Array(2);
  private readonly speedLimit = new Float64Array(1);

  constructor(
    public timeStep: number,
    neighborDist: number,
    maxNeighbors: number,
    timeHorizon: number,
    timeHorizonObst: number,
    radius: number,
    maxSpeed: number,
    velocity: Vec2,
  ) {
    this.agentDefaults = { neighborDist, maxNeighbors, timeHorizon, timeHorizonObst, radius, maxSpeed, velocity };
  }

  /** Arguments that are missing or 0 get the simulator's defaults. Returns the agent's index in `agents`. */
  addAgent(
    position: Vec2,
    neighborDist?: number,
    maxNeighbors?: number,
    timeHorizon?: number,
    timeHorizonObst?: number,
    radius?: number,
    maxSpeed?: number,
    velocity?: Vec2,
    type = 'hero',
  ): number {
    const id = this.agents.length;
    if (id === this.capacity) this.grow();
    const defaults = this.agentDefaults;
    const start = velocity || defaults.velocity;

    this.position[2 * id] = position[0];
    this.position[2 * id + 1] = position[1];
    this.velocity[2 * id] = start[0];
    this.velocity[2 * id + 1] = start[1];
    this.neighborDist[id] = neighborDist || defaults.neighborDist;
    this.timeHorizon[id] = timeHorizon || defaults.timeHorizon;
    this.timeHorizonObst[id] = timeHorizonObst || defaults.timeHorizonObst;
    this.radius[id] = radius || defaults.radius;
    this.maxSpeed[id] = maxSpeed || defaults.maxSpeed;
    this.isHero[id] = type === 'hero' ? 1 : 0;
    this.setMaxNeighbors(id, maxNeighbors || defaults.maxNeighbors);

    this.agents.push(new Agent(this, id));
    return id;
  }

  setMaxNeighbors(id: number, count: number): void {
    if (count > this.neighborLimit) this.widenNeighbors(count);
    this.maxNeighbors[id] = count;
  }

  neighborsOf(id: number): [number, Agent][] {
    const base = id * this.neighborLimit;
    return Array.from({ length: this.neighborCount[id] }, (_, k) => [
      this.neighborDistSq[base + k],
      this.agents[this.neighborIds[base + k]],
    ]);
  }

  /** Makes room for twice as many agents. */
  private grow(): void {
    const capacity = Math.max(32, 2 * this.capacity);
    for (const name of ['position', 'velocity', 'newVelocity', 'prefVelocity'] as const)
      this[name] = grown(this[name], 2 * capacity);
    for (const name of ['maxSpeed', 'radius', 'neighborDist', 'timeHorizon', 'timeHorizonObst'] as const)
      this[name] = grown(this[name], capacity);
    for (const name of ['maxNeighbors', 'neighborCount'] as const) this[name] = grown(this[name], capacity);
    for (const name of ['isHero', 'ignored', 'moved'] as const) this[name] = grown(this[name], capacity);
    this.neighborDistSq = grown(this.neighborDistSq, capacity * this.neighborLimit);
    this.neighborIds = grown(this.neighborIds, capacity * this.neighborLimit);
    this.capacity = capacity;
  }

  private widenNeighbors(count: number): void {
    this.neighborLimit = count;
    this.neighborCount.fill(0);
    this.neighborDistSq = new Float64Array(this.capacity * count);
    this.neighborIds = new Int32Array(this.capacity * count);
    this.orcaLines = new Float64Array(4 * count);
    this.projectedLines = new Float64Array(4 * count);
  }

  /** Moves all agents by one step. All new velocities are computed before the first agent moves. */
  doStep(): void {
    const count = this.agents.length;
    const { ignored, position, velocity, newVelocity, moved, timeStep } = this;
    this.kdTree.buildAgentTree(count, position, this.maxNeighbors, this.isHero);
    for (let agent = 0; agent < count; agent++) {
      if (ignored[agent] === 1) continue;
      this.computeNeighbors(agent);
      this.computeNewVelocity(agent);
    }
    for (let agent = 0; agent < count; agent++) {
      if (ignored[agent] === 1) continue;
      const x = 2 * agent;
      const y = x + 1;
      moved[agent] = 1;
      velocity[x] = newVelocity[x];
      velocity[y] = newVelocity[y];
      position[x] += velocity[x] * timeStep;
      position[y] += velocity[y] * timeStep;
    }
    this.globalTime += timeStep;
  }

  /**
   * Moves fast agents, such as the soldiers on the field map, towards goal points in several moves of length 1. Before
   * the call `prefVelocity` holds the goal and `maxSpeed` the number of moves. Afterwards every `maxSpeed` is 0 and
   * `prefVelocity` holds the last move.
   */
  doStep2(): void {
    const count = this.agents.length;
    this.keepGoals();
    this.stopEndlessAgents();
    // When all moves are used up, one more step with a speed of 0 stops the agents.
    do {
      for (let agent = 0; agent < count; agent++) this.aimAtGoal(agent);
      this.doStep();
    } while (this.useUpMoves());
  }

  /** Copies the goals, because each step overwrites `prefVelocity` with the next move. */
  private keepGoals(): void {
    const { prefVelocity: goals } = this;
    const length = 2 * this.agents.length;
    if (this.prefVelocity2.length < length) this.prefVelocity2 = new Float64Array(goals.length);
    this.prefVelocity2.set(goals.subarray(0, length));
  }

  /** An agent with infinitely many moves would never arrive at its last one, so it gets none. */
  private stopEndlessAgents(): void {
    const { maxSpeed: movesLeft } = this;
    const count = this.agents.length;
    for (let agent = 0; agent < count; agent++) if (movesLeft[agent] === Infinity) movesLeft[agent] = 0;
  }

  /**
   * Takes one move from each agent that has moves left. `doStep2` uses the field `maxSpeed` for their number. Returns
   * false if no agent had any.
   */
  private useUpMoves(): boolean {
    const { maxSpeed: movesLeft } = this;
    const count = this.agents.length;
    let hadMovesLeft = false;
    for (let agent = 0; agent < count; agent++) {
      if (!(movesLeft[agent] > 0)) continue;
      hadMovesLeft = true;
      movesLeft[agent] = Math.max(0, movesLeft[agent] - 1);
    }
    return hadMovesLeft;
  }

  /** The points to which `doStep2` moves the agents. */
  private prefVelocity2 = new Float64Array(0);

  /** Sets an agent's preferred velocity for the next move: length 1, or the rest of the way if it is shorter. */
  private aimAtGoal(agent: number): void {
    const { prefVelocity2: goals, position, prefVelocity, maxSpeed: movesLeft } = this;
    let x = goals[2 * agent] - position[2 * agent];
    let y = goals[2 * agent + 1] - position[2 * agent + 1];
    const distanceSq = x * x + y * y;
    if (distanceSq > 1) {
      const distance = Math.sqrt(distanceSq);
      // An agent with 0.7 moves left moves by 0.7.
      const moveLength = movesLeft[agent] < 1 ? movesLeft[agent] : 1;
      x = (x / distance) * moveLength;
      y = (y / distance) * moveLength;
    }
    prefVelocity[2 * agent] = x;
    prefVelocity[2 * agent + 1] = y;
  }

  /** Finds the nearest agents within range, which the agent has to avoid. */
  private computeNeighbors(agent: number): void {
    const { kdTree, position, isHero, neighborDist, neighborDistSq, neighborIds } = this;
    const wanted = this.maxNeighbors[agent];
    this.neighborCount[agent] = 0;
    if (wanted <= 0) return;
    // Each agent has `neighborLimit` places in the lists of neighbours.
    const firstPlace = agent * this.neighborLimit;
    this.neighborCount[agent] = kdTree.search(
      agent,
      position,
      isHero[agent],
      neighborDist,
      wanted,
      firstPlace,
      neighborDistSq,
      neighborIds,
    );
  }

  /**
   * Computes the velocity that avoids the agent's neighbours and is nearest to its preferred one. For each neighbour, a
   * line divides all velocities into allowed and forbidden ones. The agent changes its velocity by half of what avoids
   * the collision, because the neighbour does the same.
   */
  private computeNewVelocity(agent: number): void {
    const { position, velocity, orcaLines: lines, neighborIds, radius } = this;
    const count = this.neighborCount[agent];
    const base = agent * this.neighborLimit;
    const px = position[2 * agent];
    const py = position[2 * agent + 1];
    const ownX = velocity[2 * agent];
    const ownY = velocity[2 * agent + 1];
    const perHorizon = 1 / this.timeHorizon[agent];
    const perStep = 1 / this.timeStep;

    for (let k = 0; k < count; k++) {
      const other = neighborIds[base + k];
      const x = position[2 * other] - px;
      const y = position[2 * other + 1] - py;
      const vx = ownX - velocity[2 * other];
      const vy = ownY - velocity[2 * other + 1];
      const distanceSq = x * x + y * y;
      const radii = radius[agent] + radius[other];
      let directionX: number;
      let directionY: number;
      let ux: number;
      let uy: number;
      const isApart = distanceSq > radii * radii;
      if (isApart) {
        const wx = vx - x * perHorizon;
        const wy = vy - y * perHorizon;
        const lengthSq = wx * wx + wy * wy;
        const towards = wx * x + wy * y;
        if (towards < 0 && towards * towards > radii * radii * lengthSq) {
          const length = Math.sqrt(lengthSq);
          const unitX = wx / length;
          const unitY = wy / length;
          const push = radii * perHorizon - length;
          directionX = unitY;
          directionY = -unitX;
          ux = unitX * push;
          uy = unitY * push;
        } else {
          const leg = Math.sqrt(distanceSq - radii * radii);
          const legX = x * leg - y * radii;
          const legY = x * radii + y * leg;
          if (x * wy - y * wx > 0) {
            directionX = legX / distanceSq;
            directionY = legY / distanceSq;
          } else {
            directionX = -legX / distanceSq;
            directionY = -legY / distanceSq;
          }
          const along = vx * directionX + vy * directionY;
          ux = (directionX - vx) * along;
          uy = (directionY - vy) * along;
        }
      } else {
        const wx = vx - x * perStep;
        const wy = vy - y * perStep;
        const length = Math.sqrt(wx * wx + wy * wy);
        // Two agents with the same position and velocity have no direction in which to part. Their line then excludes
        // nothing.
        const unitX = length === 0 ? 0 : wx / length;
        const unitY = length === 0 ? 0 : wy / length;
        const push = radii * perStep - length;
        directionX = unitY;
        directionY = -unitX;
        ux = unitX * push;
        uy = unitY * push;
      }
      const line = 4 * k;
      lines[line] = ownX + ux * 0.5;
      lines[line + 1] = ownY + uy * 0.5;
      lines[line + 2] = directionX;
      lines[line + 3] = directionY;
    }

    const { result, preferred: wish } = this;
    this.speedLimit[0] = this.maxSpeed[agent];
    wish[0] = this.prefVelocity[2 * agent];
    wish[1] = this.prefVelocity[2 * agent + 1];
    const failed = this.linearProgram2(lines, count, false);
    if (failed < count) this.linearProgram3(lines, count, failed);
    this.newVelocity[2 * agent] = result[0];
    this.newVelocity[2 * agent + 1] = result[1];
    if (this.moved[agent] === 1) {
      velocity[2 * agent] = result[0];
      velocity[2 * agent + 1] = result[1];
    }
  }

  // Search for the velocity that satisfies all constraint lines: it must not lie on their right.

  /**
   * Finds the best velocity on the line `index` that satisfies all earlier lines, and writes it into `result`. Returns
   * false if there is none. With `directionOpt` the best one is the farthest in the preferred direction, otherwise the
   * nearest to the preferred velocity.
   */
  private linearProgram1(lines: Float64Array, index: number, directionOpt: boolean): boolean {
    const { result, preferred } = this;
    const limit = this.speedLimit[0];
    const pointX = lines[4 * index];
    const pointY = lines[4 * index + 1];
    const directionX = lines[4 * index + 2];
    const directionY = lines[4 * index + 3];

    // Velocities within the speed limit form a circle. The line is inside it from `begin` to `end`, which are distances
    // from the line's point.
    const middle = -(pointX * directionX + pointY * directionY);
    const halfChordSq = middle * middle + limit * limit - (pointX * pointX + pointY * pointY);
    const isOutsideCircle = halfChordSq < 0;
    if (isOutsideCircle) return false;
    const halfChord = Math.sqrt(halfChordSq);
    let begin = middle - halfChord;
    let end = middle + halfChord;

    // Each earlier line crosses this one and forbids the part behind the crossing or the part before it.
    for (let other = 0; other < 4 * index; other += 4) {
      const otherDirectionX = lines[other + 2];
      const otherDirectionY = lines[other + 3];
      const turn = directionX * otherDirectionY - directionY * otherDirectionX;
      const offset = otherDirectionX * (pointY - lines[other + 1]) - otherDirectionY * (pointX - lines[other]);
      const isParallel = Math.abs(turn) <= EPSILON;
      const liesOnForbiddenSide = isParallel && offset < 0;
      if (liesOnForbiddenSide) return false;
      if (isParallel) continue;
      const crossing = offset / turn;
      const forbidsPartBehind = turn > 0;
      if (forbidsPartBehind) end = Math.min(end, crossing);
      else begin = Math.max(begin, crossing);
      if (begin > end) return false;
    }

    const nearest = directionX * (preferred[0] - pointX) + directionY * (preferred[1] - pointY);
    const farthest = preferred[0] * directionX + preferred[1] * directionY > 0 ? end : begin;
    const best = directionOpt ? farthest : Math.min(Math.max(nearest, begin), end);
    result[0] = pointX + directionX * best;
    result[1] = pointY + directionY * best;
    roundDown(result);
    return true;
  }

  /**
   * Finds the best velocity for all lines, each of which prevents the collision with one neighbour: begins with the
   * preferred velocity, and moves it onto each line that it violates. Returns the index of the first line that cannot
   * be satisfied, or `count` if there is none.
   */
  private linearProgram2(lines: Float64Array, count: number, directionOpt: boolean): number {
    const { result } = this;
    this.beginWithPreferred(directionOpt);
    for (let index = 0; index < count; index++) {
      if (!isViolated(lines, index, result)) continue;
      const wasMovedToLine = this.linearProgram1(lines, index, directionOpt);
      if (wasMovedToLine) continue;
      // `result` was rounded before, and this can lower it by another hundredth. Battle results depend on it.
      roundDown(result);
      return index;
    }
    return count;
  }

  /**
   * Sets `result` to the preferred velocity, within the speed limit. With `isDirection`, `preferred` is only a
   * direction of length 1, in which the agent moves at the speed limit.
   */
  private beginWithPreferred(isDirection: boolean): void {
    const { result, preferred } = this;
    const limit = this.speedLimit[0];
    const lengthSq = preferred[0] * preferred[0] + preferred[1] * preferred[1];
    if (isDirection) {
      result[0] = preferred[0] * limit;
      result[1] = preferred[1] * limit;
    } else if (lengthSq > limit * limit) {
      const length = Math.sqrt(lengthSq);
      result[0] = (preferred[0] / length) * limit;
      result[1] = (preferred[1] / length) * limit;
    } else {
      result[0] = preferred[0];
      result[1] = preferred[1];
    }
    roundDown(result);
  }

  /**
   * Finds the velocity that violates the lines least, if they cannot all be satisfied. `begin` is the first line that
   * `linearProgram2` could not satisfy.
   *
   * `distance` is how much the result violates the worst line so far. For each line that is violated more, the earlier
   * lines are replaced by those on which both lines are violated equally (`projected`), and the best velocity is
   * searched again.
   */
  private linearProgram3(lines: Float64Array, count: number, begin: number): void {
    const { projectedLines: projected, result, preferred: wish } = this;
    let distance = 0;
    for (let index = begin; index < count; index++) {
      const line = 4 * index;
      const px = lines[line];
      const py = lines[line + 1];
      const dx = lines[line + 2];
      const dy = lines[line + 3];
      if (!(dx * (py - result[1]) - dy * (px - result[0]) > distance)) continue;
      let size = 0;
      for (let other = 0; other < line; other += 4) {
        const ex = lines[other + 2];
        const ey = lines[other + 3];
        const determinant = dx * ey - dy * ex;
        let x: number;
        let y: number;
        if (Math.abs(determinant) <= EPSILON) {
          if (dx * ex + dy * ey > 0) continue;
          x = (px + lines[other]) * 0.5;
          y = (py + lines[other + 1]) * 0.5;
        } else {
          const t = (ex * (py - lines[other + 1]) - ey * (px - lines[other])) / determinant;
          x = px + dx * t;
          y = py + dy * t;
        }
        const turnX = ex - dx;
        const turnY = ey - dy;
        const length = Math.sqrt(turnX * turnX + turnY * turnY);
        projected[size] = x;
        projected[size + 1] = y;
        projected[size + 2] = length === 0 ? 0 : turnX / length;
        projected[size + 3] = length === 0 ? 0 : turnY / length;
        size += 4;
      }
      const keptX = result[0];
      const keptY = result[1];
      wish[0] = -dy;
      wish[1] = dx;
      if (this.linearProgram2(projected, size >> 2, true) < size >> 2) {
        result[0] = keptX;
        result[1] = keptY;
        roundDown(result);
      }
      distance = dx * (py - result[1]) - dy * (px - result[0]);
    }
  }
}

/** Rounds a velocity down to hundredths. Battle results depend on this. */
function roundDown(velocity: Float64Array): void {
  velocity[0] = Math.floor(velocity[0] * 100) / 100;
  velocity[1] = Math.floor(velocity[1] * 100) / 100;
}

/** Whether a velocity lies on the forbidden side of a line. */
function isViolated(lines: Float64Array, index: number, velocity: Float64Array): boolean {
  const pointX = lines[4 * index];
  const pointY = lines[4 * index + 1];
  const directionX = lines[4 * index + 2];
  const directionY = lines[4 * index + 3];
  return directionX * (pointY - velocity[1]) - directionY * (pointX - velocity[0]) > 0;
}
