import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import {
  chapterOf,
  isChapterOpen,
  isStageOpen,
  MOST_STARS,
  starsOf,
  waitingBoxes,
} from '../../src/pve/trials/trialRules';
import { attemptsLeft, purchasesOf, takeAttempts, useAttempts } from './attempts';
import { attributesOf, LEVEL, SILVER } from '../player/attributes';
import { needTeam } from '../battle/bans';
import { onBattle, onWithoutBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, parseRewards } from '../player/rewards';
import { row } from '../core/tables';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import { drawCards, offerCards } from '../battle/turnOvers';

const TYPE = BattleType.COMBAT_TYPE_FB_YXSL;
const MEDAL_ITEM = 20811;
const BOOK_ITEM = 20077;

export const heroTrialsOf = (player: Player) =>
  player.slice('heroTrials', () => ({
    stars: {} as Record<string, number>,
    boxes: {} as Record<string, number[]>,
  }));

function info(context: Context) {
  const { stars, boxes } = heroTrialsOf(context.player);
  const { bought, used } = purchasesOf(context);
  return {
    starRewards: Object.fromEntries(Object.entries(boxes).map(([chapter, taken]) => [chapter, taken.join(',')])),
    trialsInfo: Object.fromEntries(Object.entries(stars).map(([id, star]) => [id, { id: Number(id), star }])),
    buyTimes: bought[TYPE] ?? 0,
    count: used[TYPE] ?? 0,
  };
}

/** Five reward cards: the stage's own reward once and twice, books, silver and medals. */
function cardsOf(stage: number): string[] {
  const [standard] = parseRewards(row('FB_HEROCINST', stage)!.rewards_show);
  const { type, id } = standard;
  const chapter = chapterOf(stage);
  return [
    `${type}:${id}:1`,
    `${type}:${id}:2`,
    `3:${BOOK_ITEM}:${2 + chapter}`,
    `3:${SILVER}:${1000 * chapter}`,
    `3:${MEDAL_ITEM}:${5 + chapter}`,
  ];
}

/** Refuses a stage that is not open. A stage that was won before also needs an attempt. */
function needStage(context: Context, stage: number): void {
  const { player } = context;
  const { stars } = heroTrialsOf(player);
  need(isOpen(player, FunctionManageIdx.INSTANCE_HERO_CHAPTER) && row('FB_HEROCINST', stage));
  need(
    isStageOpen(stage, row('FB_HEROCHAPTER', chapterOf(stage)), attributesOf(player)[LEVEL], stars),
    Text.STAGES_BEFORE_FIRST,
  );
  need(!stars[stage] || attemptsLeft(context, TYPE) > 0, Text.NO_ATTEMPT_LEFT);
}

on('ProtoCampaign_CampaignGetHeroTrialsInfoReq', (_request, context) => info(context));

restrictShop(GameDataConfig.SHOP_TYPE_FB_YXSL, ({ player }, { fblv }) => {
  const chapter = row('FB_HEROCHAPTER', fblv);
  return !chapter || isChapterOpen(chapter, attributesOf(player)[LEVEL], heroTrialsOf(player).stars);
});

onBattle(TYPE, {
  open(context, stage) {
    needStage(context, stage);
    const { ban, power_show: power } = row('FB_HEROCINST', stage)!;
    needTeam(context.player, TYPE, ban);
    const level = row('FB_HEROCHAPTER', chapterOf(stage))!.userLv;
    return openStage(context.player, TYPE, stage, { stage: `trial${stage}`, level, power });
  },
  useAttempt(context, { instId }) {
    if (heroTrialsOf(context.player).stars[instId]) takeAttempts(context, TYPE);
  },
  end(context, { instId: stage, stars: won }) {
    if (!won) return;
    const { stars } = heroTrialsOf(context.player);
    const template = row('FB_HEROCINST', stage)!;
    const before = stars[stage] ?? 0;
    stars[stage] = Math.max(before, won);
    const firstStars = won === MOST_STARS && before < MOST_STARS ? `,${template.firstStarReward}` : '';
    const dropStr = template.rewards_show + firstStars;
    give(context, dropStr);
    offerCards(context, TYPE, cardsOf(stage));
    countChallenge(context, FunctionManageIdx.INSTANCE_HERO_CHAPTER);
    context.push('ProtoCampaign_CampaignGetHeroTrialsInfoReq', info(context));
    return { dropStr };
  },
});

function sweep(context: Context, stage: number): string {
  needStage(context, stage);
  need(heroTrialsOf(context.player).stars[stage] === MOST_STARS);
  useAttempts(context, TYPE);
  const dropStr = row('FB_HEROCINST', stage)!.rewards_show;
  give(context, dropStr);
  countChallenge(context, FunctionManageIdx.INSTANCE_HERO_CHAPTER);
  return dropStr;
}

onWithoutBattle('ProtoCampaign_CampaignHeroTrialsMopupReq', ({ instId }, context) => {
  const dropStr = sweep(context, instId);
  offerCards(context, TYPE, cardsOf(instId));
  return { dropStr };
});

const ALL_CARDS = '1';
councilSweeps.set(FBInteriorID.SCDB, {
  purchase: TYPE,
  sweep(context, [stage, , cards]) {
    const dropStr = sweep(context, Number(stage));
    return `${dropStr},${drawCards(context, cardsOf(Number(stage)), cards === ALL_CARDS)}`;
  },
});

on('ProtoCampaign_CampaignAcceptHeroTrialsRewardReq', ({ chapterId, star }, context) => {
  const { stars, boxes } = heroTrialsOf(context.player);
  const claimed = (boxes[chapterId] ??= []);
  const box = waitingBoxes(row('FB_HEROCHAPTER', chapterId)?.starReward, starsOf(chapterId, stars), claimed).find(
    (waiting) => waiting.stars === star,
  );
  need(box);
  claimed.push(star);
  give(context, box.reward);
  return { dropStr: box.reward };
});
