import { SysGameConfig } from '../core/SysGameConfig';
import { stage } from '../engine/Stage';
import type { Agent } from '../battle/sim/rvo/Agent';
import { Simulator } from '../battle/sim/rvo/Simulator';
import type { MarchingClass } from './MarchingClass';
import type { Point } from './grid';

/** Number of neighbours that a soldier avoids while he is near his place in the formation. */
const MaxNeighbors = 5;
const MyArmyHorizon = 5;
const NoMyArmyHorizon = 5;
const RADIUS = 15;
const NEIGHBOR_DIST = 55;
/**
 * Soldiers of marches that are faster than this (in pixels a frame) are not simulated: they are always at their places
 * in the formation.
 */
export const ROVMaxSpeed = 5;
/** With this many soldiers in view, soldiers no longer avoid each other, because the simulation would take too long. */
const MAX_SIMULATED_SOLDIERS = 180;
/**
 * Distances in pixels between a soldier and his place in the formation. Beyond `FAR_FROM_PLACE` he stops avoiding other
 * soldiers, so that he can return. Within `NEAR_PLACE` he avoids them again.
 */
const FAR_FROM_PLACE = 100;
const NEAR_PLACE = 20;
/**
 * Coordinates from which unused soldiers are placed, far from the map. Each soldier gets a different point, because the
 * search for neighbours cannot handle equal points.
 */
const OUTSIDE = -999;

interface Soldier {
  agent: Agent;
  march: MarchingClass;
  /**
   * Whether a soldier of another march is near. If so, this soldier heads for the end of the route segment instead of
   * his place in the formation.
   */
  isFollow: boolean;
}

/** Simulates soldiers, so that different marches avoid each other instead of overlapping. */
export class Crowd {
  private readonly sim = new Simulator(1, 80, 10, 10, 10, 20, 0.5, [0, 0]);
  private readonly soldiers = new Map<MarchingClass, Soldier[]>();
  private readonly HideRovAgentArr: Agent[] = [];
  private readonly ShowRovAgentArr = new Map<Agent, Soldier>();

  get size(): number {
    return this.ShowRovAgentArr.size;
  }

  /** Moves the soldiers of all marches in view by one frame. */
  step(marches: readonly MarchingClass[]): void {
    const framesPerSecond = Math.floor(1000 / stage.lastFrameMs);
    for (const march of this.soldiers.keys()) if (!marches.includes(march)) this.release(march);
    for (const march of marches) this.steer(march, march.speed / framesPerSecond);
    if (!SysGameConfig.getFrameLag(1) && this.size < MAX_SIMULATED_SOLDIERS) {
      this.sim.doStep2();
      for (const soldier of this.ShowRovAgentArr.values())
        soldier.isFollow = soldier.agent.agentNeighbors.some(([, other]) => {
          const neighbour = this.ShowRovAgentArr.get(other);
          return !!neighbour && neighbour.march !== soldier.march;
        });
    } else {
      for (const { agent } of this.ShowRovAgentArr.values()) walkStraight(agent);
    }
  }

  placesOf(march: MarchingClass): readonly { agent: Agent }[] {
    return this.soldiers.get(march) ?? [];
  }

  private steer(march: MarchingClass, speed: number): void {
    const places = march.getArmyPosArr();
    const ends = march.getArmyEndPosArr();
    let soldiers = this.soldiers.get(march);
    if (!soldiers) this.soldiers.set(march, (soldiers = []));
    while (soldiers.length > march.ArmyShowNum) this.removeRovAgent(soldiers.pop()!);
    while (soldiers.length < march.ArmyShowNum) {
      const i = soldiers.length;
      const standsReady = march.IsAddLayer || march.getMarchIsAtk(true);
      soldiers.push(
        this.getRovAgent(march, standsReady ? places[i] : { x: march.CurrPos.x + i, y: march.CurrPos.y + i }),
      );
    }
    soldiers.forEach((soldier, i) => {
      const { agent } = soldier;
      const place = places[i];
      // After a frame of more than a second, `speed` is Infinity or NaN. The negated comparison is true for NaN too.
      if (!(speed <= ROVMaxSpeed)) {
        agent.maxNeighbors = agent.maxSpeed = 0;
        agent.setPosition(place.x, place.y);
        agent.setPrefVelocity(place.x, place.y);
        return;
      }
      const goal = soldier.isFollow ? ends[i] : place;
      agent.setPrefVelocity(goal.x, goal.y);
      agent.maxSpeed = soldier.isFollow ? speed : 2 * speed;
      const off = Math.hypot(place.x - agent.x, place.y - agent.y);
      if (off > FAR_FROM_PLACE) agent.maxNeighbors = 0;
      else if (off < NEAR_PLACE) agent.maxNeighbors = MaxNeighbors;
    });
    march.IsAddLayer = false;
  }

  private getRovAgent(march: MarchingClass, { x, y }: Point): Soldier {
    const agent = this.HideRovAgentArr.pop() ?? this.sim.agents[this.sim.addAgent([x, y])];
    agent.setPosition(x, y);
    Object.assign(agent, {
      type: 'army',
      radius: RADIUS,
      neighborDist: NEIGHBOR_DIST,
      maxNeighbors: 0,
      timeHorizon: march.IsMy() ? MyArmyHorizon : NoMyArmyHorizon,
      timeHorizonObst: NoMyArmyHorizon,
    });
    const soldier = { agent, march, isFollow: false };
    this.ShowRovAgentArr.set(agent, soldier);
    return soldier;
  }

  private release(march: MarchingClass): void {
    for (const soldier of this.soldiers.get(march) ?? []) this.removeRovAgent(soldier);
    this.soldiers.delete(march);
  }

  private removeRovAgent({ agent }: Soldier): void {
    this.ShowRovAgentArr.delete(agent);
    agent.maxNeighbors = agent.maxSpeed = 0;
    agent.setPosition(OUTSIDE - 100 * agent.id, OUTSIDE);
    agent.setPrefVelocity(agent.x, agent.y);
    this.HideRovAgentArr.push(agent);
  }
}

function walkStraight(agent: Agent): void {
  const { 0: goalX, 1: goalY } = agent.prefVelocity;
  const dx = goalX - agent.x;
  const dy = goalY - agent.y;
  const length = Math.sqrt(dx * dx + dy * dy);
  const share = length > agent.maxSpeed ? agent.maxSpeed / length : 1;
  // A maximum speed of 0 means that `steer` has already put the soldier at his place.
  if (agent.maxSpeed) agent.setPosition(agent.x + dx * share, agent.y + dy * share);
}
