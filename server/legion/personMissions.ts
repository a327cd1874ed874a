import { PrestigeReward } from '../../src/legion/rules';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { WEEK } from '../../src/core/day';
import { nextPrice } from '../../src/core/nextPrice';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { admits } from '../../src/hero/teams/banRules';
import { finishPrice } from '../../src/legion/missions/missionRules';
import { weekStart } from '../core/weekly';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { judgeTeam } from '../battle/bans';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { legionOf, needLegion } from './legions';
import { owedToLeavers } from './legionShares';
import type { Player } from '../core/Player';
import { nothingOwed, ofPeriod } from '../core/records';
import { need } from '../core/Refusal';
import { give, ITEM, pay, parseRewards, mergeRewards } from '../player/rewards';
import { existingRow, row, setting, table } from '../core/tables';
import { translate } from '../core/translation';
import { type Mission, newOffer } from './missionOffers';

// Missions on which players send heroes for their legion. A few missions are offered each day. When the heroes return,
// the player claims the rewards; with the prestige that his missions bring in a week, he opens reward boxes.

interface PersonMissions {
  day: number;
  /** Number of missions that the player has begun today, and how often he has paid for other ones. */
  done: number;
  resets: number;
  all: Mission[];
  week: number;
  /** Prestige that his missions have brought this week. */
  prestige: number;
  /** State of each weekly reward box: 1 if the player has claimed it. */
  boxes: number[];
}

/** The player's missions. New ones are offered each day, and the reward boxes can be claimed again each week. */
function missionsOf(context: Context): PersonMissions {
  ofThisWeek(context);
  return ofToday(context);
}

const ofThisWeek = ofPeriod<PersonMissions>({
  name: 'personMissions',
  periodField: 'week',
  currentPeriod: ({ now }) => weekStart(now),
  resetFields: () => ({ prestige: 0, boxes: [0, 0, 0] }),
  unclaimedRewards: (_someone, { prestige, boxes: claimed }) => ({
    [translate('Missions for the legion')]: weeklyBoxes().flatMap(({ point, rewards }, i) =>
      prestige >= point && !claimed[i] ? rewards : [],
    ),
  }),
});

/** Missions that have begun continue on the next day. */
const ofToday = ofPeriod<PersonMissions>({
  name: 'personMissions',
  periodField: 'day',
  currentPeriod: ({ now }) => gameDay(now),
  resetFields: ({ player }, { all = [] }) => ({ done: 0, resets: 0, all: newOffer(player, all) }),
  unclaimedRewards: nothingOwed,
});

const weeklyBoxes = () =>
  [...table('FACTION_PRESTIGE_REWARD').values()].filter(({ type }) => type === PrestigeReward.WEEKLY_BOX);

// Sending heroes

/** Sends heroes on a mission. */
on('ProtoFaction_FactionDispatchMissionReq', ({ id, heroUid }, context) => {
  const { player, now } = context;
  needLegion(context);
  const missions = missionsOf(context);
  const mission = needMission(context, id);
  const template = existingRow('FACTION_PERSON_MISSION', id);
  const uids = splitList(heroUid);
  const heroesOnMissions = new Set(missions.all.flatMap(({ heroes }) => splitList(heroes)));
  needMissionLeft(context, missions);
  need(!mission.heroes);
  need(uids.length === template.num && new Set(uids).size === uids.length);
  need(uids.every((uid) => Object.hasOwn(heroesOf(player), uid) && !heroesOnMissions.has(uid)));
  missions.done++;
  Object.assign(mission, { heroes: uids.join(','), finish: Math.floor(now) + template.time });
  mission.isPerfect = isPerfect(player, mission);
  context.pushAfter('ProtoFaction_FactionGetPersonMissionInfoReq', missionsInfo(context));
  return { id, heroUid: mission.heroes, finishTime: mission.finish };
});

const needMission = (context: Context, id: number): Mission => {
  const mission = missionsOf(context).all.find((one) => one.id === id);
  need(mission && row('FACTION_PERSON_MISSION', id));
  return mission;
};

