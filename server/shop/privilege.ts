import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { onActivity } from '../activities/state';
import { attributesOf, LEVEL } from '../player/attributes';
import { cardDays, cardUntil, onCardDays, paysToday, takeCardDay } from './cardDays';
import { privilegeOf } from './cards';
import { gameDay, nextDay } from '../core/daily';
import type { Player } from '../core/Player';
import { give } from '../player/rewards';
import { Shortened, shortenedTime } from '../../src/activity/privilegeRules';
import { Setting } from '../../src/core/settings';
import { type Moment, settleHome } from '../home/city';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { setting, table } from '../core/tables';
import { translate } from '../core/translation';

const PRIVILEGES = translate('Privileges');
const TRIAL_SECONDS = 3600;
const CARD_DAYS = 30;
const DAILY_REWARD = 2;
const NONE = 0;
const ON_TRIAL = 1;
const BOUGHT = 2;
const OVER = 3;

function info(context: Moment) {
  const { until, bought = 0, taken = 0 } = privilegeOf(context.player);
  const hasCard = context.now < bought;
  const end = Math.max(until, bought);
  const tomorrow = nextDay(context.now);
  const isActive = context.now < end;
  return {
    open: hasCard ? 1 : 0,
    whether: taken >= gameDay(context.now) || (hasCard && !paysToday(bought, context.now)) ? 1 : 0,
    nextTime: Math.floor(hasCard && !paysToday(bought, tomorrow) ? bought : tomorrow),
    freeState: hasCard ? BOUGHT : isActive ? ON_TRIAL : until ? OVER : NONE,
    invalidTime: isActive ? Math.floor(end) : 0,
  };
}

export const hasGlory = (context: Moment): boolean => [ON_TRIAL, BOUGHT].includes(info(context).freeState);

function shortened(context: Moment, seconds: number, which: Shortened): number {
  return hasGlory(context) ? shortenedTime(seconds, setting(Setting.TIME_CUTS), which) : seconds;
}

export const buildingTime = (context: Moment, seconds: number) => shortened(context, seconds, Shortened.BUILDING);
export const researchTime = (context: Moment, seconds: number) => shortened(context, seconds, Shortened.RESEARCH);

on('ProtoActivity_ActivityPrivilegeInfoReq', (_request, context) => info(context));

on('ProtoActivity_ActivityFreeGloryPrivilegeReq', (_request, context) => {
  const state = privilegeOf(context.player);
  need(!state.until);
  settleHome(context);
  state.until = context.now + TRIAL_SECONDS;
  context.push('ProtoActivity_ActivityPrivilegeInfoReq', info(context));
});

onActivity(ACTIVITY_TAB.ACTIVITY_PRIVILEGE, {
  show: () => ({}),
  sell(context, run, _deeds, product) {
    const privilege = privilegeOf(context.player);
    need(product.id === GameDataConfig.RECHARGE_ID_2120030 && context.now >= (privilege.bought ?? 0), Text.BOUGHT);
    return {
      name: run.plan.name,
      credit() {
        cardDays(context);
        // Finish buildings that are due by now first: the privilege must not shorten their time.
        settleHome(context);
        privilege.bought = cardUntil(privilege.bought ?? 0, CARD_DAYS, context.now);
        context.push('ProtoActivity_ActivityPrivilegeInfoReq', info(context));
      },
    };
  },
});

const dailyRewardOf = (player: Player): string =>
  [...table('Privilege').values()].filter(({ sectionlv }) => sectionlv <= attributesOf(player)[LEVEL]).at(-1)!.rewards;

onCardDays(PRIVILEGES, { until: (player) => privilegeOf(player).bought ?? 0, reward: dailyRewardOf });

on('ProtoActivity_ActivityPrivilegeReceiveReq', ({ type }, context) => {
  const { open, whether } = info(context);
  need(type === DAILY_REWARD && open && !whether, Text.CLAIMED);
  const reward = dailyRewardOf(context.player);
  takeCardDay(context, PRIVILEGES);
  privilegeOf(context.player).taken = gameDay(context.now);
  give(context, reward);
  context.pushAfter('ProtoActivity_ActivityPrivilegeInfoReq', info(context));
  return { reward };
});
