import { portraitOf } from '../player/frames';
import { rankScores } from '../core/ranked';
import { payRankPrize } from '../social/rankPrizes';
import { HOUR } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { MOST_HEROES, PLACES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Reply } from '../../src/proto/Proto';
import { FIRST_SCORE, isReached, MissionType, readTeams, TEAMS, teamsText } from '../../src/pvp/godOfWarRules';
import { heroesInTeam } from '../battle/contestants';
import { nextWeek, seasonNumber } from '../core/weekly';
import { useAttempts } from '../modes/attempts';
import { attributesOf, POWER } from '../player/attributes';
import { keepBattle } from '../battle/battleReports';
import { duelOf, simulateBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { heroesByPower, heroesOf, powerOf, qualityOf } from '../heroes/heroes';
import { legionOf } from '../legion/legions';
import { addHabit } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { onPeriodEnd } from '../core/periods';
import { ofPeriod, type Owed } from '../core/records';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row, table } from '../core/tables';
import { translate } from '../core/translation';
import { powerGap, otherOpponents } from './opponents';

const { COMBAT_TYPE_GODOFWAR: BATTLE } = BattleType;
const SHOWN = 100;
const MOST_REPORTS = 30;
const SEASON_AWARDS = 22;
/** Points of an even match; a stronger opponent is worth more. */
const STAKE = 16;
const NEAREST = 10;

interface Season {
  /** Of everybody who has fought, by uid. */
  scores: Record<string, number>;
  /** When each had so many. */
  since?: Record<string, number>;
  /** The same uids as they came, behind the lords of the last season: its first minutes would have no opponents. */
  fighters?: number[];
}

const seasonOf = (server: GameServer) => server.world.slice<Season>('godOfWar', () => ({ scores: {} }));
const mayEnter = (player: Player) => isOpen(player, FunctionManageIdx.HOME_GODOFWAR);

interface Fighter {
  season: number;
  day: number;
  /** Today. */
  fought: number;
  won: number;
  /** This season. */
  matches: number;
  victories: number;
  highScore: number;
  shownScore: number;
  teams: string;
  /** Claimed missions by type. */
  taken: Record<string, number[]>;
  /** Whom he has been shown to fight next, 0 for nobody. */
  match: number;
  /** The teams of his opponent as he has been shown them. */
  theirs?: string[];
}

const isGrade = (type: number | string) => Number(type) === MissionType.GRADE;
/** What has been claimed of the season's missions, or of the day's. */
const takenOf = (all: Fighter['taken'] = {}, isOfSeason: boolean) =>
  Object.fromEntries(Object.entries(all).filter(([type]) => isGrade(type) === isOfSeason));

/** Rewards of reached missions that he has not claimed. */
const unclaimed = (last: Fighter, isOfSeason: boolean): Owed => ({
  [translate('God of War')]: [...table('GOD_RANK_MISSION').values()]
    .filter(({ type }) => isGrade(type) === isOfSeason)
    .filter((mission) => !last.taken[mission.type]?.includes(mission.id))
    .filter((mission) => isReached(mission, [...table('GOD_RANK').values()], last))
    .map(({ rewards }) => rewards),
});

const ofSeason = ofPeriod<Fighter>(
  'godOfWar',
  'season',
  ({ server }) => seasonNumber(server),
  (_place, { teams = '', taken }) => ({
    matches: 0,
    victories: 0,
    highScore: FIRST_SCORE,
    shownScore: FIRST_SCORE,
    match: 0,
    theirs: undefined,
    teams,
    taken: takenOf(taken, false),
  }),
  // Everybody has the first grade, but it is for those who fight.
  (_place, last) => (last.matches ? unclaimed(last, true) : {}),
);

const ofDay = ofPeriod<Fighter>(
  'godOfWar',
  'day',
  ({ now }) => gameDay(now),
  (_place, { taken }) => ({ fought: 0, won: 0, taken: takenOf(taken, true) }),
  (_place, last) => unclaimed(last, false),
);

function fighter(player: Player, server: GameServer): Fighter {
  const place = { player, server, now: server.now };
  ofSeason(place);
  return ofDay(place);
}

// Teams

/** Three teams as even as can be; nothing for those with too few heroes. */
function strongestTeams(player: Player): number[][] | null {
  const best = heroesByPower(player).slice(0, TEAMS * MOST_HEROES);
  if (best.length < TEAMS * MOST_HEROES) return null;
  return Array.from({ length: TEAMS }, (_, team) =>
    best.filter((_hero, i) => i % TEAMS === team).map(({ hero }) => hero.uid),
  );
}

const hasPlaces = (team: number[]): boolean => team.length <= PLACES;

const teamsOf = (player: Player, server: GameServer): string[] | null => {
  const saved = readTeams(fighter(player, server).teams);
  // Some were saved with more places than there are.
  const teams = saved.length && saved.every(hasPlaces) ? saved : strongestTeams(player);
  return teams && teams.map((team) => team.join());
};

