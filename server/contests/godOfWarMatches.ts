import { BattleType } from '../../src/core/BattleType';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { TEAMS } from '../../src/pvp/godOfWar/godOfWarRules';
import { keepBattle } from '../battle/battleReports';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { duelOf } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';
import { fighterOf, setScore, scoreOf, baseInfo } from './godOfWarFighters';
import { teamsOf, teamInfo } from './godOfWarTeams';

// A match has three battles, first team against first team and so on. It changes the scores of both players.

const MOST_REPORTS = 30;
/** Points for a victory over an opponent with the same score. A victory over a higher score brings more. */
const EVEN_MATCH_POINTS = 16;

/**
 * Fights a match of three battles, first team against first team and so on. Changes both scores, adds a report for each
 * player and sends the defender his new score. Returns which battles the attacker has won.
 */
export function fightMatch(
  server: GameServer,
  attacker: Player,
  attackerTeams: string[],
  defender: Player,
  defenderTeams = teamsOf(defender, server)!,
): boolean[] {
  const battles = attackerTeams.map((team, i) => {
    const setup = duelOf(attacker, team, defender, defenderTeams[i], BattleType.COMBAT_TYPE_GODOFWAR, i);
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

export const isMatchWon = (victories: readonly boolean[]): boolean => victories.filter(Boolean).length > TEAMS / 2;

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

/**
 * Points that a match brings or costs. The higher the opponent's score, the more a victory brings and the less a defeat
 * costs.
 */
export function scoreChange(ownScore: number, opponentScore: number, isWon: boolean): number {
  const expectedVictories = 1 / (1 + 10 ** ((opponentScore - ownScore) / 400));
  const change = Math.round(2 * EVEN_MATCH_POINTS * (Number(isWon) - expectedVictories));
  // Every match changes the score, even against a far weaker or stronger opponent.
  return change || (isWon ? 1 : -1);
}

// Reports

export const reports = (player: Player) =>
  player.slice('godOfWarReports', () => ({ list: [] as Init<Messages['ProtoClash.ClashReport']>[] })).list;

/** Adds a match to a player's reports. Computer players need none. */
function addReport(player: Player, report: Init<Messages['ProtoClash.ClashReport']>): void {
  if (isComputerPlayer(player.uid)) return;
  const list = reports(player);
  list.push(report);
  list.splice(0, list.length - MOST_REPORTS);
}

const opponentFields = (opponent: Player) => ({ name: profileOf(opponent).name, uid: opponent.uid });
