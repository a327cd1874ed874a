import { DAY, midnight } from '../../src/core/day';
import { inPhase, phaseAt, planEnd, planStart } from '../../src/events/kingMissionRules';
import type { GameServer } from '../core/GameServer';
import { type Row, table } from '../core/tables';

// The seasons of the king's missions. Each has a plan, a row of `KING_MISSION_PLAN`, which says what counts. The plans
// take turns, and after the last one the first begins again. `phase` is the number of this cycle, from 0: later cycles
// can have other missions.

type Plan = Row<'KING_MISSION_PLAN'>;

type Clock = Pick<GameServer, 'now' | 'openedAt'>;

export const plans = (): Plan[] => [...table('KING_MISSION_PLAN').values()];

export interface Season {
  plan: Plan;
  phase: number;
  start: number;
  end: number;
}

/** The season of missions that is running, or the next one. */
export function seasonOf({ now, openedAt }: Clock): Season {
  const opening = midnight(openedAt);
  const phase = phaseAt(plans(), Math.floor((now - opening) / DAY));
  const seasons = plans().map((plan) => {
    const start = planStart(plan, phase, opening);
    return { plan, phase, start, end: planEnd(plans(), start) };
  });
  return seasons.find(({ end }) => now < end) ?? seasons.at(-1)!;
}

export const isRunning = ({ start, end }: Season, now: number) => start <= now && now < end;
const missionsOf = (type: number) => [...table('KING_MISSION').values()].filter((mission) => mission.type === type);
export const goalsOf = ({ plan, phase }: Pick<Season, 'plan' | 'phase'>) => missionsOf(inPhase(plan.stype, phase));
export const ownMissionsOf = ({ plan, phase }: Pick<Season, 'plan' | 'phase'>) =>
  missionsOf(inPhase(plan.ptype, phase));

export const elapsedShare = ({ start, end }: Season, now: number) =>
  Math.min(1, Math.max(0, (now - start) / (end - start)));
