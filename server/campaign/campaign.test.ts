/*
 * Plays campaign battles, hero visits and bonus claims against the real handlers, which the bare
 * imports register. A battle takes two requests in order: CampaignBatValidReq opens it, and
 * CampaignBattleCallBackReq ends it with the stars won. `openStages` writes earlier progress
 * straight into the player's record, and raising `server.now` lets days or bonus periods pass. The
 * `ask` of `testPlayer` throws on a refusal, while that of `fighter` returns `reply` and
 * `refused`.
 */
import { expect, it, vi } from 'vitest';
import { DAY } from '../../src/core/day';
import { heroFightId, REPEATED_STAGE_PAY, stageId } from '../../src/worldmap/rules';
import { attributesOf, EXPERIENCE, LEVEL, SILVER } from '../player/attributes';
import { Context } from '../core/Context';
import { claimSign } from '../player/signs';
import { openStages } from './campaign';
import './campaignRequests';
import './campaignBattles';
import { heroesOf } from '../heroes/heroes';
import { troopsOf } from '../troops/troops';
import { parseRewards } from '../player/rewards';
import { row } from '../core/tables';
import { Deed, deedCountsOf } from '../tasks/deeds';
import '../tasks/tasks';
import { fighter } from '../testing/fighter';
import { testPlayer } from '../testing/testPlayer';
import { Text } from '../../src/core/texts';

it('winning all stages of a city gives the level for the next city', () => {
  const { player, ask } = testPlayer();
  for (const unit of [...Object.values(heroesOf(player)), ...Object.values(troopsOf(player))])
    Object.assign(unit, { level: 60, star: 10 });
  // The reports of these battles contain no result, which the server logs as a warning.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const levels: number[] = [];
  for (let city = 1; city <= 4; city++) {
    // Stage ids within a city are consecutive, so the first id without a row ends the city.
    for (let stage = stageId(city, 1); row('FBCITY', stage); stage++) {
      ask('ProtoCampaign_CampaignBatValidReq', { type: 100, instId: stage });
      expect(
        ask('ProtoCampaign_CampaignBattleCallBackReq', { type: 100, instId: stage, star: 3, validStr: 'x' }).star,
        `stage ${stage}`,
      ).toBeGreaterThan(0);
    }
    levels.push(attributesOf(player)[LEVEL]);
  }
  // The missions of the first chapters require these levels.
  expect(levels.slice(0, 3)).toEqual([6, 8, 10]);
  // Needs no `expect`: a refusal would throw. Passing means that city 4 is cleared and the level
  // reaches the `openlv` of city 5.
  ask('ProtoCampaign_CampaignBatValidReq', { type: 100, instId: stageId(5, 1) });
});

it('a city’s ruler speaks once, finds are given once, and repeated victories bring a tenth', () => {
  const { player, ask } = fighter();
  // The order of the properties matters: `words` opens the battle that `drops` then ends.
  const win = (instId: number) => ({
    words: ask('ProtoCampaign_CampaignBatValidReq', { type: 100, instId }).reply.groupInfo?.atkLanArr,
    drops: ask('ProtoCampaign_CampaignBattleCallBackReq', { type: 100, instId, star: 3, validStr: 'x' }).reply.dropStr,
  });
  const gate = stageId(2, 1);
  const keep = stageId(2, 4);
  // The closing colon keeps a longer id that begins with the same digits from matching.
  const soul = `3:${row('HERO', row('FBCITY', gate)!.Img)!.needSoul}:`;
  openStages(player, 2, 0);
  const found = [win(gate), win(gate)].map(({ drops }) => drops);
  expect(found.map((drops) => drops.includes(soul))).toEqual([true, false]);
  const [first, again] = found.map((drops) => parseRewards(drops).find(({ id }) => id === SILVER)!.count);
  // Silver in city 2 is 600 + 300 * 2 = 1200, and a repetition gives exactly 120. Experience would
  // not divide evenly, as drops are rounded down.
  expect(again).toBe(first / 10);
  // Replaces only `stars`, so `greeted` survives from the battles at the gate. The keep's words
  // can appear only because the gate's stage has no conversation.
  openStages(player, 2, 3);
  expect([win(keep), win(keep)].map(({ words }) => words)).toEqual([[row('FBCITY', keep)!.lan_1], undefined]);
});

