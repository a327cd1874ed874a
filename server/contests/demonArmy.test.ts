/*
 * Checks the daily fight against the demon army: damage, prizes, bought attempts and the army's
 * health. The requests run on the small server from `fighter`, whose time and world state the
 * tests set directly. Importing `./demonArmy` registers its request handlers, and the first
 * request of a new day creates that day's army.
 */
import { expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { ItemId } from '../../src/core/testing/ids';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import './demonArmy';
import '../profile/vipRequests';
import { attributesOf, GOLD, POWER, VIP_LEVEL } from '../player/attributes';
import { nextDay } from '../core/daily';
import { owedTo } from '../core/records';
import { heroesOf } from '../heroes/heroes';
import { passSecond } from '../core/seconds';
import { newPlayer } from '../testing/newPlayer';
import { fighter } from '../testing/fighter';

const TYPE = BattleType.COMBAT_TYPE_DEMON_ARMY;

it('battles damage the army; the best one brings rewards, which are mailed if not claimed', () => {
  const { player, server, ask, fight } = fighter();
  const info = () => ask('ProtoWorldBoss_DemonArmyTrialInfoReq').reply;
  const claim = (id: number) => ask('ProtoWorldBoss_DemonArmyTrialRewardReq', { id });
  const first = info();
  expect(first).toMatchObject({ addUpDamage: 0, maxDamage: 0 });
  expect(claim(11).refused).toBe(true);

  expect(fight(TYPE, 0)).toBe(3);
  const { maxDamage, addUpDamage, nextBattleTime } = info();
  expect(maxDamage).toBeGreaterThan(150_000);
  // The total is capped at the army's health: 200,000 damage to an army with 180,000 health shows
  // 180,000. The player is the only fighter, so his best battle is all the damage there is.
  expect(addUpDamage).toBe(Math.min(maxDamage, first.sumHp));
  expect(ask('ProtoWorldBoss_DemonArmyTrialRankReq').reply.demonArmyRank).toMatchObject([{ playerUid: 7 }]);
  expect(fight(TYPE, 0), 'while the team recovers').toBe('closed');
  // Clients get the time in milliseconds, while the server counts in seconds.
  Object.assign(server, { now: nextBattleTime / 1000 });

  // The elements are evaluated in order: the first claim pays gold, the second finds the prize
  // already taken.
  expect([claim(11).reply.reward, claim(11).refused]).toEqual([expect.stringContaining(`3:${GOLD}:`), true]);
  Object.assign(server, { now: server.now + DAY });
  passSecond(server);
  // The new day has a new army and an empty record. Reading it also settles the day before, so the
  // owed prizes are checked after this.
  expect(info()).toMatchObject({ addUpDamage: 0, maxDamage: 0, receiveReward: '' });
  expect(Object.values(owedTo({ player })).join()).toContain(`3:${ItemId.WAR_CHRONICLE}:1`);
});

it('weak heroes reach the first prize in a new world against each of the seven armies', () => {
  const { player, server, ask, fight } = fighter();
  server.world.slice('worldLevel', () => ({ day: Infinity, rises: [[0, 42]] }));
  for (const hero of Object.values(heroesOf(player))) Object.assign(hero, { level: 10, star: 1 });
  for (let day = 0; day < 7; day++) {
    fight(TYPE, 0);
    // A prize can be claimed only if the best battle of the day has earned it, so this also shows
    // that the one fight did enough damage.
    expect(ask('ProtoWorldBoss_DemonArmyTrialRewardReq', { id: 21 }).refused).toBeFalsy();
    Object.assign(server, { now: server.now + DAY });
  }
});

it('unused bought attempts are refunded when the army has fallen', () => {
  const { player, server, ask, fight } = fighter();
  Object.assign(attributesOf(player), { [GOLD]: 100, [VIP_LEVEL]: 5 });
  const { sumHp } = ask('ProtoWorldBoss_DemonArmyTrialInfoReq').reply;
  fight(TYPE, 0);
  expect(ask('ProtoCampaign_CampaignTogetherBuyPurchaseReq', { id: TYPE, num: 3 }).reply.buyCount).toBe(3);
  // Leaves the army a single point of health, so the next battle brings it down.
  server.world.slice('demonArmy', () => ({ hurt: 0 })).hurt = sumHp - 1;
  server.now += 121;
  // Sends the two requests of a battle one by one, because the messages pushed with the second are
  // needed below.
  const { refused } = ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 0, params: '' });
  expect(refused).toBeFalsy();
  const last = ask('ProtoCampaign_CampaignBattleCallBackReq', { type: TYPE, instId: 0, star: 3, validStr: 'x' });
  expect(Object.values(owedTo({ player }))).toEqual([[`3:${GOLD}:90`]]);
  const attempts = last.pushed.filter(({ name }) => name === 'ProtoCampaign_CampaignTogetherBuyPurchaseReq').at(-1);
  expect(attempts?.body).toMatchObject({ count: 2, buyCount: 0 });
});

