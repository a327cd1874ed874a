import { portraitOf } from '../player/frames';
import { rankScores } from '../core/ranked';
import { payRankPrize } from '../social/rankPrizes';
import { HOUR } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { MAX_TEAM_HEROES, TEAM_PLACES } from '../../src/core/teamPlaces';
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
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { heroesOf, qualityOf } from '../heroes/heroes';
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
import { powerOf, heroesByPower } from '../heroes/heroPower';
import { duelOf } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';

// The contest "God of War": matches of three teams against three teams. A season lasts a week.
//
// The course of a match: the player saves his three teams, gets an opponent with a similar score (`opponentOf`) and
// fights him (`fightMatch`), which changes the scores of both. The scores decide the prizes at the end of the season.

const { COMBAT_TYPE_GODOFWAR: BATTLE } = BattleType;
const RANKS_SHOWN = 100;
const MOST_REPORTS = 30;
const SEASON_AWARDS = 22;
/** Points for a victory over an opponent with the same score. A victory over a higher score brings more. */
const EVEN_MATCH_POINTS = 16;
const CANDIDATES = 10;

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

const seasonOf = (server: GameServer) => server.world.slice<Season>('godOfWar', () => ({ scores: {} }));
const mayEnter = (player: Player) => isOpen(player, FunctionManageIdx.HOME_GODOFWAR);

interface Fighter {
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
    taken: claimedMissions(taken, false),
  }),
  // Every player has the first grade from the start, but only players who have fought get its reward.
  (_place, last) => (last.matches ? unclaimedRewards(last, true) : {}),
);

const ofDay = ofPeriod<Fighter>(
  'godOfWar',
  'day',
  ({ now }) => gameDay(now),
  (_place, { taken }) => ({ fought: 0, won: 0, taken: claimedMissions(taken, true) }),
  (_place, last) => unclaimedRewards(last, false),
);

function fighterOf(player: Player, server: GameServer): Fighter {
  const place = { player, server, now: server.now };
  ofSeason(place);
  return ofDay(place);
}

// The three teams of a player

/** Distributes the strongest heroes evenly over three teams. Returns null if the player has too few heroes. */
function strongestTeams(player: Player): number[][] | null {
  const heroCount = TEAMS * MAX_TEAM_HEROES;
  const best = heroesByPower(player).slice(0, heroCount);
  if (best.length < heroCount) return null;
  return Array.from({ length: TEAMS }, (_, team) =>
    best.filter((_hero, i) => i % TEAMS === team).map(({ hero }) => hero.uid),
  );
}

const fitsPlaces = (team: number[]): boolean => team.length <= TEAM_PLACES;

const teamsOf = (player: Player, server: GameServer): string[] | null => {
  const saved = readTeams(fighterOf(player, server).teams);
  // Older versions saved some teams with more places than there are: ignore these.
  const teams = saved.length && saved.every(fitsPlaces) ? saved : strongestTeams(player);
  return teams && teams.map((team) => team.join());
};

/** Reads the three teams of a request. Refuses them unless each has five heroes and no hero is in two teams. */
function needTeams(player: Player, text: string): string[] {
  const teams = readTeams(text);
  const heroesByTeam = teams.map((team) => team.filter((uid) => uid > 0));
  const isFull = (team: number[], i: number) => fitsPlaces(team) && heroesByTeam[i].length === MAX_TEAM_HEROES;
  need(teams.length === TEAMS && teams.every(isFull), Text.NO_TEAM);
  const heroUids = heroesByTeam.flat();
  const hasNoHeroTwice = new Set(heroUids).size === heroUids.length;
  need(hasNoHeroTwice && heroUids.every((uid) => heroesOf(player)[uid]), Text.NO_TEAM);
  return teams.map((team) => team.join());
}

// Scores and the main window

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
const claimedText = ({ taken: all }: Fighter) =>
  Object.fromEntries(Object.entries(all).map(([type, ids]) => [type, ids.join()]));

