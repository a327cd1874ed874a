import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { dayNumber } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { nextPrice } from '../../src/core/nextPrice';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { addProp, propText, type Sums } from '../../src/court/artifactRules';
import { unlockItemOf, ScoreOperation, STEPS_PER_STAR } from '../../src/court/scoreRules';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { onBonus, onLordUnit } from '../player/bonuses';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { boughtProducts, onSale } from '../shop/payments';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { canPay, give, ITEM, pay, parseRewards, mergeRewards } from '../player/rewards';
import { numberSetting, row, setting, memoize } from '../core/tables';
import { drumOf, powerOfProps, type Score, scoreRow, noVoices } from './temple';
import { sendHeroProps } from '../heroes/heroRequests';
import { onStrengths } from '../player/strengths';
import { translate } from '../core/translation';
import { onTeamPower } from '../heroes/heroPower';

// The war drum strengthens all heroes of a player and helps in battle. It has levels, and scores: pieces of music whose
// voices the player unlocks for attribute bonuses. When all voices of a step are unlocked, he can go on to the next
// step.

function sendDrumPower(context: Context): void {
  sendHeroProps(context, Object.values(heroesOf(context.player)));
  context.push('ProtoPlayer_PlayerGetZhanguAddPowerReq', { power: drumPower(context.player) });
}

// Levels of the war drum

onBonus('heroes', (player) => row('ZHANGU', drumOf(player).level)?.prop ?? '');

onLordUnit(BattleConfig.UNIT_TYPE_ZHANGU, (player) => {
  const { level, scores } = drumOf(player);
  if (!level) return null;
  const skills = scores.flatMap(({ step }, i): [number, number][] =>
    step < STEPS_PER_STAR ? [] : [[scoreRow(i, 1)!.skill, Math.floor(step / STEPS_PER_STAR)]],
  );
  return { idStr: '0', skills: Object.fromEntries(skills), intMap: { lv: level, msLv: skills.length } };
});

on('ProtoPlayer_PlayerUpgradeZhanguReq', (_request, context) => {
  const drum = drumOf(context.player);
  const next = row('ZHANGU', drum.level + 1);
  need(next);
  if (drum.level) pay(context, next.cost);
  else need(attributesOf(context.player)[LEVEL] >= numberSetting(Setting.DRUM_FREE_FROM));
  drum.level++;
  sendDrumPower(context);
  return { zhanguLv: drum.level };
});

/** Power that the war drum adds to every team of the player. */
export const drumPower = (player: Player): number =>
  powerOfProps([row('ZHANGU', drumOf(player).level)?.prop ?? '', scoreProps(player)].filter(Boolean).join(','));

onTeamPower(drumPower);

on('ProtoPlayer_PlayerGetZhanguAddPowerReq', (_request, { player }) => ({ power: drumPower(player) }));

const DRUM_PACKS = 2;
const UNLOCK_PACK = 10;
const STAR_PACK = 11;

onSale(
  DRUM_PACKS,
  (context) => {
    need(!drumOf(context.player).level);
    return {
      name: translate('War drum'),
      credit() {
        drumOf(context.player).level ||= 1;
        give(context, setting(Setting.DRUM_PACK));
        sendDrumPower(context);
        context.push('ProtoPlayer_PlayerUpgradeZhanguReq', { zhanguLv: drumOf(context.player).level });
      },
    };
  },
  UNLOCK_PACK,
);

onSale(
  DRUM_PACKS,
  (context, { id }) => {
    const { level } = drumOf(context.player);
    need(level && level <= numberSetting(Setting.DRUM_STAR_PACK_UNTIL) && !boughtProducts(context.player)[id]?.count);
    return { name: translate('Gifts for the war drum'), credit: () => give(context, setting(Setting.DRUM_STAR_PACK)) };
  },
  STAR_PACK,
);

// Scores of the war drum: pieces of music whose voices the player unlocks for attribute bonuses

const voicePrice = (score: number, step: number, place: number) => {
  const badge = parseRewards(
    String((scoreRow(score, step) as Record<string, unknown> | undefined)?.[`item${place}`] ?? ''),
  )[0];
  return row('ITEM', badge?.id)?.data ?? '';
};
const voiceProps = (score: number, step: number, place: number) =>
  String((scoreRow(score, step) as Record<string, unknown> | undefined)?.[`prop${place}`] ?? '');

/** The voices of a score, which are numbered from 1 in the columns of the table. */
const VOICE_NUMBERS = [1, 2, 3, 4, 5, 6];

/**
 * Sum of the attribute bonuses of the first `steps` steps of a score, which the player has completed. Each step has a
 * bonus for each of its voices, and one for its completion.
 */
const stepProps = memoize((scoreAndSteps: string): string => {
  const [score, steps] = scoreAndSteps.split(':').map(Number);
  const sums: Sums = new Map();
  for (let step = 1; step <= steps; step++) {
    const bonuses = [...VOICE_NUMBERS.map((voice) => voiceProps(score, step, voice)), scoreRow(score, step)!.upprop];
    for (const bonus of bonuses.flatMap((text) => splitList(text))) addProp(sums, bonus);
  }
  return propText(sums);
});

const scoreProps = (player: Player) =>
  drumOf(player)
    .scores.flatMap(({ step, voices }, i) => [
      stepProps(`${i}:${step}`),
      ...voices.map((sings, place) => (sings ? voiceProps(i, step + 1, place + 1) : '')),
    ])
    .filter(Boolean)
    .join(',');

onBonus('heroes', scoreProps);

/** Level of the drum and state of the scores: "level__steps:voices,…"; "0" without a drum. */
onStrengths((player) => {
  const { level, scores } = drumOf(player);
  const scoreTexts = scores.map(({ step, voices }) => `${step}:${voices.map(Number).join('')}`);
  return { detailedProps: { 14: level ? `${level}__${scoreTexts.join(',')}` : '0' } };
});

