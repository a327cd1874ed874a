import { midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { randomBox } from './bossBoxes';
import { boxRecord } from './bossRecords';
import type { Context } from '../core/Context';
import '../field/beast';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { existingRow, numberSetting } from '../core/tables';

// The box that each player can open on the first day of the server, before its first world boss appears

const BOSS_EVENT = 2;

/**
 * Whether players can open the box of the first day: the server opened today, and its first boss does not appear soon.
 */
function isFirstDay({ openedAt, now }: GameServer): boolean {
  // The format is "second minute hour …", such as "0 0 20 * * 1,3,5".
  const [, , bossHour] = existingRow('EVENT', BOSS_EVENT).openTime.split(' ').map(Number);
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
