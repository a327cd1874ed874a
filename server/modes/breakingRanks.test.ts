/*
 * Checks which heroes may fight in a layer of breaking the ranks, and how sweeps run out and come
 * back. Each test starts with its own player, and the second one moves the server clock by hand.
 */
import { expect, it } from 'vitest';
import { HOUR } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import './breakingRanks';
import { breakingRanksOf } from './breakingRanks';
import { heroesOf } from '../heroes/heroes';
import { teamsOf } from '../heroes/teams';
import { fighter } from '../testing/fighter';

const TYPE = BattleType.COMBAT_TYPE_FB_BZLL;
const SIX_HOURS = 6 * HOUR;

it('each guard must be fought by other heroes, the commander by any; beating him opens the next layer', () => {
  const { player, fight } = fighter();
  const [first, second, ...rest] = Object.keys(heroesOf(player));
  // Pads the team with -1 to six slots, so two heroes give "a,b,-1,-1,-1,-1", and drops heroes
  // beyond the sixth.
  const send = (...uids: string[]) => (teamsOf(player)[TYPE] = uids.concat(Array(6).fill('-1')).slice(0, 6).join(','));
  expect(fight(TYPE, 3), 'the commander').toBe('closed');
  send(first, second);
  expect(fight(TYPE, 1)).toBeGreaterThan(0);
  expect(fight(TYPE, 2), 'with tired heroes').toBe('closed');
  send(...rest);
  expect(fight(TYPE, 2)).toBeGreaterThan(0);
  // Beating the last guard has emptied `used`, so the two heroes who fought guard 1 may go again.
  send(first, second, ...rest);
  expect(fight(TYPE, 3)).toBeGreaterThan(0);
  expect(breakingRanksOf(player)).toMatchObject({ layer: 2, beaten: [], used: [] });
});

it('sweeps are regained with time, up to a maximum', () => {
  const { server, ask } = fighter();
  const sweep = () => ask('ProtoCampaign_CampaignArmyCopyMopUpReq');
  for (let left = 4; left >= 0; left--) expect(sweep().reply.surplusCount).toBe(left);
  expect(sweep().refused).toBe(true);
  // The first sweep, taken from the full five, started the four-hour clock. Six hours bring one
  // sweep back, as a second would need eight.
  server.now += SIX_HOURS;
  expect(ask('ProtoCampaign_CampaignArmyTimeCheckReq').reply.surplusMopUpCount).toBe(1);
  server.now += 10 * SIX_HOURS;
  expect(ask('ProtoCampaign_CampaignArmyTimeCheckReq').reply.surplusMopUpCount).toBe(5);
});
