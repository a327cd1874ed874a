import { midnight } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { nextPrice } from '../../src/core/nextPrice';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { BossActivityID, LINES, packPrice } from '../../src/events/boss/bossRules';
import { GOLD } from '../player/attributes';
import {
  randomBox,
  boxRecord,
  changeFight,
  chatRecord,
  bossStateOf,
  fightInfo,
  fightOf,
  isFought,
  openBox,
  rankRecords,
  attackBoss,
  sendWinner,
  unclaimedRewards,
  teamAndPower,
  watch,
  otherWatchers,
} from './bossFight';
import type { Context } from '../core/Context';
import '../field/beast';
import { inOneRow } from '../social/chat';
import type { Player } from '../core/Player';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { renewWhenChanged } from '../core/renewals';
import { give, holdGold, ITEM, pay } from '../player/rewards';
import { numberSetting, row, setting } from '../core/tables';

// Requests for the fight against the world boss, whom all players attack together

const { COMBAT_TYPE_WORLDBOSS: TYPE } = BattleType;
const FIELD_MAP_SETTINGS = { most: 918002, prices: 918003 } as const;
const MOST_BUFFS_SETTING = 100111;
/** Power that each bought attack bonus adds, in ten-thousandths of the player's power. */
const POWER_PER_BUFF = 500;
const REVIVE_FOR_GOLD = 1;
const ALL_REWARDS = -1;
const PACK = 5;
const BOSS_EVENT = 2;
const MAX_CHAT_LINES = 100;
const LONGEST_CHAT_LINE = 60;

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

// The box that each player can open on the first day of the server

/**
 * Whether players can open the box of the first day: the server opened today, and its first boss does not appear soon.
 */
function isFirstDay({ openedAt, now }: GameServer): boolean {
  // The format is "second minute hour …", such as "0 0 20 * * 1,3,5".
  const [, , bossHour] = row('EVENT', BOSS_EVENT)!.openTime.split(' ').map(Number);
  const end = midnight(openedAt) + bossHour * 3600 - numberSetting(Setting.BOSS_FIRST_BOX);
  return openedAt < end && now < end;
}

/** The opened boxes of all players. */
const firstBoxes = ({ world }: GameServer) =>
  world.slice('firstBossBoxes', () => [] as Parameters<typeof boxRecord>[1][]);

const firstDayInfo = ({ server, player }: Context) => ({
  receive: Number(firstBoxes(server).some(({ uid }) => uid === player.uid)),
  randomReward: firstBoxes(server).map((box) => boxRecord(server, box)),
});

on('ProtoWorldBoss_WorldBossFirstDayInfoReq', (_request, context) => firstDayInfo(context));

on('ProtoWorldBoss_WorldBossFirstDayRewardReq', (_request, context) => {
  const { server, player, now } = context;
  need(isFirstDay(server) && !firstDayInfo(context).receive);
  const box = { uid: player.uid, time: Math.floor(now), reward: randomBox(server, player) };
  firstBoxes(server).push(box);
  give(context, box.reward);
  context.push('ProtoWorldBoss_WorldBossGetRandomRewardReq', boxRecord(server, box));
  context.push('ProtoWorldBoss_WorldBossFirstDayInfoReq', firstDayInfo(context));
});

/** Seconds that a player has saved up for chat lines, as counted at time `at`. Each line costs some of them. */
const chatAllowances = new WeakMap<Player, { left: number; at: number }>();

function needChatAllowance(player: Player, now: number): void {
  const cost = numberSetting(LINES.cost);
  // Allow one line more than clients do: with different delays, lines can arrive closer together than they were sent.
  const most = numberSetting(LINES.most) + cost;
  const { left, at } = chatAllowances.get(player) ?? { left: most, at: now };
  const allowance = Math.min(most, left + now - at);
  need(allowance >= cost, LINES.tooFast);
  chatAllowances.set(player, { left: allowance - cost, at: now });
}

on('ProtoWorldBoss_WorldBossSendBulletChatReq', ({ content }, { server, player, now }) => {
  const text = inOneRow(content).trim().slice(0, LONGEST_CHAT_LINE);
  need(text);
  need(isOpen(player, FunctionManageIdx.WORLD_BOSS), Text.NOT_OPEN);
  need(now < fightOf(server).closes, Text.IS_OVER);
  needChatAllowance(player, now);
  const line = { uid: player.uid, text, time: Math.floor(now) };
  const { chat } = changeFight(server);
  chat.push(line);
  chat.splice(0, chat.length - MAX_CHAT_LINES);
  const record = chatRecord(server, line);
  server.pushTo(otherWatchers(server, player), 'ProtoWorldBoss_WorldBossSendBulletChatReq', record);
  return record;
});
