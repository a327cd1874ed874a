import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { rowsOf, needRunning, type Run } from '../activities/schedule';
import { type RunProgress, runProgressOf, fillText, onActivity, rewardStatus } from '../activities/state';
import { addMessage } from '../activities/activityMessages';
import { sendActivityChanges } from '../activities/activityChanges';
import { GOLD } from '../player/attributes';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, countInBag, pay, parseRewards } from '../player/rewards';
import { numberSetting, row, setting } from '../core/tables';
import { starCards, claimStarCard, sellStarCard } from './starCards';
import { DRAW_REWARD, GOLD_FOR_MISSING_TOKEN, WHEEL_TOKEN } from '../../src/recruit/events/wheelRules';

// The wheel, an event: sixteen prizes, one of them featured, and rewards for turning it a certain number of times

const WHEEL = PanelManageIdx.ACTIVITY_RECRUIT;

const FEATURED = 1;
/** Prizes that are added to the record that all players see. */
const RECORDED_PRIZES = [FEATURED, 9, 16];
const FEATURED_CHANCE = 0.01;

/** How often the player can still turn the wheel for free today: once or not at all. */
const freeDraws = (now: number, { counters }: RunProgress) => Number(!(counters.freeDay >= gameDay(now)));
const prizeText = (run: Run, id: number) => fillText(rowsOf(run, 'Recruit').get(String(id))!.rewards, run.define.param);

/** The featured hero of the wheel: `param` is the item with his souls. */
const heroOfWheel = (run: Run) => Number(row('ITEM', run.define.param)?.data);

onActivity(WHEEL, {
  /** Rewards for turning the wheel a number of times, star cards, and the player's luck and free turns. */
  show({ now, player }, run, progress) {
    const { lucky = 0, recruitTime: turns = 0 } = progress.counters;
    const turnRewards = [...rowsOf(run, 'Recruit').values()]
      .filter(({ type }) => type === DRAW_REWARD)
      .map(({ id, target }) => {
        const status = rewardStatus(!!progress.taken[id], turns >= target);
        return [id, { proc: String(turns), totalproc: String(target), status }];
      });
    return {
      rows: Object.fromEntries([...turnRewards, ...starCards(player, heroOfWheel(run), progress)]),
      counters: { lucky, recruitTime: turns, freeTime: freeDraws(now, progress) },
      // The item with the souls of the featured hero.
      fillings: [run.define.param],
    };
  },
  /** Claims a star card, or the reward for turning the wheel a number of times. */
  claim({ player }, run, progress, id) {
    const card = row('StarCard', id);
    if (card) return claimStarCard(player, heroOfWheel(run), progress, card);
    const { counters, taken } = progress;
    const turnReward = rowsOf(run, 'Recruit').get(String(id));
    need(turnReward?.type === DRAW_REWARD && !taken[id], Text.NOT_REACHED);
    need((counters.recruitTime ?? 0) >= turnReward.target, Text.NOT_REACHED);
    taken[id] = 1;
    return { row: id, reward: prizeText(run, id) };
  },
  sell({ player }, run, progress, product, [id]) {
    const card = row('StarCard', id);
    need(card, Text.NOT_REACHED);
    return sellStarCard(player, heroOfWheel(run), progress, card, product);
  },
});

/** Turns the wheel once and returns the prize. Each turn adds luck, and full luck guarantees the featured prize. */
function drawPrize(run: Run, { counters }: RunProgress): { id: number; sort: number } {
  counters.lucky = (counters.lucky ?? 0) + numberSetting(Setting.WHEEL_LUCK);
  counters.recruitTime = (counters.recruitTime ?? 0) + 1;
  const hasFullLuck = counters.lucky >= numberSetting(Setting.WHEEL_FULL_LUCK);
  const winsFeaturedPrize = hasFullLuck || Math.random() < FEATURED_CHANCE;
  if (winsFeaturedPrize) counters.lucky = 0;
  const prizes = [...rowsOf(run, 'Recruit').values()].filter(({ type }) => type !== DRAW_REWARD);
  const possiblePrizes = prizes.filter(({ sort }) => (winsFeaturedPrize ? sort === FEATURED : sort !== FEATURED));
  const { id, sort } = possiblePrizes[Math.floor(Math.random() * possiblePrizes.length)];
  return { id, sort };
}

/** Turns the wheel once or ten times. Once a day, a single turn is free. */
on('ProtoActivity_ActivityRecruitReq', ({ activityId, num }, context) => {
  const run = needRunning(context, activityId, WHEEL);
  const progress = runProgressOf(context.player, run);
  need(num === 1 || num === 10);

  if (num === 1 && freeDraws(context.now, progress)) progress.counters.freeDay = gameDay(context.now);
  else {
    // Tokens are used first, and gold for missing ones. Without any token, the gold has a fixed price.
    const tokens = Math.min(countInBag(context.player, WHEEL_TOKEN), num);
    const priceWithoutTokens = Number(setting(num === 1 ? Setting.WHEEL_PRICE : Setting.WHEEL_PRICE_OF_TEN));
    const gold = tokens ? GOLD_FOR_MISSING_TOKEN * (num - tokens) : priceWithoutTokens;
    pay(context, `3:${WHEEL_TOKEN}:${tokens},3:${GOLD}:${gold}`);
  }

  const drawn = Array.from({ length: num }, () => drawPrize(run, progress));
  for (const { id, sort } of drawn) {
    const reward = prizeText(run, id);
    give(context, reward);
    const [prize] = parseRewards(reward);
    if (RECORDED_PRIZES.includes(sort))
      addMessage(context, run, 'record', `${profileOf(context.player).name},${prize.id},${prize.count}`);
  }

  const recruitIds = drawn.map(({ id }) => id);
  progress.records.push(...recruitIds);
  sendActivityChanges(context, run, { recordsInReply: true });
  return { activityId, recruitIds };
});
