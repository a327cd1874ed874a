import { OWN_REALM } from '../field/realms';
import { DAY, HOUR } from '../../src/core/day';
import {
  CATEGORIES,
  Detail,
  FIRST_PROGRESS,
  FOREVER,
  SHARED_GOALS,
  progressPeriod,
  SCOPES,
  SEASON,
  SETTLED_AT,
} from '../../src/pvp/season/seasonRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Context } from '../core/Context';
import { dailyReport } from './dailyReport';
import { onDuel } from '../cities/cityDuels';
import { Deed } from '../tasks/deeds';
import type { GameServer } from '../core/GameServer';
import { afterEachReply, onLogin } from '../core/handlers';
import { renewWhenChanged } from '../core/renewals';
import { groupsOf, membersOf } from '../troops/groups';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { countAsWork, type Part, partOf, Work, countSeasonWork } from './rivalry';
import { workOfServer, workOfAllServers, workOnDays } from './serverWork';
import { isSeasonOn, type Season } from '../core/season';
import { table } from '../core/tables';
import { countClearedCities } from '../campaign/campaign';
import { firstsOf } from '../legion/crusadeMessages';

// Progress in a season: what a player, his server and all four servers together have done. Clients receive it at the
// login, and again when it has changed.

// Work that counts in a season

countAsWork(Deed.BATTLE_WON, Work.BATTLE);

countAsWork(Deed.HERO_RECRUITED, Work.RECRUITMENT);

countAsWork(Deed.EARNED_POINTS, Work.TASK, true);

/** Counts a city war once for each group that fights: with its first victory, or when it is defeated without one. */
onDuel((server, _city, loser, winner) => {
  if (winner.kills === 1) countSeasonWork(server, winner.player, Work.CITY_WAR);
  if (!loser.kills) countSeasonWork(server, loser.player, Work.CITY_WAR);
});

// Messages with the progress

/** Progress of a player, of his server or of all servers for the client. */
type Wgby = Init<Messages['ProtoFourWar.WgbyUpDt']>;

/** Values by the period for which they count, see `progressPeriod`, and by mission type or another key. */
type Records = Record<string, Record<string, number>>;

const [OWN_SCOPE, SERVER_SCOPE, ALL_SCOPE] = SCOPES;

onLogin(sendSeason);

// Progress of other players and the daily report change without a request of this player, so send them again each hour.
renewWhenChanged(sendSeason, ({ now }) => Math.floor(now / HOUR));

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

/** The progress that each player has received last, as JSON. */
const lastSentProgress = new WeakMap<Player, string>();

// Sends the progress again when that of the player has changed.
afterEachReply((context) => {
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

const recordList = (records: Records) =>
  Object.entries(records).flatMap(([tk, values]) => Object.entries(values).map(([k, v]) => ({ tk, k, v })));

/** Progress in the shared goals of all servers when they were settled. Empty before that. */
function finalProgress(server: GameServer, season: Season): Wgby['history'] {
  const settled = settledAt(season);
  if (server.now < settled) return {};
  return { [SHARED_GOALS]: { his: { [SETTLED_AT]: settled, ...progress(workOfAllServers(server, season, settled)) } } };
}

/** When the shared goals of all four servers are settled: at the start of the season's last day. */
export const settledAt = ({ end }: Season): number => end - DAY;

// The progress of a player

/**
 * A player's progress in missions and achievements: what counts for this season only, and the cities that he has ever
 * cleared in the campaign or helped to conquer.
 */
export function ownRecords(player: Player, { counts, details }: Part): Records {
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

const cityRecords = (type: Detail, cities: readonly number[]) =>
  Object.fromEntries(cities.map((city) => [`${type}_${city}`, 1]));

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

/** Achievements ask for heroes with these numbers of stars. `param` "3,8" asks for three heroes with eight stars. */
const starsForAchievements = (): number[] =>
  [...table('CROSSS_ACHIEVE').values()]
    .filter(({ type }) => type === Detail.BEST_TEAM)
    .map(({ param }) => Number(param.split(',')[1]));

// The progress of the servers

/** Progress of this server, and of all four servers together. */
export const sharedRecords = (server: GameServer, season: Season): Record<string, Records> => ({
  server: { [SEASON]: progress(workOfServer(server, season, OWN_REALM)), ...recordsOfSomeDays(server, season) },
  all: { [SEASON]: progress(workOfAllServers(server, season)) },
});

export type Shared = ReturnType<typeof sharedRecords>;

/** Progress in missions that count only the work of some days. `time` is "first,last", counted from 1. */
const recordsOfSomeDays = (server: GameServer, season: Season): Records =>
  Object.fromEntries(
    [...table('CROSSS_MISSION').values()]
      .filter(({ time }) => time)
      .map(({ time, reset }) => {
        const [first, last] = time.split(',').map(Number);
        return [progressPeriod(time, reset), progress(workOnDays(server, season, OWN_REALM, [first - 1, last]))];
      }),
  );

export const progress = (counts: readonly number[]) =>
  Object.fromEntries(CATEGORIES.map((_category, i) => [FIRST_PROGRESS + i, counts[i] ?? 0]));
