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
import { give, ITEM, pay, parseRewards, together } from '../player/rewards';
import { row, setting, table } from '../core/tables';
import { translate } from '../core/translation';

const OFFERED = 4;
const WEEKLY_BOXES = 2;

interface Mission {
  id: number;
  /** Uids of the heroes on their way, "" before they set out. */
  heroes: string;
  finish: number;
  /** They met every wish when they set out. */
  isPerfect?: boolean;
}

interface Own {
  day: number;
  done: number;
  resets: number;
  all: Mission[];
  week: number;
  prestige: number;
  boxes: number[];
}

const weeklyBoxes = () => [...table('FACTION_PRESTIGE_REWARD').values()].filter(({ type }) => type === WEEKLY_BOXES);

const ofThisWeek = ofPeriod<Own>(
  'personMissions',
  'week',
  ({ now }) => weekStart(now),
  () => ({ prestige: 0, boxes: [0, 0, 0] }),
  (_place, { prestige, boxes }) => ({
    [translate('Missions for the legion')]: weeklyBoxes().flatMap(({ point, rewards }, at) =>
      prestige >= point && !boxes[at] ? rewards : [],
    ),
  }),
);

/** Whoever is on his way stays there. */
const ofToday = ofPeriod<Own>(
  'personMissions',
  'day',
  ({ now }) => gameDay(now),
  ({ player }, { all = [] }) => ({ done: 0, resets: 0, all: offer(player, all) }),
  nothingOwed,
);

/** The player's missions, with a new offer each day and new boxes each week. */
function missionsOf(context: Context): Own {
  ofThisWeek(context);
  return ofToday(context);
}

/** Missions for the player's level, the rare ones more seldom. */
function offer(player: Player, all: Mission[]): Mission[] {
  const under = all.filter((mission) => mission.heroes);
  const taken = new Set(under.map(({ id }) => id));
  const open = [...table('FACTION_PERSON_MISSION').values()].filter(
    ({ id, lv }) => lv <= attributesOf(player)[LEVEL] && !taken.has(id),
  );
  const chosen = open
    .map((one) => ({ id: one.id, luck: Math.random() ** (one.quality / 2) * (1 + one.lv / 20) }))
    .sort((a, b) => b.luck - a.luck)
    .slice(0, OFFERED);
  return [...under, ...chosen.map(({ id }) => ({ id, heroes: '', finish: 0 }))];
}

function info(context: Context) {
  const own = missionsOf(context);
  return {
    refreshTimes: own.resets,
    prestige: own.prestige,
    stage: own.boxes.join(','),
    finishTimes: own.done,
    missions: own.all.map(({ id, heroes: heroStr, finish }) => ({ id, heroStr, finishTime: finish, param: '' })),
    refWeekDate: weekStart(context.now) + WEEK,
  };
}

/** Asked at each login, also by those who have no legion yet. */
on('ProtoFaction_FactionGetPersonMissionInfoReq', (_request, context) => (legionOf(context) ? info(context) : {}));

const needOneToday = ({ player }: Context, { done }: Own) =>
  need(done < (row('USERLV', attributesOf(player)[LEVEL])?.factionMissionNum ?? 0), Text.NO_MISSION_LEFT);

const find = (context: Context, id: number): Mission => {
  const mission = missionsOf(context).all.find((one) => one.id === id);
  need(mission && row('FACTION_PERSON_MISSION', id));
  return mission;
};

on('ProtoFaction_FactionDispatchMissionReq', ({ id, heroUid }, context) => {
  const { player, now } = context;
  needLegion(context);
  const own = missionsOf(context);
  const mission = find(context, id);
  const template = row('FACTION_PERSON_MISSION', id)!;
  const uids = splitList(heroUid);
  const away = new Set(own.all.flatMap((one) => splitList(one.heroes)));
  needOneToday(context, own);
  need(!mission.heroes);
  need(uids.length === template.num && new Set(uids).size === uids.length);
  need(uids.every((uid) => Object.hasOwn(heroesOf(player), uid) && !away.has(uid)));
  own.done++;
  Object.assign(mission, { heroes: uids.join(','), finish: Math.floor(now) + template.time });
  mission.isPerfect = isPerfect(player, mission);
  context.pushAfter('ProtoFaction_FactionGetPersonMissionInfoReq', info(context));
  return { id, heroUid: mission.heroes, finishTime: mission.finish };
});

/** Every wish needs a hero who meets it. */
const isPerfect = (player: Player, mission: Mission): boolean =>
  admits(row('FACTION_PERSON_MISSION', mission.id)!.demand, judgeTeam(player, mission.heroes));

/** The heroes are back; gives what they have earned. */
function finish(player: Player, own: Own, mission: Mission): string {
  const { rewards, rewards_perfect: more } = row('FACTION_PERSON_MISSION', mission.id)!;
  const earned = together([rewards, mission.isPerfect || isPerfect(player, mission) ? more : '']);
  own.all = own.all.filter((one) => one !== mission);
  own.prestige += parseRewards(earned)
    .filter(({ id }) => id === GameDataConfig.RESOURCE_ID_LEGION_PRESTIGE)
    .reduce((sum, { count }) => sum + count, 0);
  return earned;
}

/** Whoever is still on his way comes back to the next legion. */
owedToLeavers((context) => {
  const own = missionsOf(context);
  const back = own.all.filter(({ heroes: sent, finish: end }) => sent && end <= context.now);
  return { [translate('Missions for the legion')]: back.map((mission) => finish(context.player, own, mission)) };
});

on('ProtoFaction_FactionGetPersonRewardReq', ({ id, type: paid }, context) => {
  const { player, now } = context;
  needLegion(context);
  const own = missionsOf(context);
  const mission = find(context, id);
  const template = row('FACTION_PERSON_MISSION', id)!;
  need(mission.heroes && (paid || mission.finish <= now));
  if (mission.finish > now) pay(context, `${ITEM}:${GOLD}:${finishPrice(template, mission.finish - now)}`);
  const rewardStr = finish(player, own, mission);
  give(context, rewardStr);
  context.pushAfter('ProtoFaction_FactionGetPersonMissionInfoReq', info(context));
  return { id, rewardStr };
});

on('ProtoFaction_FactionRefreshPersonMissionReq', (_request, context) => {
  needLegion(context);
  const own = missionsOf(context);
  needOneToday(context, own);
  pay(context, nextPrice(splitList(setting(Setting.MISSION_RESET_PRICES)), own.resets));
  own.resets++;
  own.all = offer(context.player, own.all);
  return info(context);
});

on('ProtoFaction_FactionGetPersonWeekRewardReq', ({ weekId }, context) => {
  needLegion(context);
  const own = missionsOf(context);
  const boxes = weeklyBoxes();
  const at = boxes.findIndex(({ id }) => id === weekId);
  need(at >= 0 && !own.boxes[at] && own.prestige >= boxes[at].point);
  own.boxes[at] = 1;
  give(context, boxes[at].rewards);
  return { weekId };
});
