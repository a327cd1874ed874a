/*
 * Level and experience within that level are saved, and the stage, a row id of the `REPUTATION`
 * table, is derived from them whenever it is needed. The bonus reads the current stage, while a
 * payment can raise experience, level and stage in turn. Hero updates and frames follow only from
 * a higher stage.
 */
import { reputationSpan, reputationStage } from '../../src/player/rules';
import { onBasicBonus } from '../player/bonuses';
import { giveFrames } from '../player/frames';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { pay, parseRewards } from '../player/rewards';
import { row, table } from '../core/tables';
import { sendHeroProps } from '../heroes/heroUpdates';

// The player's reputation, which strengthens his heroes. He raises it by paying.

const rows = () => [...table('REPUTATION').values()];
export const reputationOf = (player: Player) => player.slice('reputation', () => ({ level: 1, exp: 0 }));

onBasicBonus((player) => {
  const { level, exp } = reputationOf(player);
  return row('REPUTATION', reputationStage(rows(), level, exp))?.prop ?? '';
});

on('ProtoPlayer_PlayerPrestigeInfoReq', (_request, { player }) => {
  const { level, exp } = reputationOf(player);
  return { nowLv: level, nowExp: exp };
});

on('ProtoPlayer_PlayerUpgradePrestigeReq', (_request, context) => {
  const reputation = reputationOf(context.player);
  const before = reputationStage(rows(), reputation.level, reputation.exp);
  // Stages are numbered without gaps, so no row after the current one means the end is reached,
  // and nothing is paid.
  const next = row('REPUTATION', before + 1);
  need(next);
  const cost = next.cost;
  pay(context, cost);
  // The rate is out of 10,000: a rate of 2500 succeeds for rolls below 0.25. The cost is paid
  // either way.
  if (Math.random() * 10_000 < (row('REPUTATION', before)?.showRate ?? 0)) {
    for (const { id, count } of parseRewards(cost)) reputation.exp += Number(row('ITEM', id)?.data ?? 0) * count;
  }
  const span = reputationSpan(rows(), reputation.level);
  if (reputation.exp >= span) {
    const isHighest = !rows().some((stage) => stage.lv > reputation.level);
    // With a span of 100, 130 experience leaves 30 for the next level, or stays at 100 on the
    // highest one.
    reputation.exp = isHighest ? span : reputation.exp - span;
    if (!isHighest) reputation.level++;
  }
  const after = reputationStage(rows(), reputation.level, reputation.exp);
  if (after > before) sendHeroProps(context, Object.values(heroesOf(context.player)));
  // One payment may pass several stages, so the frames of each are given.
  for (let id = before + 1; id <= after; id++) giveFrames(context, row('REPUTATION', id)?.rewards ?? '');
  return { nowLv: reputation.level, nowExp: reputation.exp };
});
