import { SysGameConfig } from '../../core/SysGameConfig';
import { stage } from '../../engine/Stage';
import type { Agent } from '../../battle/sim/rvo/Agent';
import { Simulator } from '../../battle/sim/rvo/Simulator';
import type { MarchingClass } from './MarchingClass';
import type { Point } from '../grid';
import { storeOf } from '../shownMap';

// On a field map, soldiers walk around the hero of each march. Each soldier has a place in the formation of his march.
// Where two marches meet, their soldiers avoid each other instead of overlapping.
//
// `moveSoldiers` runs in each frame. Every march in view gets as many soldiers as it should show, every soldier gets a
// goal, and then all of them take a step. The map draws them where `placesOf` says.

/** Number of neighbours that a soldier avoids while he is near his place in the formation. */
const MaxNeighbors = 5;
/** How many frames before a collision the soldiers of the player, and those of all others, begin to avoid it. */
const MyArmyHorizon = 5;
const NoMyArmyHorizon = 5;
const RADIUS = 15;
const NEIGHBOR_DIST = 55;
/**
 * Soldiers of marches that are faster than this (in pixels a frame) are not simulated: they are always at their places
 * in the formation.
 */
export const ROVMaxSpeed = 5;
/** Soldiers avoid each other only if the frames of this many last seconds were fast enough. */
const SECONDS_OF_FRAMES = 1;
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
  /** The soldier in the simulator, with his position and goal. */
  agent: Agent;
  march: MarchingClass;
  /**
   * Whether a soldier of another march is near. If so, this soldier heads for the end of the route segment instead of
   * his place in the formation.
   */
  isFollow: boolean;
}

/** Moves the soldiers of all marches in view. */
export class Crowd {
  /** One step is one frame. The other values are defaults, which `getRovAgent` replaces for each soldier. */
  private readonly sim = new Simulator(1, 80, 10, 10, 10, 20, 0.5, [0, 0]);
  private readonly soldiers = new Map<MarchingClass, Soldier[]>();
  /** Agents without a soldier. The simulator cannot remove agents, so they are kept outside the map. */
  private readonly HideRovAgentArr: Agent[] = [];
  /** The soldiers of all marches in view, by their agent. */
  private readonly ShowRovAgentArr = new Map<Agent, Soldier>();

  get size(): number {
    return this.ShowRovAgentArr.size;
  }

  /**
   * Moves the soldiers of all marches in view by one frame. They avoid each other if there is time for it. Otherwise they
   * walk straight to their goals.
   */
  moveSoldiers(marches: readonly MarchingClass[]): void {
    for (const [march, soldiers] of this.soldiers)
      if (!marches.includes(march)) {
        // The march has left the view.
        for (const soldier of soldiers) this.removeRovAgent(soldier);
        this.soldiers.delete(march);
      }
    for (const march of marches) this.steer(march);

    const isFastEnough = !SysGameConfig.getFrameLag(SECONDS_OF_FRAMES) && this.size < MAX_SIMULATED_SOLDIERS;
    if (isFastEnough) {
      // The simulator moves all soldiers. Those near another march then leave their formation.
      this.sim.doStep2();
      for (const soldier of this.ShowRovAgentArr.values()) soldier.isFollow = this.isNearOtherMarch(soldier);
    } else for (const { agent } of this.ShowRovAgentArr.values()) walkStraight(agent);
  }

  /** The soldiers of a march. Their `agent` has their position. */
  placesOf(march: MarchingClass): readonly { agent: Agent }[] {
    return this.soldiers.get(march) ?? [];
  }

  /** Whether one of the neighbours that the soldier has just avoided belongs to another march. */
  private isNearOtherMarch({ agent, march }: Soldier): boolean {
    return agent.agentNeighbors.some(([, neighbour]) => {
      const other = this.ShowRovAgentArr.get(neighbour);
      return !!other && other.march !== march;
    });
  }

  /**
   * Gives each soldier of a march his goal for the next frame. Soldiers of a very fast march do not walk: they are always
   * at their places in the formation.
   */
  private steer(march: MarchingClass): void {
    // In pixels a frame. After a frame of more than a second, the march counts as very fast.
    const framesPerSecond = Math.floor(1000 / stage.lastFrameMs);
    const speed = framesPerSecond ? march.speed / framesPerSecond : Infinity;
    const isTooFast = speed > ROVMaxSpeed;
    const places = march.getArmyPosArr();
    // Soldiers near another march head for these places instead of keeping the formation.
    const placesAtEndOfSegment = march.getArmyEndPosArr();
    this.soldiersOf(march, places).forEach((soldier, i) => {
      if (isTooFast) keepAt(places[i], soldier.agent);
      else setGoal(soldier, places[i], placesAtEndOfSegment[i], speed);
    });
    // From now on, the march is no longer new in view: soldiers who are added start at their hero.
    march.IsAddLayer = false;
  }

