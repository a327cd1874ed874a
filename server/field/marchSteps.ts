import { cellCentre } from '../../src/fieldmap/grid';
import { distanceBetween } from '../../src/fieldmap/marches/ways';
import { tryStep, snapshotAll } from '../core/atOnce';
import type { GameServer } from '../core/GameServer';
import { TREASURE } from './land';
import { healthOf, type March, Next } from './March';
import { MarchStatus } from '../../src/fieldmap/rules';
import { marchesOn } from './marches';
import { saveMarch } from './marchUpdates';
import { usePotionIfWeak } from './potions';
import { rulesOf } from './marchRules';
import { walk, turnBack } from './marchWays';
import { meetOthers } from './encounters';

// The course of a march on a field map. `marchWays` sends it to a target. Its status ends at `until`: each second,
// `runDueSteps` calls `endStep` for the marches whose status is over, and the next status begins. At the target, the
// march first fights the march that holds the cell (`encounters`). Then it does what the rules of the map say
// (`marchRules`): on the treasure map, `landSteps` lets it gather, search or hunt. Clients show each fight for some
// seconds, before `continueAfterFight` sends the march on or home.

/** Seconds after which `endStep` is tried again for a march if it has thrown an error. */
const SECONDS_TO_RETRY = 60;

/**
 * Calls `endStep` for all marches whose status is over, in the order of time, also for the time in which the server was
 * stopped.
 */
export function runDueSteps(server: GameServer, map: number): void {
  const { now } = server;
  const isDue = ({ until }: March) => until > 0 && until <= now;
  const dueMarches = () =>
    Object.values(marchesOn(server, map))
      .filter(isDue)
      .sort((a, b) => a.until - b.until);
  // The next status of a march may be over, too.
  for (let marches = dueMarches(); marches.length; marches = dueMarches())
    for (const march of marches) {
      // An earlier march of this round may have changed this one, for example by a fight.
      const hasFailed = isDue(march) && !tryStep(server, () => endStep(server, march));
      if (hasFailed) saveMarch(server, march, { until: now + SECONDS_TO_RETRY });
    }
}

/** Ends the current status of a march, such as a fight or the way to its target, and begins the next one. */
function endStep(server: GameServer, march: March): void {
  // Keeps the state of the march, so that a failed step can restore it.
  snapshotAll(march);
  // The next status begins when this one was over, which may have been while the server was stopped.
  const now = march.until;
  switch (march.status) {
    case MarchStatus.RETURNS:
      rulesOf(march).comeHome(server, march, now);
      return;
    case MarchStatus.MOVES:
      rulesOf(march).arrive(server, march, now);
      return;
    case MarchStatus.FIGHTS:
      continueAfterFight(server, march, now);
      return;
    default:
      // The march has gathered, searched or waited at its target.
      rulesOf(march).finish(server, march, now);
  }
}

/** Clients have shown a march's fight: it returns home, resumes its pursuit or does its errand at its target. */
function continueAfterFight(server: GameServer, march: March, now: number): void {
  const goesHome = march.next === Next.GO_HOME;
  if (march.map === TREASURE) usePotionIfWeak(server, march, goesHome);
  const isBeaten = !healthOf(march);
  if (goesHome || isBeaten) {
    turnBack(server, march, now);
    return;
  }
  if (march.follows) {
    meetOthers(server, march, now);
    return;
  }

  // The fight may have taken place on the way to the target.
  const target = cellCentre(march.target.x, march.target.y);
  const isAtTarget = distanceBetween(march.at, target) < 1;
  if (isAtTarget) rulesOf(march).arrive(server, march, now);
  else if (!walk(server, march, target, now)) turnBack(server, march, now);
}
