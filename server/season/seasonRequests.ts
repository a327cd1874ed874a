import { OWN_REALM, REALMS } from '../field/realms';
import { DAY, HOUR } from '../../src/core/day';
import { Setting, type SettingId } from '../../src/core/settings';
import {
  CATEGORIES,
  CONTRIBUTION,
  Detail,
  FIRST_PROGRESS,
  FOREVER,
  groupOf,
  HISTORY,
  isComplete,
  kindOf,
  LAST_POINTS,
  periodOf,
  POINTS,
  progressOf,
  SCOPES,
  SEASON,
  SERVER_RANKING,
  SETTLED,
} from '../../src/pvp/seasonRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Context } from '../core/Context';
import { onDuel } from '../cities/cityBattles';
import { Deed } from '../tasks/deeds';
import type { GameServer } from '../core/GameServer';
import { afterEachAnswer, on, onLogin } from '../core/handlers';
import { renewWhenChanged } from '../core/renewals';
import { groupsOf, membersOf } from '../troops/groups';
import { heroesOf } from '../heroes/heroes';
import { membershipOf } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import { sendLater } from '../social/letters';
import { MailKind } from '../social/mails';
import type { Player } from '../core/Player';
import { payRankPrize, PLACE_OF_SERVER_TEMPLATE } from '../social/rankPrizes';
import { onPeriodEnd } from '../core/periods';
import type { Owed } from '../core/records';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import {
  rankingOfAllServers,
  contributors,
  countAsWork,
  dayOf,
  workOfServer,
  workOfAllServers,
  workOnDays,
  workOnDay,
  type Part,
  partOf,
  type Place,
  pointsFor,
  pointsOf,
  setUnclaimedRewards,
  Work,
  countSeasonWork,
} from './rivalry';
import { flagOf, nextSeason, RIVALS, isSeasonOn, type Season, lastResultSeen } from '../core/season';
import { numberSetting, type Row, row, setting, table } from '../core/tables';
import { countClearedCities } from '../campaign/campaign';
import { firstsOf } from '../legion/crusades';
import { payLegions } from '../legion/legionShares';
import { translate } from '../core/translation';

type Wgby = Init<Messages['ProtoFourWar.WgbyUpDt']>;
type Records = Record<string, Record<string, number>>;

countAsWork(Deed.BATTLE_WON, Work.BATTLE);
countAsWork(Deed.HERO_RECRUITED, Work.RECRUITMENT);
countAsWork(Deed.EARNED_POINTS, Work.TASK, true);
/** Counts a city war once for each group that fights: with its first victory, or when it is defeated without one. */
onDuel((server, _city, loser, winner) => {
  if (winner.kills === 1) countSeasonWork(server, winner.player, Work.CITY_WAR);
  if (!loser.kills) countSeasonWork(server, loser.player, Work.CITY_WAR);
});

// Progress of players and servers in the season

const BEST_SHOWN = 10;

const progress = (counts: readonly number[]) =>
  Object.fromEntries(CATEGORIES.map((_category, i) => [FIRST_PROGRESS + i, counts[i] ?? 0]));

/** When the shared goals of all four servers are settled: at the start of the season's last day. */
const settledAt = ({ end }: Season): number => end - DAY;

const cityRecords = (type: Detail, cities: readonly number[]) =>
  Object.fromEntries(cities.map((city) => [`${type}_${city}`, 1]));

/** Number of heroes in each group that have at least the stars that achievements ask for. */
function starsInGroups(player: Player): Record<string, number> {
  const wanted = [...table('CROSSS_ACHIEVE').values()]
    .filter(({ type }) => type === Detail.BEST_TEAM)
    .map(({ param }) => Number(param.split(',')[1]));
  const heroes = heroesOf(player);
  return Object.fromEntries(
    Object.values(groupsOf(player).all).flatMap((group, i) => {
      const stars = membersOf(group.heroes).map((uid) => heroes[uid]?.star ?? 0);
      return wanted.map((least) => [
        `${Detail.BEST_TEAM}_${i + 1}_${least}`,
        stars.filter((star) => star >= least).length,
      ]);
    }),
  );
}

