import { checkReport } from '../../src/battle/rules';
import { type BattleOutcome, runBattle } from '../../src/battle/sim/runBattle';
import type { BattleSetup } from '../../src/battle/sim/types';
import { reportError } from '../core/complain';
import type { Player } from '../core/Player';
import { tables } from './battleSetup';

// Computes how battles end. Clients show their players' battles and report the result, but only that of the server
// counts.

/**
 * Computes the result of a battle that the server decides. If a `viewer` watches the battle, it can raise his record
 * `jointStrikes`.
 */
export function simulateBattle(setup: BattleSetup, viewer?: Player): BattleOutcome {
  const outcome = runBattle(setup, tables);
  if (viewer) keepRecord(viewer, outcome);
  return outcome;
}

/**
 * Computes the result of a battle whose end a client reports. Only this result counts, since a client could report
 * anything. A different report is logged.
 */
export function checkedOutcome(player: Player, setup: BattleSetup, star: number, validStr: string): BattleOutcome {
  const { accepted, outcome } = checkReport(setup, tables, star, validStr);
  if (!accepted)
    reportError(
      'Battles end otherwise than clients report, such as',
      `${setup.mask}: ${star} stars reported, ${outcome.star} found`,
      console.warn,
    );
  keepRecord(player, outcome);
  return outcome;
}

/** Highest damage that the player's heroes have done together in one battle. */
export const jointStrikes = (player: Player): { best: number } => player.slice('jointStrikes', () => ({ best: 0 }));

function keepRecord(player: Player, { assist }: BattleOutcome): void {
  const record = jointStrikes(player);
  record.best = Math.max(record.best, assist);
}
