import { MOST_STARS } from '../../src/core/stageStars';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { chapterOf } from '../../src/pve/trials/trialRules';
import { attemptsLeft, takeAttempts } from './attempts';
import { attributesOf, LEVEL } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { existingRow, row } from '../core/tables';
import { restrictShop } from '../shop/shop';
import { openStage } from '../battle/battleSetup';
import {
  type Run,
  type West,
  newRun,
  westernCampaignOf,
  westToday,
  lastStage,
  stageAfter,
  sumOfStars,
  recordsById,
  campaignInfo,
} from './westernRun';
import { addBuffs } from './westernBuffs';
import './westernRanking';

// The western campaign: stages with three bosses each, of which the strongest gives three stars. Each day the player
// begins a new run, and pays with its stars for buffs. Heroes who guard the chapters that he has won keep the enemies
// weak.
//
// `westernRun` has the state of a player: the stars of his present run, and the best stars that he has ever won
// (`best`). `westernBuffs` has the buffs and guards, and `westernRanking` the ranking.

const needOpen = (player: Player) => need(isOpen(player, FunctionManageIdx.INSTANCE_ZSXY), Text.NOT_OPEN);

on('ProtoCampaign_CampaignGetFbWestReq', (_request, context) => campaignInfo(context));

// Battles

const WEST = BattleType.COMBAT_TYPE_ZSXY;

onBattle(WEST, {
  /** Prepares a battle in the next stage, against the boss who gives one, two or three stars. */
  open(context, instId) {
    const { player } = context;
    needOpen(player);
    const west = westToday(context);
    const { stageId, boss } = readBattleId(instId);
    const stage = row('FB_WEST', stageId);
    need(stage && boss >= 1 && boss <= MOST_STARS);
    need(stageId === stageAfter(west.run.stars), Text.STAGES_BEFORE_FIRST);
    const level = existingRow('FB_WEST_LIST', chapterOf(stageId)).fblv;
    need(attributesOf(player)[LEVEL] >= level, Text.STAGES_BEFORE_FIRST);
    need(attemptsLeft(context, WEST) > 0, Text.NO_ATTEMPT_LEFT);
    const setup = openStage(player, WEST, instId, {
      stage: `west${instId}`,
      level,
      power: Number(splitList(stage.power_show)[boss - 1]),
      chief: Number(splitList(stage.boss_show)[boss - 1]),
    });
    addBuffs(setup, player, west);
    return setup;
  },
  useAttempt: (context) => takeAttempts(context, WEST),
  /** Records the stars of a victory and gives the reward of the stage. The first victory there brings more. */
  end(context, { instId, stars: isWon, isOfToday }) {
    if (!isWon) return;
    const { best: bestStars, run } = westToday(context);
    const { stageId, boss } = readBattleId(instId);
    // Boss 1 gives one star, boss 3 three.
    const starsWon = boss;

    const { rewards: firstReward, rewards_show: usualReward } = existingRow('FB_WEST', stageId);
    const dropStr = bestStars[stageId] ? usualReward : firstReward;
    bestStars[stageId] = Math.max(bestStars[stageId] ?? 0, starsWon);
    // The player may have begun a new run during the battle. The victory counts only if the stage is still his next
    // one.
    const isNextStage = isOfToday && stageId === stageAfter(run.stars);
    if (isNextStage) run.stars[stageId] = starsWon;

    give(context, dropStr);
    return { dropStr, params: resultText(instId, bestStars, run) };
  },
});

/**
 * Reads the id of a battle: the id of the stage, followed by the two digits of the boss. Beating boss 3, the strongest,
 * gives three stars.
 */
const readBattleId = (instId: number) => ({ stageId: Math.floor(instId / 100), boss: instId % 100 });

/**
 * Result of a victory for the client: "battle,best stars,stars of the run,stage:its best stars,last stage:its stars in
 * the run".
 */
function resultText(instId: number, best: West['best'], { stars }: Run): string {
  const { stageId } = readBattleId(instId);
  const bestOfStage = `${stageId}:${best[stageId]}`;
  const last = lastStage(stars);
  const lastOfRun = `${last}:${stars[last] ?? 0}`;
  return [instId, sumOfStars(best), sumOfStars(stars), bestOfStage, lastOfRun].join();
}

// Sweeps and resets

// `onWithoutBattle` first ends the player's battle, which could otherwise be rewarded too.
onWithoutBattle('ProtoCampaign_CampaignSweepFbWestReq', (_request, context) => {
  const rewardStr = sweepStages(context);
  const { run } = westToday(context);
  return { nfloor: recordsById(run.stars), nstar: sumOfStars(run.stars), rewardStr, btimes: run.sweeps };
});

/**
 * Sweeps the next stages (passes them without a battle), up to the first one whose strongest boss the player has never
 * beaten. Possible once in each run.
 */
function sweepStages(context: Context): { id: number; str: string }[] {
  needOpen(context.player);
  const west = westToday(context);
  const { run } = west;
  need(canSweep(west), Text.STAGES_BEFORE_FIRST);
  run.sweeps++;
  const rewardStr = [];
  while (isNextMastered(west)) {
    const id = stageAfter(run.stars);
    run.stars[id] = MOST_STARS;
    const { rewards_show: str } = existingRow('FB_WEST', id);
    give(context, str);
    rewardStr.push({ id, str });
  }
  return rewardStr;
}

const canSweep = (west: West): boolean => !west.run.sweeps && isNextMastered(west);

/** Whether the player has beaten the strongest boss of the next stage, in any run. */
const isNextMastered = ({ best, run }: West): boolean => best[stageAfter(run.stars)] === MOST_STARS;

on('ProtoCampaign_CampaignResetFbWestReq', (_request, context) => ({ ftimes: resetRun(context) }));

/** Begins a new run. Returns the number of resets today. */
function resetRun(context: Context): number {
  const west = westToday(context);
  const { restTimes: mostResets } = existingRow('FB_LIST', FunctionManageIdx.INSTANCE_ZSXY);
  const hasBegun = lastStage(west.run.stars) > 0;
  need(hasBegun && west.resets < mostResets, Text.NO_ATTEMPT_LEFT);
  west.resets++;
  west.run = newRun();
  return west.resets;
}

councilSweeps.set(FBInteriorID.ZSXY, {
  sweep(context) {
    if (!canSweep(westToday(context))) resetRun(context);
    const rewards = sweepStages(context).map(({ str }) => str);
    context.push('ProtoCampaign_CampaignGetFbWestReq', campaignInfo(context));
    return rewards.join();
  },
});

// Rewards

/** Gives the reward for a number of stars. Only the best result of each stage counts. */
on('ProtoCampaign_CampaignGetFbWestStarsAwardReq', ({ id }, context) => {
  const { best, claimed } = westernCampaignOf(context.player);
  const award = row('FB_WEST_REWARDS', id);
  need(award && sumOfStars(best) >= award.star && !claimed.includes(award.star));
  claimed.push(award.star);
  give(context, award.rewards);
  return { stars: claimed.join(','), rewardsStr: award.rewards };
});

/** Goods with a chapter (`fblv`) are for players who have won a stage there. */
restrictShop(
  GameDataConfig.SHOP_TYPE_ZSXY,
  ({ player }, { fblv: chapter }) => chapterOf(lastStage(westernCampaignOf(player).best)) >= chapter,
);
