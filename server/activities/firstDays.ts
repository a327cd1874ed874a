import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { hasBegun, missionState } from './dayMissions';
import { rowsOf } from './schedule';
import { CLAIMABLE, onActivity, OPEN, TAKEN } from './state';
import { signDays } from './signDays';
import { countSince, steps } from './steps';
import { Deed } from '../tasks/deeds';
import { onlineToday } from '../player/onlineTime';
import { need } from '../core/Refusal';
import { pay, mergeRewards } from '../player/rewards';

// Activities for new players: first payment, online time, sign-in for a week, three days of missions

onActivity(
  PanelManageIdx.ACTIVITY_PAY_FIRST,
  steps({
    table: 'PayFirst',
    goal: ({ id }, run) => Number(splitList(run.define.param)[id - 1]),
    count: (context, run, deeds) => countSince(context, run, deeds, Deed.PAID),
    pays: ({ rewards, rewards_hero: hero }) => mergeRewards([hero, rewards]),
  }),
);

const online = steps({
  table: 'Online',
  goal: ({ onlinetime }) => Math.max(onlinetime, 0),
  count(context) {
    const { before, since: from } = onlineToday(context);
    // Two seconds are added because the client's clock may be ahead. Otherwise a claim in the first moment would be
    // refused.
    return before + context.now - from + 2;
  },
  isDaily: true,
  lapses: true,
});
onActivity(PanelManageIdx.ACTIVITY_ONLINE_REWARD, {
  ...online,
  show(context, run, deeds) {
    const { before, since: from } = onlineToday(context);
    const rows = Object.entries(online.show(context, run, deeds).rows).map(([id, { status }]) => [id, { status }]);
    return { rows: Object.fromEntries(rows), counters: { onlineTime: from, curValue: before } };
  },
});

// Sign-in for seven days: today's reward is free, a missed one costs gold

onActivity(PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN, signDays(Setting.MISSED_DAY_PRICE));

// Missions for several days, with a shop for each day

onActivity(PanelManageIdx.ACTIVITY_THREE_DAY_TARGET, {
  show(context, run, deeds) {
    const { taken } = deeds;
    const missions = [...rowsOf(run, 'OpenceleMission').values()].map(
      (mission) => [mission.id, missionState(context, run, deeds, mission)] as const,
    );
    const doneNum = missions.filter(([, { status }]) => status === TAKEN).length;
    const offers = [...rowsOf(run, 'OpenceleShop', 1).values()].map(({ id }) => [
      id,
      { status: taken[id] ? TAKEN : OPEN },
    ]);
    const sums = [...rowsOf(run, 'TimeMissionGift_1', 2).values()].map(({ id, target }) => [
      id,
      { status: taken[id] ? TAKEN : doneNum >= target ? CLAIMABLE : OPEN },
    ]);
    return { rows: Object.fromEntries([...missions, ...offers, ...sums]), counters: { doneNum } };
  },
  claim(context, run, deeds, id) {
    const offer = rowsOf(run, 'OpenceleShop', 1).get(String(id));
    need(!deeds.taken[id], Text.CLAIMED);
    if (offer) {
      need(hasBegun(offer, run, context.now), Text.NOT_REACHED);
      pay(context, offer.cost);
    } else need(this.show(context, run, deeds).rows?.[id]?.status === CLAIMABLE, Text.NOT_REACHED);
    deeds.taken[id] = 1;
    const row = rowsOf(run, 'OpenceleMission').get(String(id)) ?? rowsOf(run, 'TimeMissionGift_1', 2).get(String(id));
    return { row: id, reward: offer?.item ?? row!.rewards };
  },
});
