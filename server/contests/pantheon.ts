import { rankScores } from '../core/ranked';
import { payRankPrize } from '../social/rankPrizes';
import { BattleType } from '../../src/core/BattleType';
import { DAY, HOUR } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { clamp } from '../../src/engine/clamp';
import { admits } from '../../src/hero/teams/banRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { closesAt, templeOfDay, TEMPLES } from '../../src/pvp/pantheonRules';
import { addReport } from './climber';
import { powerGap, otherOpponents } from './opponents';
import { alwaysCounts, type Victories, victoryWorth } from './victories';
import { heroesInTeam } from '../battle/contestants';
import { nextWeek, seasonNumber, weekStart } from '../core/weekly';
import { sellOnlyIf, useAttempts } from '../modes/attempts';
import { payBack } from '../modes/attemptSales';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { judgeHero, judgeTeam } from '../battle/bans';
import { keepBattle } from '../battle/battleReports';
import type { Context } from '../core/Context';
import { dailyCountsOf, nextDay } from '../core/daily';
import { portraitOf, lendFrame } from '../player/frames';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { type Hero, qualityOf } from '../heroes/heroes';
import { legionOf } from '../legion/legions';
import { addHabit } from '../lords/lords';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { onPeriodEnd } from '../core/periods';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row } from '../core/tables';
import { saveTeam, teamsOf } from '../heroes/teams';
import { countChallenge } from '../tasks/challengeTasks';
import { powerOf, heroesByPower } from '../heroes/heroPower';
import { duelOf } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';

// The pantheon: a season of one week with several temples, which are contests with their own rankings and rules for
// teams. Each day another temple is open.
//
// The course of a day: a player saves a team that the temple admits, gets an opponent and fights him for points. When
// the temple closes in the evening, `settleTemple` pays the prizes, and players can worship the winner.

const { COMBAT_TYPE_PANTHEON: BATTLE } = BattleType;
const FIRST_SCORE = 100;
const POINTS_FOR_VICTORY = 20;
const POINTS_FOR_DEFEAT = 8;
const RANKS_SHOWN = 20;
/**
 * Computer players are divided into this many groups. Each temple (a contest with its own ranking) is visited by only
 * one group.
 */
const COMPUTER_PLAYER_GROUPS = 8;
const CANDIDATES = 12;
/**
 * The `powerGap` to a player who is twice or half as strong. If all candidates differ more than that, `otherOpponents`
 * adds further ones.
 */
const MAX_POWER_GAP = Math.log(2);
const WORSHIP_REWARD = '3:10029:20,3:10002:5000';
const FRAME_DAYS = 7;
const AGAINST_RULES_TEXT = 700;

interface Temple {
  scores: Record<string, number>;
  /** When each player reached his score, in server seconds. */
  since?: Record<string, number>;
  victories?: Victories;
  worships: number;
  isSettled: boolean;
}

interface Season {
  temples: Temple[];
}

const freshTemples = (): Temple[] =>
  Array.from({ length: TEMPLES }, () => ({ scores: {}, worships: 0, isSettled: false }));
const seasonOf = (server: GameServer) => server.world.slice<Season>('pantheon', () => ({ temples: freshTemples() }));

const openTemple = ({ now }: { now: number }) => templeOfDay(weekStart(now), now);
const isEnded = ({ now }: { now: number }, temple: number) =>
  now >= closesAt(weekStart(now), temple, numberSetting(Setting.TEMPLE_CLOSES));
const mayEnter = (player: Player) => isOpen(player, FunctionManageIdx.HOME_PANTHEON);
sellOnlyIf(BATTLE, ({ server }) => need(!isEnded(server, openTemple(server)), Text.NOT_OPEN));

function ranking(server: GameServer, temple: number) {
  const { scores, since } = seasonOf(server).temples[temple - 1];
  return rankScores(scores, since);
}

function setScore({ now }: { now: number }, temple: Temple, uid: number, score: number): void {
  temple.scores[uid] = Math.max(0, score);
  (temple.since ??= {})[uid] = now;
}

interface Visitor {
  season: number;
  worshipped: number[];
  /** Uid of the opponent who was found for the next battle, 0 for none. */
  match: number;
  /** The opponent's team as the player has seen it. */
  theirs?: string;
  /**
   * Power of the strongest team that the player could have sent into his last battle, by the rule that decides which
   * heroes a temple admits.
   */
  strengths?: Record<string, number>;
}

/** The player's state in the present season of the pantheon. */
function visitorOf(player: Player, server: GameServer) {
  const season = seasonNumber(server);
  const visitor = player.slice<Visitor>('pantheon', () => ({ season: 0, worshipped: [], match: 0 }));
  const isNewSeason = visitor.season !== season;
  if (isNewSeason) Object.assign(visitor, { season, worshipped: [], match: 0, theirs: undefined, strengths: {} });
  return visitor;
}