function ownRecords(player: Player, { counts, details }: Part): Records {
  const taken = Array.from({ length: countClearedCities(player) }, (_, i) => i + 1);
  return {
    [SEASON]: { ...progress(counts), ...details, ...starsInGroups(player) },
    [FOREVER]: { ...cityRecords(Detail.CITY_TAKEN, taken), ...cityRecords(Detail.CITY_FREED, firstsOf(player)) },
  };
}

/** Progress in missions that count only the work of some days. `time` is "first,last", counted from 1. */
const recordsOfSomeDays = (server: GameServer, season: Season): Records =>
  Object.fromEntries(
    [...table('CROSSS_MISSION').values()]
      .filter(({ time }) => time)
      .map(({ time, reset }) => {
        const [first, last] = time.split(',').map(Number);
        return [kindOf(time, reset), progress(workOnDays(server, season, OWN_REALM, [first - 1, last]))];
      }),
  );

/** Progress of this server, and of all four servers together. */
const sharedRecords = (server: GameServer, season: Season): Record<string, Records> => ({
  server: { [SEASON]: progress(workOfServer(server, season, OWN_REALM)), ...recordsOfSomeDays(server, season) },
  all: { [SEASON]: progress(workOfAllServers(server, season)) },
});

const recordList = (records: Records) =>
  Object.entries(records).flatMap(([tk, values]) => Object.entries(values).map(([k, v]) => ({ tk, k, v })));

/** The latest daily report, and when it was made. */
const reports = new WeakMap<GameServer, { time: number; records: Records }>();
const SECONDS_BETWEEN_REPORTS = 60;

/**
 * The daily report with the points of the servers and the leaders of the rankings. A new one is made at most once a
 * minute.
 */
function reportOf(server: GameServer, season: Season): Records {
  const report = reports.get(server);
  const isOfToday = report && dayOf(season, report.time) === dayOf(season, server.now);
  if (isOfToday && Math.abs(server.now - report.time) < SECONDS_BETWEEN_REPORTS) return report.records;
  const records = makeReport(server, season);
  reports.set(server, { time: server.now, records });
  return records;
}

function makeReport(server: GameServer, season: Season): Records {
  const today = dayOf(season, server.now);
  const servers = REALMS.map((realm) => {
    const counts = workOnDay(server, season, realm, today);
    const points = pointsFor(counts);
    const before = today ? pointsOf(workOnDay(server, season, realm, today - 1)) : 0;
    const values = { sid: realm, [POINTS]: pointsOf(counts), [LAST_POINTS]: before };
    return [`s${realm}_ldrank`, { ...values, ...Object.fromEntries(CATEGORIES.map(({ key }, i) => [key, points[i]])) }];
  });
  const leaders = [...table('CROSSS_RANK').values()]
    .filter(({ mark, enable }) => !mark && enable)
    .flatMap(({ ranktype }) =>
      rankingOfAllServers(server, season, ranktype)
        .slice(0, 1)
        .map(({ uid, name, icon }) => [`${uid}_${name}_${icon}_${ranktype}`, ranktype]),
    );
  const best = contributors(server, season)
    .slice(0, BEST_SHOWN)
    .map(({ uid, name, icon, value }) => [`${uid}_${name}_${icon}`, value]);
  return { ...Object.fromEntries(servers), dayrank: Object.fromEntries(leaders), contrirank: Object.fromEntries(best) };
}

/** The progress that each player has received last, as text. */
const lastSentProgress = new WeakMap<Player, string>();
const progressText = (context: Context) => JSON.stringify(ownRecords(context.player, partOf(context)));

function sendSeason(context: Context): void {
  const { server, player, now } = context;
  const { season } = server;
  if (!season || !isSeasonOn(server)) return;
  const part = partOf(context);
  const { taken } = part;
  const shared = sharedRecords(server, season);
  const settled = settledAt(season);
  const settledProgress =
    now >= settled ? { [SETTLED]: settled, ...progress(workOfAllServers(server, season, settled)) } : null;
  const dts: Wgby[] = [
    {
      k: SCOPES[0],
      records: recordList(ownRecords(player, part)),
      history: { [SEASON]: { his: taken.season }, [FOREVER]: { his: taken.forever } },
    },
    { k: SCOPES[1], records: recordList(shared.server) },
    {
      k: SCOPES[2],
      records: recordList({ ...shared.all, ...reportOf(server, season) }),
      history: settledProgress ? { [HISTORY]: { his: settledProgress } } : {},
    },
  ];
  lastSentProgress.set(player, progressText(context));
  context.pushAfter('ProtoFourWar_FourWarWgbyReq', { cover: true, dts });
}

