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
import { columnText } from '../../src/core/columnText';

// The scores of the war drum: pieces of music with six voices. The player first opens a score. Then he activates the
// voices of a step one by one, each for an attribute bonus. With all of them he goes on to the next step, whose voices
// are not active yet. `warDrum` computes the bonuses.
//
// `Score.step` counts the completed steps. The state of a score is sent as "12:110000": 12 steps are completed, and two
// voices of the current one, step 13, are active.

const currentStep = ({ step: completedSteps }: Score): number => completedSteps + 1;

/** Price of a voice (counted from 1) in a step of a score: what the badge of this voice costs. */
const voicePrice = (scoreIndex: number, step: number, voice: number) => {
  const [badge] = parseRewards(columnText(scoreRow(scoreIndex, step), `item${voice}`));
  return row('ITEM', badge?.id)?.data ?? '';
};

on('ProtoPlayer_PlayerOperateZhanguMusicScoreReq', ({ type: scoreNumber, operateType, site: voice }, context) => {
  if (operateType === ScoreOperation.GET) return scoresRecord(context);
  // Clients count the scores from 1.
  const scoreIndex = scoreNumber - 1;
  const score = drumOf(context.player).scores[scoreIndex];
  need(score && isOpen(context.player, FunctionManageIdx.TEMPLE_DRUM_MUSIC));
  if (operateType === ScoreOperation.UNLOCK) {
    need(!score.open);
    const openingItem = unlockItemOf(scoreIndex);
    pay(context, `${ITEM}:${openingItem}:${row('ITEM', openingItem)?.data}`);
    score.open = true;
    return scoresRecord(context, scoreNumber);
  }
  const isComplete = !scoreRow(scoreIndex, currentStep(score));
  need(score.open && (!isComplete || operateType === ScoreOperation.RESET));
  const returnedItems = changeScore(context, scoreIndex, score, operateType, voice);
  sendDrumPower(context);
  return scoresRecord(context, scoreNumber, returnedItems);
});

/** Carries out an operation on an open score. Returns the items that the player gets back for a reset, otherwise ''. */
function changeScore(context: Context, scoreIndex: number, score: Score, operation: number, voice: number): string {
  switch (operation) {
    case ScoreOperation.ACTIVATE:
      need(score.voices[voice - 1] === 0);
      pay(context, voicePrice(scoreIndex, currentStep(score), voice));
      score.voices[voice - 1] = 1;
      return '';
    case ScoreOperation.ACTIVATE_ALL:
      activateVoices(context, scoreIndex, score);
      return '';
    case ScoreOperation.ADVANCE:
      need(score.voices.every(Boolean));
      pay(context, scoreRow(scoreIndex, currentStep(score))!.upcost);
      score.step++;
      score.voices = noVoices();
      return '';
    default:
      need(operation === ScoreOperation.RESET);
      return resetScore(context, scoreIndex, score);
  }
}

/** Activates all voices that the player can pay for in the current step of a score. Refuses if he can pay for none. */
function activateVoices(context: Context, scoreIndex: number, score: Score): void {
  let activatedCount = 0;
  score.voices.forEach((isActive, i) => {
    const price = voicePrice(scoreIndex, currentStep(score), i + 1);
    if (isActive || !canPay(context.player, price)) return;
    pay(context, price);
    score.voices[i] = 1;
    activatedCount++;
  });
  need(activatedCount > 0);
}

/**
 * Sets a score back to its first step, for a price in gold that rises with its stars. Gives the player half of what he
 * has paid for the score, and returns these items. Only a few resets a day are possible.
 */
function resetScore(context: Context, scoreIndex: number, score: Score): string {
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
    ...VOICE_NUMBERS.map((voice) => voicePrice(scoreIndex, step, voice)),
    scoreRow(scoreIndex, step)!.upcost,
  ]);
  const paidForVoices = voices.map((isActive, i) =>
    isActive ? voicePrice(scoreIndex, currentStep(score), i + 1) : '',
  );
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
 * The state of a score (piece of music) by its number, counted from 1, or of all scores with 0.
 * `returnedItems` are those that the player got back for a reset.
 */
function scoresRecord({ player, now }: Context, scoreNumber = 0, returnedItems = '') {
  const { scores, resets } = drumOf(player);
  const stateText = ({ step, voices }: Score) => `${step}:${voices.join('')}`;
  // "1:1:0" if the first two of three scores are open.
  const openScores = scores.map(({ open }) => Number(open)).join(':');
  const resetsToday = isToday(resets.at, now) ? resets.count : 0;
  return {
    type: scoreNumber,
    musicScoreInfos: scoreNumber ? stateText(scores[scoreNumber - 1]) : scores.map(stateText).join(),
    sign: openScores,
    // The time of the last reset in server seconds and, in the last three digits, today's resets.
    hasResets: Math.floor(resets.at) * 1000 + resetsToday,
    resetItemStrs: returnedItems,
  };
}

const isToday = (at: number, now: number) => dayNumber(at) >= dayNumber(now);