// Rankings and teams for clients

/**
 * Scores and places in all temples of this season, for all players and the best computer players. With `onlyUid` only
 * those of this player, which change with each of his battles.
 */
function rankRows(server: GameServer, onlyUid?: number): Init<Messages['ProtoTemple.TemplePlayerRankInfo']>[] {
  const isSent = (uid: number, place: number) => {
    if (onlyUid) return uid === onlyUid;
    return !isComputerPlayer(uid) || place <= RANKS_SHOWN;
  };
  const scoresByUid = new Map<number, Init<Messages['ProtoTemple.TempleScoreInfo']>[]>();
  for (let temple = 1; temple <= openTemple(server); temple++)
    for (const [i, [uid, score]] of ranking(server, temple).entries()) {
      const place = i + 1;
      if (!isSent(uid, place)) continue;
      scoresByUid.set(uid, [...(scoresByUid.get(uid) ?? []), { templeId: temple, score, rank: place }]);
    }

  return [...scoresByUid].map(([uid, infos]) => {
    const player = server.playerByUid(uid)!;
    return {
      playerUid: uid,
      playerLv: attributesOf(player)[LEVEL],
      icon: portraitOf(player, server.now),
      name: profileOf(player).name,
      factionUid: legionOf({ server, player })?.uid ?? 0,
      infos,
    };
  });
}

/** The rule that decides which heroes may fight in a temple. */
const ruleOf = (temple: number) => row('PANTHEON', temple)?.limite ?? '';

const strongestAdmitted = (player: Player, temple: number): Hero[] =>
  heroesByPower(player)
    .map(({ hero }) => hero)
    .filter((hero) => admits(ruleOf(temple), [judgeHero(hero)]))
    .slice(0, MAX_TEAM_HEROES);

/** The player's saved team if the temple admits it, otherwise his strongest heroes that are admitted. */
function teamFor(player: Player, temple: number, saved = teamsOf(player)[BATTLE]): string {
  if (saved && admits(ruleOf(temple), judgeTeam(player, saved))) return saved;
  return strongestAdmitted(player, temple)
    .map(({ uid }) => uid)
    .join();
}

const heroesFor = (player: Player, temple: number) => heroesInTeam(player, teamFor(player, temple));

const teamInfo = (team: Hero[]): Init<Messages['ProtoTemple.TempleEmbattleHeroInfo']>[] =>
  team.map((hero) => ({
    heroId: hero.id,
    heroLv: hero.level,
    heroStar: hero.star,
    armyId: hero.troop,
    heroQuality: qualityOf(hero),
  }));

on('ProtoTemple_TempleGetTempleSeasonInfoReq', (_request, { server, player }) => ({
  season: seasonNumber(server),
  templeId: openTemple(server),
  worshipTempleIdStr: visitorOf(player, server).worshipped.join(),
  seasonOpenTime: weekStart(server.now) * 1000,
}));

on('ProtoTemple_TempleGetTempleBaseInfoReq', (_request, { server, player }) => ({
  templeId: openTemple(server),
  heroUidStr: teamsOf(player)[BATTLE] ?? '',
  worshipTempleIdStr: visitorOf(player, server).worshipped.join(),
  worshipTempleIdNumStr: seasonOf(server)
    .temples.map(({ worships }, i) => `${i + 1}:${worships}`)
    .join(),
}));

on('ProtoTemple_TempleGetTempleRankInfoReq', (_request, { server }) => ({ infos: rankRows(server) }));

on('ProtoTemple_TempleGetTempleEmbattleInfoReq', ({ templeId, playerUid }, { server }) => {
  const other = server.playerByUid(Number(playerUid));
  need(other);
  const team = heroesFor(other, templeId);
  return {
    playerUid: other.uid,
    playerLv: attributesOf(other)[LEVEL],
    icon: portraitOf(other, server.now),
    name: profileOf(other).name,
    power: powerOf(other, team),
    info: teamInfo(team),
    factionUid: legionOf({ server, player: other })?.uid ?? 0,
  };
});

// Opponents and battles

/** Refuses a team with heroes that the temple does not admit. */
const needAdmitted = (player: Player, team: string, temple: number): void =>
  need(admits(ruleOf(temple), judgeTeam(player, team)), AGAINST_RULES_TEXT);

on('ProtoTemple_TempleEmbattleReq', ({ heroUidStr }, context) => {
  need(mayEnter(context.player), Text.NOT_OPEN);
  needAdmitted(context.player, heroUidStr, openTemple(context.server));
  saveTeam(context, BATTLE, heroUidStr);
  return {};
});

/**
 * Power of the strongest team that the player can send. The saved team does not count, because he can still change it
 * before the battle.
 */
