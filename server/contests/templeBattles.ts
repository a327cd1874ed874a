import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { clamp } from '../../src/engine/clamp';
import { addReport } from './climber';
import { powerGap, otherOpponents } from './opponents';
import { alwaysCounts, victoryWorth } from './victories';
import { heroesInTeam } from '../battle/contestants';
import { useAttempts } from '../modes/attempts';
import { attributesOf, LEVEL } from '../player/attributes';
import { keepBattle } from '../battle/battleReports';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { portraitOf } from '../player/frames';
import { on } from '../core/handlers';
import { legionOf } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer, type Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { teamsOf } from '../heroes/teams';
import { countChallenge } from '../tasks/challengeTasks';
import { powerOf } from '../heroes/heroPower';
import { duelOf } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';
import {
  FIRST_SCORE,
  type Temple,
  seasonOf,
  openTemple,
  isEnded,
  mayEnter,
  ranking,
  setScore,
  visitorOf,
  rankRows,
  BATTLE,
} from './temples';
import { ruleOf, teamFor, teamInfo, needAdmitted, strongestPower } from './templeTeams';

// Battles in the temple that is open today: a player gets an opponent with a similar score and power, and fights him
// for points.

export const POINTS_FOR_VICTORY = 20;
export const POINTS_FOR_DEFEAT = 8;

on('ProtoTemple_TempleMatchBattleTeamReq', (_request, context) => {
  const { server, player, now } = context;
  const temple = openTemple(server);
  need(mayEnter(player) && !isEnded(server, temple) && teamsOf(player)[BATTLE], Text.NOT_OPEN);
  needAdmitted(player, teamsOf(player)[BATTLE], temple);

  const visitor = visitorOf(player, server);
  // A player who closes the window gets the same opponent again, so he cannot wait for an easier one.
  const opponent = server.playerByUid(visitor.match) ?? opponentOf(context, temple);
  visitor.match = opponent.uid;
  visitor.theirs = teamFor(opponent, temple, visitor.theirs);
  const team = heroesInTeam(opponent, visitor.theirs);

  const today = dailyCountsOf(player, now);
  const isFirstMatchToday = !today.templeShow;
  today.templeShow = 1;
  return {
    playerUid: opponent.uid,
    name: profileOf(opponent).name,
    score: seasonOf(server).temples[temple - 1].scores[opponent.uid] ?? FIRST_SCORE,
    icon: portraitOf(opponent, now),
    info: teamInfo(team),
    power: powerOf(opponent, team),
    showAnimation: isFirstMatchToday,
    factionUid: legionOf({ server, player: opponent })?.uid ?? 0,
  };
});

const CANDIDATES = 12;
/**
 * The `powerGap` to a player who is twice or half as strong. If all candidates differ more than that, `otherOpponents`
 * adds further ones.
 */
const MAX_POWER_GAP = Math.log(2);

/** Finds an opponent with a similar score and, among several, with similar power. */
function opponentOf(context: Context, temple: number): Player {
  const { server, player } = context;
  // A player could take off equipment to get a weaker opponent, and put it on again for the battle. So his power at the
  // last battle counts if it was higher.
  const lastPower = visitorOf(player, server).strengths?.[ruleOf(temple)] ?? 0;
  const ownPower = Math.max(strongestPower(player, temple), lastPower);
  const gapTo = (candidate: Player) => powerGap(candidate, ownPower);

  const ownScore = seasonOf(server).temples[temple - 1].scores[player.uid] ?? FIRST_SCORE;
  const candidates = ranking(server, temple)
    .filter(([uid]) => uid !== player.uid)
    .sort(([, a], [, b]) => Math.abs(a - ownScore) - Math.abs(b - ownScore))
    .slice(0, CANDIDATES)
    .map(([uid]) => existingPlayer(server, uid));
  const hasSimilarPower = candidates.some((candidate) => gapTo(candidate) < MAX_POWER_GAP);
  const furtherCandidates = hasSimilarPower ? [] : otherOpponents(context, ownPower, mayEnter);
  const [opponent] = [...candidates, ...furtherCandidates].sort((a, b) => gapTo(a) - gapTo(b));
  need(opponent, Text.NO_OPPONENT);
  return opponent;
}