/** The main window's data for a player: his teams and results, the leaders, and when the season ends. */
function baseInfo({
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
      const leader = server.playerByUid(uid)!;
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

on('ProtoClash_ClashGetBaseInfoReq', (_request, context) => {
  need(mayEnter(context.player), Text.NOT_OPEN);
  return baseInfo(context);
});

/** The player leaves the contest's window. At his next visit it shows how his score has changed since. */
on('ProtoClash_ClashLeaveInterfaceReq', (_request, { server, player }) => {
  fighterOf(player, server).shownScore = scoreOf(server, player.uid);
  return {};
});

on('ProtoClash_ClashEmbattleReq', ({ heroStr }, { server, player }) => {
  need(mayEnter(player), Text.NOT_OPEN);
  fighterOf(player, server).teams = teamsText(needTeams(player, heroStr).map((team) => team.split(',')));
  return {};
});

// Finding an opponent and fighting the match

/** Finds an opponent with a similar score and, among several, with similar power. */
function opponentOf(context: Context): Player {
  const { server, player } = context;
  const ownScore = scoreOf(server, player.uid);
  const ownPower = attributesOf(player)[POWER] || 1;
  const hasTeams = (candidate: Player) => !!teamsOf(candidate, server);
  const scoreGap = ({ uid }: Player) => Math.abs(scoreOf(server, uid) - ownScore);
  const [best] = fightersOf(seasonOf(server))
    .map((uid) => server.playerByUid(uid)!)
    .filter((candidate) => candidate.uid !== player.uid && hasTeams(candidate))
    .sort((a, b) => scoreGap(a) - scoreGap(b))
    .slice(0, CANDIDATES)
    .sort((a, b) => powerGap(a, ownPower) - powerGap(b, ownPower));
  // In a new world there may be no fighters yet.
  const opponent = best ?? otherOpponents(context, ownPower, mayEnter).find(hasTeams);
  need(opponent, Text.NO_OPPONENT);
  return opponent;
}

on('ProtoClash_ClashMatchPlayerReq', (_request, context) => {
  const { server, player } = context;
  const fighter = fighterOf(player, server);
  need(mayEnter(player) && fighter.teams, Text.NOT_OPEN);
  const isNewOpponent = !fighter.match;
  // A player who closes the window gets the same opponent again, so he cannot wait for an easier one.
  const opponent = (fighter.match && server.playerByUid(fighter.match)) || opponentOf(context);
  fighter.match = opponent.uid;
  fighter.theirs ??= teamsOf(opponent, server)!;
  const infos = fighter.theirs.map((team) => ({
    power: powerOf(opponent, heroesInTeam(opponent, team)),
    info: teamInfo(opponent, team),
  }));
  return {
    playerUid: opponent.uid,
    name: profileOf(opponent).name,
    power: infos.reduce((sum, team) => sum + team.power, 0),
    score: scoreOf(server, opponent.uid),
    icon: portraitOf(opponent, server.now),
    infos,
    showAnimation: isNewOpponent,
  };
});

const reports = (player: Player) =>
  player.slice('godOfWarReports', () => ({ list: [] as Init<Messages['ProtoClash.ClashReport']>[] })).list;

const isMatchWon = (victories: readonly boolean[]): boolean => victories.filter(Boolean).length > TEAMS / 2;

/**
 * Fights a match of three battles, first team against first team and so on. Changes both scores, adds a report for each
 * player and sends the defender his new score. Returns which battles the attacker has won.
 */
function fightMatch(
  server: GameServer,
  attacker: Player,
  attackerTeams: string[],
  defender: Player,
  defenderTeams = teamsOf(defender, server)!,
): boolean[] {
  const battles = attackerTeams.map((team, i) => {
    const setup = duelOf(attacker, team, defender, defenderTeams[i], BATTLE, i);
    return {
      winValid: Number(simulateBattle(setup).star > 0),
      reportId: String(keepBattle(server, setup)),
      battleIndex: i,
      atkHeroInfo: teamInfo(attacker, team),
      defHeroInfo: teamInfo(defender, defenderTeams[i]),
    };
  });
  const victories = battles.map(({ winValid }) => winValid > 0);
  const isWon = isMatchWon(victories);

  // Each change depends on the other player's score before the match.
  const attackerScore = scoreOf(server, attacker.uid);
  const defenderScore = scoreOf(server, defender.uid);
  const attackerChange = changeScore(server, attacker, defenderScore, isWon);
  const defenderChange = changeScore(server, defender, attackerScore, !isWon);

  const report = { reports: battles, battleTime: Math.floor(server.now * 1000) };
  addReport(attacker, { ...report, ...opponentFields(defender), integral: attackerChange, isAtk: 1 });
  addReport(defender, { ...report, ...opponentFields(attacker), integral: defenderChange, isAtk: 0 });
  if (!isComputerPlayer(defender.uid))
    changePlayer(server, defender, (context) => context.push('ProtoClash_ClashGetBaseInfoReq', baseInfo(context)));
  return victories;
}

/** Changes a player's score after a match, and returns by how much. */
function changeScore(server: GameServer, player: Player, opponentScore: number, isWon: boolean): number {
  const before = scoreOf(server, player.uid);
  const after = Math.max(1, before + scoreChange(before, opponentScore, isWon));
  setScore(server, player.uid, after);
  // The highest score of the season decides which rewards a player can claim. Computer players claim none.
  if (!isComputerPlayer(player.uid)) {
    const fighter = fighterOf(player, server);
    fighter.highScore = Math.max(fighter.highScore, after);
  }
  return after - before;
}

const opponentFields = (opponent: Player) => ({ name: profileOf(opponent).name, uid: opponent.uid });

/** Adds a match to a player's reports. Computer players need none. */
function addReport(player: Player, report: Init<Messages['ProtoClash.ClashReport']>): void {
  if (isComputerPlayer(player.uid)) return;
  const list = reports(player);
  list.push(report);
  list.splice(0, list.length - MOST_REPORTS);
}

on('ProtoClash_ClashBattleReq', ({ heroStr }, context) => {
  const { server, player } = context;
  const fighter = fighterOf(player, server);
  const opponent = server.playerByUid(fighter.match);
  need(opponent, Text.SEASON_HAS_ENDED);
  const teams = needTeams(player, heroStr);
  useAttempts(context, BATTLE);
  fighter.match = 0;
  const scoreBefore = scoreOf(server, player.uid);
  const victories = fightMatch(server, player, teams, opponent, fighter.theirs);
  fighter.theirs = undefined;
  const isWon = isMatchWon(victories);
  fighter.fought++;
  fighter.matches++;
  fighter.won += Number(isWon);
  fighter.victories += Number(isWon);
  fighter.shownScore = scoreOf(server, player.uid);
  // The result window shows the new score, so send it before the reply.
  context.push('ProtoClash_ClashGetBaseInfoReq', baseInfo(context));
  return { winValid: victories.map(Number), addScore: fighter.shownScore - scoreBefore };
});

const teamInfo = (player: Player, team: string) =>
  heroesInTeam(player, team).map((hero) => ({
    heroId: hero.id,
    lv: hero.level,
    star: hero.star,
    heroQuality: qualityOf(hero),
  }));

/**
 * Points that a match brings or costs. The higher the opponent's score, the more a victory brings and the less a defeat
 * costs.
 */
function scoreChange(ownScore: number, opponentScore: number, isWon: boolean): number {
  const expectedVictories = 1 / (1 + 10 ** ((opponentScore - ownScore) / 400));
  const change = Math.round(2 * EVEN_MATCH_POINTS * (Number(isWon) - expectedVictories));
  // Every match changes the score, even against a far weaker or stronger opponent.
  return change || (isWon ? 1 : -1);
}

on('ProtoClash_ClashGetClashReportInfoReq', (_request, { player }) => ({ reportList: reports(player) }));

on('ProtoClash_ClashGetRewardReq', ({ id }, context) => {
  const { server, player } = context;
  need(mayEnter(player), Text.NOT_OPEN);
  const fighter = fighterOf(player, server);
  const mission = row('GOD_RANK_MISSION', id);
  need(mission && !fighter.taken[mission.type]?.includes(id));
  const grades = [...table('GOD_RANK').values()];
  need(isReached(mission, grades, { fought: fighter.fought, won: fighter.won, highScore: fighter.highScore }));
  (fighter.taken[mission.type] ??= []).push(id);
  give(context, mission.rewards);
  return { rewardStr: mission.rewards, map: claimedText(fighter) };
});

// Matches of computer players

addHabit(6 * HOUR, (computerPlayer, { server, random }) => {
  if (!mayEnter(computerPlayer)) return;
  const hasThreeTeams = Object.keys(heroesOf(computerPlayer)).length >= TEAMS * MAX_TEAM_HEROES;
  if (!hasThreeTeams) return;
  const opponents = fightersOf(seasonOf(server));
  const opponent = server.playerByUid(opponents[Math.floor(random() * opponents.length)] ?? 0);
  const ownScore = scoreOf(server, computerPlayer.uid);
  // Enters the computer player in the ranking if this is his first match of the season.
  setScore(server, computerPlayer.uid, ownScore);
  if (!opponent || opponent === computerPlayer) return;
  if (!isComputerPlayer(opponent.uid)) {
    fightMatch(server, computerPlayer, teamsOf(computerPlayer, server)!, opponent);
    return;
  }
  const { [POWER]: ownPower } = attributesOf(computerPlayer);
  const isWon = random() * (ownPower + attributesOf(opponent)[POWER]) < ownPower;
  const opponentScore = scoreOf(server, opponent.uid);
  setScore(server, computerPlayer.uid, Math.max(1, ownScore + scoreChange(ownScore, opponentScore, isWon)));
});

// End of a season

onPeriodEnd('godOfWar', nextWeek, (server) => {
  ranking(server).forEach(([uid], i) => payRankPrize(server, uid, SEASON_AWARDS, translate('God of War'), i + 1));
  const season = seasonOf(server);
  Object.assign(season, {
    scores: {},
    since: {},
    fighters: Object.keys(season.scores).map(Number).filter(isComputerPlayer),
  });
});
