/*
 * Checks four legion rules on fixed inputs: the looks of a row of bosses, the path of a light, the
 * order of race goals and the replacement of a leader. The current time is passed in too, so
 * results don't depend on the clock.
 */
import { expect, it } from 'vitest';
import { BossLook, bossLook } from './boss/bossRules';
import { lightRun } from './citywar/wheelRules';
import { Job, mayImpeach } from './postRules';
import { DAY } from '../core/day';
import { Goal, raceGoals } from './missions/raceRules';

const { KILLED: BEATEN, FOUGHT, NEXT, LOCKED, LIMIT_REACHED: TOMORROW } = BossLook;

it.each([
  [2, 40, [BEATEN, BEATEN, FOUGHT, NEXT, LOCKED]],
  [1, 40, [BEATEN, BEATEN, FOUGHT, TOMORROW, LOCKED]],
  [0, 0, [BEATEN, BEATEN, TOMORROW, LOCKED, LOCKED]],
  [1, 100, [BEATEN, BEATEN, BEATEN, TOMORROW, LOCKED]],
])('shows the state of each boss with %i kills left and %i %% of the third boss lost', (kills, percent, looks) => {
  // The expected looks supply only the index of each boss. Boss 2, the third, is the current one
  // in all rows.
  expect(looks.map((_look, boss) => bossLook(boss, 2, percent, kills))).toEqual(looks);
});

it('moves the light four rounds, slows it down and stops it on the box that was drawn', () => {
  const run = lightRun([1, 2, 4], 2, 4);
  // Starting on box 2, four rounds of three boxes take 12 steps back to 2, and one more step
  // reaches the drawn box 4.
  expect(run.map(({ box }) => box).join('')).toBe('24124124124124');
  const pauses = run.slice(1).map(({ at }, i) => at - run[i].at);
  expect(pauses).toEqual([100, 100, 100, 100, 100, 100, 100, 100, 150, 200, 250, 300, 350]);
  // Box 5 is not in the list; the run must still end on a listed box, here its starting one.
  expect(lightRun([1, 2], 1, 5).at(-1)!.box).toBe(1);
});

it('sorts claimable goals first, and goals of the next race by step', () => {
  const rows = [10, 20, 30, 40].map((score, i) => ({ id: i, race: 1, score, step: i + 1, reward: '' }));
  const order = (race: Parameters<typeof raceGoals>[1]) =>
    raceGoals(rows, race).map(({ place, state }) => [place, state]);
  // A score of 30 reaches the goals for 10, 20 and 30. The first is already claimed, so it comes
  // last, even after the unreached 40.
  expect(order({ m_nScore: 30, m_aryGiftState: [1, 0, 0, 0] })).toEqual([
    [1, Goal.CLAIMABLE],
    [2, Goal.CLAIMABLE],
    [3, Goal.NOT_REACHED],
    [0, Goal.CLAIMED],
  ]);
  expect(order(null).map(([, state]) => state)).toEqual(Array(4).fill(Goal.NEXT_RACE));
});

const COMPUTER_PLAYER = true;
const PLAYER = false;

// The two numbers are days: since the leader was last seen, and since the member joined.
it.each([
  ['a player who has been away for long', PLAYER, PLAYER, 9, 5, true],
  ['such a player when the deputy is a computer player', PLAYER, COMPUTER_PLAYER, 9, 5, true],
  ['such a player if the member is new', PLAYER, COMPUTER_PLAYER, 9, 2, false],
  ['a player who was online yesterday', PLAYER, COMPUTER_PLAYER, 1, 5, false],
  ['a computer player, even after the server was stopped for long', COMPUTER_PLAYER, PLAYER, 9, 5, false],
])('whether a member can replace %s', (_who, leader, deputy, away, member, expected) => {
  const now = 100 * DAY;
  const members = [
    { isLord: leader, job: Job.LEADER, online: false, seen: now - away * DAY },
    { isLord: deputy, job: Job.DEPUTY, online: false, seen: deputy ? now : now - 9 * DAY },
  ];
  expect(mayImpeach({ job: Job.MEMBER, joined: now - member * DAY }, members, now)).toBe(expected);
});
