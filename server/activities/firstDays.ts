import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { hasBegun, missionState } from './dayMissions';
import { rowsOf, type Run } from './schedule';
import { CLAIMABLE, onActivity, OPEN, TAKEN, rewardStatus, type Shown } from './state';
import { signDays } from './signDays';
import { countSince, steps } from './steps';
import { Deed } from '../tasks/deeds';
import { onlineToday } from '../player/onlineTime';
import { need } from '../core/Refusal';
import type { Row } from '../core/tables';
import { pay, mergeRewards } from '../player/rewards';

// Activities for new players: first payment, online time, sign-in for a week, three days of missions

onActivity(
  PanelManageIdx.ACTIVITY_PAY_FIRST,
  steps({
    table: 'PayFirst',
    goal: ({ id }, run) => Number(splitList(run.define.param)[id - 1]),
    count: (context, run, progress) => countSince(context, run, progress, Deed.PAID),
    pays: ({ rewards, rewards_hero: hero }) => mergeRewards([hero, rewards]),
  }),
);

/** The client's clock may be ahead. Without these seconds a claim in the first moment would be refused. */
const SECONDS_FOR_FAST_CLOCKS = 2;

const online = steps({
  table: 'Online',
  goal: ({ onlinetime }) => Math.max(onlinetime, 0),
  count(context) {
    const { before: earlierSeconds, since } = onlineToday(context);
    return earlierSeconds + context.now - since + SECONDS_FOR_FAST_CLOCKS;
  },
  isDaily: true,
  isLostNextDay: true,
});
onActivity(PanelManageIdx.ACTIVITY_ONLINE_REWARD, {
  ...online,
  /** Clients count the online time themselves. Sending it in the rows would cause a change with every reply. */
  show(context, run, progress) {
    const { before: earlierSeconds, since } = onlineToday(context);
    const rows = Object.entries(online.show(context, run, progress).rows).map(([id, { status }]) => [id, { status }]);
    return { rows: Object.fromEntries(rows), counters: { onlineTime: since, curValue: earlierSeconds } };
  },
});

// Sign-in for seven days: today's reward is free, a missed one costs gold

onActivity(PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN, signDays(Setting.MISSED_DAY_PRICE));

// Missions for several days, a shop for each day, and gifts for a number of claimed missions

const missionRows = (run: Run) => rowsOf(run, 'OpenceleMission');
const shopRows = (run: Run) => rowsOf(run, 'OpenceleShop', 1);
const giftRows = (run: Run) => rowsOf(run, 'TimeMissionGift_1', 2);

onActivity(PanelManageIdx.ACTIVITY_THREE_DAY_TARGET, {
  /** The missions, offers and gifts of all days. */
  show(context, run, progress) {
    const { taken } = progress;
    const missions = [...missionRows(run).values()].map(
      (mission) => [mission.id, missionState(context, run, progress, mission)] as const,
    );
    const claimedMissions = missions.filter(([, { status }]) => status === TAKEN).length;
    const offers = [...shopRows(run).values()].map(({ id }) => [id, { status: taken[id] ? TAKEN : OPEN }]);
    const gifts = [...giftRows(run).values()].map(({ id, target }) => [
      id,
      { status: rewardStatus(!!taken[id], claimedMissions >= target) },
    ]);
    return {
      rows: Object.fromEntries([...missions, ...offers, ...gifts]),
      counters: { doneNum: claimedMissions },
    };
  },
  /** Buys an offer of the shop, or claims the reward of a mission or a gift. */
  claim(context, run, progress, id) {
    need(!progress.taken[id], Text.CLAIMED);
    const offer = shopRows(run).get(String(id));
    const reward = offer ? buyOffer(context, run, offer) : needReward(run, id, this.show(context, run, progress));
    progress.taken[id] = 1;
    return { row: id, reward };
  },
});

/** Takes the price of an offer, and returns its goods. Each day of the activity has offers of its own. */
function buyOffer(context: Context, run: Run, offer: Row<'OpenceleShop'>): string {
  need(hasBegun(offer, run, context.now), Text.NOT_REACHED);
  pay(context, offer.cost);
  return offer.item;
}

/** The reward of a mission or gift. Refuses if the player cannot claim it. */
function needReward(run: Run, id: number, { rows }: Shown): string {
  need(rows?.[id]?.status === CLAIMABLE, Text.NOT_REACHED);
  return (missionRows(run).get(String(id)) ?? giftRows(run).get(String(id)))!.rewards;
}
