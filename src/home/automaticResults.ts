import { splitList } from '../core/splitList';
import { BuildData } from './BuildData';
import { Obstacle } from './rules';
import { BuildCell } from './city/BuildCell';

/**
 * Pages of a result's controller "c_result". The pages after `RUNNING` are for the obstacles, in the order of
 * `Obstacle`.
 */
enum Outcome {
  BUILT,
  RUNNING,
}

/** A level that automatic building has built, is building now, or could not build. */
export interface AutomaticResult {
  land: number;
  build: number;
  levelBefore: number;
  levelAfter: number;
  outcome: number;
}

/** Whether something prevented the construction, for example missing resources. */
export const hasFailed = ({ outcome }: AutomaticResult) => outcome > Outcome.RUNNING;

/**
 * Reads the log of automatic building, "plot:building:obstacle:level before:level after,…". The newest entry is first.
 */
export function readLog(): AutomaticResult[] {
  return splitList(BuildData.m_strAutoCreateLog)
    .map((entry) => {
      const [land, build, obstacle, levelBefore, levelAfter] = entry.split(':').map(Number);
      const outcome = obstacle === Obstacle.NONE ? Outcome.BUILT : Outcome.RUNNING + obstacle;
      return { land, build, levelBefore, levelAfter, outcome };
    })
    .reverse();
}

export function runningResult({ landID, id, level }: BuildCell): AutomaticResult {
  return { land: landID, build: id, levelBefore: level, levelAfter: level + 1, outcome: Outcome.RUNNING };
}

/**
 * Whether an entry of the log is about a level that is still being built: it is in the log from the start of the work.
 */
export function isStillBuilt(entry: AutomaticResult, constructions: readonly BuildCell[]): boolean {
  const isAboutEntry = ({ landID, level }: BuildCell) => landID === entry.land && level < entry.levelAfter;
  return !hasFailed(entry) && constructions.some(isAboutEntry);
}
