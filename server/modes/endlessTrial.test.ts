/*
 * Plays the endless trial, its elite stages and the proving grounds by requests, and checks what
 * is closed, refused or given once. The tests share no player. Two of them take a shortcut: one
 * writes the record straight into the climb, the other moves the server clock to the next day.
 */
import { expect, it } from 'vitest';
import { DAY } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import { weekdayAt } from '../../src/pve/provingGround/classicRules';
import './endlessTrial';
import './eliteStages';
import './provingGround';
import { endlessTrialOf } from './endlessTrial';
import { fighter } from '../testing/fighter';

const TRIAL = BattleType.COMBAT_TYPE_FB_WJSL;
const ELITE = BattleType.COMBAT_TYPE_WJ_ELITE;
const PROOF = BattleType.COMBAT_TYPE_FB_JDZY;
const THREE_STARS = 3;

it('the endless trial is climbed stage by stage, and after a reset it can be swept up to the record', () => {
  const { player, ask, fight } = fighter();
  expect(fight(TRIAL, 2)).toBe('closed');
  // A client that skips the battle waits for this push.
  const { reply, pushed } = ask('ProtoCampaign_CampaignBatValidReq', { type: TRIAL, instId: 1 });
  expect(pushed).toContainEqual({
    name: 'ProtoCampaign_CampaignBattleResultReq',
    body: { mask: reply.mask, battleStr: '' },
  });
  // Opening the battle above has not passed stage 1, so the climb still begins there.
  for (const stage of [1, 2, 3, 4]) expect(fight(TRIAL, stage)).toBe(THREE_STARS);
  // Stage 5 is a chest, not a battle.
  expect(fight(TRIAL, 5)).toBe('closed');
  const open = () => ask('ProtoCampaign_CampaignEndlessGetRewardReq', { passId: 5 });
  expect(open().refused).toBeUndefined();
  expect(open().refused).toBe(true);
  expect(endlessTrialOf(player)).toMatchObject({ high: 5, now: 6 });
  const sweep = () => ask('ProtoCampaign_CampaignEndlessSweepAwayReq');
  // Nothing is left to sweep while `now` is 6 and the record 5. The reset makes the stages up to
  // the record available again.
  expect(sweep().refused).toBe(true);
  expect(ask('ProtoCampaign_CampaignEndlessResetReq').reply).toEqual({ reset: 1 });
  // Five stages are passed but four rewards come back: the chest, opened before, adds none.
  expect(sweep().reply.dropStr).toHaveLength(4);
  expect(endlessTrialOf(player).now).toBe(6);
});

it('elite stages open with the record, and their first reward is given once', () => {
  const { player, ask, fight } = fighter();
  expect(fight(ELITE, 1)).toBe('closed');
  Object.assign(endlessTrialOf(player), { high: 8, now: 9 });
  const claim = () => ask('ProtoCampaign_CampaignGetEliteRewardReq', { id: 1 });
  // Without a victory there is no entry in `elites`, so there is no reward to claim.
  expect(claim().refused).toBe(true);
  expect(fight(ELITE, 1)).toBe(THREE_STARS);
  expect(claim().reply).toMatchObject({ eliteInfo: '3:1' });
  expect(claim().refused).toBe(true);
  // Winning elite stage 1 is not enough by itself to open the second.
  expect(fight(ELITE, 2)).toBe('closed');
  expect(ask('ProtoCampaign_CampaignEliteSweepReq', { id: 1 }).refused).toBeUndefined();
});

it('each weekday opens another proving ground', () => {
  const { server, ask, fight } = fighter();
  const today = weekdayAt(server.now);
  // The weekday after today, from 1 to 7: 3 gives 4, and 7 gives 1. Stage ids are the weekday
  // times 100 plus the stage, such as 301.
  const other = (today % 7) + 1;
  expect(fight(PROOF, other * 100 + 1)).toBe('closed');
  expect(fight(PROOF, today * 100 + 1)).toBe(THREE_STARS);
  // Stage 3 stays closed because only stage 1 has been won.
  expect(fight(PROOF, today * 100 + 3)).toBe('closed');
  const sweep = () => ask('ProtoCampaign_CampaignClassicSweepAwayReq', { chapterId: today * 100 + 1 });
  expect(sweep().refused).toBeUndefined();
  // A day later even the stage already won cannot be swept, since its ground is closed.
  server.now += DAY;
  expect(sweep().refused).toBe(true);
  expect(fight(PROOF, other * 100 + 1)).toBe(THREE_STARS);
});