const strongestPower = (player: Player, temple: number): number => powerOf(player, strongestAdmitted(player, temple));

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
    .map(([uid]) => server.playerByUid(uid)!);
  const hasSimilarPower = candidates.some((candidate) => gapTo(candidate) < MAX_POWER_GAP);
  const furtherCandidates = hasSimilarPower ? [] : otherOpponents(context, ownPower, mayEnter);
  const [opponent] = [...candidates, ...furtherCandidates].sort((a, b) => gapTo(a) - gapTo(b));
  need(opponent, Text.NO_OPPONENT);
  return opponent;
}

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

/** Points for a victory over `opponent`, whose strength is given as a share of the player's. */
function pointsForVictory(temple: Temple, player: Player, opponent: Player, strength: number): number {
  const share = alwaysCounts(opponent.uid, strength)
    ? 1
    : victoryWorth((temple.victories ??= {}), player.uid, opponent.uid, strength);
  const strengthFactor = clamp(strength, 0.5, 2);
  // Every victory brings at least a point: in a small world the player may find only this opponent.
  return Math.max(1, Math.round(POINTS_FOR_VICTORY * strengthFactor * share));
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

/** The fields of a player's battle report that describe his opponent and the result. */
const reportFields = (opponent: Player, { isAttacker, isWon }: { isAttacker: boolean; isWon: boolean }) => ({
  reUid: opponent.uid,
  oppositeName: profileOf(opponent).name,
  lv: attributesOf(opponent)[LEVEL],
  battleType: BATTLE,
  challengeValid: String(isAttacker),
  winValid: String(isWon),
});

/** Worships the winner of a temple that has closed. This brings a reward once a season for each temple. */
on('ProtoTemple_TempleWorshipReq', ({ templeId }, context) => {
  const { server, player } = context;
  const visitor = visitorOf(player, server);
  const temple = seasonOf(server).temples[templeId - 1];
  need(mayEnter(player) && temple && templeId <= openTemple(server) && isEnded(server, templeId));
  need(!visitor.worshipped.includes(templeId) && ranking(server, templeId).length);
  visitor.worshipped.push(templeId);
  temple.worships++;
  give(context, WORSHIP_REWARD);
  return { rewardStr: WORSHIP_REWARD };
});

on('ProtoTemple_TemplePlayerExistTempleReq', () => ({}));

// Computer players

addHabit(4 * HOUR, (computerPlayer, { server, now, random }) => {
  const temple = openTemple({ now });
  const visitsTemple = (computerPlayer.uid + temple) % COMPUTER_PLAYER_GROUPS === 0;
  // After a stop of the server, computer players act for the missed time, with the past time as `now`. Skip battles of
  // the last season, whose rewards are already paid.
  const isThisSeason = weekStart(now) >= weekStart(server.now);
  if (!mayEnter(computerPlayer) || !visitsTemple || !isThisSeason) return;
  const templeState = seasonOf(server).temples[temple - 1];
  if (isEnded({ now }, temple)) {
    templeState.worships++;
    return;
  }
  const opponent = anyComputerPlayer(server, random) ?? computerPlayer;
  const { [POWER]: ownPower } = attributesOf(computerPlayer);
  const isWon = random() * (ownPower + attributesOf(opponent)[POWER]) < ownPower;
  const scoreBefore = templeState.scores[computerPlayer.uid] ?? FIRST_SCORE;
  const points = (isWon ? POINTS_FOR_VICTORY : -POINTS_FOR_DEFEAT) + Math.floor(random() * 9);
  setScore({ now }, templeState, computerPlayer.uid, scoreBefore + points);
});

// End of a temple and of a season

function settleEnded(server: GameServer): void {
  seasonOf(server).temples.forEach((temple, i) => {
    if (temple.isSettled || !isEnded(server, i + 1)) return;
    temple.isSettled = true;
    settleTemple(server, i + 1);
    payBack({ server }, BATTLE);
  });
}

everySecond(settleEnded);
// If the server is stopped when a temple closes, settle it at the end of that day: the buyers of attempts, who get
// refunds, are known only until then.
onPeriodEnd('temples', ({ now }) => nextDay(now), settleEnded);
onPeriodEnd('pantheon', nextWeek, (server) => {
  settleEnded(server);
  seasonOf(server).temples = freshTemples();
});

/** Pays the prizes of a temple that has closed. The best player may also use the temple's portrait frame for a week. */
function settleTemple(server: GameServer, temple: number): void {
  const { rankType, headFrame, name } = row('PANTHEON', temple)!;
  const places = ranking(server, temple);
  places.forEach(([uid], i) => payRankPrize(server, uid, rankType, name, i + 1));
  const winner = places.length && !isComputerPlayer(places[0][0]) && server.playerByUid(places[0][0]);
  if (winner) changePlayer(server, winner, (context) => lendFrame(context, headFrame, server.now + FRAME_DAYS * DAY));
}
