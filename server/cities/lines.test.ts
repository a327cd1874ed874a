/*
 * Runs battles on a fresh `Lines` for each test, one simulated second at a time, without a server
 * or a real clock. The tests add groups with `join`, let time run with `pass`, then compare grids,
 * losses and sent messages. Duels are random, but the chance grows with the square of strength, so
 * 1e9 against 10 or 5 is practically certain to win.
 */
import { beforeEach, expect, it } from 'vitest';
import { CityWarGroupData } from '../../src/citywar/war/CityWarGroupData';
import { Party } from '../../src/citywar/war/lineRules';
import { HeroId } from '../../src/core/testing/ids';
import { Lines } from './lines';
import { type Fighter, groupText, type Recruit } from './Fighter';

let lines: Lines;
let now: number;
/**
 * Names of the sent messages, cut to the part after `Broad`.
 */
let pushed: string[];
/** A group of player `player`, 0 for the guards of the city. */
const recruit = (uid: number, party: Party, power: number, player = uid): Recruit => ({
  uid,
  name: `G${uid}`,
  look: '1:1:1',
  legion: 0,
  player,
  frame: 0,
  power,
  party,
});
/**
 * `now` runs on between calls, because a duel stores the absolute second at which it ends.
 */
const pass = (seconds: number) => {
  for (let i = 0; i < seconds; i++) lines.step(++now);
};
const places = (fighters: Fighter[]) => fighters.map(({ uid, atLine, atGrid }) => [uid, atLine, atGrid]);

beforeEach(() => {
  now = 0;
  pushed = [];
  lines = new Lines(
    (name) => pushed.push(name.split('Broad')[1]),
    () => '',
  );
});

it('posts guards on every line, lets a strong group defeat them all, and reports each duel', () => {
  for (let uid = 100; uid < 104; uid++) lines.join(recruit(uid, Party.DEFENCE, 10, 0));
  lines.postGuards();
  expect(places(lines.field)).toEqual([
    [100, 0, 8],
    [103, 0, 9],
    [101, 1, 8],
    [102, 2, 8],
  ]);
  const strong = lines.join(recruit(1, Party.ATTACK, 1e9));
  pass(120);
  expect([lines.field, strong.kills, lines.lost]).toEqual([[strong], 4, [0, 4]]);
  // Only the fourth victory causes fatigue.
  expect(strong.cz % 100).toBe(4);
  expect(pushed.filter((name) => name === 'BattleShowReq')).toHaveLength(4);
});

it('keeps groups of one side behind each other, and ends a duel for both groups when one leaves', () => {
  const [first, second] = [1, 2].map((uid) => Object.assign(lines.join(recruit(uid, Party.ATTACK, 5)), { atLine: 0 }));
  const guard = Object.assign(lines.join(recruit(9, Party.DEFENCE, 1e9, 0)), { atLine: 0 });
  pass(7);
  // The first attacker enters grid 1 in second 1 and reaches grid 7 in second 7, next to the guard
  // on grid 8.
  expect([first.atGrid, second.atGrid, guard.fights]).toEqual([7, 6, true]);
  lines.leave(first);
  expect([guard.fights, lines.field.includes(first), lines.lost]).toEqual([false, false, [1, 0]]);
  pass(5);
  expect([lines.lost, lines.fightersOf(Party.ATTACK)]).toEqual([[2, 0], []]);
});

it('removes the loser of a duel even if the winner withdraws, and decides duels between groups without strength', () => {
  const strong = lines.join(recruit(1, Party.ATTACK, 1e9));
  lines.join(recruit(9, Party.DEFENCE, 10, 0));
  while (!strong.fights) pass(1);
  lines.leave(strong);
  expect([lines.fighters, lines.lost]).toEqual([[], [0, 1]]);
  lines.join(recruit(2, Party.ATTACK, NaN));
  lines.join(recruit(3, Party.DEFENCE, 0));
  pass(20);
  // `join` raises both strengths to 1. Whoever wins, the loss of half is also stopped at 1.
  expect(lines.fighters.map(({ left }) => left)).toEqual([1]);
});

it('clients can read the level and the heroes of a player', () => {
  const heroes = `${HeroId.LEANDROS}_55_0_4_4|${HeroId.MITSUKO}_52_0_3_4`;
  const fighter = lines.join({ ...recruit(1, Party.ATTACK, 50), level: 62, team: heroes });
  expect(CityWarGroupData.of(groupText(fighter))).toMatchObject({ playerLevel: 62, heroes });
});