it('repeated victories in a stage are rewarded and counted only a few times a day; a hero stage that is won can only be swept', () => {
  const { player, server, ask } = fighter();
  const isPaid = () => {
    ask('ProtoCampaign_CampaignBatValidReq', { type: 100, instId: stageId(1, 1) });
    const end = { type: 100, instId: stageId(1, 1), star: 3, validStr: 'x' };
    const { reply } = ask('ProtoCampaign_CampaignBattleCallBackReq', end);
    return reply.star > 0 && reply.dropStr !== '';
  };
  openStages(player, 2, 0);
  const paid = () => Array.from({ length: REPEATED_STAGE_PAY.times + 2 }, isPaid).filter(Boolean).length;
  // `paid()` must run before the deeds are read. Its two surplus victories return `isUncounted`,
  // so they add neither drops nor deeds.
  expect([paid(), deedCountsOf(player)[Deed.BATTLE_WON]]).toEqual([REPEATED_STAGE_PAY.times, REPEATED_STAGE_PAY.times]);
  server.now += DAY;
  expect(isPaid()).toBe(true);
  player.slice('campaign', () => ({}) as Record<string, { heroStars: number[] }>)[1].heroStars = [2];
  const isRefused = (place: number) =>
    !!ask('ProtoCampaign_CampaignBatValidReq', { type: 105, instId: heroFightId(1, place) }).refused;
  // With one hero stage won, place 1 lies behind the player and is refused, while place 2 is the
  // next to fight.
  expect([1, 2].map(isRefused)).toEqual([true, false]);
});

it('battles give more experience on an old server, and even more to players below its average level', () => {
  const gained = (level: number) => {
    const { player, ask } = fighter();
    const all = Object.assign(attributesOf(player), { [LEVEL]: level, [EXPERIENCE]: 0 });
    openStages(player, 2, 0);
    const instId = stageId(2, 1);
    ask('ProtoCampaign_CampaignBatValidReq', { type: 100, instId });
    const { reply } = ask('ProtoCampaign_CampaignBattleCallBackReq', { type: 100, instId, star: 3, validStr: 'x' });
    return [all[EXPERIENCE], parseRewards(reply.dropStr).find(({ id }) => id === EXPERIENCE)!.count];
  };
  // The base for this stage is 300 + 200 * 2 + 8 * 2 ** 2 = 732. Times 1.2 it is 878 rounded down,
  // and times 1.4 it is 1024.
  expect([60, 12].map(gained)).toEqual([
    [878, 878],
    [1024, 1024],
  ]);
});

it('a siege weakens a city until it falls', () => {
  const { player, server, ask } = testPlayer({ level: 60 });
  const instId = stageId(20, 5);
  openStages(player, 20, 4);
  const meet = () =>
    ask('ProtoCampaign_CampaignBatValidReq', { type: 100, instId }).defInfos!.reduce(
      (sum, { heroInfo }) => sum + Number(heroInfo!.power),
      0,
    );
  const fresh = meet();
  server.now += DAY;
  // Without a defeat `besieged` is unset, so time alone weakens nobody. The lost battle below
  // starts the siege.
  expect(meet()).toBe(fresh);
  expect(ask('ProtoCampaign_CampaignBattleCallBackReq', { type: 100, instId, star: 0, validStr: 'x' }).star).toBe(0);
  const shares = [1, 1, 1, 10].map((days) => {
    server.now += days * DAY;
    return Math.round((100 * meet()) / fresh);
  });
  // The days add up to 1, 2, 3 and 13 since the defeat. The loss is 16 percent a day, so 16, 32
  // and 48, and then stops at 60.
  expect(shares).toEqual([84, 68, 52, 40]);
  // Clears city 20. `besieged` stays set, but a cleared city ignores it, so replays meet full
  // strength.
  openStages(player, 21, 0);
  expect(meet()).toBe(fresh);
});

it('visits to the hero of a city start again every day', () => {
  const { player, server, ask } = testPlayer();
  openStages(player, 2, 0);
  player.slice('campaign', () => ({}) as Record<string, { heroStars: number[] }>)[1].heroStars = [3, 3, 3, 3, 3];
  const visit = () => ask('ProtoInstance_InstanceVisitReq', { cityId: 1, visitnum: 2 });
  expect(visit()).toEqual({ visitnum: 0, freenum: 2 });
  // `pay` throws before `visits.add`, so the refused visit leaves the day's counts unchanged.
  expect(visit).toThrow(`refused with ${Text.NOT_ENOUGH}`); // refused: the free visits are used, and he cannot pay
  server.now += DAY;
  expect(ask('ProtoInstance_InstanceGetInstInfoReq')).toMatchObject({ instInfoMap: { 1: { freeTimes: 0 } } });
  expect(visit()).toEqual({ visitnum: 0, freenum: 2 });
});

it('the bonus of a city keeps the time that has passed when it is collected', () => {
  const { player, server } = testPlayer();
  openStages(player, 3, 0);
  const collect = () => claimSign('cityPass', '2', new Context(server, player)).playRwd;
  const bonus = collect();
  // Pays one whole period of 3600 seconds and dates the claim 1800 seconds back. Another 1800
  // therefore complete the second bonus, after which nothing is left to claim.
  server.now += 5400; // one and a half bonus periods
  expect(collect()).toBe(bonus);
  server.now += 1800;
  expect(collect()).toBe(bonus);
  expect(collect).toThrow(`refused with ${Text.STAGES_BEFORE_FIRST}`);
});
