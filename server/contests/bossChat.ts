import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { LINES } from '../../src/events/boss/bossRules';
import { changeFight, fightOf, otherWatchers } from './bossFight';
import { chatRecord } from './bossRecords';
import '../field/beast';
import { inOneRow } from '../social/chat';
import type { Player } from '../core/Player';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { numberSetting } from '../core/tables';

// Chat lines that players send during the fight against the world boss. Clients let them fly across the scene.

const MAX_CHAT_LINES = 100;
const LONGEST_CHAT_LINE = 60;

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
