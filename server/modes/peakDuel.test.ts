/*
 * Checks the rules of the duels, first as plain functions for opening hours, levels and rewards,
 * then through requests of a player made by `fighter`. A duel takes two requests:
 * `CampaignBatValidReq` begins it and `CampaignBattleCallBackReq` reports its stars. Tests that
 * fight set `server.now` to a fixed time first, since the duels depend on the weekday and the
 * hour, and lay out the cards themselves so that the hero is known.
 */
import { expect, it } from 'vitest';
import { DAY } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { attributesOf, LEVEL, SILVER } from '../player/attributes';
import { isOpen } from '../player/functions';
import { isDuelOpen, levelsOf, ratedReward } from '../../src/pve/peakDuel/duelRules';
import { HeroId } from '../../src/core/testing/ids';
import './peakDuel';
import { duelsOf } from './peakDuelCards';
import { owedTo } from '../core/records';
import { Context } from '../core/Context';
import { heroesOf } from '../heroes/heroes';
import { fighter } from '../testing/fighter';

const TYPE = BattleType.COMBAT_TYPE_FB_DFDJ;
/**
 * Seconds since 1970 for a time in UTC. Without the `Z`, the text would be read in the time zone
 * of the machine, and the opening hours would be off.
 */
const at = (text: string) => Date.parse(`${text}Z`) / 1000;

it('duels are closed from Sunday evening until Monday morning', () => {
  // 20 December 2026 is a Sunday. The second 21:00:00 itself is still open, and so is 07:00:00 on
  // Monday.
  const open = ['2026-12-20T21:00:00', '2026-12-20T21:00:01', '2026-12-21T06:59:59', '2026-12-21T07:00:00'];
  expect(open.map((time) => isDuelOpen(at(time)))).toEqual([true, false, false, true]);
});

it('the next level opens when the player has reached its level', () => {
  const ladder = { InstStr: '11,12,13', fblv: '20,22,25' };
  expect(levelsOf(ladder, 0, 20)).toEqual({ had: 0, next: 11 });
  expect(levelsOf(ladder, 1, 22)).toEqual({ had: 11, next: 12 });
  // Level 24 does not reach the 25 of the third entry, so `next` stays at the last level won.
  expect(levelsOf(ladder, 2, 24)).toEqual({ had: 12, next: 12 });
  expect(levelsOf(ladder, 3, 60)).toEqual({ had: 13, next: 13 });
  // In floating point, 100 * 1.1 is slightly more than 110, but the reward must hold a whole
  // number.
  expect(ratedReward(`3:${SILVER}:100`, 1.1)).toBe(`3:${SILVER}:110`);
});

it('a card allows one duel of a single hero a day; its stars count towards the reward of the day', () => {
  const { player, server, ask, fight } = fighter();
  server.now = at('2026-12-22T12:00:00');
  const own = duelsOf(new Context(server, player));
  // A card names the hero by `id`, while the battle lists him by the `uid` of this player's own
  // hero.
  const { uid } = Object.values(heroesOf(player)).find(({ id }) => id === HeroId.LEANDROS)!;
  own.cards = [{ heroId: HeroId.LEANDROS, done: false }];
  const claim = () => ask('ProtoDianFeng_DianFengDarwTodayAwardReq');
  // Without stars there is no reward yet.
  expect(claim().refused).toBe(true);
  const { reply } = ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 11, params: '' });
  expect(reply.atkInfos.map(({ heroInfo }) => heroInfo.heroUid)).toEqual([String(uid)]);
  expect(fight(TYPE, 11)).toBe(3);
  expect(fight(TYPE, 12)).toBe('closed');
  expect(claim().refused).toBeUndefined();
  expect(claim().refused).toBe(true);

  // An unclaimed reward is sent by mail the next day.
  own.taken = false;
  server.now += DAY;
  // The first request after the change of day closes the old one: its unclaimed reward becomes
  // owed, and the claim below finds nothing for the new day.
  ask('ProtoDianFeng_DianFengGetInfoReq');
  expect(claim().refused).toBe(true);
  expect(owedTo({ player })).toEqual({ 'Peak Duel': [expect.stringContaining('3:')] });
});

it('a hero with a talent opens the duels before the required level, as in the client', () => {
  const { player } = fighter();
  attributesOf(player)[LEVEL] = 18;
  const open = () => isOpen(player, FunctionManageIdx.INSTANCE_DFDJ);
  expect(open()).toBe(false);
  // The level stays at 18, so the talent alone makes the difference.
  Object.values(heroesOf(player))[0].talents = 1;
  expect(open()).toBe(true);
});

// Each battle begins 30 seconds before the limit, 05:00 for the day and 21:00 on Sunday for the
// week, and is reported 30 seconds after it.
it.each([
  ['a new day begins', '2026-12-22T04:59:30', 60],
  ['the duels close for the week', '2026-12-20T20:59:30', 60],
])('a duel counts even if %s during the battle', (_what, time, passed) => {
  const { player, server, ask } = fighter();
  server.now = at(time);
  duelsOf(new Context(server, player)).cards = [{ heroId: HeroId.LEANDROS, done: false }];
  ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 11, params: '' });
  server.now += passed;
  const report = () =>
    ask('ProtoCampaign_CampaignBattleCallBackReq', { type: TYPE, instId: 11, star: 3, validStr: 'x' }).reply;
  expect(report()).toMatchObject({ star: 3, dropStr: expect.stringContaining('3:') });
  expect(duelsOf(new Context(server, player))).toMatchObject({ won: { [HeroId.LEANDROS]: 1 }, stars: 3 });
  // The duel was used up by the first report, so repeating it earns no stars.
  expect(report().star).toBe(0);
});

it('a player who draws new cards has left his duel', () => {
  const { player, server, ask } = fighter();
  server.now = at('2026-12-22T12:00:00');
  const own = duelsOf(new Context(server, player));
  own.cards = [{ heroId: HeroId.LEANDROS, done: false }];
  ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 11, params: '' });
  expect(ask('ProtoDianFeng_DianFengRefreshReq').refused).toBeUndefined();
  const report = { type: TYPE, instId: 11, star: 3, validStr: 'x' };
  // The report is still answered, but with 0 stars, because the new cards ended the duel it
  // belongs to.
  expect(ask('ProtoCampaign_CampaignBattleCallBackReq', report).reply.star).toBe(0);
  expect(own).toMatchObject({ won: {}, stars: 0 });
});
