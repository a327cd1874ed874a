import { portraitOf } from '../player/frames';
import { payRankPrize } from '../social/rankPrizes';
import { HOUR } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { isReached, TEAMS, teamsText } from '../../src/pvp/godOfWar/godOfWarRules';
import { heroesInTeam } from '../battle/contestants';
import { nextWeek } from '../core/weekly';
import { useAttempts } from '../modes/attempts';
import { attributesOf, POWER } from '../player/attributes';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { addHabit } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer, type Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { onPeriodEnd } from '../core/periods';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row, table } from '../core/tables';
import { translate } from '../core/translation';
import { powerGap, otherOpponents } from './opponents';
import { powerOf } from '../heroes/heroPower';
import {
  seasonOf,
  mayEnter,
  fighterOf,
  fightersOf,
  setScore,
  ranking,
  scoreOf,
  baseInfo,
  claimedText,
} from './godOfWarFighters';
import { teamsOf, needTeams, teamInfo } from './godOfWarTeams';
import { reports, isMatchWon, fightMatch, scoreChange } from './godOfWarMatches';

// The contest "God of War": matches of three teams against three teams. A season lasts a week.
//
// The course of a match: the player saves his three teams, gets an opponent with a similar score (`opponentOf`) and
// fights him (`fightMatch`), which changes the scores of both. The scores decide the prizes at the end of the season.

const { COMBAT_TYPE_GODOFWAR: BATTLE } = BattleType;

// The main window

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

const CANDIDATES = 10;

/** Finds an opponent with a similar score and, among several, with similar power. */
function opponentOf(context: Context): Player {
  const { server, player } = context;
  const ownScore = scoreOf(server, player.uid);
  const ownPower = attributesOf(player)[POWER] || 1;
  const hasTeams = (candidate: Player) => !!teamsOf(candidate, server);
  const scoreGap = ({ uid }: Player) => Math.abs(scoreOf(server, uid) - ownScore);
  const [best] = fightersOf(seasonOf(server))
    .map((uid) => existingPlayer(server, uid))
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

const SEASON_AWARDS = 22;

onPeriodEnd('godOfWar', nextWeek, (server) => {
  ranking(server).forEach(([uid], i) => payRankPrize(server, uid, SEASON_AWARDS, translate('God of War'), i + 1));
  const season = seasonOf(server);
  Object.assign(season, {
    scores: {},
    since: {},
    fighters: Object.keys(season.scores).map(Number).filter(isComputerPlayer),
  });
});
