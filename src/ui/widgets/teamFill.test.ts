/*
 * Checks `fillTeams` and `teamText` together on three teams, of which team 1 already holds hero 7.
 */
import { expect, it } from 'vitest';
import { emptyTeam, fillTeams, teamText, type Candidate } from './teamFill';

const hero = (uid: number, strength: number, front = false): Candidate => ({ uid, strength, front });

it('fills the teams in order with the strongest free heroes, and leaves a team that cannot be full', () => {
  const heroes = [
    hero(1, 10, true),
    hero(2, 90),
    hero(3, 80, true),
    hero(4, 70),
    hero(5, 60),
    hero(6, 50),
    hero(7, 40),
    hero(8, 30),
  ];
  const teams: Record<number, { heros: number[] }> = { 1: { heros: [7, ...emptyTeam().slice(1)] } };
  const placed = (uid: number) => Object.values(teams).some((team) => team.heros.includes(uid));
  // Team 0 takes heroes 2 to 6; hero 6 goes to the front because 2, 4 and 5 fill the back. Then 8
  // and 1 are free, fewer than five, so filling stops.
  fillTeams(3, 5, heroes, placed, (team, heros) => (teams[team] = { heros }));
  // Heroes of the front row start at position 0, the others at position 3.
  expect(teams[0].heros).toEqual([3, 6, -1, 2, 4, 5]);
  expect(teams[1].heros[0]).toBe(7);
  expect(teams[2]).toBeUndefined();
  expect(teamText(teams, 3)).toBe('3,6,-1,2,4,5:7,-1,-1,-1,-1,-1:-1');
});