/** Refuses a player who has begun all missions that his level allows him in a day. */
const needMissionLeft = ({ player }: Context, { done }: PersonMissions) =>
  need(done < (row('USERLV', attributesOf(player)[LEVEL])?.factionMissionNum ?? 0), Text.NO_MISSION_LEFT);

/** Offers other missions for gold. */
on('ProtoFaction_FactionRefreshPersonMissionReq', (_request, context) => {
  needLegion(context);
  const missions = missionsOf(context);
  needMissionLeft(context, missions);
  pay(context, nextPrice(splitList(setting(Setting.MISSION_RESET_PRICES)), missions.resets));
  missions.resets++;
  missions.all = newOffer(context.player, missions.all);
  return missionsInfo(context);
});

// Rewards

/** Claims the rewards of a mission. With `type` the player pays gold to finish it at once. */
on('ProtoFaction_FactionGetPersonRewardReq', ({ id, type: finishesAtOnce }, context) => {
  const { player, now } = context;
  needLegion(context);
  const missions = missionsOf(context);
  const mission = needMission(context, id);
  const template = existingRow('FACTION_PERSON_MISSION', id);
  const secondsLeft = mission.finish - now;
  need(mission.heroes && (finishesAtOnce || secondsLeft <= 0));
  if (secondsLeft > 0) pay(context, `${ITEM}:${GOLD}:${finishPrice(template, secondsLeft)}`);
  const rewardStr = endMission(player, missions, mission);
  give(context, rewardStr);
  context.pushAfter('ProtoFaction_FactionGetPersonMissionInfoReq', missionsInfo(context));
  return { id, rewardStr };
});

/** Ends a mission and returns its rewards. */
function endMission(player: Player, missions: PersonMissions, mission: Mission): string {
  const { rewards, rewards_perfect: additionalRewards } = existingRow('FACTION_PERSON_MISSION', mission.id);
  const wasPerfect = mission.isPerfect || isPerfect(player, mission);
  const earned = mergeRewards([rewards, wasPerfect ? additionalRewards : '']);
  missions.all = missions.all.filter((one) => one !== mission);
  // The prestige of the week opens reward boxes.
  missions.prestige += parseRewards(earned)
    .filter(({ id }) => id === GameDataConfig.RESOURCE_ID_LEGION_PRESTIGE)
    .reduce((sum, { count }) => sum + count, 0);
  return earned;
}

/** Whether each demand of the mission is met by one of its heroes. */
export const isPerfect = (player: Player, mission: Mission): boolean =>
  admits(existingRow('FACTION_PERSON_MISSION', mission.id).demand, judgeTeam(player, mission.heroes));

/** Unfinished missions continue after the player has left his legion: he gets their rewards in his next legion. */
owedToLeavers((context) => {
  const missions = missionsOf(context);
  const finished = missions.all.filter(({ heroes, finish }) => heroes && finish <= context.now);
  return {
    [translate('Missions for the legion')]: finished.map((mission) => endMission(context.player, missions, mission)),
  };
});

/** Claims a weekly reward box. */
on('ProtoFaction_FactionGetPersonWeekRewardReq', ({ weekId }, context) => {
  needLegion(context);
  const missions = missionsOf(context);
  const boxes = weeklyBoxes();
  const index = boxes.findIndex(({ id }) => id === weekId);
  need(index >= 0 && !missions.boxes[index] && missions.prestige >= boxes[index].point);
  missions.boxes[index] = 1;
  give(context, boxes[index].rewards);
  return { weekId };
});

// The missions for clients

/** Clients send this request at each login, even for players without a legion. */
on('ProtoFaction_FactionGetPersonMissionInfoReq', (_request, context) =>
  legionOf(context) ? missionsInfo(context) : {},
);

/** The missions on which the player can send heroes for his legion, and what he has reached today and this week. */
function missionsInfo(context: Context) {
  const missions = missionsOf(context);
  return {
    refreshTimes: missions.resets,
    prestige: missions.prestige,
    stage: missions.boxes.join(','),
    finishTimes: missions.done,
    missions: missions.all.map(({ id, heroes: heroStr, finish }) => ({ id, heroStr, finishTime: finish, param: '' })),
    refWeekDate: weekStart(context.now) + WEEK,
  };
}
