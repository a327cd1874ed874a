import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { MOST_STARS } from '../../src/core/stageStars';
import { Text } from '../../src/core/texts';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { chapterOf, fightOf, isChapterOpen, isStageOpen, starsOf, waitingBoxes } from '../../src/pve/trials/trialRules';
import { attemptsLeft, purchasesOf, takeAttempts, useAttempts } from './attempts';
import { attributesOf, LEVEL, SILVER } from '../player/attributes';
import { needTeam } from '../battle/bans';
import { onBattle } from '../battle/battles';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, parseRewards, ITEM } from '../player/rewards';
import { existingRow, row } from '../core/tables';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import { drawCards, offerCards } from '../battle/turnOvers';
import { openStage } from '../battle/battleSetup';

// The hero trials: chapters with five stages each. Stage 302 is the second one of chapter 3. A victory brings up to
// three stars, and the stars of a chapter open its chests. The first victory in a stage needs no attempt. A stage that
// was won with all stars can be swept: won again without a battle.

const TRIALS = BattleType.COMBAT_TYPE_FB_YXSL;

/** The player's stars by stage, and the chests that he has claimed by chapter. A chest is named by its stars. */
export const heroTrialsOf = (player: Player) =>
  player.slice('heroTrials', () => ({
    stars: {} as Record<string, number>,
    boxes: {} as Record<string, number[]>,
  }));

// Battles

onBattle(TRIALS, {
  open(context, stage) {
    needStage(context, stage);
    const { ban, power_show: power } = existingRow('FB_HEROCINST', stage);
    needTeam(context.player, TRIALS, ban);
    const level = existingRow('FB_HEROCHAPTER', chapterOf(stage)).userLv;
    return openStage(context.player, TRIALS, stage, { stage: fightOf(stage), level, power });
  },
  /** The first victory in a stage is free. `takeAttempts` never refuses, since the battle has already been fought. */
  useAttempt(context, { instId }) {
    if (heroTrialsOf(context.player).stars[instId]) takeAttempts(context, TRIALS);
  },
  /** Gives the reward of a stage and offers reward cards. The first victory with all stars brings more. */
  end(context, { instId: stage, stars: starsWon }) {
    if (!starsWon) return;
    const { stars } = heroTrialsOf(context.player);
    const { rewards_show: usualReward, firstStarReward } = existingRow('FB_HEROCINST', stage);
    const starsBefore = stars[stage] ?? 0;
    stars[stage] = Math.max(starsBefore, starsWon);
    const isFirstTimePerfect = starsWon === MOST_STARS && starsBefore < MOST_STARS;
    const dropStr = isFirstTimePerfect ? `${usualReward},${firstStarReward}` : usualReward;
    give(context, dropStr);
    offerCards(context, TRIALS, cardsOf(stage));
    countChallenge(context, FunctionManageIdx.INSTANCE_HERO_CHAPTER);
    context.push('ProtoCampaign_CampaignGetHeroTrialsInfoReq', trialsInfo(context));
    return { dropStr };
  },
});

/** Refuses a stage that is not open. A stage that was won before also needs an attempt. */
function needStage(context: Context, stage: number): void {
  const { player } = context;
  const { stars } = heroTrialsOf(player);
  need(isOpen(player, FunctionManageIdx.INSTANCE_HERO_CHAPTER) && row('FB_HEROCINST', stage));
  const chapter = row('FB_HEROCHAPTER', chapterOf(stage));
  need(isStageOpen(stage, chapter, attributesOf(player)[LEVEL], stars), Text.STAGES_BEFORE_FIRST);
  const wasWon = !!stars[stage];
  need(!wasWon || attemptsLeft(context, TRIALS) > 0, Text.NO_ATTEMPT_LEFT);
}

const MEDAL_ITEM = 20811;
const BOOK_ITEM = 20077;

/** Five reward cards: the stage's own reward once and twice, books, silver and medals. */
function cardsOf(stage: number): string[] {
  const [{ type, id }] = parseRewards(existingRow('FB_HEROCINST', stage).rewards_show);
  const chapter = chapterOf(stage);
  return [
    `${type}:${id}:1`,
    `${type}:${id}:2`,
    `${ITEM}:${BOOK_ITEM}:${2 + chapter}`,
    `${ITEM}:${SILVER}:${1000 * chapter}`,
    `${ITEM}:${MEDAL_ITEM}:${5 + chapter}`,
  ];
}

// Sweeps

/** Wins a stage again without a battle. The player must have won it with all stars. */
function sweepStage(context: Context, stage: number): string {
  needStage(context, stage);
  need(heroTrialsOf(context.player).stars[stage] === MOST_STARS);
  useAttempts(context, TRIALS);
  const dropStr = existingRow('FB_HEROCINST', stage).rewards_show;
  give(context, dropStr);
  countChallenge(context, FunctionManageIdx.INSTANCE_HERO_CHAPTER);
  return dropStr;
}

// `onWithoutBattle` first ends the player's battle, which could otherwise be rewarded too.
onWithoutBattle('ProtoCampaign_CampaignHeroTrialsMopupReq', ({ instId }, context) => {
  const dropStr = sweepStage(context, instId);
  offerCards(context, TRIALS, cardsOf(instId));
  return { dropStr };
});

/** The player's setting to turn over all reward cards after a sweep, also those that cost gold. */
const ALL_CARDS = '1';
/** Sweeps by the council of war, which also turns over the reward cards. */
councilSweeps.set(FBInteriorID.SCDB, {
  purchase: TRIALS,
  sweep(context, [stage, _sweepCount, cards]) {
    const dropStr = sweepStage(context, Number(stage));
    const cardRewards = drawCards(context, cardsOf(Number(stage)), cards === ALL_CARDS);
    return `${dropStr},${cardRewards}`;
  },
});

// Chests, the shop, and the state for the client

/** Opens a chest of a chapter, for which the player needs `star` stars there. */
on('ProtoCampaign_CampaignAcceptHeroTrialsRewardReq', ({ chapterId, star }, context) => {
  const { stars, boxes } = heroTrialsOf(context.player);
  const claimed = (boxes[chapterId] ??= []);
  const { starReward } = row('FB_HEROCHAPTER', chapterId) ?? {};
  const claimable = waitingBoxes(starReward, starsOf(chapterId, stars), claimed);
  const box = claimable.find((waiting) => waiting.stars === star);
  need(box);
  claimed.push(star);
  give(context, box.reward);
  return { dropStr: box.reward };
});

/** Goods with a chapter (`fblv`) are on sale once the player may fight there. */
restrictShop(GameDataConfig.SHOP_TYPE_FB_YXSL, ({ player }, { fblv }) => {
  const chapter = row('FB_HEROCHAPTER', fblv);
  return !chapter || isChapterOpen(chapter, attributesOf(player)[LEVEL], heroTrialsOf(player).stars);
});

on('ProtoCampaign_CampaignGetHeroTrialsInfoReq', (_request, context) => trialsInfo(context));

/** The player's stars, claimed chests and attempts in the hero trials, for the client. */
function trialsInfo(context: Context) {
  const { stars, boxes } = heroTrialsOf(context.player);
  const { bought, used } = purchasesOf(context);
  return {
    starRewards: Object.fromEntries(Object.entries(boxes).map(([chapter, claimed]) => [chapter, claimed.join(',')])),
    trialsInfo: Object.fromEntries(Object.entries(stars).map(([id, star]) => [id, { id: Number(id), star }])),
    buyTimes: bought[TRIALS] ?? 0,
    count: used[TRIALS] ?? 0,
  };
}