  /**
   * The soldiers of a march, after adding or removing some until there are `ArmyShowNum`. `places`: their places in the
   * formation.
   */
  private soldiersOf(march: MarchingClass, places: readonly Point[]): Soldier[] {
    const soldiers = storeOf(this.soldiers, march, () => []);
    const { ArmyShowNum: soldierCount } = march;
    while (soldiers.length > soldierCount) this.removeRovAgent(soldiers.pop()!);
    while (soldiers.length < soldierCount) {
      const index = soldiers.length;
      // A march that has just come into view, or fights, is in formation at once. Otherwise new soldiers start at their
      // hero. Each of them gets another point, because the search for neighbours cannot handle equal points.
      const startsInFormation = march.IsAddLayer || march.getMarchIsAtk(true);
      const { x, y } = march.CurrPos;
      const start = startsInFormation ? places[index] : { x: x + index, y: y + index };
      soldiers.push(this.getRovAgent(march, start));
    }
    return soldiers;
  }

  /** Puts a soldier of a march at a point of the map. Reuses an unused agent of the simulator if there is one. */
  private getRovAgent(march: MarchingClass, { x, y }: Point): Soldier {
    const agent = this.HideRovAgentArr.pop() ?? this.sim.agents[this.sim.addAgent([x, y])];
    agent.setPosition(x, y);
    Object.assign(agent, {
      type: 'army',
      radius: RADIUS,
      neighborDist: NEIGHBOR_DIST,
      // The soldier avoids nobody until `setGoal` finds him near his place.
      maxNeighbors: 0,
      timeHorizon: march.IsMy() ? MyArmyHorizon : NoMyArmyHorizon,
      timeHorizonObst: NoMyArmyHorizon,
    });
    const soldier = { agent, march, isFollow: false };
    this.ShowRovAgentArr.set(agent, soldier);
    return soldier;
  }

  private removeRovAgent({ agent }: Soldier): void {
    this.ShowRovAgentArr.delete(agent);
    keepAt({ x: OUTSIDE - 100 * agent.id, y: OUTSIDE }, agent);
    this.HideRovAgentArr.push(agent);
  }
}

/** Puts a soldier at a point. With speed 0, the simulator leaves him there. */
function keepAt({ x, y }: Point, agent: Agent): void {
  agent.maxNeighbors = agent.maxSpeed = 0;
  agent.setPosition(x, y);
  agent.setPrefVelocity(x, y);
}

/**
 * Lets a soldier walk to his `place` in the formation. Near another march he does not keep the formation: he heads for
 * `placeAtEnd`, his place at the end of the route segment. `speed`: that of the march.
 */
function setGoal({ agent, isFollow: isNearOtherMarch }: Soldier, place: Point, placeAtEnd: Point, speed: number): void {
  const goal = isNearOtherMarch ? placeAtEnd : place;
  agent.setPrefVelocity(goal.x, goal.y);
  // Twice the march's speed, so that a soldier who was left behind reaches his place.
  agent.maxSpeed = isNearOtherMarch ? speed : 2 * speed;

  // Far from his place, a soldier avoids nobody, so that he can return there. Near his place he avoids others again.
  // Between these two distances nothing changes.
  const distanceToPlace = Math.hypot(place.x - agent.x, place.y - agent.y);
  if (distanceToPlace > FAR_FROM_PLACE) agent.maxNeighbors = 0;
  else if (distanceToPlace < NEAR_PLACE) agent.maxNeighbors = MaxNeighbors;
}

/** Moves a soldier towards his goal by one frame, without avoiding others. */
function walkStraight(agent: Agent): void {
  const { maxSpeed, prefVelocity: goal } = agent;
  // 0 for the soldiers of very fast marches, which do not walk.
  if (!maxSpeed) return;
  const dx = goal[0] - agent.x;
  const dy = goal[1] - agent.y;
  const distance = Math.sqrt(dx * dx + dy * dy);
  // The part of the distance that he walks in this frame.
  const share = distance > maxSpeed ? maxSpeed / distance : 1;
  agent.setPosition(agent.x + dx * share, agent.y + dy * share);
}
