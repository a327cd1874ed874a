import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { type Legion, legionDaily, legionOf, levelRow, needLegion, sendToLegion } from './legions';
import { need } from '../core/Refusal';
import { give, ITEM, pay, mergeRewards } from '../player/rewards';
import { setting, table } from '../core/tables';

/** How often the first box can be won: without a limit. Clients show no number for this value. */
const ENDLESS = 9999;
const BOXES_A_DAY = [ENDLESS, 20, 10, 5, 2];
const CHANCES = [50, 28, 14, 6, 2];
const TEN_DRAWS = 10;

const drawnCounter = (box: number) => `wheel${box}`;

function boxesLeft(server: GameServer, legion: Legion): Record<number, number> {
  const today = legionDaily(server, legion.uid);
  return Object.fromEntries(
    BOXES_A_DAY.map((most, i) => [i + 1, i ? Math.max(0, most - (today[drawnCounter(i + 1)] ?? 0)) : most]),
  );
}

/**
 * Item ids in the order of the boxes on the wheel, from the row of the highest legion level: only this row has all
 * boxes.
 */
const prizeItems = () => splitList([...table('FACTION_LV').values()].at(-1)?.box).map(Number);

on('ProtoFaction_FactionTurntableInfoReq', (_request, context) => {
  const legion = legionOf(context);
  return legion ? { turntableMap: boxesLeft(context.server, legion) } : {};
});

/** Turns the wheel `count` times. Returns the numbers of the boxes won, in this order. */
function draw({ server }: Context, legion: Legion, count: number): number[] {
  const open = splitList(levelRow(legion).box).map((box) => Number(box) > 0);
  const today = legionDaily(server, legion.uid);
  return Array.from({ length: count }, () => {
    const counts = boxesLeft(server, legion);
    const chances = CHANCES.map((chance, i) => (open[i] && counts[i + 1] ? chance : 0));
    let luck = Math.random() * chances.reduce((sum, chance) => sum + chance, 0);
    const at = chances.findIndex((chance) => (luck -= chance) < 0);
    today[drawnCounter(at + 1)] = (today[drawnCounter(at + 1)] ?? 0) + 1;
    return at + 1;
  });
}

on('ProtoFaction_FactionTurntableAwardsReq', ({ num }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  need(isOpen(player, FunctionManageIdx.LEGION_TURNTABLE) && (num === 1 || num === TEN_DRAWS));
  pay(context, setting(num === TEN_DRAWS ? Setting.TEN_DRAWS : Setting.ONE_DRAW));
  const won = draw(context, legion, num);
  const turntableAwards = mergeRewards(won.map((box) => `${ITEM}:${prizeItems()[box - 1]}:1`));
  give(context, turntableAwards);
  const turntableMap = boxesLeft(server, legion);
  sendToLegion(server, legion, (other) => {
    if (other.player !== player) other.push('ProtoFaction_FactionTurntableInfoReq', { turntableMap });
  });
  return { num: won.at(-1), turntableAwards, turntableMap };
});
