import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { type Legion, legionDaily, legionOf, levelRow, needLegion } from './legions';
import { sendToLegion } from './legionMessages';
import { need } from '../core/Refusal';
import { give, ITEM, pay, mergeRewards } from '../player/rewards';
import { setting, table } from '../core/tables';

// The legion's wheel of fortune. A player turns it for gold. Most boxes can be won only a number of times in a day by
// all members together, so all of them see how many boxes are left.

/** How often the first box can be won: without a limit. Clients show no number for this value. */
const ENDLESS = 9999;
/** How often the members together can win each box in a day. */
const BOXES_A_DAY = [ENDLESS, 20, 10, 5, 2];
/** Chance to win each box, in percent while all boxes are available. */
const CHANCES = [50, 28, 14, 6, 2];
const TEN_DRAWS = 10;

/** Name of the daily counter that says how often a box was won. */
const wonCounter = (box: number) => `wheel${box}`;

/** How often each box can still be won today, by its number from 1. */
function boxesLeft(server: GameServer, legion: Legion): Record<number, number> {
  const today = legionDaily(server, legion.uid);
  return Object.fromEntries(
    BOXES_A_DAY.map((most, i) => {
      const box = i + 1;
      return [box, most === ENDLESS ? ENDLESS : Math.max(0, most - (today[wonCounter(box)] ?? 0))];
    }),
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

/** Index of a random entry. An entry with twice the weight is chosen twice as often. */
function pickByWeight(weights: number[]): number {
  let randomNumber = Math.random() * weights.reduce((sum, weight) => sum + weight, 0);
  return weights.findIndex((weight) => (randomNumber -= weight) < 0);
}

/** Turns the wheel `count` times. Returns the numbers of the boxes won, in this order. */
function draw({ server }: Context, legion: Legion, count: number): number[] {
  // The higher the legion's level, the more boxes have a prize.
  const hasPrize = splitList(levelRow(legion).box).map((item) => Number(item) > 0);
  const today = legionDaily(server, legion.uid);
  return Array.from({ length: count }, () => {
    // Boxes are numbered from 1. The first one can always be won, the others only a number of times in a day.
    const winsLeft = boxesLeft(server, legion);
    const chances = CHANCES.map((chance, i) => (hasPrize[i] && winsLeft[i + 1] ? chance : 0));
    const box = 1 + pickByWeight(chances);
    today[wonCounter(box)] = (today[wonCounter(box)] ?? 0) + 1;
    return box;
  });
}

/** Turns the wheel once or ten times. The other members receive how many boxes are left. */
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
