import { dayNumber } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { nextPrice } from '../../src/core/nextPrice';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { unlockItemOf, ScoreOperation, STEPS_PER_STAR } from '../../src/court/scoreRules';
import { GOLD } from '../player/attributes';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { canPay, give, ITEM, pay, parseRewards, mergeRewards } from '../player/rewards';
import { numberSetting, row, setting } from '../core/tables';
import { drumOf, type Score, scoreRow, noVoices } from './ownDrum';
import { sendDrumPower, VOICE_NUMBERS } from './warDrum';

// The scores of the war drum: pieces of music with six voices. The player unlocks the voices of a step one by one, each
// for an attribute bonus. With all of them he goes on to the next step, whose voices are locked again. `warDrum`
// computes the bonuses.
//
// The state of a score is sent as "12:110000": 12 steps are completed, and two voices of the next one are unlocked.

/** Price of a voice (`place`, from 1) in a step of a score: what the badge of this voice costs. */
const voicePrice = (score: number, step: number, place: number) => {
  const badgeText = (scoreRow(score, step) as Record<string, unknown> | undefined)?.[`item${place}`] ?? '';
  const [badge] = parseRewards(String(badgeText));
  return row('ITEM', badge?.id)?.data ?? '';
};

on('ProtoPlayer_PlayerOperateZhanguMusicScoreReq', ({ type, operateType, site: voice }, context) => {
  if (operateType === ScoreOperation.GET) return scoresRecord(context);
  // Clients count the scores from 1.
  const index = type - 1;
  const score = drumOf(context.player).scores[index];
  need(score && isOpen(context.player, FunctionManageIdx.TEMPLE_DRUM_MUSIC));
  if (operateType === ScoreOperation.UNLOCK) {
    need(!score.open);
    const leaves = unlockItemOf(index);
    pay(context, `${ITEM}:${leaves}:${row('ITEM', leaves)?.data}`);
    score.open = true;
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
      // Voices are counted from 1.
      need(score.voices[voice - 1] === 0);
      pay(context, voicePrice(index, score.step + 1, voice));
      score.voices[voice - 1] = 1;
      return '';
    case ScoreOperation.ACTIVATE_ALL:
      unlockVoices(context, index, score);
      return '';
    case ScoreOperation.ADVANCE:
      need(score.voices.every(Boolean));
      pay(context, scoreRow(index, score.step + 1)!.upcost);
      score.step++;
      // The voices of the next step are locked again.
      score.voices = noVoices();
      return '';
    default:
      need(operation === ScoreOperation.RESET);
      return resetScore(context, index, score);
  }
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