on('ProtoPlayer_PlayerOperateZhanguMusicScoreReq', ({ type, operateType, site: voice }, context) => {
  if (operateType === ScoreOperation.GET) return scoresRecord(context);
  const index = type - 1;
  const score = drumOf(context.player).scores[index];
  need(score && isOpen(context.player, FunctionManageIdx.TEMPLE_DRUM_MUSIC));
  if (operateType === ScoreOperation.UNLOCK) {
    openScore(context, index, score);
    return scoresRecord(context, type);
  }
  const hasNextStep = !!scoreRow(index, score.step + 1);
  need(score.open && (hasNextStep || operateType === ScoreOperation.RESET));
  const returnedItems = changeScore(context, index, score, operateType, voice);
  sendDrumPower(context);
  return scoresRecord(context, type, returnedItems);
});

/** Carries out an operation on an open score. Returns the items that the player gets back for a reset, otherwise ''. */
function changeScore(context: Context, index: number, score: Score, operation: number, voice: number): string {
  switch (operation) {
    case ScoreOperation.ACTIVATE:
      unlockVoice(context, index, score, voice);
      return '';
    case ScoreOperation.ACTIVATE_ALL:
      unlockVoices(context, index, score);
      return '';
    case ScoreOperation.ADVANCE:
      completeStep(context, index, score);
      return '';
    default:
      need(operation === ScoreOperation.RESET);
      return resetScore(context, index, score);
  }
}

function openScore(context: Context, index: number, score: Score): void {
  need(!score.open);
  const leaves = unlockItemOf(index);
  pay(context, `${ITEM}:${leaves}:${row('ITEM', leaves)?.data}`);
  score.open = true;
}

/** Unlocks a voice of the current step of a score. Voices are counted from 1. */
function unlockVoice(context: Context, index: number, score: Score, voice: number): void {
  need(score.voices[voice - 1] === 0);
  pay(context, voicePrice(index, score.step + 1, voice));
  score.voices[voice - 1] = 1;
}

/** Unlocks all voices that the player can pay for in the current step of a score. Refuses if he can pay for none. */
function unlockVoices(context: Context, index: number, score: Score): void {
  let unlockedCount = 0;
  score.voices.forEach((isUnlocked, i) => {
    const price = voicePrice(index, score.step + 1, i + 1);
    if (isUnlocked || !canPay(context.player, price)) return;
    pay(context, price);
    score.voices[i] = 1;
    unlockedCount++;
  });
  need(unlockedCount > 0);
}

/** Goes on to the next step of a score, whose voices are locked again. */
function completeStep(context: Context, index: number, score: Score): void {
  need(score.voices.every(Boolean));
  pay(context, scoreRow(index, score.step + 1)!.upcost);
  score.step++;
  score.voices = noVoices();
}

/**
 * Sets a score back to its first step, for a price in gold that rises with its stars. Gives the player half of what he
 * has paid for the score, and returns these items. Only a few resets a day are possible.
 */
function resetScore(context: Context, index: number, score: Score): string {
  const { resets } = drumOf(context.player);
  const { step: completedSteps, voices } = score;
  need(completedSteps || voices.some(Boolean));
  if (!isToday(resets.at, context.now)) resets.count = 0;
  need(resets.count < numberSetting(Setting.SCORE_RESETS));
  const prices = splitList(setting(Setting.SCORE_RESET_PRICES));
  const stars = Math.floor(completedSteps / STEPS_PER_STAR);
  pay(context, `${ITEM}:${GOLD}:${nextPrice(prices, stars)}`);

  const stepNumbers = Array.from({ length: completedSteps }, (_, i) => i + 1);
  const paidForSteps = stepNumbers.flatMap((step) => [
    ...VOICE_NUMBERS.map((voice) => voicePrice(index, step, voice)),
    scoreRow(index, step)!.upcost,
  ]);
  const paidForVoices = voices.map((isUnlocked, i) => (isUnlocked ? voicePrice(index, completedSteps + 1, i + 1) : ''));
  const paid = mergeRewards([...paidForSteps, ...paidForVoices].filter(Boolean));
  // Half of a single item is nothing.
  const returnedItems = parseRewards(paid)
    .filter(({ count }) => count > 1)
    .map((item) => `${item.type}:${item.id}:${Math.floor(item.count / 2)}`)
    .join(',');

  Object.assign(resets, { at: context.now, count: resets.count + 1 });
  Object.assign(score, { step: 0, voices: noVoices() });
  give(context, returnedItems);
  return returnedItems;
}

/**
 * The state of the war drum's score (piece of music) number `type`, counted from 1, or of all scores with 0.
 * `returnedItems` are those that the player got back for a reset.
 */
function scoresRecord({ player, now }: Context, type = 0, returnedItems = '') {
  const { scores, resets } = drumOf(player);
  // "completed steps:voices", such as "12:110000" if two voices of the next step are unlocked.
  const stateText = ({ step, voices }: Score) => `${step}:${voices.join('')}`;
  // "1:1:0" if the first two of three scores are unlocked.
  const unlockedScores = scores.map(({ open }) => Number(open)).join(':');
  const resetsToday = isToday(resets.at, now) ? resets.count : 0;
  return {
    type,
    musicScoreInfos: type ? stateText(scores[type - 1]) : scores.map(stateText).join(),
    sign: unlockedScores,
    // The time of the last reset in server seconds and, in the last three digits, today's resets.
    hasResets: Math.floor(resets.at) * 1000 + resetsToday,
    resetItemStrs: returnedItems,
  };
}

const isToday = (at: number, now: number) => dayNumber(at) >= dayNumber(now);