onLogin(sendSeason);
// Progress of other players and the daily report change without a request of this player, so send them again each hour.
renewWhenChanged(sendSeason, ({ now }) => Math.floor(now / HOUR));

afterEachAnswer((context) => {
  const { server, player } = context;
  const before = lastSentProgress.get(player);
  const { season } = server;
  if (before === undefined || !season || !isSeasonOn(server)) return;
  const progressNow = progressText(context);
  if (before === progressNow) return;
  lastSentProgress.set(player, progressNow);
  const { server: ownServer, all } = sharedRecords(server, season);
  const dts = [ownRecords(player, partOf(context)), ownServer, all].map((records, i) => ({
    k: SCOPES[i],
    records: recordList(records),
  }));
  context.pushAfter('ProtoFourWar_FourWarWgbyReq', { dts });
});

// Missions and achievements

interface Goal {
  type: number;
  target: string | number;
  scope: number;
  time: string | number;
  reset: string | number;
}

type Shared = ReturnType<typeof sharedRecords>;

/** A player's progress and that of the servers, which together decide whether a goal is reached. */
interface GoalProgress {
  player: Player;
  part: Part;
  shared: Shared;
}

function isReached({ player, part, shared }: GoalProgress, { type, target, scope, time, reset }: Goal): boolean {
  const records = [ownRecords(player, part), shared.server, shared.all][scope - 1];
  const values = records?.[kindOf(time, reset)] ?? {};
  const teams = Object.keys(groupsOf(player).all).length;
  return isComplete(progressOf(type, target, (key) => values[key] ?? 0, teams));
}

/** Returns the reward of a group of missions if all of them are complete, else null. A group is paid only once. */
function missionReward(done: GoalProgress, group: number): Pick<Row<'CROSSS_MISSION'>, 'rewards' | 'reset'> | null {
  const rows = [...table('CROSSS_MISSION').values()].filter(({ missionid }) => groupOf(missionid) === group);
  const isDone = rows.every((one) => one.missiontype && isReached(done, { ...one, type: one.missiontype }));
  return rows.length && isDone ? rows[0] : null;
}

function achievementReward(done: GoalProgress, id: number) {
  const achievement = row('CROSSS_ACHIEVE', id);
  if (!achievement || achievement.type <= 0 || !isReached(done, { ...achievement, target: achievement.param }))
    return null;
  const before = row('CROSSS_ACHIEVE', achievement.preid);
  return !before || claims(done.part, before.reset)[`ach_${before.id}`] ? achievement : null;
}

const isOfSeason = (reset: string | number): boolean => periodOf(reset, 1) === SEASON;
const claims = ({ taken }: Part, reset: string | number): Record<string, number> =>
  isOfSeason(reset) ? taken.season : taken.forever;

const GOALS = { mis: missionReward, ach: achievementReward };
const isGoal = (type: string): type is keyof typeof GOALS => Object.hasOwn(GOALS, type);

/** Marks a goal as claimed and returns its reward; null if the goal is not reached or was claimed before. */
function claim(done: GoalProgress, type: keyof typeof GOALS, id: number) {
  const goal = GOALS[type](done, id);
  const key = `${type}_${id}`;
  if (!goal || claims(done.part, goal.reset)[key]) return null;
  claims(done.part, goal.reset)[key] = 1;
  return { key, ...goal };
}

on('ProtoFourWar_FourWarWgbyReq', ({ type, id }, context) => {
  const { server, player } = context;
  const { season } = server;
  need(season && isSeasonOn(server) && isGoal(type));
  const claimed = claim({ player, part: partOf(context), shared: sharedRecords(server, season) }, type, id);
  need(claimed);
  give(context, claimed.rewards);
  return { dts: [{ k: SCOPES[0], history: { [periodOf(claimed.reset, 1)]: { his: { [claimed.key]: 1 } } } }] };
});

