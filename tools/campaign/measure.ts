import { battleRands, npcTeam } from '../../src/battle/rules';
import { runBattle } from '../../src/battle/sim/runBattle';
import type { BattleSetup } from '../../src/battle/sim/types';
import { battleTables } from '../../src/battle/testing/sampleBattle';
import { BattleType } from '../../src/core/BattleType';
import { SOLDIERS_FACTOR } from '../../src/worldmap/rules';
import { defendersOf } from '../../server/campaign/campaignBattles';
import type { Tester } from './testers';

// Finds the strongest team that players still beat, by fighting battles.

/** Players need this many times the power that a stage shows. */
const POWER_MARGIN = 1.1;

const WIN_RATE = 0.9;
/** Number of simulated players who fight each team: those whose power is nearest to that of the stage. */
const TESTERS_PER_STAGE = 12;
/** Each tester fights a team once with each of these numbers, which give the battle other random numbers. */
const LUCKS = [0, 1, 2];
/** Largest error of a measured strength, as a share of the players' power. */
const PRECISION = 0.01;

/** Columns that this tool writes for each stage (battle) of the campaign. */
export interface Opponents {
  power_show: number;
  strength: number;
}

export interface Stage {
  id: number;
  /** Power in thousands with which players win this stage. */
  needed: number;
}

/** The power that the game shows for a stage, from the needed power in thousands. Rounded to hundreds. */
export const shownAt = (needed: number) => 100 * Math.round((10 * needed) / POWER_MARGIN);

/** The players whose power was once nearest to the needed one, each with the team that he had then. */
function testersFor(neededPower: number, teamsOfPlayers: readonly Tester[][]): Tester[] {
  const powerGap = ({ power }: Tester) => Math.abs(power - neededPower);
  return teamsOfPlayers
    .map((teams) => teams.reduce((best, team) => (powerGap(team) < powerGap(best) ? team : best)))
    .sort((a, b) => powerGap(a) - powerGap(b))
    .slice(0, TESTERS_PER_STAGE);
}

/**
 * Finds the strongest team that players with the needed power still beat. `testerShare` is the power of the testers, as a
 * share of the needed power.
 */
export function measureOpponents(stage: Stage, teamsOfPlayers: readonly Tester[][], testerShare = 1): Opponents {
  const { id, needed: neededThousands } = stage;
  const testers = testersFor(1000 * neededThousands, teamsOfPlayers);
  const power_show = shownAt(neededThousands);
  // Both percentages refer to the power that the stage shows. Players need `POWER_MARGIN` times that power.
  const testerPercent = 100 * POWER_MARGIN * testerShare;
  const beatenShareOfTester = strongestBeaten(id, testers);
  const beatenPercent = testerPercent * beatenShareOfTester;
  // The server multiplies the strength by `SOLDIERS_FACTOR` before each battle.
  const strength = Math.floor(beatenPercent / SOLDIERS_FACTOR);
  console.log(`stage ${id}: shows ${power_show}, has ${strength} % of it`);
  return { power_show, strength };
}

/**
 * Whether the tester beats the team of this stage if its power is `powerFactor` times his own. Each `luck` gives the
 * battle other random numbers.
 */
function beats({ power, side }: Tester, stage: number, powerFactor: number, luck: number): boolean {
  const mask = `${stage}-${luck}`;
  const setup: BattleSetup = {
    type: BattleType.COMBAT_TYPE_ZX,
    mapId: 1,
    mask,
    rands: battleRands(mask),
    ...structuredClone(side),
    defInfos: npcTeam(defendersOf(stage, powerFactor * power)),
    defBaseArr: [{}],
  };
  const isWon = runBattle(setup, battleTables()).star > 0;
  return isWon;
}

/** The highest power of a stage's team, as a multiple of the players' own, at which they still win often enough. */
function strongestBeaten(stage: number, players: readonly Tester[]): number {
  const battles = players.flatMap((player) => LUCKS.map((luck) => ({ player, luck })));
  const mostDefeats = (1 - WIN_RATE) * battles.length;
  const isTooStrong = (powerFactor: number): boolean => {
    let defeats = 0;
    for (const { player, luck } of battles) {
      if (!beats(player, stage, powerFactor, luck)) defeats++;
      // Battles take long, so the others are not fought.
      if (defeats > mostDefeats) return true;
    }
    return false;
  };
  // Halves the range between a power that is beaten and one that is too strong, until it is small enough.
  let [beaten, tooStrong] = [0, 2];
  while (tooStrong - beaten > PRECISION) {
    const middle = (beaten + tooStrong) / 2;
    if (isTooStrong(middle)) tooStrong = middle;
    else beaten = middle;
  }
  return beaten;
}