/** Three teams of five heroes each, none of them twice. */
function needTeams(player: Player, text: string): string[] {
  const teams = readTeams(text);
  const placed = teams.map((team) => team.filter((uid) => uid > 0));
  const isFull = (team: number[], i: number) => hasPlaces(team) && placed[i].length === MOST_HEROES;
  need(teams.length === TEAMS && teams.every(isFull), Text.NO_TEAM);
  const all = placed.flat();
  need(new Set(all).size === all.length && all.every((uid) => heroesOf(player)[uid]), Text.NO_TEAM);
  return teams.map((team) => team.join());
}

// What is shown

const fightersOf = (season: Season) => (season.fighters ??= Object.keys(season.scores).map(Number));

function setScore(server: GameServer, uid: number, score: number): void {
  const season = seasonOf(server);
  if (!(uid in season.scores) && !fightersOf(season).includes(uid)) fightersOf(season).push(uid);
  if (season.scores[uid] !== score) (season.since ??= {})[uid] = server.now;
  season.scores[uid] = score;
}

function ranking(server: GameServer) {
  const { scores, since } = seasonOf(server);
  return rankScores(scores, since);
}
const scoreOf = (server: GameServer, uid: number) => seasonOf(server).scores[uid] ?? FIRST_SCORE;
const taken = ({ taken: all }: Fighter) =>
  Object.fromEntries(Object.entries(all).map(([type, ids]) => [type, ids.join()]));

function baseInfo({
  server,
  player,
}: Pick<Context, 'server' | 'player'>): Init<Reply<'ProtoClash_ClashGetBaseInfoReq'>> {
  const own = fighter(player, server);
  const board = ranking(server);
  return {
    embattle: own.teams,
    map: taken(own),
    season: seasonNumber(server),
    ratio: own.matches ? own.victories / own.matches : 0,
    score: scoreOf(server, player.uid),
    rank: board.findIndex(([uid]) => uid === player.uid) + 1,
    infos: board.slice(0, SHOWN).map(([uid, score]) => {
      const other = server.playerByUid(uid)!;
      return {
        icon: portraitOf(other, server.now),
        name: profileOf(other).name,
        brief: legionOf({ server, player: other })?.tag ?? '',
        score,
        playerUid: other.uid,
      };
    }),
    challengeTimes: own.fought,
    integralChange: own.shownScore,
    winTimes: own.won,
    highScore: own.highScore,
    nextRefreshTime: nextWeek(server),
  };
}

on('ProtoClash_ClashGetBaseInfoReq', (_request, context) => {
  need(mayEnter(context.player), Text.NOT_OPEN);
  return baseInfo(context);
});

on('ProtoClash_ClashLeaveInterfaceReq', (_request, { server, player }) => {
  fighter(player, server).shownScore = scoreOf(server, player.uid);
  return {};
});

on('ProtoClash_ClashEmbattleReq', ({ heroStr }, { server, player }) => {
  need(mayEnter(player), Text.NOT_OPEN);
  fighter(player, server).teams = teamsText(needTeams(player, heroStr).map((team) => team.split(',')));
  return {};
});

// Matches

/** Somebody with about as many points, if possible as strong. */
function opponentOf(context: Context): Player {
  const { server, player } = context;
  const own = scoreOf(server, player.uid);
  const power = attributesOf(player)[POWER] || 1;
  const hasTeams = (lord: Player) => !!teamsOf(lord, server);
  const lead = ({ uid }: Player) => Math.abs(scoreOf(server, uid) - own);
  const [near] = fightersOf(seasonOf(server))
    .map((uid) => server.playerByUid(uid)!)
    .filter((lord) => lord.uid !== player.uid && hasTeams(lord))
    .sort((a, b) => lead(a) - lead(b))
    .slice(0, NEAREST)
    .sort((a, b) => powerGap(a, power) - powerGap(b, power));
  const found = near ?? otherOpponents(context, power, mayEnter).find(hasTeams);
  need(found, Text.NO_OPPONENT);
  return found;
}

on('ProtoClash_ClashMatchPlayerReq', (_request, context) => {
  const { server, player } = context;
  const own = fighter(player, server);
  need(mayEnter(player) && own.teams, Text.NOT_OPEN);
  const isNew = !own.match;
  // Whoever turns away finds the same opponent again.
  const other = (own.match && server.playerByUid(own.match)) || opponentOf(context);
  own.match = other.uid;
  own.theirs ??= teamsOf(other, server)!;
  const infos = own.theirs.map((team) => {
    const placed = heroesInTeam(other, team);
    return {
      power: powerOf(other, placed),
      info: shown(other, team),
    };
  });
  return {
    playerUid: other.uid,
    name: profileOf(other).name,
    power: infos.reduce((sum, team) => sum + team.power, 0),
    score: scoreOf(server, other.uid),
    icon: portraitOf(other, server.now),
    infos,
    showAnimation: isNew,
  };
});

const reports = (player: Player) =>
  player.slice('godOfWarReports', () => ({ list: [] as Init<Messages['ProtoClash.ClashReport']>[] })).list;