setUnclaimedRewards(({ server, player }, part): Owed => {
  const shared = seasonResults(server).shared?.[part.issue];
  if (!shared) return {};
  const groups = new Set([...table('CROSSS_MISSION').values()].map(({ missionid }) => groupOf(missionid)));
  const goals = [
    ...[...groups].map((id) => ['mis', id] as const),
    ...[...table('CROSSS_ACHIEVE').values()]
      .filter(({ reset }) => isOfSeason(reset))
      .map(({ id }) => ['ach', id] as const),
  ];
  return {
    [translate('Goals of the season')]: goals.flatMap(
      ([type, id]) => claim({ player, part, shared }, type, id)?.rewards ?? [],
    ),
  };
});

// Rankings, and the end of a season

const placeRecord = ({ uid, name, icon, value, realm }: Place, index: number) => ({
  rank: index + 1,
  playerUid: uid,
  name,
  icon,
  value,
  serverId: realm,
});

on('ProtoCrossRank_CrossRankInfoReq', ({ rankType, count }, { server, player }) => {
  const { season } = server;
  need(season && isSeasonOn(server));
  const isOfServers = rankType === SERVER_RANKING.type;
  const places = isOfServers
    ? serverPlaces(server, season)
    : rankingOfAllServers(server, season, rankType).map(placeRecord);
  const isOfLegions = [...table('CROSSS_RANK').values()].some(({ ranktype, mark }) => ranktype === rankType && mark);
  const ownUid = isOfServers ? OWN_REALM : isOfLegions ? membershipOf(player).legion : player.uid;
  return {
    rankType,
    rank: {
      templateRank: places.slice(0, count),
      own: places.find(({ playerUid }) => playerUid === ownUid),
    },
  };
});

const serverTotals = (server: GameServer, season: Season, now = season.end) =>
  REALMS.map((realm) => ({ realm, value: pointsOf(workOfServer(server, season, realm, now)) })).sort(
    (a, b) => b.value - a.value,
  );

const serverPlaces = (server: GameServer, season: Season) =>
  serverTotals(server, season, server.now).map(({ realm, value }, i) => ({
    rank: i + 1,
    playerUid: realm,
    value,
    serverId: realm,
    icon: flagOf(realm),
    name: RIVALS[realm].name,
  }));

/** Kinds of work that the season's result lists for all four servers, by the id of their entry. */
const EVENTS = { 502: Work.CITY_WAR, 503: Work.BATTLE, 504: Work.HUNT, 505: Work.TREASURE, 507: Work.RECRUITMENT };

/**
 * The result of a season: the servers by their points, the best players of this server, and what all servers have done.
 */
on('ProtoCrossRank_CrossServerResultReq', (_request, { server, now }) => {
  const { season } = server;
  need(season && now >= season.end);
  const done = workOfAllServers(server, season, season.end);
  return {
    issue: season.issue,
    fourRank: serverPlaces(server, season),
    gloryList: contributors(server, season).slice(0, BEST_SHOWN).map(placeRecord),
    memorabilia: Object.entries(EVENTS).map(([kind, work]) => ({ playerUid: Number(kind), value: done[work] })),
  };
});

on('ProtoCrossRank_UpdateResultStateReq', (_request, { server, player }) => {
  if (server.season) lastResultSeen(player).seen = server.season.issue;
});

/** Types of the additional entries for the best legion and the best player. */
const BEST_LEGION = -1;
const BEST_PLAYER = -2;

/** Result of a past season: the place of this server, and the leader of each ranking. */
interface SeasonResult {
  place: number;
  best: { type: number; realm: number; name: string; value: number }[];
}

/**
 * Results of past seasons by number. `shared` is the final progress of the servers, which decides whether goals that
 * were not claimed in time are still rewarded.
 */
const seasonResults = ({ world }: GameServer) =>
  world.slice<{ all: Record<number, SeasonResult>; shared?: Record<number, Shared> }>('seasonsEnded', () => ({
    all: {},
  }));