on('ProtoTemple_TempleBattleReq', (_request, context) => {
  const { server, player } = context;
  const temple = openTemple(server);
  const visitor = visitorOf(player, server);
  const opponent = server.playerByUid(visitor.match);
  need(opponent && !isEnded(server, temple), Text.IS_OVER);
  // The player may have changed his team since the opponent was found.
  needAdmitted(player, teamsOf(player)[BATTLE], temple);
  const ownTeam = teamFor(player, temple);
  const opponentTeam = teamFor(opponent, temple, visitor.theirs);

  const setup = duelOf(player, ownTeam, opponent, opponentTeam, BATTLE, temple);
  useAttempts(context, BATTLE);
  (visitor.strengths ??= {})[ruleOf(temple)] = strongestPower(player, temple);
  visitor.match = 0;
  visitor.theirs = undefined;
  const isWon = simulateBattle(setup).star > 0;
  if (isWon) countChallenge(context, FunctionManageIdx.HOME_PANTHEON);

  const templeState = seasonOf(server).temples[temple - 1];
  const placeNow = () => ranking(server, temple).findIndex(([uid]) => uid === player.uid) + 1;
  const scoreBefore = templeState.scores[player.uid] ?? FIRST_SCORE;
  const placeBefore = placeNow();
  const teamPower = (owner: Player, team: string) => powerOf(owner, heroesInTeam(owner, team));
  const strength = teamPower(opponent, opponentTeam) / teamPower(player, ownTeam);
  const points = isWon ? pointsForVictory(templeState, player, opponent, strength) : -POINTS_FOR_DEFEAT;
  setScore(server, templeState, player.uid, scoreBefore + points);
  const placeAfter = placeNow();

  // In his battle report, a player who had no place counts as coming from one place below the last. The reply is
  // different: its `addRank` is negative, so that the result window knows that he had no place.
  const placesGained = (placeBefore || ranking(server, temple).length + 1) - placeAfter;
  const report = { battTime: Math.floor(server.now * 1000), reportId: keepBattle(server, setup) };
  const ownReport = { ...report, ...reportFields(opponent, { isAttacker: true, isWon }), rankChange: placesGained };
  addReport(player, ownReport, temple);
  if (!isComputerPlayer(opponent.uid)) {
    const opponentReport = { ...report, ...reportFields(player, { isAttacker: false, isWon: !isWon }), rankChange: 0 };
    addReport(opponent, opponentReport, temple);
  }
  context.push('ProtoTemple_TempleGetTempleRankInfoReq', { infos: rankRows(server, player.uid) });
  return {
    winValid: Number(isWon),
    addScore: templeState.scores[player.uid] - scoreBefore,
    addRank: placeBefore - placeAfter,
  };
});

/** Points for a victory over `opponent`, whose strength is given as a share of the player's. */
function pointsForVictory(temple: Temple, player: Player, opponent: Player, strength: number): number {
  const share = alwaysCounts(opponent.uid, strength)
    ? 1
    : victoryWorth((temple.victories ??= {}), player.uid, opponent.uid, strength);
  const strengthFactor = clamp(strength, 0.5, 2);
  // Every victory brings at least a point: in a small world the player may find only this opponent.
  return Math.max(1, Math.round(POINTS_FOR_VICTORY * strengthFactor * share));
}

/** The fields of a player's battle report that describe his opponent and the result. */
const reportFields = (opponent: Player, { isAttacker, isWon }: { isAttacker: boolean; isWon: boolean }) => ({
  reUid: opponent.uid,
  oppositeName: profileOf(opponent).name,
  lv: attributesOf(opponent)[LEVEL],
  battleType: BATTLE,
  challengeValid: String(isAttacker),
  winValid: String(isWon),
});
