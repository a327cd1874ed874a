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
  periodOf,
  progressOf,
  SCOPES,
  SEASON,
  SERVER_RANKING,
  SETTLED,
} from '../../src/pvp/seasonRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Context } from '../core/Context';
import { BEST_SHOWN, dailyReport } from './dailyReport';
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
import { MailKind } from '../social/mailbox';
import type { Player } from '../core/Player';
import { payRankPrize, PLACE_OF_SERVER_TEMPLATE } from '../social/rankPrizes';
import { onPeriodEnd } from '../core/periods';
import type { Owed } from '../core/records';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { countAsWork, type Part, partOf, pointsOf, setUnclaimedRewards, Work, countSeasonWork } from './rivalry';
import { workOfServer, workOfAllServers, workOnDays } from './serverWork';
import { rankingOfAllServers, type Place, contributors } from './serverRankings';
import { nextSeason, isSeasonOn, type Season, lastResultSeen } from '../core/season';
import { flagOf, RIVALS } from '../core/rivals';
import { numberSetting, type Row, row, setting, table } from '../core/tables';
import { countClearedCities } from '../campaign/campaign';
import { firstsOf } from '../legion/crusades';
import { payLegions } from '../legion/legionShares';
import { translate } from '../core/translation';

// What players see of a season: their progress and that of the four servers in missions and achievements, and the
// rewards for it

/** Progress of a player, of his server or of all servers for the client. */
type Wgby = Init<Messages['ProtoFourWar.WgbyUpDt']>;
/** Values by kind of progress, see `kindOf`, and by mission type or another key. */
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

const [OWN_SCOPE, SERVER_SCOPE, ALL_SCOPE] = SCOPES;

const progress = (counts: readonly number[]) =>
  Object.fromEntries(CATEGORIES.map((_category, i) => [FIRST_PROGRESS + i, counts[i] ?? 0]));

/** When the shared goals of all four servers are settled: at the start of the season's last day. */
const settledAt = ({ end }: Season): number => end - DAY;

const cityRecords = (type: Detail, cities: readonly number[]) =>
  Object.fromEntries(cities.map((city) => [`${type}_${city}`, 1]));

/** Achievements ask for heroes with these numbers of stars. `param` "3,8" asks for three heroes with eight stars. */
const starsForAchievements = (): number[] =>
  [...table('CROSSS_ACHIEVE').values()]
    .filter(({ type }) => type === Detail.BEST_TEAM)
    .map(({ param }) => Number(param.split(',')[1]));

/**
 * How many heroes in each troop group have enough stars for the achievements. The keys are "type_group_stars": the
 * entry that ends in "_2_8" counts the heroes with at least eight stars in the second group.
 */
function starsInGroups(player: Player): Record<string, number> {
  const neededStars = starsForAchievements();
  const heroes = heroesOf(player);
  const counts: Record<string, number> = {};
  Object.values(groupsOf(player).all).forEach((group, i) => {
    const starsOfHeroes = membersOf(group.heroes).map((uid) => heroes[uid]?.star ?? 0);
    for (const needed of neededStars)
      counts[`${Detail.BEST_TEAM}_${i + 1}_${needed}`] = starsOfHeroes.filter((stars) => stars >= needed).length;
  });
  return counts;
}

/**
 * A player's progress in missions and achievements: what counts for this season only, and the cities that he has ever
 * cleared in the campaign or helped to conquer.
 */