/** Pays the shared goals that the four servers have reached together, to every player who has contributed to them. */
function paySharedGoals(server: GameServer, season: Season): void {
  const done = progress(workOfAllServers(server, season, settledAt(season)));
  const types = setting(Setting.SEASON_GOAL_TYPES).split(';');
  const groups = [...table('CROSSS_MISSION').values()].filter(({ missiontype }) => !missiontype);
  const reached = groups.filter((_group, tab) =>
    (types[tab] ?? '').split(',').every((type, i) => {
      const goal = numberSetting((Setting.SEASON_GOALS + 2 * tab + i) as SettingId);
      return (done[type] ?? 0) >= goal;
    }),
  );
  const text = translate('The four servers have done it together. This is your share.');
  for (const { uid } of contributors(server, season))
    for (const { tab, rewards } of isComputerPlayer(uid) ? [] : reached)
      sendLater(server, {
        uid,
        letter: { kind: MailKind.SYSTEM, title: tab, sender: translate('The Chancellor'), rewards, text },
      });
}

/** Pays the prizes of all rankings, and returns the result of the season. */
function closeSeason(server: GameServer, season: Season): SeasonResult {
  const best: SeasonResult['best'] = [];
  for (const { ranktype, rankaward, title, mark } of table('CROSSS_RANK').values()) {
    const places = rankingOfAllServers(server, season, ranktype);
    if (mark)
      payLegions(
        server,
        places.map(({ uid }) => uid),
        rankaward,
        title,
      );
    else
      places.forEach(({ uid, realm }, i) => {
        if (realm === OWN_REALM) payRankPrize(server, uid, rankaward, title, i + 1);
      });
    const [{ realm, name, value } = { realm: 0, name: '', value: 0 }] = places;
    if (!realm) continue;
    best.push({ type: ranktype, realm, name, value });
    if (mark) best.push({ type: BEST_LEGION, realm, name, value });
    else if (ranktype === CONTRIBUTION.type) best.push({ type: BEST_PLAYER, realm, name, value });
  }
  const place = serverTotals(server, season).findIndex(({ realm }) => realm === OWN_REALM) + 1;
  for (const { uid } of contributors(server, season))
    payRankPrize(server, uid, SERVER_RANKING.awards, RIVALS[OWN_REALM].name, place, PLACE_OF_SERVER_TEMPLATE);
  return { place, best };
}

/**
 * Runs `then` at the time `at` of each season. The next season is checked too, since the server may be stopped through
 * all of it.
 */
function onSeasonTime(
  name: string,
  at: (season: Season) => number,
  then: (server: GameServer, season: Season) => void,
) {
  const until = (server: GameServer) => {
    const seasons = [server.season, nextSeason(server)].flatMap((one) => (one && one.issue > 0 ? at(one) : []));
    return seasons.find((time) => server.now < time) ?? Infinity;
  };
  onPeriodEnd(name, until, (server) => {
    if (server.season) then(server, server.season);
  });
}

onSeasonTime('goals of a season', settledAt, paySharedGoals);
onSeasonTime(
  'season',
  ({ end }) => end,
  (server, season) => {
    const ended = seasonResults(server);
    ended.all[season.issue] = closeSeason(server, season);
    (ended.shared ??= {})[season.issue] = sharedRecords(server, season);
  },
);

// Next and past seasons

const PICTURES = 'season:trophy';

on('ProtoFourWar_FourWarPreInfoReq', (_request, { server }) => {
  const { issue, start } = nextSeason(server);
  return { info: `${issue}|${start}|${PICTURES}` };
});

/** `season` is 0 for the latest season. */
on('ProtoFourWar_FourWarHistoryInfoReq', ({ season }, { server }) => {
  const { all } = seasonResults(server);
  const total = Math.max(0, ...Object.keys(all).map(Number));
  const wanted = season || total;
  const { place = 0, best = [] } = all[wanted] ?? {};
  const entries = best.map(({ type, realm, name, value }) => [type, realm, name.replaceAll(',', ' '), value].join());
  return { season: wanted, total, rank: place, info: `${wanted}||${entries.join('|')}` };
});
