import { rankScores } from '../core/ranked';
import { payRankPrize } from '../social/rankPrizes';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { BattleSetup, HeroBattleInfo } from '../../src/battle/sim/types';
import { BattleType } from '../../src/core/BattleType';
import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';
import { MAX_TEAM_HEROES, TEAM_PLACES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { FULL_HEALTH } from '../../src/pve/expedition/expeditionRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Reply } from '../../src/proto/Proto';
import { ArenaStatus, BERTHS, fatigue, statusOf, TEAMS, TeamStatus } from '../../src/pvp/limitArenaRules';
import { isRunning, type Run, runningActivities } from '../activities/schedule';
import { rankLogs } from '../activities/activityMessages';
import { mailRewards } from '../social/letters';
import { heroesInTeam } from '../battle/contestants';
import { attributesOf, LEVEL } from '../player/attributes';
import { meetsCondition } from '../player/functions';
import { keepApart, MOST_KEPT_APART } from '../battle/battleReports';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { heroesOf, qualityOf } from '../heroes/heroes';
import { legionOf } from '../legion/legions';
import { findComputerPlayer } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { strengthen } from '../battle/strengthen';
import { numberSetting, row, setting, table } from '../core/tables';
import { CONQUEST, teamsOf } from '../heroes/teams';
import { healthLeft, woundHeroes } from '../battle/wounds';
import { translate } from '../core/translation';
import { alwaysCounts, type Victories, victoryWorth } from './victories';
import { teamPower, powerOf } from '../heroes/heroPower';
import { duelOf, simulateBattle } from '../battle/battleSetup';

// The contest for the three rings: places on a map that the players' teams take and hold for points.
//
// The course of a contest: an hour before it starts, players set up their teams. From the start on they send them to
// the rings (`startWalk`). A team that reaches its ring takes it or fights for it (`arrive`). Holders get points for
// the time that they stay (`updateContest`). At the end the best players get prizes (`finishContest`).

const { COMBAT_TYPE_LIMIT_ARENA: BATTLE } = BattleType;
const ACTIVITY_ID = 141;
/** Seconds before the start from which players can set up their teams. */
const PREPARATION_SECONDS = 3600;
/** Points of the map where teams set out. */
const ORIGINS = ['D', 'E'];
const POINT_REWARDS = 4;
const RANK_REWARDS = 51;
const SECONDS_BETWEEN_POINTS = 10;
const SECONDS_BETWEEN_COMPUTER_ATTACKS = 20;
/** Kinds of rankings that are sent to clients. */
const WHOLE_RANKING = 1;
const LEADERS = 2;
const ATTACK_POINTS = 20;
const DEFENCE_POINTS = 10;
/**
 * Log entries per ring (a place for which teams fight). Each entry needs a saved battle for its replay, so there are no
 * more entries than saved battles.
 */
const MAX_LOG_ENTRIES = MOST_KEPT_APART;
/** Damage that a holder loses for each point of fatigue, in ten-thousandths. */
const DAMAGE_LOSS = 100;
/** The rings (places for which teams fight) by their names. Messages call a ring `target`. */
const RINGS: readonly string[] = BERTHS;
/** An attack tires a player only if the attacker has at least this share of his strength. */
const TIRING_SHARE = 0.25;
/** Share of his damage that even the most tired holder does. */
const LEAST_DAMAGE_SHARE = 0.2;
/** Most victories over weaker players that bring points: in one evening, and while a team holds the same ring. */
const MAX_OVER_WEAKER = 30;
const MAX_OVER_WEAKER_PER_RING = 2;

/** The team that holds a ring, with its victories there. */
interface Holder {
  uid: number;
  /** Number of the player's team, from 1 on. */
  team: number;
  heroes: string;
  since: number;
  wins: number;
  /** Victories over attackers who were too weak to tire the holder. */
  easyWins?: number;
  /** Victories over weaker players. Above `MAX_OVER_WEAKER_PER_RING` they bring no points. */
  overWeaker?: number;
  /** Health that earlier battles have left, by hero uid, in ten-thousandths. */
  health: Record<string, number>;
}

/** A team on its way to the ring `target`. */
interface Walker {
  uid: number;
  team: number;
  heroes: string;
  target: string;
  from: string;
  end: number;
}

interface Contest {
  start: number;
  status: number;
  plan: number;
  points: Record<string, number>;
  /** When each player got his last points, in server seconds. */
  since?: Record<string, number>;
  victories?: Victories;
  /** Victories over weaker players in this contest, by uid. Those beyond the limit for one ring are left out. */
  overWeaker?: Record<string, number>;
  /** Holders of the rings, by ring. */
  berths: Record<string, Holder | undefined>;
  /** Battle log of each ring, newest entry last. */
  logs: Record<string, string[]>;
  walkers: Walker[];
  /** When holders last got points, and when a computer player last set out, in server seconds. */
  countedAt: number;
  lordAt: number;
}

const contestRunOf = (server: GameServer): Run | undefined =>
  runningActivities({ server, now: server.now }).find(({ define }) => define.id === ACTIVITY_ID);

const contestOf = ({ world }: GameServer) =>
  world.slice<Contest>('limitArena', () => ({
    start: 0,
    status: ArenaStatus.CLOSED,
    plan: 0,
    points: {},
    berths: {},
    logs: {},
    walkers: [],
    countedAt: 0,
    lordAt: 0,
  }));

/**
 * What a team does now, as its player's client receives it: the start of its rest, of its trip and of its stay at a
 * ring, in milliseconds. All are 0 if the team is free. The arguments are in seconds.
 */
const teamTimes = ({ rest = 0, trip = 0, stay = 0 } = {}): number[] =>
  [rest, trip, stay].map((seconds) => Math.floor(seconds * 1000));

/** The player's teams and claimed rewards in the present contest. He keeps his teams from contest to contest. */
function contenderOf(player: Player, server: GameServer) {
  const { start } = contestOf(server);
  const resetFields = () => ({
    start,
    // When each team has begun its rest, trip or stay: all teams are free.
    times: Array.from({ length: TEAMS }, () => teamTimes()),
    claimed: [] as number[],
  });
  const contender = player.slice('limitArena', () => ({ ...resetFields(), teams: ['', '', ''] }));
  const isNewContest = contender.start !== start;
  if (isNewContest) Object.assign(contender, resetFields());
  return contender;
}

// Records of teams and rankings for clients

const teamRecord = (
  player: Player,
  server: GameServer,
  teamId: number,
): Init<Messages['ProtoActivity.ActArenaMyGroupC']> => {
  const contender = contenderOf(player, server);
  return { teamId, teamstr: contender.teams[teamId - 1], times: contender.times[teamId - 1] };
};

/** Health of a holder's hero in ten-thousandths. */
const healthOf = ({ health }: Holder, heroUid: number | string) => health[heroUid] ?? FULL_HEALTH;

/**
 * A ring for clients, with the team that holds it. After an attack `attackText` describes it as "ring,attacker,his
 * points,holder,his points".
 */
function ringRecord(
  server: GameServer,
  ring: string,
  attackText = '',
): Init<Messages['ProtoActivity.ActArenaTargetC']> {
  const holder = contestOf(server).berths[ring];
  const player = holder && server.playerByUid(holder.uid);
  if (!player) return { target: ring, info: attackText };
  const heroes = heroesInTeam(player, holder.heroes);
  const legion = legionOf({ server, player });
  return {
    target: ring,
    info: attackText,
    playerUid: player.uid,
    teamId: holder.team,
    name: profileOf(player).name,
    heroTid: heroes[0]?.id ?? profileOf(player).icon,
    hps: heroes.map(({ uid, id }) => `${id},${healthOf(holder, uid)}`).join(';'),
    winTime: Math.floor(holder.since * 1000),
    winCount: holder.wins,
    easyWins: holder.easyWins ?? 0,
    gs: powerOf(player, heroes),
    lv: attributesOf(player)[LEVEL],
    factionPre: legion?.tag ?? '',
    factionName: legion?.name ?? '',
  };
}

const walkerRecord = (server: GameServer, walker: Walker): Init<Messages['ProtoActivity.ActArenaAtkGroupC']> => {
  const player = server.playerByUid(walker.uid)!;
  return {
    playerUid: walker.uid,
    teamId: walker.team,
    heroTid: heroesInTeam(player, walker.heroes)[0]?.id ?? profileOf(player).icon,
    state: 1,
    infos: [walker.target, walker.from, String(Math.floor(walker.end * 1000))],
  };
};

function ranking(server: GameServer) {
  const { points, since } = contestOf(server);
  return rankScores(points, since);
}

/** The first `count` places of the ranking, for clients. */
function rankRecords(
  server: GameServer,
  count = numberSetting(Setting.LIMIT_ARENA_ROWS),
): Init<Messages['ProtoActivity.ActArenaRankC']>[] {
  return ranking(server)
    .slice(0, count)
    .map(([playerUid, point], i) => ({
      rank: i + 1,
      point,
      name: profileOf(server.playerByUid(playerUid)!).name,
      playerUid,
    }));
}

/** Sends the leaders to all players, and to each his own place and points. */
function sendRanks(server: GameServer): void {
  const leaders = rankRecords(server, RINGS.length);
  const { points } = contestOf(server);
  const places = new Map(ranking(server).map(([uid], i) => [uid, i + 1]));
  for (const connection of server.everyone) {
    const uid = connection.player?.uid ?? 0;
    server.pushTo([connection], 'ProtoActivity_ActArenaGetRankReq', {
      rankList: leaders,
      myRank: places.get(uid) ?? 0,
      point: points[uid] ?? 0,
      type: LEADERS,
    });
  }
}

const placeOf = (server: GameServer, player: Player) => ranking(server).findIndex(([uid]) => uid === player.uid) + 1;

on('ProtoActivity_ActArenaGetInfoReq', (_request, { server, player }) => {
  const contest = contestOf(server);
  return {
    status: contest.status,
    beginTime: contest.start * 1000,
    myGroupList: Array.from({ length: TEAMS }, (_, i) => teamRecord(player, server, i + 1)),
    actArenaMyC: {
      point: contest.points[player.uid] ?? 0,
      selfAwards: contenderOf(player, server).claimed,
      rank: placeOf(server, player),
    },
    targetList: RINGS.map((ring) => ringRecord(server, ring)),
    atkGroupList: contest.walkers.map((walker) => walkerRecord(server, walker)),
    rankList: rankRecords(server),
  };
});

on('ProtoActivity_ActArenaGetRankReq', (_request, { server, player }) => ({
  rankList: rankRecords(server),
  myRank: placeOf(server, player),
  point: contestOf(server).points[player.uid] ?? 0,
  type: WHOLE_RANKING,
}));

/** Details of a ring: its holder's heroes and the attacks that holders have won there. */
on('ProtoActivity_ActArenaTargetInfoReq', ({ target: ring }, { server }) => {
  need(RINGS.includes(ring));
  const holder = contestOf(server).berths[ring];
  const player = holder && server.playerByUid(holder.uid);
  return {
    actArenaTargetC: ringRecord(server, ring),
    logList: (contestOf(server).logs[ring] ?? []).map((params) => ({ landId: Text.HELD_OUT, params })),
    teamDetailStr: player
      ? heroesInTeam(player, holder.heroes)
          .map((hero) => [hero.id, hero.level, hero.star, hero.rank, qualityOf(hero)].join())
          .join(';')
      : '',
  };
});

// Orders that players give to their teams

/** Whether the player's level is high enough for the contest. */
const mayTakePart = (player: Player, { plan }: Contest) =>
  meetsCondition(player, row('ACTIVITY_PLAN', plan)?.level1 ?? '');
const isTeamNumber = (teamId: number) => teamId >= 1 && teamId <= TEAMS;

/** Changes the heroes of a team. `teamStr` has the uid of a hero for each place, and 0 or less for an empty one. */
on('ProtoActivity_ActArenaTeamUpReq', ({ teamId, teamStr }, { server, player, now }) => {
  const contender = contenderOf(player, server);
  const contest = contestOf(server);
  need(mayTakePart(player, contest), Text.NOT_OPEN);
  need(contest.status !== ArenaStatus.CLOSED && isTeamNumber(teamId), Text.NOT_OPEN);
  const places = teamStr.split(',').map(Number);
  const heroUids = places.filter((uid) => uid > 0);
  const hasNoHeroTwice = new Set(heroUids).size === heroUids.length;
  need(places.length === TEAM_PLACES && heroUids.length <= MAX_TEAM_HEROES && hasNoHeroTwice, Text.NO_TEAM);
  const heroesInOtherTeams = contender.teams.flatMap((team, i) =>
    i === teamId - 1 ? [] : team.split(',').map(Number),
  );
  const isFreeHero = (uid: number) => !!heroesOf(player)[uid] && !heroesInOtherTeams.includes(uid);
  need(heroUids.every(isFreeHero), Text.NO_TEAM);
  need(teamStatusOf(contender, teamId, now) < TeamStatus.STATIONED);
  contender.teams[teamId - 1] = teamStr;
  return { myGroupC: teamRecord(player, server, teamId) };
});

const teamStatusOf = ({ teams, times }: ReturnType<typeof contenderOf>, teamId: number, now: number): TeamStatus =>
  statusOf(teams[teamId - 1].split(','), times[teamId - 1], numberSetting(Setting.LIMIT_ARENA_REST), now);

/** Sends a team to a ring. A team that holds another ring leaves it at once. */
on('ProtoActivity_ActArenaOnAtkUpReq', ({ teamId, target: ring }, context) => {
  const { server, player, now } = context;
  const contender = contenderOf(player, server);
  const contest = contestOf(server);
  need(mayTakePart(player, contest), Text.NOT_OPEN);
  need(contest.status === ArenaStatus.RUNNING && RINGS.includes(ring), Text.NOT_OPEN);
  need(isTeamNumber(teamId));
  const teamStatus = teamStatusOf(contender, teamId, now);
  need(teamStatus === TeamStatus.READY || teamStatus === TeamStatus.STATIONED);
  const isHeldBy = (name: string, uid: number) => contest.berths[name]?.uid === uid;
  need(!isHeldBy(ring, player.uid));
  const oldRing = RINGS.find((name) => isHeldBy(name, player.uid) && contest.berths[name]!.team === teamId);
  if (oldRing) leaveRing(server, oldRing);
  contender.times[teamId - 1] = teamTimes({ trip: now });
  startWalk(server, { uid: player.uid, team: teamId, heroes: contender.teams[teamId - 1], target: ring });
  return { myGroupC: teamRecord(player, server, teamId) };
});

/** Sends a team on its way to a ring, and shows it to all players. */
function startWalk(server: GameServer, order: Omit<Walker, 'from' | 'end'>): void {
  const walker = {
    ...order,
    from: ORIGINS[order.uid % ORIGINS.length],
    end: server.now + numberSetting(Setting.LIMIT_ARENA_TRIP),
  };
  contestOf(server).walkers.push(walker);
  server.pushToAll('ProtoActivity_ActArenaTargetUpReq', { atkGroupList: [walkerRecord(server, walker)] });
}

function leaveRing(server: GameServer, ring: string): void {
  const { berths } = contestOf(server);
  restTeam(server, berths[ring]!);
  berths[ring] = undefined;
  sendRing(server, ring);
}

/** A team must rest after it has lost or left a ring. */
const restTeam = (server: GameServer, team: Pick<Holder, 'uid' | 'team'>): void =>
  setTeamTimes(server, team, teamTimes({ rest: server.now }));
const freeTeam = (server: GameServer, team: Pick<Holder, 'uid' | 'team'>): void =>
  setTeamTimes(server, team, teamTimes());

/** Saves what a team does now, and sends it to its player. The teams of computer players need no rest. */
function setTeamTimes(server: GameServer, { uid, team }: Pick<Holder, 'uid' | 'team'>, times: number[]): void {
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (!player) return;
  contenderOf(player, server).times[team - 1] = times;
  sendTo(server, player, 'ProtoActivity_ActArenaMyGroupUpReq', { myGroupC: teamRecord(player, server, team) });
}

/** Sends a push to one player, if he is online. */
function sendTo<N extends Parameters<GameServer['pushTo']>[1]>(
  server: GameServer,
  player: Player,
  name: N,
  body: Init<Reply<N>>,
): void {
  const ownConnections = [...server.everyone].filter((connection) => connection.player === player);
  server.pushTo(ownConnections, name, body);
}

const sendRing = (server: GameServer, ring: string, attackText = '') =>
  server.pushToAll('ProtoActivity_ActArenaTargetUpReq', { actArenaTargetC: ringRecord(server, ring, attackText) });

on('ProtoActivity_ActArenaGiveUpTargetReq', ({ target: ring }, { server, player }) => {
  const holder = contestOf(server).berths[ring];
  need(holder?.uid === player.uid, Text.TEAM_IS_GONE);
  leaveRing(server, ring);
  return { myGroupC: teamRecord(player, server, holder.team) };
});

on('ProtoActivity_ActArenaGetSelfAwardReq', ({ awardId }, context) => {
  const { server, player } = context;
  const contender = contenderOf(player, server);
  const award = row('DYNASTY_AWARD', awardId);
  need(award && award.type === POINT_REWARDS && !contender.claimed.includes(awardId));
  need((contestOf(server).points[player.uid] ?? 0) >= award.integral, Text.NOT_ENOUGH);
  contender.claimed.push(awardId);
  give(context, award.rewards);
  return { awardId, selfAwards: contender.claimed };
});

// Battles for the rings

/** A team reaches its ring (a place to be held). It takes a free ring at once, and fights for one that is held. */
function arrive(server: GameServer, attacker: Walker): void {
  const { berths } = contestOf(server);
  const { uid, team, heroes, target: ring } = attacker;
  const holder = berths[ring];
  const isHeldByOwnTeam = holder?.uid === uid;
  if (isHeldByOwnTeam) {
    // Another team of the player has arrived earlier. This one rests, as after a defeat.
    restTeam(server, attacker);
    return;
  }

  const { isWon, attackPoints, defencePoints } = fightForRing(server, attacker, holder);
  if (isWon) {
    if (holder) restTeam(server, holder);
    berths[ring] = { uid, team, heroes, since: server.now, wins: 0, health: {} };
    setTeamTimes(server, attacker, teamTimes({ stay: server.now }));
  }
  if (attackPoints) addPoints(server, uid, attackPoints);
  if (holder && defencePoints) addPoints(server, holder.uid, defencePoints);
  // "ring,attacker,his points,holder,his points"
  const attackText = [ring, uid, attackPoints, holder?.uid ?? 0, defencePoints].join();
  sendRing(server, ring, attackText);

  // A player may hold only one ring, so he leaves the one that he held before. This comes last: his client shows the
  // message about the change only while it still knows his other ring.
  const otherRing = isWon && RINGS.find((name) => name !== ring && berths[name]?.uid === uid);
  if (otherRing) leaveRing(server, otherRing);
}

/**
 * A team attacks the holder of a ring, or takes a free one. Returns the points that attacker and holder get; the
 * loser's are 0. A victory over a weaker opponent may bring fewer points (see `countVictory`).
 */
function fightForRing(server: GameServer, attacker: Walker, holder: Holder | undefined) {
  if (!holder) return { isWon: true, attackPoints: ATTACK_POINTS, defencePoints: 0 };
  const { isWon, setup } = simulateAttack(server, attacker, holder);
  if (isWon) {
    const share = countVictory(server, attacker, holder);
    return { isWon, attackPoints: Math.round(ATTACK_POINTS * share), defencePoints: 0 };
  }

  const isTiring = isTiringAttack(server, attacker, holder);
  const share = countVictory(server, holder, attacker, { isTiring });
  // The holder's fatigue depends on these numbers.
  holder.wins++;
  if (!isTiring) holder.easyWins = (holder.easyWins ?? 0) + 1;
  logDefence(server, holder, attacker, setup);
  restTeam(server, attacker);
  return { isWon, attackPoints: 0, defencePoints: Math.round(DEFENCE_POINTS * share) };
}

/**
 * Simulates an attack on a ring. The holder's heroes fight with a bonus and with the wounds of earlier attacks, and
 * keep the new wounds for the next one.
 */
function simulateAttack(server: GameServer, attacker: Walker, holder: Holder): { isWon: boolean; setup: BattleSetup } {
  const [attackingPlayer, holdingPlayer] = [attacker, holder].map(({ uid }) => server.playerByUid(uid)!);
  const setup = duelOf(attackingPlayer, attacker.heroes, holdingPlayer, holder.heroes, BATTLE);

  const healthBefore = ({ heroUid }: HeroBattleInfo) => healthOf(holder, heroUid!);
  // Heroes who fell in an earlier attack cannot fight.
  setup.defInfos = setup.defInfos.filter(({ heroInfo }) => healthBefore(heroInfo) > 0);
  strengthen(setup.defInfos, readProps(row('HBUFF', setting(Setting.HOLDER_BONUS))?.prop));
  for (const { heroInfo } of setup.defInfos) woundHeroes(heroInfo, healthBefore(heroInfo));

  // The holder becomes tired with time and with each attack, except those of attackers who are too weak. The more tired
  // he is, the less damage his heroes do.
  const { wins, easyWins = 0, since } = holder;
  const fatiguePerWin = numberSetting(Setting.FATIGUE_PER_WIN);
  const fatiguePoints = fatigue(wins - easyWins, fatiguePerWin, server.now - since, setting(Setting.FATIGUE_SPANS));
  const damageShare = Math.max(LEAST_DAMAGE_SHARE, 1 - (fatiguePoints * DAMAGE_LOSS) / 10_000);
  for (const side of setup.defBaseArr) side.dmgRate = Math.round(10_000 * damageShare);

  const { star, data } = simulateBattle(setup);
  for (const { heroInfo } of setup.defInfos)
    holder.health[heroInfo.heroUid!] = healthLeft(data.defArr, BattleConfig.UNIT_TYPE_HERO, heroInfo.defId);
  return { isWon: star > 0, setup };
}

type Team = Pick<Holder, 'uid' | 'heroes'>;

function strengthOf(server: GameServer, { uid, heroes }: Team): number {
  const player = server.playerByUid(uid)!;
  return powerOf(player, heroesInTeam(player, heroes));
}

/**
 * Whether an attack tires the holder. Every attack tires a computer player, so that many weak players can drive out a
 * strong one. A player is tired only by attackers with at least `TIRING_SHARE` of his strength.
 */
const isTiringAttack = (server: GameServer, attacker: Team, holder: Team): boolean =>
  isComputerPlayer(holder.uid) || strengthOf(server, attacker) >= TIRING_SHARE * strengthOf(server, holder);

/**
 * Counts a victory and returns the share of its points that the winner gets, from 0 to 1. Friends could help by losing
 * on purpose, so victories over weaker players are limited. `isTiring`: whether the attack tires the holder of the
 * ring.
 */
function countVictory(
  server: GameServer,
  winner: Team & Pick<Holder, 'overWeaker'>,
  loser: Team,
  { isTiring = true } = {},
): number {
  if (isComputerPlayer(loser.uid)) return 1;
  const bestTeamPower = ({ uid }: Team) => teamPower(server.playerByUid(uid)!);
  const bestWinnerPower = bestTeamPower(winner);
  // Many players use their second or third team here, so their best teams show whether they are equal.
  const isEqual = isTiring && alwaysCounts(loser.uid, bestTeamPower(loser) / bestWinnerPower);
  if (isEqual) return 1;

  const contest = contestOf(server);
  const relativePower = strengthOf(server, loser) / bestWinnerPower;
  const isMuchWeaker = relativePower < TIRING_SHARE;
  // Each further victory over the same much weaker player brings less.
  if (isMuchWeaker) return victoryWorth((contest.victories ??= {}), winner.uid, loser.uid, relativePower);

  // Victories over other weaker players bring all points or none. The limits apply to all these players together, so
  // that several friends who lose on purpose bring no more points than one.
  winner.overWeaker = (winner.overWeaker ?? 0) + 1;
  if (winner.overWeaker > MAX_OVER_WEAKER_PER_RING) return 0;
  const victoriesOfEvening = (contest.overWeaker ??= {});
  victoriesOfEvening[winner.uid] = (victoriesOfEvening[winner.uid] ?? 0) + 1;
  return victoriesOfEvening[winner.uid] <= MAX_OVER_WEAKER ? 1 : 0;
}

/** Adds an attack that the holder has won to the log of his ring, as "holder,attacker,health left,replay". */
function logDefence(server: GameServer, holder: Holder, { uid, target: ring }: Walker, setup: BattleSetup): void {
  const names = [holder.uid, uid].map((fighter) => profileOf(server.playerByUid(fighter)!).name);
  const heroes = heroesInTeam(server.playerByUid(holder.uid)!, holder.heroes);
  const totalHealth = heroes.reduce((sum, hero) => sum + healthOf(holder, hero.uid), 0);
  const replay = keepApart(server, `Ring${ring}`, setup);
  const log = (contestOf(server).logs[ring] ??= []);
  log.push([...names, totalHealth, replay].join());
  log.splice(0, log.length - MAX_LOG_ENTRIES);
}

/** Gives points to a player, and sends him his new sum. */
function addPoints(server: GameServer, uid: number, points: number): void {
  const contest = contestOf(server);
  contest.points[uid] = (contest.points[uid] ?? 0) + points;
  (contest.since ??= {})[uid] = server.now;
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (player) sendTo(server, player, 'ProtoActivity_ActArenaMyPointUpReq', { point: contest.points[uid] });
}

// Phases of a contest

function statusAt(run: Run | undefined, now: number): ArenaStatus {
  if (!run) return ArenaStatus.CLOSED;
  if (isRunning(run, now)) return ArenaStatus.RUNNING;
  return run.start - now < PREPARATION_SECONDS ? ArenaStatus.PREPARING : ArenaStatus.CLOSED;
}

everySecond((server) => {
  const contest = contestOf(server);
  const run = contestRunOf(server);
  const status = statusAt(run, server.now);
  const isNewRun = !!run && status !== ArenaStatus.CLOSED && run.start !== contest.start;
  if (status !== contest.status || isNewRun) {
    if (contest.status === ArenaStatus.RUNNING) finishContest(server);
    if (isNewRun) {
      mailUnclaimedRewards(server, contest);
      resetContest(contest, run);
    }
    contest.status = status;
    server.pushToAll('ProtoActivity_ActArenaStateUpReq', { status });
  }
  if (run && status === ArenaStatus.RUNNING) updateContest(server, contest, run);
});

/** Deletes the results of the last contest, so that players can set up their teams for a new one. */
function resetContest(contest: Contest, run: Run): void {
  contest.start = run.start;
  contest.plan = run.plan.id;
  contest.points = {};
  contest.since = {};
  contest.victories = {};
  contest.overWeaker = {};
  contest.berths = {};
  contest.logs = {};
  contest.walkers = [];
}

/** Runs each second of a contest: teams arrive, holders get points, and computer players set out. */
function updateContest(server: GameServer, contest: Contest, { plan }: Run): void {
  const { now } = server;
  const { berths } = contest;
  const arrived = contest.walkers.filter(({ end }) => end <= now);
  contest.walkers = contest.walkers.filter(({ end }) => end > now);
  for (const walker of arrived) arrive(server, walker);

  const arePointsDue = now - contest.countedAt >= SECONDS_BETWEEN_POINTS;
  if (arePointsDue) {
    contest.countedAt = now;
    // Some rings bring more points than others.
    const pointsPerSecond = setting(Setting.LIMIT_ARENA_RATES).split(',').map(Number);
    for (const [i, ring] of RINGS.entries()) {
      const holder = berths[ring];
      const hasHeldLongEnough = holder && now - holder.since >= SECONDS_BETWEEN_POINTS;
      if (hasHeldLongEnough) addPoints(server, holder.uid, SECONDS_BETWEEN_POINTS * pointsPerSecond[i]);
    }
    sendRanks(server);
  }

  const isComputerAttackDue = server.lords > 0 && now - contest.lordAt >= SECONDS_BETWEEN_COMPUTER_ATTACKS;
  if (!isComputerAttackDue) return;
  contest.lordAt = now;
  const computerPlayer = findComputerPlayer(server, Math.random, (player) => meetsCondition(player, plan.level1));
  const target = RINGS[Math.floor(Math.random() * RINGS.length)];
  const isFree = computerPlayer && !RINGS.some((ring) => berths[ring]?.uid === computerPlayer.uid);
  if (isFree)
    startWalk(server, { uid: computerPlayer.uid, team: 1, heroes: teamsOf(computerPlayer)[CONQUEST], target });
}

/**
 * Mails the rewards that players have not claimed for their points. They had time until the next contest, which begins
 * now.
 */
function mailUnclaimedRewards(server: GameServer, { points }: Contest): void {
  for (const [uid, playerPoints] of Object.entries(points)) {
    const player = isComputerPlayer(Number(uid)) ? null : server.playerByUid(Number(uid));
    if (!player) continue;
    const { claimed } = contenderOf(player, server);
    const unclaimed = [...table('DYNASTY_AWARD').values()].filter(
      ({ id, type, integral: neededPoints }) =>
        type === POINT_REWARDS && neededPoints <= playerPoints && !claimed.includes(id),
    );
    mailRewards({ server, player }, { [translate('The Three Rings')]: unclaimed.map(({ rewards }) => rewards) });
  }
}

/** Frees all teams, saves the winners, who are shown until the next contest, and pays the prizes. */
function finishContest(server: GameServer): void {
  const contest = contestOf(server);
  for (const team of [...Object.values(contest.berths), ...contest.walkers]) if (team) freeTeam(server, team);
  contest.berths = {};
  contest.walkers = [];

  const places = ranking(server);
  // The winners as clients read them: "uid,name,portrait,points,place;…".
  const winners = places.slice(0, RINGS.length).map(([uid, points], i) => {
    const { name, icon } = profileOf(server.playerByUid(uid)!);
    return [uid, name, icon, points, i + 1].join();
  });
  rankLogs(server)[contest.plan] = winners.join(';');
  places.forEach(([uid], i) => payRankPrize(server, uid, RANK_REWARDS, translate('Three Rings'), i + 1));
}
