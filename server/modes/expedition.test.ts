/*
 * These tests play the expedition through requests and change the stored run directly where
 * playing up to a state would take long. The first follows wounds through battles, an abandoned
 * battle and a reset. The second follows chests and the sweep. Stages count from 0 in requests and
 * in the run, but from 1 in the table of chests.
 */
import { expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { boxesOf, STAGES } from '../../src/pve/expedition/expeditionRules';
import { setting } from '../core/tables';
import { mergeRewards } from '../player/rewards';
import { mailboxOf } from '../social/mailbox';
import { attributesOf, LEVEL } from '../player/attributes';
import './expedition';
import { expeditionOf } from './expeditionRun';
import { heroesOf } from '../heroes/heroes';
import { fighter } from '../testing/fighter';

const TYPE = BattleType.COMBAT_TYPE_FB_YXYZ;

it('wounds are kept between battles until the run is reset', () => {
  const { player, server, ask, fight } = fighter();
  // The enemies' strength depends on the player's level when the run begins.
  attributesOf(player)[LEVEL] = 30;
  // Only the stage equal to `passed` can be fought, and that is still 0.
  expect(fight(TYPE, 1)).toBe('closed');
  expect(fight(TYPE, 0)).toBeGreaterThan(0);
  const { wounds } = expeditionOf(player);
  const uids = Object.keys(heroesOf(player));
  // At least one hero has survived, and at least one is hurt.
  expect(Math.max(...uids.map((uid) => wounds[uid].hp))).toBeGreaterThan(0);
  expect(Math.min(...uids.map((uid) => wounds[uid].hp))).toBeLessThan(10_000);
  // A fallen hero is left out of the next battle.
  const [first, ...others] = uids;
  for (const uid of others) wounds[uid].hp = 5000;
  wounds[first].hp = 0;
  const { reply } = ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 1 });
  expect(reply.atkInfos.map(({ heroInfo }) => heroInfo.heroUid).sort()).toEqual(others.sort());
  // If the player leaves a battle early, all its heroes have fallen.
  const report = (star: number) => ask('ProtoCampaign_CampaignBattleCallBackReq', { type: TYPE, instId: 1, star });
  report(0);
  expect(others.map((uid) => expeditionOf(player).wounds[uid].hp)).toEqual(others.map(() => 0));
  // Stage 1 is the next one, but with all heroes fallen no team is left to fight.
  expect(fight(TYPE, 1)).toBe('closed');
  expeditionOf(player).wounds = {};
  // This battle stays open during the reset, which raises the seed of the run. The late report
  // then carries the old seed.
  ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 1 });
  const reset = () => ask('ProtoCampaign_CampaignExpeditionResetReq');
  expect(reset().refused).toBeUndefined();
  // A battle of the previous run does not count in the new one.
  report(3);
  // The late victory leaves `passed` and the wounds of the new run alone, but still raises the
  // record from 0 to 1.
  expect(expeditionOf(player)).toMatchObject({ passed: 0, best: 1, wounds: {} });
  expect(reset().refused).toBe(true);
  server.now += DAY;
  expect(reset().refused).toBeUndefined();
});

it('each chest is opened once or sent by mail; a run can be swept once, up to the record', () => {
  const { player, server, ask } = fighter();
  const open = (passId: number) => ask('ProtoCampaign_CampaignExpeditionPassRewardReq', { passId });
  expect(open(2).refused).toBe(true);
  expeditionOf(player).best = 3;
  const sweep = () => ask('ProtoCampaign_CampaignExpeditionSweepAwayReq');
  // A record of 3 covers the four stages 0 to 3.
  expect(sweep().reply.reward).toHaveLength(4);
  expect(sweep().refused).toBe(true);
  // The request names stage 2, and the reply counts from 1.
  expect(open(2).reply).toEqual({ reward: '3' });
  expect(open(2).refused).toBe(true);
  // Closed chests are sent by mail when a new run begins.
  const letters = () => mailboxOf(player, server.now).mails.filter(({ title }) => title === 'Chests of the expedition');
  expeditionOf(player).passed = STAGES;
  ask('ProtoCampaign_CampaignExpeditionResetReq');
  // Chest 3 is the one opened above as stage 2. The remaining chests must come merged in a single
  // letter.
  const closed = [...boxesOf(setting(Setting.VALOUR_BOXES))].filter(([stage]) => stage !== 3);
  expect(letters().map(({ rewards }) => rewards)).toEqual([mergeRewards(closed.map(([, { rewards }]) => rewards))]);
  server.now += DAY;
  ask('ProtoCampaign_CampaignExpeditionResetReq');
  // The second run has passed no stage, so its end leaves no chests to send.
  expect(letters()).toHaveLength(1);
});
