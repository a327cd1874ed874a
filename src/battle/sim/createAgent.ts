import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import type { BattleUnitData } from './BattleUnitData';
import type { Agent } from './rvo/Agent';
import type { Simulator } from './rvo/Simulator';

// How the units avoid each other: only those within this distance in pixels, only the nearest ones, and only if they
// would collide within so many steps.
const HERO_NEIGHBOR_DISTANCE = 80;
const SOLDIER_NEIGHBOR_DISTANCE = 40;
const MOST_NEIGHBORS = 6;
const TIME_HORIZON = 5;

/** Creates the agent that moves a unit. If the unit has a target, the agent begins to walk towards it. */
export function createAgent(sim: Simulator, unit: BattleUnitData, target: BattleUnitData | undefined): Agent {
  const isHero = unit.type === BattleConfig.UNIT_TYPE_HERO;
  const defaultVelocity = undefined;
  const id = sim.addAgent(
    [unit.x, unit.y],
    isHero ? HERO_NEIGHBOR_DISTANCE : SOLDIER_NEIGHBOR_DISTANCE,
    MOST_NEIGHBORS,
    TIME_HORIZON,
    TIME_HORIZON,
    unit.radius,
    unit.spdframe,
    defaultVelocity,
    isHero ? 'hero' : 'army',
  );
  const agent = sim.agents[id];
  // Units that died in an earlier wave must not block others.
  if (!unit.alive) agent.disable();
  if (!target) return agent;

  const distance = BattleFormula.calcDistance(unit.x, unit.y, target.x, target.y);
  const [dx, dy] = [target.x - unit.x, target.y - unit.y];
  if (distance > 0) agent.setPrefVelocity((dx / distance) * unit.spdframe, (dy / distance) * unit.spdframe);
  return agent;
}