function ownRecords(player: Player, { counts, details }: Part): Records {
  // Campaign cities are cleared in the order of their ids, which begin with 1.
  const clearedCities = Array.from({ length: countClearedCities(player) }, (_, i) => i + 1);
  return {
    [SEASON]: { ...progress(counts), ...details, ...starsInGroups(player) },
    [FOREVER]: {
      ...cityRecords(Detail.CITY_TAKEN, clearedCities),
      ...cityRecords(Detail.CITY_FREED, firstsOf(player)),
    },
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

/** The progress that each player has received last, as JSON. */
const lastSentProgress = new WeakMap<Player, string>();

/**
 * Sends a player the whole state of the season, which replaces what his client knows (`cover`): his own progress and
 * the rewards that he has claimed, the progress of this server, and that of all servers with the daily report.
 */
function sendSeason(context: Context): void {
  const { server, player } = context;
  const { season } = server;
  if (!season || !isSeasonOn(server)) return;

  const part = partOf(context);
  const { taken: claimed } = part;
  const ownProgress = ownRecords(player, part);
  const { server: ownServer, all: allServers } = sharedRecords(server, season);
  const dts: Wgby[] = [
    {
      k: OWN_SCOPE,
      records: recordList(ownProgress),
      history: { [SEASON]: { his: claimed.season }, [FOREVER]: { his: claimed.forever } },
    },
    { k: SERVER_SCOPE, records: recordList(ownServer) },
    {
      k: ALL_SCOPE,
      records: recordList({ ...allServers, ...dailyReport(server, season) }),
      history: finalProgress(server, season),
    },
  ];
  lastSentProgress.set(player, JSON.stringify(ownProgress));
  context.pushAfter('ProtoFourWar_FourWarWgbyReq', { cover: true, dts });
}

/** Progress in the shared goals of all servers when they were settled. Empty before that. */
function finalProgress(server: GameServer, season: Season): Wgby['history'] {
  const settled = settledAt(season);
  if (server.now < settled) return {};
  return { [HISTORY]: { his: { [SETTLED]: settled, ...progress(workOfAllServers(server, season, settled)) } } };
}

onLogin(sendSeason);
// Progress of other players and the daily report change without a request of this player, so send them again each hour.
renewWhenChanged(sendSeason, ({ now }) => Math.floor(now / HOUR));

// Sends the progress again when that of the player has changed.
afterEachAnswer((context) => {
  const { server, player } = context;
  const sentProgress = lastSentProgress.get(player);
  const { season } = server;
  if (sentProgress === undefined || !season || !isSeasonOn(server)) return;
  const ownProgress = ownRecords(player, partOf(context));
  const progressText = JSON.stringify(ownProgress);
  if (sentProgress === progressText) return;
  lastSentProgress.set(player, progressText);
  const { server: ownServer, all } = sharedRecords(server, season);
  const dts = [ownProgress, ownServer, all].map((records, i) => ({ k: SCOPES[i], records: recordList(records) }));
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

/**
 * Whether a goal is reached. Its `scope` says whose progress counts: 1 the player's, 2 his server's, 3 all servers'.
 */
function isReached({ player, part, shared }: GoalProgress, { type, target, scope, time, reset }: Goal): boolean {
  const records = [ownRecords(player, part), shared.server, shared.all][scope - 1];
  const values = records?.[kindOf(time, reset)] ?? {};
  const groupCount = Object.keys(groupsOf(player).all).length;
  return isComplete(progressOf(type, target, (key) => values[key] ?? 0, groupCount));
}

/** Returns the reward of a group of missions if all of them are complete, else null. A group is paid only once. */
function missionReward(done: GoalProgress, group: number): Pick<Row<'CROSSS_MISSION'>, 'rewards' | 'reset'> | null {
  const missions = [...table('CROSSS_MISSION').values()].filter(({ missionid }) => groupOf(missionid) === group);
  // Missions without a type are the shared goals of all servers, which are paid by `paySharedGoals`.
  const isDone = missions.every(
    (mission) => mission.missiontype && isReached(done, { ...mission, type: mission.missiontype }),
  );
  return missions.length && isDone ? missions[0] : null;
}

/** Returns the reward of an achievement if it is reached and the one before it has been claimed, else null. */
function achievementReward(done: GoalProgress, id: number) {
  const achievement = row('CROSSS_ACHIEVE', id);
  if (!achievement || achievement.type <= 0 || !isReached(done, { ...achievement, target: achievement.param }))
    return null;
  const previous = row('CROSSS_ACHIEVE', achievement.preid);
  const isNext = !previous || claims(done.part, previous.reset)[`ach_${previous.id}`];
  return isNext ? achievement : null;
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

/** The first places of a ranking, and the place of the player, his legion or his server. */
on('ProtoCrossRank_CrossRankInfoReq', ({ rankType, count }, { server, player }) => {
  const { season } = server;
  need(season && isSeasonOn(server));
  const isOfServers = rankType === SERVER_RANKING.type;
  const places = isOfServers
    ? serverPlaces(server, season)
    : rankingOfAllServers(server, season, rankType).map(placeRecord);
  const isOfLegions = [...table('CROSSS_RANK').values()].some(({ ranktype, mark }) => ranktype === rankType && mark);
  const playerOrLegion = isOfLegions ? membershipOf(player).legion : player.uid;
  const ownUid = isOfServers ? OWN_REALM : playerOrLegion;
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
  // Each shared goal asks for certain amounts of two kinds of work.
  const workByType = progress(workOfAllServers(server, season, settledAt(season)));
  const sharedGoals = [...table('CROSSS_MISSION').values()].filter(({ missiontype }) => !missiontype);
  const reachedGoals = sharedGoals.filter((_goal, i) =>
    workForGoal(i).every(({ type, amount: neededAmount }) => (workByType[type] ?? 0) >= neededAmount),
  );

  const text = translate('The four servers have done it together. This is your share.');
  const players = contributors(server, season).filter(({ uid }) => !isComputerPlayer(uid));
  for (const { uid } of players)
    for (const { tab: title, rewards } of reachedGoals)
      sendLater(server, {
        uid,
        letter: { kind: MailKind.SYSTEM, title, sender: translate('The Chancellor'), rewards, text },
      });
}

/** The kinds and amounts of work that a shared goal asks for. `index` is its place among the shared goals, from 0. */
function workForGoal(index: number): { type: string; amount: number }[] {
  // "type,type;…": the two kinds of work for the first goal, for the second one and so on.
  const types = (setting(Setting.SEASON_GOAL_TYPES).split(';')[index] ?? '').split(',');
  // The amounts are settings with consecutive ids, two for each goal.
  const firstAmount = Setting.SEASON_GOALS + 2 * index;
  return types.map((type, i) => ({ type, amount: numberSetting((firstAmount + i) as SettingId) }));
}

/** Pays the prizes of all rankings and that of this server, and returns the result of the season. */
function closeSeason(server: GameServer, season: Season): SeasonResult {
  const best: SeasonResult['best'] = [];
  for (const ranking of table('CROSSS_RANK').values()) {
    const { ranktype, mark: isOfLegions } = ranking;
    const places = rankingOfAllServers(server, season, ranktype);
    payRanking(server, ranking, places);
    if (!places.length) continue;
    const [{ realm, name, value }] = places;
    best.push({ type: ranktype, realm, name, value });
    // The best legion and the best player also have entries of their own.
    if (isOfLegions) best.push({ type: BEST_LEGION, realm, name, value });
    else if (ranktype === CONTRIBUTION.type) best.push({ type: BEST_PLAYER, realm, name, value });
  }

  // Every player who has earned points for this server gets the prize for its place.
  const placeOfServer = serverTotals(server, season).findIndex(({ realm }) => realm === OWN_REALM) + 1;
  const { name: serverName } = RIVALS[OWN_REALM];
  for (const { uid } of contributors(server, season))
    payRankPrize(server, uid, SERVER_RANKING.awards, serverName, placeOfServer, PLACE_OF_SERVER_TEMPLATE);
  return { place: placeOfServer, best };
}

/** Pays the prizes of a ranking of all servers to the players or legions of this one. */
function payRanking(server: GameServer, { mark: isOfLegions, rankaward, title }: Row<'CROSSS_RANK'>, places: Place[]) {
  if (isOfLegions) {
    const legionUids = places.map(({ uid }) => uid);
    payLegions(server, legionUids, rankaward, title);
    return;
  }
  places.forEach(({ uid, realm }, i) => {
    if (realm === OWN_REALM) payRankPrize(server, uid, rankaward, title, i + 1);
  });
}

/**
 * Runs `settle` once in each season, at the time that `timeIn` returns for it. If the server is stopped then, `settle`
 * runs when it starts again, and receives the server and the season as they were at that time.
 */
function onSeasonTime(
  name: string,
  timeIn: (season: Season) => number,
  settle: (server: GameServer, season: Season) => void,
) {
  const nextTime = (server: GameServer) => {
    const seasons = [server.season, nextSeason(server)];
    // Seasons with numbers below 1 would have been before the server's first one.
    const times = seasons.flatMap((season) => (season && season.issue > 0 ? timeIn(season) : []));
    return times.find((time) => server.now < time) ?? Infinity;
  };
  onPeriodEnd(name, nextTime, (serverAtThatTime) => {
    const { season } = serverAtThatTime;
    if (season) settle(serverAtThatTime, season);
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

/** Result of a past season. `season` is 0 for the latest one. */
on('ProtoFourWar_FourWarHistoryInfoReq', ({ season }, { server }) => {
  const { all: results } = seasonResults(server);
  const latest = Math.max(0, ...Object.keys(results).map(Number));
  const wanted = season || latest;
  const { place = 0, best = [] } = results[wanted] ?? {};
  // Commas separate the fields of an entry.
  const entries = best.map(({ type, realm, name, value }) => [type, realm, name.replaceAll(',', ' '), value].join());
  return { season: wanted, total: latest, rank: place, info: `${wanted}||${entries.join('|')}` };
});
