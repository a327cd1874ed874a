import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { type Legion, legionDaily, legionOf, levelRow, needLegion, sendToLegion } from './legions';
import { need } from '../core/Refusal';
import { give, ITEM, pay, together } from '../player/rewards';
import { setting, table } from '../core/tables';

/** The first box never runs out; the client shows no number for it. */
const ENDLESS = 9999;
const A_DAY = [ENDLESS, 20, 10, 5, 2];
const CHANCES = [50, 28, 14, 6, 2];
const TEN = 10;

const used = (box: number) => `wheel${box}`;

function left(server: GameServer, legion: Legion): Record<number, number> {
  const today = legionDaily(server, legion.uid);
  return Object.fromEntries(A_DAY.map((most, i) => [i + 1, i ? Math.max(0, most - (today[used(i + 1)] ?? 0)) : most]));
}

/** The boxes that the highest level opens have their places at the wheel. */
const prizes = () => splitList([...table('FACTION_LV').values()].at(-1)?.box).map(Number);

on('ProtoFaction_FactionTurntableInfoReq', (_request, context) => {
  const legion = legionOf(context);
  return legion ? { turntableMap: left(context.server, legion) } : {};
});

/** Numbers of the boxes that so many draws win, the last one last. */
function draw({ server }: Context, legion: Legion, count: number): number[] {
  const open = splitList(levelRow(legion).box).map((box) => Number(box) > 0);
  const today = legionDaily(server, legion.uid);
  return Array.from({ length: count }, () => {
    const counts = left(server, legion);
    const chances = CHANCES.map((chance, i) => (open[i] && counts[i + 1] ? chance : 0));
    let luck = Math.random() * chances.reduce((sum, chance) => sum + chance, 0);
    const at = chances.findIndex((chance) => (luck -= chance) < 0);
    today[used(at + 1)] = (today[used(at + 1)] ?? 0) + 1;
    return at + 1;
  });
}

on('ProtoFaction_FactionTurntableAwardsReq', ({ num }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  need(isOpen(player, FunctionManageIdx.LEGION_TURNTABLE) && (num === 1 || num === TEN));
  pay(context, setting(num === TEN ? Setting.TEN_DRAWS : Setting.ONE_DRAW));
  const won = draw(context, legion, num);
  const turntableAwards = together(won.map((box) => `${ITEM}:${prizes()[box - 1]}:1`));
  give(context, turntableAwards);
  const turntableMap = left(server, legion);
  sendToLegion(server, legion, (other) => {
    if (other.player !== player) other.push('ProtoFaction_FactionTurntableInfoReq', { turntableMap });
  });
  return { num: won.at(-1), turntableAwards, turntableMap };
});