/** Each team fights the one opposite. Both sides win or lose points, and players can read of it. */
function fightMatch(
  server: GameServer,
  attacker: Player,
  ours: string[],
  defender: Player,
  theirs = teamsOf(defender, server)!,
): boolean[] {
  const fights = ours.map((team, i) => {
    const setup = duelOf(attacker, team, defender, theirs[i], BATTLE, i);
    return {
      winValid: Number(simulateBattle(setup).star > 0),
      reportId: String(keepBattle(server, setup)),
      battleIndex: i,
      atkHeroInfo: shown(attacker, team),
      defHeroInfo: shown(defender, theirs[i]),
    };
  });
  const isWon = fights.filter(({ winValid }) => winValid).length > TEAMS / 2;
  const sides = [attacker, defender];
  const before = sides.map(({ uid }) => scoreOf(server, uid));
  for (const [i, player] of sides.entries()) {
    const other = sides[1 - i];
    const after = Math.max(1, before[i] + change(before[i], before[1 - i], isWon === !i));
    setScore(server, player.uid, after);
    if (isComputerPlayer(player.uid)) continue;
    const own = fighter(player, server);
    own.highScore = Math.max(own.highScore, after);
    const list = reports(player);
    list.push({
      reports: fights,
      battleTime: Math.floor(server.now * 1000),
      integral: after - before[i],
      name: profileOf(other).name,
      isAtk: Number(!i),
      uid: other.uid,
    });
    list.splice(0, list.length - MOST_REPORTS);
  }
  if (!isComputerPlayer(defender.uid))
    changePlayer(server, defender, (context) => context.push('ProtoClash_ClashGetBaseInfoReq', baseInfo(context)));
  return fights.map(({ winValid }) => winValid > 0);
}

on('ProtoClash_ClashBattleReq', ({ heroStr }, context) => {
  const { server, player } = context;
  const own = fighter(player, server);
  const rival = server.playerByUid(own.match);
  need(rival, Text.SEASON_HAS_ENDED);
  const ours = needTeams(player, heroStr);
  useAttempts(context, BATTLE);
  own.match = 0;
  const before = scoreOf(server, player.uid);
  const fights = fightMatch(server, player, ours, rival, own.theirs);
  own.theirs = undefined;
  const isWon = fights.filter(Boolean).length > TEAMS / 2;
  own.fought++;
  own.matches++;
  own.won += Number(isWon);
  own.victories += Number(isWon);
  own.shownScore = scoreOf(server, player.uid);
  // The new score must be there when the result is shown.
  context.push('ProtoClash_ClashGetBaseInfoReq', baseInfo(context));
  return { winValid: fights.map(Number), addScore: own.shownScore - before };
});

const shown = (player: Player, team: string) =>
  heroesInTeam(player, team).map((hero) => ({
    heroId: hero.id,
    lv: hero.level,
    star: hero.star,
    heroQuality: qualityOf(hero),
  }));

/** The more the other one is ahead, the more a victory brings and the less a defeat costs. */
function change(own: number, other: number, isWon: boolean): number {
  const expected = 1 / (1 + 10 ** ((other - own) / 400));
  return Math.round(2 * STAKE * (Number(isWon) - expected)) || (isWon ? 1 : -1);
}

on('ProtoClash_ClashGetClashReportInfoReq', (_request, { player }) => ({ reportList: reports(player) }));

on('ProtoClash_ClashGetRewardReq', ({ id }, context) => {
  const { server, player } = context;
  need(mayEnter(player), Text.NOT_OPEN);
  const own = fighter(player, server);
  const mission = row('GOD_RANK_MISSION', id);
  need(mission && !own.taken[mission.type]?.includes(id));
  const grades = [...table('GOD_RANK').values()];
  need(isReached(mission, grades, { fought: own.fought, won: own.won, highScore: own.highScore }));
  (own.taken[mission.type] ??= []).push(id);
  give(context, mission.rewards);
  return { rewardStr: mission.rewards, map: taken(own) };
});

// The lords of the world fight too

addHabit(6 * HOUR, (lord, { server, random }) => {
  if (!mayEnter(lord) || Object.keys(heroesOf(lord)).length < TEAMS * MOST_HEROES) return;
  const others = fightersOf(seasonOf(server));
  const rival = server.playerByUid(others[Math.floor(random() * others.length)] ?? 0);
  const [own, other] = [lord.uid, rival?.uid ?? 0].map((uid) => scoreOf(server, uid));
  setScore(server, lord.uid, own);
  if (!rival || rival === lord) return;
  if (!isComputerPlayer(rival.uid)) {
    fightMatch(server, lord, teamsOf(lord, server)!, rival);
    return;
  }
  const isWon = random() * (attributesOf(lord)[POWER] + attributesOf(rival)[POWER]) < attributesOf(lord)[POWER];
  setScore(server, lord.uid, Math.max(1, own + change(own, other, isWon)));
});

// The end of a season

onPeriodEnd('godOfWar', nextWeek, (server) => {
  ranking(server).forEach(([uid], i) => payRankPrize(server, uid, SEASON_AWARDS, translate('God of War'), i + 1));
  const season = seasonOf(server);
  Object.assign(season, {
    scores: {},
    since: {},
    fighters: Object.keys(season.scores).map(Number).filter(isComputerPlayer),
  });
});
