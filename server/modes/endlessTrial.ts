import { trialInfo, sendInfo, endlessTrialOf, RESETS_COUNTER, resetsUsed } from './endlessClimb';
import './endlessClimb';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { BATTLE, BOX, fightOf } from '../../src/pve/endlessTrial/endlessRules';
import { attributesOf, LEVEL, POWER, VIP_LEVEL } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row, type Row } from '../core/tables';
import { restrictShop } from '../shop/shop';
import { openStage } from '../battle/battleSetup';

// The endless trial: the player climbs through stages with battles and treasuries, and can begin again from the first
// one after he has passed his record.
//
// The course: `passStage` rewards a victory and moves the player to the next stage. After a reset (`resetClimb`), he
// can pass all stages up to his record at once and without a battle (`sweepClimb`). `endlessClimb` has his state
// and the ranking, and `eliteStages` further stages beside the others.

/** Goods with a stage (`fblv`) are for players who have passed it. */
restrictShop(GameDataConfig.SHOP_TYPE_SSMJ, ({ player }, { fblv: stage }) => endlessTrialOf(player).high >= stage);

// Stages

const ENDLESS = BattleType.COMBAT_TYPE_FB_WJSL;

onBattle(ENDLESS, {
  open(context, id) {
    const { power_show: power, fblv: level } = needBattleStage(context);
    need(id === endlessTrialOf(context.player).now, Text.STAGES_BEFORE_FIRST);
    const setup = openStage(context.player, ENDLESS, id, { stage: fightOf(id), level, power });
    // With an empty `battleStr`, a client that skips the battle computes its result itself.
    context.pushAfter('ProtoCampaign_CampaignBattleResultReq', { mask: setup.mask, battleStr: '' });
    return setup;
  },
  end(context, { instId: id, stars: isWon }) {
    // The player can also pass the stage without a battle while he is fighting.
    const wasPassed = id < endlessTrialOf(context.player).now;
    if (!isWon || wasPassed) return;
    const dropStr = passStage(context, stageRow(id)!);
    sendInfo(context);
    return { dropStr };
  },
});

/** Returns the player's next stage if it is a battle that his level allows. */
function needBattleStage({ player }: Context): Row<'FB_SHILIAN'> {
  const stage = stageRow(endlessTrialOf(player).now);
  need(isOpen(player, FunctionManageIdx.INSTANCE_WJSL) && stage?.type === BATTLE);
  need(attributesOf(player)[LEVEL] >= stage.fblv);
  return stage;
}

/** Moves the player past a battle stage and returns its reward, which is larger the first time. */
function passStage(context: Context, stage: Row<'FB_SHILIAN'>): string {
  const climb = endlessTrialOf(context.player);
  const isRecord = stage.id > climb.high;
  if (isRecord) {
    climb.high = stage.id;
    climb.power = attributesOf(context.player)[POWER];
  }
  // After a reset during the battle, the player is at the first stage again.
  if (climb.now === stage.id) climb.now++;
  const dropStr = isRecord ? stage.rewards : stage.rewards_show;
  give(context, dropStr);
  return dropStr;
}

const stageRow = (id: number) => row('FB_SHILIAN', id);

/**
 * Passes a stage without a battle. Allowed if the player's power at his record was at least that of the stage.
 * `onWithoutBattle` first ends his present battle, which could otherwise bring the same progress again.
 */
onWithoutBattle('ProtoCampaign_CampaignEndlessSkipPassReq', (_request, context) => {
  const stage = needBattleStage(context);
  need(endlessTrialOf(context.player).power >= stage.power_show);
  const dropStr = passStage(context, stage);
  sendInfo(context);
  return { dropStr: dropStr.split(',') };
});

/** Opens a treasury, a stage without a battle. */
on('ProtoCampaign_CampaignEndlessGetRewardReq', ({ passId: stageId }, context) => {
  const climb = endlessTrialOf(context.player);
  const stage = stageRow(stageId);
  const isReached = stageId <= climb.high + 1;
  need(stage?.type === BOX && isReached && !climb.boxes.includes(stageId), Text.STAGES_BEFORE_FIRST);
  need(attributesOf(context.player)[LEVEL] >= stage.fblv);
  climb.boxes.push(stageId);
  climb.high = Math.max(climb.high, stageId);
  if (climb.now === stageId) climb.now++;
  give(context, stage.rewards);
  sendInfo(context);
  return { rewards: climb.boxes.join(','), dropStr: stage.rewards };
});

// Beginning again

/** Lets the player climb from the first stage again, once he has passed his record. Returns the resets of today. */
export function resetClimb(context: Context): number {
  const { player, now } = context;
  const climb = endlessTrialOf(player);
  const { now: nextStage, high: highestStage } = climb;
  const hasPassedRecord = highestStage > 0 && nextStage > highestStage;
  const vipRow = row('VIP', attributesOf(player)[VIP_LEVEL]);
  const mostResets = Number(row('FB_LIST', FunctionManageIdx.INSTANCE_WJSL)?.restTimes) + Number(vipRow?.wjReset);
  need(hasPassedRecord && resetsUsed(context) < mostResets, Text.NO_ATTEMPT_LEFT);
  climb.now = 1;
  const resets = resetsUsed(context) + 1;
  dailyCountsOf(player, now)[RESETS_COUNTER] = resets;
  return resets;
}

on('ProtoCampaign_CampaignEndlessResetReq', (_request, context) => ({ reset: resetClimb(context) }));

/** Passes all stages up to the player's record without a battle. Returns the reward of each battle stage. */
export function sweepClimb(context: Context): string[] {
  const climb = endlessTrialOf(context.player);
  need(climb.now <= climb.high);
  const rewards: string[] = [];
  for (; climb.now <= climb.high; climb.now++) {
    const stage = stageRow(climb.now);
    // Treasuries give their reward only once, when the player opens them.
    if (stage?.type !== BATTLE) continue;
    rewards.push(stage.rewards_show);
    give(context, stage.rewards_show);
  }
  return rewards;
}

/**
 * The new state is pushed after the reply: the client numbers the rewards from the stage where the player was before
 * the sweep.
 */
onWithoutBattle('ProtoCampaign_CampaignEndlessSweepAwayReq', (_request, context) => {
  const dropStr = sweepClimb(context);
  context.pushAfter('ProtoCampaign_CampaignEndlessInfoReq', trialInfo(context));
  return { dropStr };
});

export { endlessTrialOf };
