import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { onActivity } from '../activities/state';
import { attributesOf, LEVEL } from '../player/attributes';
import { mailMissedRewards, cardUntil, onCardDays, paysToday, takeCardDay } from './cardDays';
import { privilegeOf } from './cards';
import { gameDay, nextDay } from '../core/daily';
import type { Player } from '../core/Player';
import { give } from '../player/rewards';
import { Shortened, shortenedTime, GloryState } from '../../src/activity/privilegeRules';
import { Setting } from '../../src/core/settings';
import { type Moment } from '../home/city';
import { settleHome } from '../home/settleHome';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { setting, table } from '../core/tables';
import { translate } from '../core/translation';

// The glory privilege, with which building and research take less time. Players have it during a free trial and with a
// card.

const PRIVILEGES = translate('Privileges');
const TRIAL_SECONDS = 3600;
const CARD_DAYS = 30;
/** `type` of a request that claims the daily reward. */
const DAILY_REWARD = 2;

function gloryState({ player, now }: Moment): GloryState {
  const { until: trialEnd, bought: cardEnd = 0 } = privilegeOf(player);
  if (now < cardEnd) return GloryState.RUNNING;
  if (now < trialEnd) return GloryState.TRIAL;
  return trialEnd ? GloryState.TRIAL_OVER : GloryState.NONE;
}

export const hasGlory = (context: Moment): boolean =>
  [GloryState.TRIAL, GloryState.RUNNING].includes(gloryState(context));

/** When the client offers the card's next reward: tomorrow, or when the card ends if no reward is left. */
function nextRewardTime(cardEnd: number, now: number): number {
  const tomorrow = nextDay(now);
  const hasCard = now < cardEnd;
  return hasCard && !paysToday(cardEnd, tomorrow) ? cardEnd : tomorrow;
}

/** Whether the card has no reward left today. Cards from older versions bring none on their last day. */
function hasNothingToClaim({ player, now }: Moment): boolean {
  const { bought: cardEnd = 0, taken: lastClaimedDay = 0 } = privilegeOf(player);
  const isClaimedToday = lastClaimedDay >= gameDay(now);
  const hasCard = now < cardEnd;
  return isClaimedToday || (hasCard && !paysToday(cardEnd, now));
}

/**
 * The glory privilege as the client shows it. The player has it during a free trial, and as long as he has the card,
 * which also brings a daily reward.
 */
function privilegeInfo(context: Moment) {
  const { player, now } = context;
  const { until: trialEnd, bought: cardEnd = 0 } = privilegeOf(player);
  const hasCard = now < cardEnd;
  const privilegeEnd = hasGlory(context) ? Math.max(trialEnd, cardEnd) : 0;
  return {
    open: Number(hasCard),
    // Clients ignore this value if the player has no card.
    whether: Number(hasNothingToClaim(context)),
    nextTime: Math.floor(nextRewardTime(cardEnd, now)),
    freeState: gloryState(context),
    invalidTime: Math.floor(privilegeEnd),
  };
}

/** The time that a building or research takes, which the privilege shortens. */
function shortened(context: Moment, seconds: number, which: Shortened): number {
  return hasGlory(context) ? shortenedTime(seconds, setting(Setting.TIME_CUTS), which) : seconds;
}

export const buildingTime = (context: Moment, seconds: number) => shortened(context, seconds, Shortened.BUILDING);
export const researchTime = (context: Moment, seconds: number) => shortened(context, seconds, Shortened.RESEARCH);

on('ProtoActivity_ActivityPrivilegeInfoReq', (_request, context) => privilegeInfo(context));

/** Starts the free trial, which each player has once. */
on('ProtoActivity_ActivityFreeGloryPrivilegeReq', (_request, context) => {
  const privilege = privilegeOf(context.player);
  need(!privilege.until);
  // Finish buildings that are due by now first: the privilege must not shorten their time.
  settleHome(context);
  privilege.until = context.now + TRIAL_SECONDS;
  context.push('ProtoActivity_ActivityPrivilegeInfoReq', privilegeInfo(context));
});

onActivity(ACTIVITY_TAB.ACTIVITY_PRIVILEGE, {
  show: () => ({}),
  /** Sells the card, which gives the privilege for a month. */
  sell(context, run, _deeds, product) {
    const privilege = privilegeOf(context.player);
    const hasCard = context.now < (privilege.bought ?? 0);
    need(product.id === GameDataConfig.RECHARGE_ID_2120030 && !hasCard, Text.BOUGHT);
    return {
      name: run.plan.name,
      // Runs when the player has paid.
      credit() {
        // Mail the rewards of earlier days first: the new card must not pay for them.
        mailMissedRewards(context);
        // Finish buildings that are due by now first: the privilege must not shorten their time.
        settleHome(context);
        privilege.bought = cardUntil(privilege.bought ?? 0, CARD_DAYS, context.now);
        context.push('ProtoActivity_ActivityPrivilegeInfoReq', privilegeInfo(context));
      },
    };
  },
});

const dailyRewardOf = (player: Player): string =>
  [...table('Privilege').values()].filter(({ sectionlv }) => sectionlv <= attributesOf(player)[LEVEL]).at(-1)!.rewards;

onCardDays(PRIVILEGES, { until: (player) => privilegeOf(player).bought ?? 0, reward: dailyRewardOf });

on('ProtoActivity_ActivityPrivilegeReceiveReq', ({ type }, context) => {
  const { open: hasCard, whether: isClaimed } = privilegeInfo(context);
  need(type === DAILY_REWARD && hasCard && !isClaimed, Text.CLAIMED);
  const reward = dailyRewardOf(context.player);
  takeCardDay(context, PRIVILEGES);
  privilegeOf(context.player).taken = gameDay(context.now);
  give(context, reward);
  context.pushAfter('ProtoActivity_ActivityPrivilegeInfoReq', privilegeInfo(context));
  return { reward };
});