it('sells no attempt if the team cannot fight again before the army has left', () => {
  const { player, server, ask, fight } = fighter();
  Object.assign(attributesOf(player), { [GOLD]: 100, [VIP_LEVEL]: 5 });
  const buy = () => ask('ProtoCampaign_CampaignTogetherBuyPurchaseReq', { id: TYPE, num: 1 }).refused;
  // Only 100 seconds of the day are left. Before the battle the team is ready, so the purchase is
  // allowed. After it the rest lasts beyond the end of the day, and a bought attempt would be
  // useless.
  server.now = nextDay(server.now) - 100;
  expect(buy()).toBeFalsy();
  fight(TYPE, 0);
  expect(buy()).toBe(true);
});

it("the army's health grows by the players' best day of the last seven, and by more in the first week", () => {
  const { player, server, ask, fight } = fighter();
  const computerPlayer = newPlayer(FIRST_COMPUTER_PLAYER);
  attributesOf(computerPlayer)[POWER] = 1e6;
  const byUid = (uid: number) => [player, computerPlayer].find((one) => one.uid === uid) ?? null;
  Object.assign(server, { computerPlayers: 1, playerByUid: byUid });
  // Moves on by `days` and returns the health of the army found then. On a new day the request
  // creates that army, so its health already reflects the battles of earlier days.
  const healthAfter = (days: number) => {
    server.now += days * DAY;
    server.world.slice('lords', () => ({ count: 1, minute: 0 })).minute = server.now / 60;
    return ask('ProtoWorldBoss_DemonArmyTrialInfoReq').reply.sumHp;
  };
  const usual = healthAfter(0);
  fight(TYPE, 0);
  const { maxDamage } = ask('ProtoWorldBoss_DemonArmyTrialInfoReq').reply;
  const week = Array.from({ length: 8 }, () => healthAfter(1) - usual);
  // If the best battle did 200,000 damage, the army gains 260,000 health on each of the next five
  // days and 200,000 on the two after that. On the eighth day the battle is no longer among the
  // last seven days, and the gain is 0.
  expect(week).toEqual([...Array(5).fill(Math.round(1.3 * maxDamage)), maxDamage, maxDamage, 0]);

  // When the army falls early, the damage counts as if the battle had lasted all day.
  healthAfter((nextDay(server.now) - server.now) / DAY + 0.5);
  server.world.slice('demonArmy', () => ({ life: 0 })).life = 1;
  fight(TYPE, 0);
  const { maxDamage: half } = ask('ProtoWorldBoss_DemonArmyTrialInfoReq').reply;
  // The army fell after half the day, so the damage counts twice: 150,000 by then adds 300,000.
  // The first week is over, so there is no further factor.
  expect(healthAfter(1) - usual).toBe(2 * half);
});
