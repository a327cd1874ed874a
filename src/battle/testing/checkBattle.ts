/*
 * Plays a random battle several times and returns the first thing that is wrong as text, or
 * undefined. The seed alone determines the options, so a reported battle can be played again.
 * `checkRandomBattle` runs it twice in one go and compares results and fingerprints, then plays it
 * frame by frame, skips the rest at a random point and expects the same result.
 */
import { seeded } from '../../core/seeded';
import type { BattleData } from '../sim/BattleData';
import { runBattle } from '../sim/runBattle';
import { BattleState } from '../sim/states';
import { fingerprint } from './fingerprint';
import { playBattle } from './playBattle';
import { battleTables, sampleSetup, type SampleOptions } from './sampleBattle';

/** Checks conditions that are true at any time of any battle. Returns a description of the first violation. */
function findNonsense(battle: BattleData): string | undefined {
  for (const unit of battle.mainUnits) {
    const name = `${unit.name} (${unit.isAtt ? 'attacker' : 'defender'} ${unit.place})`;
    // These checks come first, because NaN would pass the range checks below: NaN < 0 and NaN >
    // `maxhp` are both false.
    for (const field of [
      'hp',
      'maxhp',
      'mp',
      'x',
      'y',
      'atk',
      'def',
      'shieldhp',
      'totaldmg',
      'totalAddHpNum',
      'totalSufferHurtNum',
      'atkInterval',
    ] as const) {
      if (!Number.isFinite(unit[field])) return `${name}: ${field} is ${unit[field]}`;
    }
    // The margin allows for rounding errors of fractional hit points.
    if (unit.hp < 0 || unit.hp > unit.maxhp + 1e-6) return `${name}: ${unit.hp} of ${unit.maxhp} hit points`;
    if (unit.mp < 0 || unit.mp > unit.maxmp) return `${name}: ${unit.mp} of ${unit.maxmp} morale`;
    // If both sides are defeated, `getResultValidStr` gives one dead hero 1 hit point.
    if (unit.alive !== unit.hp > 0 && !(battle.state === BattleState.ENDED && unit.hp === 1))
      return `${name}: ${unit.hp} hit points, but ${unit.alive ? 'alive' : 'dead'}`;
    if (!Number.isInteger(unit.x) || !Number.isInteger(unit.y)) return `${name}: stands at ${unit.x}, ${unit.y}`;
  }
  return undefined;
}

/** Returns random options that depend only on the seed. */
function randomOptions(seed: number): SampleOptions {
  // Each option takes the next number of one sequence, so a new or moved draw changes the later
  // options of a seed.
  const random = seeded(seed * 7919);
  return {
    seed,
    type: [100, 103, 109, 203, 301, 906][Math.floor(random() * 6)],
    heroes: 1 + Math.floor(random() * 6),
    troops: random() < 0.7,
    waves: random() < 0.3 ? 2 + Math.floor(random() * 2) : 1,
    level: 1 + Math.floor(random() * 60),
    skills: Math.floor(random() * 5),
    special: random() < 0.5,
  };
}

/** Runs a random battle in several ways. Returns a description of the first difference or invalid value. */
export function checkRandomBattle(seed: number): string | undefined {
  const options = randomOptions(seed);
  const setup = sampleSetup(options);
  const before = JSON.stringify(setup);
  const tables = battleTables();
  const { result, data } = runBattle(setup, tables);
  const problem = (text: string) => `battle ${JSON.stringify(options)}: ${text}`;
  if (data.state !== BattleState.ENDED) return problem('does not end');
  const nonsense = findNonsense(data);
  if (nonsense) return problem(nonsense);
  if (/NaN|Infinity|undefined/.test(result)) return problem(result);
  const prints = fingerprint(data).join();
  // Uses the same setup and tables objects again, so that anything the first run left behind in
  // them can show too.
  const again = runBattle(setup, tables);
  if (again.result !== result || fingerprint(again.data).join() !== prints) return problem('a second run differs');
  if (JSON.stringify(setup) !== before) return problem('the setup was changed');

  const random = seeded(seed * 104729);
  const figures = 1 + Math.floor(random() * 10);
  // Reaches up to a fifth beyond the length of the first run: a `loopcount` of 1000 gives 0 to
  // 1199. So a battle can be skipped before its first frame, or can reach its end by itself.
  const skipAfter = Math.floor(random() * 1.2 * data.loopcount);
  let early: string | undefined;
  const onFrame = (battle: BattleData, frame: number) => {
    // Keeps the first finding; `??=` then no longer runs the check.
    if (frame % 50 === 0) early ??= findNonsense(battle);
  };
  const skipped = playBattle(setup, tables, { figures, skipAfter, onFrame });
  if (early) return problem(early);
  if (skipped.result !== result)
    return problem(
      `skipped after ${skipAfter} frames with ${figures} figures it ends differently\n${result}\n${skipped.result}`,
    );
  // `playBattle` counts the calls of its end callback, and skipping must neither lose nor repeat
  // one.
  if (skipped.ended !== 1) return problem(`its end was reported ${skipped.ended} times`);
  return undefined;
}
