import type { Simulator } from './Simulator';
import type { Vec2 } from './Vector';

/**
 * An agent of a simulator. Its numbers are in the simulator's arrays; callers read and change them through this class
 * between steps. `position`, `velocity` and `prefVelocity` are views: writing into them changes the agent.
 */
export class Agent {
  private positionView: Float64Array | undefined;
  private velocityView: Float64Array | undefined;
  private prefVelocityView: Float64Array | undefined;

  constructor(
    readonly sim: Simulator,
    readonly id: number,
  ) {}

  get position(): Vec2 {
    if (this.positionView?.buffer !== this.sim.position.buffer) this.positionView = this.pairOf(this.sim.position);
    return this.positionView!;
  }
  set position(value: Vec2) {
    this.setPosition(value[0], value[1]);
  }
  get x(): number {
    return this.sim.position[2 * this.id];
  }
  get y(): number {
    return this.sim.position[2 * this.id + 1];
  }
  setPosition(x: number, y: number): void {
    this.sim.position[2 * this.id] = x;
    this.sim.position[2 * this.id + 1] = y;
  }

  get velocity(): Vec2 {
    if (this.velocityView?.buffer !== this.sim.velocity.buffer) this.velocityView = this.pairOf(this.sim.velocity);
    return this.velocityView!;
  }
  set velocity(value: Vec2) {
    this.sim.velocity[2 * this.id] = value[0];
    this.sim.velocity[2 * this.id + 1] = value[1];
  }

  /** The velocity that the agent would like to have. For `doStep2`, the point that it moves to. */
  get prefVelocity(): Vec2 {
    if (this.prefVelocityView?.buffer !== this.sim.prefVelocity.buffer)
      this.prefVelocityView = this.pairOf(this.sim.prefVelocity);
    return this.prefVelocityView!;
  }
  set prefVelocity(value: Vec2) {
    this.setPrefVelocity(value[0], value[1]);
  }
  setPrefVelocity(x: number, y: number): void {
    this.sim.prefVelocity[2 * this.id] = x;
    this.sim.prefVelocity[2 * this.id + 1] = y;
  }

  get maxSpeed(): number {
    return this.sim.maxSpeed[this.id];
  }
  set maxSpeed(value: number) {
    this.sim.maxSpeed[this.id] = value;
  }
  get radius(): number {
    return this.sim.radius[this.id];
  }
  set radius(value: number) {
    this.sim.radius[this.id] = value;
  }
  get neighborDist(): number {
    return this.sim.neighborDist[this.id];
  }
  set neighborDist(value: number) {
    this.sim.neighborDist[this.id] = value;
  }
  /** Most neighbours that the agent avoids. With 0 it avoids no agent, and no agent avoids it. */
  get maxNeighbors(): number {
    return this.sim.maxNeighbors[this.id];
  }
  set maxNeighbors(value: number) {
    this.sim.setMaxNeighbors(this.id, value);
  }
  get timeHorizon(): number {
    return this.sim.timeHorizon[this.id];
  }
  set timeHorizon(value: number) {
    this.sim.timeHorizon[this.id] = value;
  }
  get timeHorizonObst(): number {
    return this.sim.timeHorizonObst[this.id];
  }
  set timeHorizonObst(value: number) {
    this.sim.timeHorizonObst[this.id] = value;
  }
  /** "hero" agents avoid only each other, "army" agents avoid all agents. */
  get type(): string {
    return this.sim.isHero[this.id] ? 'hero' : 'army';
  }
  set type(value: string) {
    this.sim.isHero[this.id] = value === 'hero' ? 1 : 0;
  }
  /** An ignored agent is neither computed nor moved. */
  get ignore(): boolean {
    return this.sim.ignored[this.id] === 1;
  }
  set ignore(value: boolean) {
    this.sim.ignored[this.id] = value ? 1 : 0;
  }

  /** Takes the agent out of the simulation, such as that of a dead unit: it stands still and no agent avoids it. */
  disable(): void {
    this.maxSpeed = 0;
    this.maxNeighbors = 0;
    this.ignore = true;
  }

  /** The neighbours of the last step as pairs of squared distance and agent, nearest first. */
  get agentNeighbors(): [number, Agent][] {
    return this.sim.neighborsOf(this.id);
  }

  private pairOf(values: Float64Array): Float64Array {
    return values.subarray(2 * this.id, 2 * this.id + 2);
  }
}
