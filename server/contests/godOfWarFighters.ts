import { rankScores } from '../core/ranked';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { FIRST_SCORE, isReached, MissionType } from '../../src/pvp/godOfWar/godOfWarRules';
import { seasonNumber, nextWeek } from '../core/weekly';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { existingPlayer, type Player } from '../core/Player';
import { ofPeriod, type Owed } from '../core/records';
import { table } from '../core/tables';
import { translate } from '../core/translation';
import { portraitOf } from '../player/frames';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import type { Context } from '../core/Context';
import { legionOf } from '../legion/legions';
import { profileOf } from '../player/profile';

// The players' scores in a season of this contest, and what each of them has done and claimed.

interface Season {
  /** Scores of all players who have fought in this season of the contest, by uid. */
  scores: Record<string, number>;
  /** When each player reached his score, in server seconds. */
  since?: Record<string, number>;
  /**
   * Uids of possible opponents: first the computer players of the last season, so that the new one has opponents from
   * its first minute, then the players of `scores`.
   */
  fighters?: number[];
}

export const seasonOf = (server: GameServer) => server.world.slice<Season>('godOfWar', () => ({ scores: {} }));
export const mayEnter = (player: Player) => isOpen(player, FunctionManageIdx.HOME_GODOFWAR);

export interface Fighter {
  season: number;
  day: number;
  /** Matches and victories today. */
  fought: number;
  won: number;
  /** Matches and victories this season. */
  matches: number;
  victories: number;
  highScore: number;
  shownScore: number;
  teams: string;
  /** Ids of the claimed missions, by mission type. */
  taken: Record<string, number[]>;
  /** Uid of the opponent who was found for the next match, 0 for none. */
  match: number;
  /**
   * The opponent's teams as the player has seen them. The match uses them even if the opponent has changed them since.
   */
  theirs?: string[];
}

const isGrade = (type: number | string) => Number(type) === MissionType.GRADE;
/** The claimed missions of the season, or those of the day. */
const claimedMissions = (all: Fighter['taken'] = {}, isOfSeason: boolean) =>
  Object.fromEntries(Object.entries(all).filter(([type]) => isGrade(type) === isOfSeason));

/** Rewards of reached missions that the player has not claimed. */
const unclaimedRewards = (last: Fighter, isOfSeason: boolean): Owed => ({
  [translate('God of War')]: [...table('GOD_RANK_MISSION').values()]
    .filter(({ type }) => isGrade(type) === isOfSeason)
    .filter((mission) => !last.taken[mission.type]?.includes(mission.id))
    .filter((mission) => isReached(mission, [...table('GOD_RANK').values()], last))
    .map(({ rewards }) => rewards),
});

const ofSeason = ofPeriod<Fighter>({
  name: 'godOfWar',
  periodField: 'season',
  currentPeriod: ({ server }) => seasonNumber(server),
  resetFields: (_place, { teams = '', taken }) => ({
    matches: 0,
    victories: 0,
    highScore: FIRST_SCORE,
    shownScore: FIRST_SCORE,
    match: 0,
    theirs: undefined,
    teams,
    taken: claimedMissions(taken, false),
  }),
  // Every player has the first grade from the start, but only players who have fought get its reward.
  unclaimedRewards: (_place, last) => (last.matches ? unclaimedRewards(last, true) : {}),
});

const ofDay = ofPeriod<Fighter>({
  name: 'godOfWar',
  periodField: 'day',
  currentPeriod: ({ now }) => gameDay(now),
  resetFields: (_place, { taken }) => ({ fought: 0, won: 0, taken: claimedMissions(taken, true) }),
  unclaimedRewards: (_place, last) => unclaimedRewards(last, false),
});

export function fighterOf(player: Player, server: GameServer): Fighter {
  const place = { player, server, now: server.now };
  ofSeason(place);
  return ofDay(place);
}

export const fightersOf = (season: Season) => (season.fighters ??= Object.keys(season.scores).map(Number));

export function setScore(server: GameServer, uid: number, score: number): void {
  const season = seasonOf(server);
  if (!(uid in season.scores) && !fightersOf(season).includes(uid)) fightersOf(season).push(uid);
  if (season.scores[uid] !== score) (season.since ??= {})[uid] = server.now;
  season.scores[uid] = score;
}

export function ranking(server: GameServer) {
  const { scores, since } = seasonOf(server);
  return rankScores(scores, since);
}
export const scoreOf = (server: GameServer, uid: number) => seasonOf(server).scores[uid] ?? FIRST_SCORE;

// The contest's main window

export const claimedText = ({ taken: all }: Fighter) =>
  Object.fromEntries(Object.entries(all).map(([type, ids]) => [type, ids.join()]));

const RANKS_SHOWN = 100;

/** The main window's data for a player: his teams and results, the leaders, and when the season ends. */
export function baseInfo({
  server,
  player,
}: Pick<Context, 'server' | 'player'>): Init<Reply<'ProtoClash_ClashGetBaseInfoReq'>> {
  const fighter = fighterOf(player, server);
  const ranks = ranking(server);
  return {
    embattle: fighter.teams,
    // Ids of the claimed missions, by mission type.
    map: claimedText(fighter),
    season: seasonNumber(server),
    // The share of victories in this season. `challengeTimes` and `winTimes` are the matches and victories of today.
    ratio: fighter.matches ? fighter.victories / fighter.matches : 0,
    score: scoreOf(server, player.uid),
    rank: ranks.findIndex(([uid]) => uid === player.uid) + 1,
    infos: ranks.slice(0, RANKS_SHOWN).map(([uid, score]) => {
      const leader = existingPlayer(server, uid);
      return {
        icon: portraitOf(leader, server.now),
        name: profileOf(leader).name,
        brief: legionOf({ server, player: leader })?.tag ?? '',
        score,
        playerUid: leader.uid,
      };
    }),
    challengeTimes: fighter.fought,
    // The score that the player has seen last: the client shows how it has changed since.
    integralChange: fighter.shownScore,
    winTimes: fighter.won,
    highScore: fighter.highScore,
    nextRefreshTime: nextWeek(server),
  };
}
