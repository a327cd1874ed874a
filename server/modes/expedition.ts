import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { batchCount, batchLimit, boxesOf, rewardsFor, STAGES } from '../../src/pve/expedition/expeditionRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { attributesOf, LEVEL, VIP_LEVEL } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { dailyCountsOf, countUpTo } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { numberSetting, row, setting, table } from '../core/tables';
import { takeWounds, withWounds } from '../battle/wounds';
import { translate } from '../core/translation';
import { openStage } from '../battle/battleSetup';
import { enemyOf, expeditionInfo, expeditionOf, newRun, RESETS_COUNTER, type Run } from './expeditionRun';

// The expedition of valour: a row of stages through which the player's heroes keep their wounds. Chests stand behind
// some of the stages.
//
// The course of a run: the player wins one stage after the other (`onBattle`) and opens the chests behind them. Once in
// each run he can pass stages that he has won before without a battle (`sweepStages`). `resetRun` begins a new run,
// once or a few times a day.
//
// Stages are numbered from 0, in the run and in requests.

const EXPEDITION = BattleType.COMBAT_TYPE_FB_YXYZ;

// Battles

onBattle(EXPEDITION, {
  isBinding: true,
  open({ player }, stage) {
    const run = expeditionOf(player);
    need(isOpen(player, FunctionManageIdx.INSTANCE_YXYZ) && stage === run.passed && stage < STAGES);
    const setup = withWounds(openStage(player, EXPEDITION, stage, enemyOf(run, stage)), run.wounds);
    need(setup.atkInfos.length, Text.NO_TEAM);
    return setup;
  },
  stake: ({ player }) => ({ seed: expeditionOf(player).seed }),
  /** The player's heroes keep the wounds of this battle. After a victory he gets the reward of the stage. */
  end(context, { instId: stage, stars: isWon, outcome, setup, stake }) {
    const run = expeditionOf(context.player);
    // The player may have begun a new run during the battle. Each run has another seed, and `stake` has that of the run
    // in which the battle began.
    const isSameRun = run.seed === stake.seed;
    // The player may also have swept this stage and received its reward.
    const wasSwept = isSameRun && stage < run.passed;
    if (wasSwept) return;
    if (isSameRun) {
      takeWounds(setup, outcome, run.wounds);
      if (isWon) run.passed = stage + 1;
    }
    // A victory is rewarded even if its run is over.
    const dropStr = isWon ? rewardOfStage(context.player, stage) : '';
    if (isWon) {
      run.best = Math.max(run.best, stage);
      give(context, dropStr);
    }
    sendInfo(context);
    return { dropStr };
  },
});

const rewardOfStage = (player: Player, stage: number) =>
  rewardsFor([...table('FB_YUANZHENG').values()], attributesOf(player)[LEVEL])[stage] ?? '';

// Chests

/** Opens the chest behind a stage. */
on('ProtoCampaign_CampaignExpeditionPassRewardReq', ({ passId: stage }, context) => {
  const rewards = openBox(expeditionOf(context.player), stage);
  need(rewards !== null);
  give(context, rewards);
  return { reward: String(stage + 1) };
});

/** The rewards in each chest, by the number of its stage. Here stages count from 1. */
const chests = () => boxesOf(setting(Setting.VALOUR_BOXES));

/** Opens the chest behind a stage and returns its rewards. Null if the stage is not passed or the chest was opened. */
function openBox(run: Run, stage: number): string | null {
  const box = chests().get(stage + 1);
  const isPassed = stage < run.passed;
  if (!box || !isPassed || run.boxes.includes(stage)) return null;
  run.boxes.push(stage);
  return box.rewards;
}

/** Opens all closed chests behind passed stages and returns their rewards. */
const openBoxes = (run: Run): string[] =>
  [...chests().keys()].flatMap((stageNumber) => openBox(run, stageNumber - 1) ?? []);

// Beginning a new run

on('ProtoCampaign_CampaignExpeditionResetReq', (_request, context) => {
  resetRun(context);
  sendInfo(context);
});

/** Begins a new run, which the player may do once or a few times a day. Closed chests of the old run come by mail. */
function resetRun(context: Context): void {
  const { server, player, now } = context;
  const mostResets = numberSetting(Setting.VALOUR_RESETS);
  // Counts this reset, or refuses it above the day's limit.
  need(countUpTo(dailyCountsOf(player, now), RESETS_COUNTER, mostResets), Text.NO_ATTEMPT_LEFT);
  const run = expeditionOf(player);
  const boxRewards = openBoxes(run);
  if (boxRewards.length)
    sendMail(server, player, {
      kind: MailKind.SYSTEM,
      title: translate('Chests of the expedition'),
      text: translate('You set out anew, my lord, and these chests were still closed. They are yours.'),
      rewards: mergeRewards(boxRewards),
      sender: translate('The Chancellor'),
    });
  Object.assign(run, newRun(player), { seed: run.seed + 1 });
}

// Passing stages without a battle

// `onWithoutBattle` first ends the player's battle, which could otherwise bring the same progress again.
onWithoutBattle('ProtoCampaign_CampaignExpeditionSweepAwayReq', (_request, context) => ({
  reward: sweepStages(context),
}));

/**
 * Passes stages without a battle that the player has won in an earlier run, and gives their rewards. Possible once in
 * each run.
 */
function sweepStages(context: Context): { passId: number; dropStr: string }[] {
  const { player } = context;
  const run = expeditionOf(player);
  const count = stagesToSweep(player);
  need(count > 0);
  run.swept = true;
  return Array.from({ length: count }, () => {
    const passId = run.passed++;
    const dropStr = rewardOfStage(player, passId);
    give(context, dropStr);
    return { passId, dropStr };
  });
}

/** Number of stages that a sweep would now pass without a battle. */
function stagesToSweep(player: Player): number {
  const run = expeditionOf(player);
  const { [LEVEL]: level, [VIP_LEVEL]: vipLevel } = attributesOf(player);
  const limit = batchLimit(setting(Setting.VALOUR_SWEEPS), level, Number(row('VIP', vipLevel)?.yzBatch));
  return run.swept ? 0 : batchCount(run.best, limit, run.passed);
}

/**
 * A sweep by the council of war. Begins a new run if no stage of this one can be swept, and opens the chests behind the
 * swept stages.
 */
councilSweeps.set(FBInteriorID.YXYZ, {
  sweep(context) {
    const run = expeditionOf(context.player);
    if (!stagesToSweep(context.player)) resetRun(context);
    const stageRewards = sweepStages(context).map(({ dropStr }) => dropStr);
    const boxRewards = openBoxes(run);
    give(context, boxRewards.join());
    sendInfo(context);
    return [...stageRewards, ...boxRewards].join();
  },
});

// The run for the client

on('ProtoCampaign_CampaignHeroExpeditionInfoReq', (_request, context) => expeditionInfo(context));

const sendInfo = (context: Context) =>
  context.push('ProtoCampaign_CampaignHeroExpeditionInfoReq', expeditionInfo(context));
