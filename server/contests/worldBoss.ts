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
  anyBox,
  boxRecord,
  changeFight,
  chatRecord,
  fighter,
  fightInfo,
  fightOf,
  isFought,
  openBox,
  rankRecords,
  strikeBoss,
  sendWinner,
  untaken,
  teamAgainst,
  watch,
  watchers,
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

const { COMBAT_TYPE_WORLDBOSS: TYPE } = BattleType;
const ON_LAND = { most: 918002, prices: 918003 } as const;
const MOST_BUFFS = 100111;
/** Per 10000, for each buff. */
const BUFF = 500;
const PAID = 1;
const ALL = -1;
const PACK = 5;
const EVENT = 2;
const MOST_LINES = 100;
const LONGEST_LINE = 60;

on('ProtoWorldBoss_WorldBossGetIntoReq', (_request, { player }) => watch(player));

on('ProtoWorldBoss_WorldBossInitReq', (_request, { server, player }) => fightInfo(server, player));
/** Whoever is elsewhere sees as well that a boss has come, how much he can bear, or that he is beaten. */
renewWhenChanged('ProtoWorldBoss_WorldBossInitReq', ({ server }) => {
  const { start, life, killer } = fightOf(server);
  return [start, life, killer].join();
});

on('ProtoWorldBoss_WorldBossRankAwardReq', (_request, { server, player }) => ({
  rankReward: rankRecords(server, player),
}));

// Attacks

function attack({ server, player, now }: Context) {
  const fight = fightOf(server);
  need(isOpen(player, FunctionManageIdx.WORLD_BOSS), Text.NOT_OPEN);
  need(fight.kind === BossActivityID.WMAPBoss && isFought(fight, now), Text.IS_OVER);
  const own = fighter(server, player);
  const { team, power } = teamAgainst(player, TYPE);
  const report = strikeBoss(server, player, team[0], power * (1 + (own.buffs * BUFF) / 10_000));
  own.reviveAt = report.time;
  return report;
}

on('ProtoWorldBoss_WorldBossAttackReq', (_request, context) => {
  need(fighter(context.server, context.player).reviveAt <= context.now);
  const report = attack(context);
  sendWinner(context, report);
  return report;
});

/** Whoever has fallen comes back to strike again: in time, or at once for gold. */
on('ProtoWorldBoss_WorldBossRevivePlayerReq', ({ type }, context) => {
  const { server, player, now } = context;
  const own = fighter(server, player);
  const wait = own.reviveAt - now;
  const shown =
    numberSetting(Setting.BOSS_APPROACH) + numberSetting(Setting.BOSS_BLOWS) + numberSetting(Setting.BOSS_FALL);
  need(own.reviveAt > 0 && wait <= (type === PAID ? numberSetting(Setting.BOSS_REVIVAL_PAUSE) - shown : 0));
  need(isFought(fightOf(server), now), Text.IS_OVER);
  if (type === PAID && wait > 0) {
    const prices = splitList(setting(Setting.BOSS_REVIVAL_PRICES));
    pay(context, `${ITEM}:${GOLD}:${nextPrice(prices, own.revives)}`);
    own.revives++;
  }
  const report = attack(context);
  context.pushAfter('ProtoWorldBoss_WorldBossAttackReq', report);
  sendWinner(context, report);
  return { reviveCount: own.revives };
});

on('ProtoWorldBoss_WorldBossBugBuffReq', ({ num: count }, context) => {
  const { server, player, now } = context;
  const { kind, killer, end } = fightOf(server);
  need(!killer && now < end, Text.IS_OVER);
  const isOnLand = kind === BossActivityID.RMAPBoss;
  const most = numberSetting(isOnLand ? ON_LAND.most : MOST_BUFFS);
  const prices = splitList(setting(isOnLand ? ON_LAND.prices : Setting.BOSS_BUFF_PRICES)).map(Number);
  const own = fighter(server, player);
  need((count === 1 || count === PACK) && own.buffs < most);
  const price = count === 1 ? nextPrice(prices, own.buffs) : packPrice(prices, own.buffs, most).price;
  holdGold(context, price);
  own.buffs = Math.min(most, own.buffs + count);
  const unused = (changeFight(server).unused ??= {});
  unused[player.uid] = (unused[player.uid] ?? 0) + price;
  return { num: own.buffs };
});

// Rewards

on('ProtoWorldBoss_WorldBossGetRewardReq', ({ id }, context) => {
  const { server, player } = context;
  const own = fighter(server, player);
  const ready = untaken(server, player).filter((one) => [ALL, one.id].includes(id));
  need(ready.length);
  for (const one of ready) {
    own.taken.push(one.id);
    give(context, one.rewards);
  }
  return { reward: ready.map((one) => one.id).join() };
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

// The server's first day

/** Until the boss is near, when the server has opened on that day. */
function isFirstDay({ openedAt, now }: GameServer): boolean {
  const hour = Number(row('EVENT', EVENT)!.openTime.split(' ')[2]);
  const end = midnight(openedAt) + hour * 3600 - numberSetting(Setting.BOSS_FIRST_BOX);
  return openedAt < end && now < end;
}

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
  const box = { uid: player.uid, time: Math.floor(now), reward: anyBox(server, player) };
  firstBoxes(server).push(box);
  give(context, box.reward);
  context.push('ProtoWorldBoss_WorldBossGetRandomRewardReq', boxRecord(server, box));
  context.push('ProtoWorldBoss_WorldBossFirstDayInfoReq', firstDayInfo(context));
});

/** Seconds that a player has saved up for his lines, and when. */
const saved = new WeakMap<Player, { left: number; at: number }>();

function needPatience(player: Player, now: number): void {
  const cost = numberSetting(LINES.cost);
  // One line more than clients allow, since messages do not all travel at the same speed.
  const most = numberSetting(LINES.most) + cost;
  const { left, at } = saved.get(player) ?? { left: most, at: now };
  const rest = Math.min(most, left + now - at);
  need(rest >= cost, LINES.tooFast);
  saved.set(player, { left: rest - cost, at: now });
}

on('ProtoWorldBoss_WorldBossSendBulletChatReq', ({ content }, { server, player, now }) => {
  const text = inOneRow(content).trim().slice(0, LONGEST_LINE);
  need(text);
  need(isOpen(player, FunctionManageIdx.WORLD_BOSS), Text.NOT_OPEN);
  need(now < fightOf(server).closes, Text.IS_OVER);
  needPatience(player, now);
  const line = { uid: player.uid, text, time: Math.floor(now) };
  const { chat } = changeFight(server);
  chat.push(line);
  chat.splice(0, chat.length - MOST_LINES);
  const record = chatRecord(server, line);
  server.pushTo(
    watchers(server).filter((one) => one.player !== player),
    'ProtoWorldBoss_WorldBossSendBulletChatReq',
    record,
  );
  return record;
});
