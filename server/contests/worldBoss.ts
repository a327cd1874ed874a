import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { nextPrice } from '../../src/core/nextPrice';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { BossActivityID, packPrice } from '../../src/events/boss/bossRules';
import { GOLD } from '../player/attributes';
import { changeFight, bossStateOf, fightOf, isFought, watch } from './bossFight';
import { unclaimedRewards } from './bossCourse';
import { attackBoss, sendWinner } from './bossAttacks';
import { openBox } from './bossBoxes';
import { fightInfo, rankRecords, teamAndPower } from './bossRecords';
import type { Context } from '../core/Context';
import '../field/beast';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { renewWhenChanged } from '../core/renewals';
import { give, holdGold, ITEM, pay } from '../player/rewards';
import { numberSetting, setting } from '../core/tables';

// Requests for the fight against the world boss, whom all players attack together. After each attack a player has to
// wait, or pays gold to attack again at once (a revival). He can buy bonuses for his attacks. He claims rewards for his
// damage, and a box when the boss is beaten. `bossFight` has the rules of the fight itself.

const { COMBAT_TYPE_WORLDBOSS: TYPE } = BattleType;

/** Power that each bought attack bonus adds, in ten-thousandths of the player's power. */
const POWER_PER_BUFF = 500;
const REVIVE_FOR_GOLD = 1;
const ALL_REWARDS = -1;
const PACK = 5;

on('ProtoWorldBoss_WorldBossGetIntoReq', (_request, { player }) => watch(player));

on('ProtoWorldBoss_WorldBossInitReq', (_request, { server, player }) => fightInfo(server, player));
/** Sends the fight's state to all online players when a boss appears, its health is set or it is defeated. */
renewWhenChanged('ProtoWorldBoss_WorldBossInitReq', ({ server }) => {
  const { start, life, killer } = fightOf(server);
  return [start, life, killer].join();
});

on('ProtoWorldBoss_WorldBossRankAwardReq', (_request, { server, player }) => ({
  rankReward: rankRecords(server, player),
}));

// Attacks, revivals and attack bonuses

/** Attacks the boss with the player's team. The player must then pause until `report.time`. */
function attack({ server, player, now }: Context) {
  const fight = fightOf(server);
  need(isOpen(player, FunctionManageIdx.WORLD_BOSS), Text.NOT_OPEN);
  need(fight.kind === BossActivityID.WMAPBoss && isFought(fight, now), Text.IS_OVER);
  const state = bossStateOf(server, player);
  const { team, power } = teamAndPower(player, TYPE);
  const bonusFactor = 1 + (state.buffs * POWER_PER_BUFF) / 10_000;
  const report = attackBoss(server, player, team[0], power * bonusFactor);
  state.reviveAt = report.time;
  return report;
}

on('ProtoWorldBoss_WorldBossAttackReq', (_request, context) => {
  need(bossStateOf(context.server, context.player).reviveAt <= context.now);
  const report = attack(context);
  sendWinner(context, report);
  return report;
});

/** Revives the player, who then attacks at once. This is free after the pause and costs gold before. */
on('ProtoWorldBoss_WorldBossRevivePlayerReq', ({ type }, context) => {
  const { server, player, now } = context;
  const state = bossStateOf(server, player);
  const secondsToWait = state.reviveAt - now;
  const isForGold = type === REVIVE_FOR_GOLD;
  // The client shows the last attack to its end before it offers a revival.
  const animationSeconds =
    numberSetting(Setting.BOSS_APPROACH) + numberSetting(Setting.BOSS_BLOWS) + numberSetting(Setting.BOSS_FALL);
  const mostSecondsToSkip = isForGold ? numberSetting(Setting.BOSS_REVIVAL_PAUSE) - animationSeconds : 0;
  need(state.reviveAt > 0 && secondsToWait <= mostSecondsToSkip);
  need(isFought(fightOf(server), now), Text.IS_OVER);
  if (isForGold && secondsToWait > 0) {
    const prices = splitList(setting(Setting.BOSS_REVIVAL_PRICES));
    pay(context, `${ITEM}:${GOLD}:${nextPrice(prices, state.revives)}`);
    state.revives++;
  }
  const report = attack(context);
  context.pushAfter('ProtoWorldBoss_WorldBossAttackReq', report);
  sendWinner(context, report);
  return { reviveCount: state.revives };
});

const FIELD_MAP_SETTINGS = { most: 918002, prices: 918003 } as const;
const MOST_BUFFS_SETTING = 100111;

/** Buys one attack bonus, or a pack of five with a discount. */
on('ProtoWorldBoss_WorldBossBugBuffReq', ({ num: count }, context) => {
  const { server, player, now } = context;
  const { kind, killer, end } = fightOf(server);
  need(!killer && now < end, Text.IS_OVER);
  const isOnFieldMap = kind === BossActivityID.RMAPBoss;
  const mostBonuses = numberSetting(isOnFieldMap ? FIELD_MAP_SETTINGS.most : MOST_BUFFS_SETTING);
  const prices = splitList(setting(isOnFieldMap ? FIELD_MAP_SETTINGS.prices : Setting.BOSS_BUFF_PRICES)).map(Number);
  const state = bossStateOf(server, player);
  need((count === 1 || count === PACK) && state.buffs < mostBonuses);
  const price = count === 1 ? nextPrice(prices, state.buffs) : packPrice(prices, state.buffs, mostBonuses).price;
  holdGold(context, price);
  state.buffs = Math.min(mostBonuses, state.buffs + count);
  // Refunded if the player does not attack any more.
  const unused = (changeFight(server).unused ??= {});
  unused[player.uid] = (unused[player.uid] ?? 0) + price;
  return { num: state.buffs };
});

// Rewards for damage, and boxes

/** Claims one reward for damage, or all that the player's damage has reached. */
on('ProtoWorldBoss_WorldBossGetRewardReq', ({ id }, context) => {
  const { server, player } = context;
  const state = bossStateOf(server, player);
  const claimed = unclaimedRewards(server, player).filter((reward) => id === ALL_REWARDS || id === reward.id);
  need(claimed.length);
  for (const reward of claimed) {
    state.taken.push(reward.id);
    give(context, reward.rewards);
  }
  return { reward: claimed.map((reward) => reward.id).join() };
});

on('ProtoWorldBoss_WorldBossGetRandomRewardReq', (_request, context) => {
  const { server, player, now } = context;
  const { killer, closes, boxes } = fightOf(server);
  need(isOpen(player, FunctionManageIdx.WORLD_BOSS), Text.NOT_OPEN);
  need(killer && now < closes, Text.IS_OVER);
  need(!boxes.some(({ uid }) => uid === player.uid));
  const record = openBox(server, player);
  give(context, record.reward);
  return record;
});
