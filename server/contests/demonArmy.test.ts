import { expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import './demonArmy';
import '../profile/vipRequests';
import { attributes, GOLD, VIP_LEVEL } from '../player/attributes';
import { owedTo } from '../core/records';
import { heroes } from '../heroes/heroes';
import { passSecond } from '../core/seconds';
import { fighter } from '../testing/fighter';

const TYPE = BattleType.COMBAT_TYPE_DEMON_ARMY;

it('three battles a day wear the army down; the best one brings rewards, by mail to whoever forgets them', () => {
  const { player, server, ask, fight } = fighter();
  const info = () => ask('ProtoWorldBoss_DemonArmyTrialInfoReq').reply;
  const claim = (id: number) => ask('ProtoWorldBoss_DemonArmyTrialRewardReq', { id });
  const first = info();
  expect(first).toMatchObject({ addUpDamage: 0, maxDamage: 0 });
  expect(claim(11).refused).toBe(true);

  expect(fight(TYPE, 0)).toBe(3);
  const { maxDamage, addUpDamage, nextBattleTime } = info();
  expect(maxDamage).toBeGreaterThan(150_000);
  expect(addUpDamage).toBe(Math.min(maxDamage, first.sumHp));
  expect(ask('ProtoWorldBoss_DemonArmyTrialRankReq').reply.demonArmyRank).toMatchObject([{ playerUid: 7 }]);
  expect(fight(TYPE, 0), 'while the team rests').toBe('closed');
  Object.assign(server, { now: nextBattleTime / 1000 });

  expect([claim(11).reply.reward, claim(11).refused]).toEqual([expect.stringContaining('3:10001:'), true]);
  Object.assign(server, { now: server.now + DAY });
  passSecond(server as never);
  expect(info()).toMatchObject({ addUpDamage: 0, maxDamage: 0, receiveReward: '' });
  expect(Object.values(owedTo({ player })).join()).toContain('3:20079:1');
});

it('heroes with little training earn the first prize in a new world, whichever army comes', () => {
  const { player, server, ask, fight } = fighter();
  server.world.slice('worldLevel', () => ({ day: Infinity, rises: [[0, 42]] }));
  for (const hero of Object.values(heroes(player))) Object.assign(hero, { level: 10, star: 1 });
  for (let day = 0; day < 7; day++) {
    fight(TYPE, 0);
    expect(ask('ProtoWorldBoss_DemonArmyTrialRewardReq', { id: 21 }).refused).toBeFalsy();
    Object.assign(server, { now: server.now + DAY });
  }
});

it('whoever has bought attempts gets his gold back when the army has fallen before he could use them', () => {
  const { player, server, ask, fight } = fighter();
  Object.assign(attributes(player), { [GOLD]: 100, [VIP_LEVEL]: 5 });
  const { sumHp } = ask('ProtoWorldBoss_DemonArmyTrialInfoReq').reply;
  fight(TYPE, 0);
  expect(ask('ProtoCampaign_CampaignTogetherBuyPurchaseReq', { id: TYPE, num: 3 }).reply.buyCount).toBe(3);
  server.world.slice('demonArmy', () => ({ hurt: 0 })).hurt = sumHp - 1;
  server.now += 121;
  const { refused } = ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 0, params: '' });
  expect(refused).toBeFalsy();
  const last = ask('ProtoCampaign_CampaignBattleCallBackReq', { type: TYPE, instId: 0, star: 3, validStr: 'x' });
  expect(Object.values(owedTo({ player }))).toEqual([['3:10001:90']]);
  const told = last.pushed.filter(({ name }) => name === 'ProtoCampaign_CampaignTogetherBuyPurchaseReq').at(-1);
  expect(told?.body).toMatchObject({ count: 2, buyCount: 0 });
});
