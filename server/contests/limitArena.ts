import { rankScores } from '../core/ranked';
import { payRankPrize } from '../social/rankPrizes';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { BattleSetup } from '../../src/battle/sim/types';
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
import { rankLogs } from '../activities/state';
import { mailRewards } from '../social/letters';
import { heroesInTeam } from '../battle/contestants';
import { attributesOf, LEVEL } from '../player/attributes';
import { meetsCondition } from '../player/functions';
import { keepApart, MOST_KEPT_APART } from '../battle/battleReports';
import { duelOf, simulateBattle } from '../battle/battles';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { heroesOf, powerOf, qualityOf, teamPower } from '../heroes/heroes';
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

const { COMBAT_TYPE_LIMIT_ARENA: BATTLE } = BattleType;
const ACTIVITY_ID = 141;
/** Seconds before the start from which players can set up their teams. */
const PREPARATION_SECONDS = 3600;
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
/** An attack tires a player only if the attacker has at least this share of his strength. */
const TIRING_SHARE = 0.25;
/** Most victories over weaker players that bring points: in one evening, and while a team holds the same ring. */
const MAX_OVER_WEAKER = 30;
const MAX_OVER_WEAKER_PER_RING = 2;

/** The team that holds a ring (one of the places for which teams fight), with its victories there. */
interface Berth {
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
  berths: Record<string, Berth | undefined>;
  /** Battle log of each ring, newest entry last. */
  logs: Record<string, string[]>;
  walkers: Walker[];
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

/** The player's teams and claimed rewards in the present contest. */
function contenderOf(player: Player, server: GameServer) {
  const { start } = contestOf(server);
  const state = player.slice('limitArena', () => ({
    start: 0,
    teams: ['', '', ''],
    times: [] as number[][],
    claimed: [] as number[],
  }));
  if (state.start !== start || !state.times.length)
    Object.assign(state, { start, times: Array.from({ length: TEAMS }, () => [0, 0, 0]), claimed: [] });
  return state;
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

const healthOf = ({ health }: Berth, uid: number | string) => health[uid] ?? FULL_HEALTH;

function berthRecord(server: GameServer, target: string, info = ''): Init<Messages['ProtoActivity.ActArenaTargetC']> {
  const berth = contestOf(server).berths[target];
  const holder = berth && server.playerByUid(berth.uid);
  if (!holder) return { target, info };
  const placed = heroesInTeam(holder, berth.heroes);
  const legion = legionOf({ server, player: holder });
  return {
    target,
    info,
    playerUid: holder.uid,
    teamId: berth.team,
    name: profileOf(holder).name,
    heroTid: placed[0]?.id ?? profileOf(holder).icon,
    hps: placed.map(({ uid, id }) => `${id},${healthOf(berth, uid)}`).join(';'),
    winTime: Math.floor(berth.since * 1000),
    winCount: berth.wins,
    easyWins: berth.easyWins ?? 0,
    gs: powerOf(holder, placed),
    lv: attributesOf(holder)[LEVEL],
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
  const rankList = rankRecords(server, BERTHS.length);
  const { points } = contestOf(server);
  const places = new Map(ranking(server).map(([uid], i) => [uid, i + 1]));
  for (const connection of server.everyone) {
    const uid = connection.player?.uid ?? 0;
    const ownFields = { myRank: places.get(uid) ?? 0, point: points[uid] ?? 0 };
    server.pushTo([connection], 'ProtoActivity_ActArenaGetRankReq', { rankList, ...ownFields, type: LEADERS });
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
    targetList: BERTHS.map((target) => berthRecord(server, target)),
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

on('ProtoActivity_ActArenaTargetInfoReq', ({ target }, { server }) => {
  need((BERTHS as readonly string[]).includes(target));
  const berth = contestOf(server).berths[target];
  const holder = berth && server.playerByUid(berth.uid);
  return {
    actArenaTargetC: berthRecord(server, target),
    logList: (contestOf(server).logs[target] ?? []).map((params) => ({ landId: Text.HELD_OUT, params })),
    teamDetailStr: holder
      ? heroesInTeam(holder, berth.heroes)
          .map((hero) => [hero.id, hero.level, hero.star, hero.rank, qualityOf(hero)].join())
          .join(';')
      : '',
  };
});

// Orders that players give to their teams

const isFor = (player: Player, { plan }: Contest) => meetsCondition(player, row('ACTIVITY_PLAN', plan)?.level1 ?? '');

on('ProtoActivity_ActArenaTeamUpReq', ({ teamId, teamStr }, { server, player, now }) => {
  const contender = contenderOf(player, server);
  const uids = teamStr.split(',').map(Number);
  const heroUids = uids.filter((uid) => uid > 0);
  const otherHeroes = contender.teams.flatMap((team, i) => (i === teamId - 1 ? [] : team.split(',').map(Number)));
  need(isFor(player, contestOf(server)), Text.NOT_OPEN);
  need(contestOf(server).status !== ArenaStatus.CLOSED && teamId >= 1 && teamId <= TEAMS, Text.NOT_OPEN);
  need(
    uids.length === TEAM_PLACES && heroUids.length <= MAX_TEAM_HEROES && new Set(heroUids).size === heroUids.length,
    Text.NO_TEAM,
  );
  need(
    heroUids.every((uid) => heroesOf(player)[uid] && !otherHeroes.includes(uid)),
    Text.NO_TEAM,
  );
  need(teamStatusOf(contender, teamId, now) < TeamStatus.STATIONED);
  contender.teams[teamId - 1] = teamStr;
  return { myGroupC: teamRecord(player, server, teamId) };
});

const teamStatusOf = ({ teams, times }: ReturnType<typeof contenderOf>, teamId: number, now: number): TeamStatus =>
  statusOf(teams[teamId - 1].split(','), times[teamId - 1], numberSetting(Setting.LIMIT_ARENA_REST), now);

on('ProtoActivity_ActArenaOnAtkUpReq', ({ teamId, target }, context) => {
  const { server, player, now } = context;
  const contender = contenderOf(player, server);
  const contest = contestOf(server);
  need(isFor(player, contest), Text.NOT_OPEN);
  need(contest.status === ArenaStatus.RUNNING && (BERTHS as readonly string[]).includes(target), Text.NOT_OPEN);
  need(teamId >= 1 && teamId <= TEAMS);
  const teamStatus = teamStatusOf(contender, teamId, now);
  need(teamStatus === TeamStatus.READY || teamStatus === TeamStatus.STATIONED);
  need(contest.berths[target]?.uid !== player.uid);
  const oldBerth = BERTHS.find((one) => contest.berths[one]?.uid === player.uid && contest.berths[one].team === teamId);
  if (oldBerth) leaveBerth(server, oldBerth);
  contender.times[teamId - 1] = [0, Math.floor(now * 1000), 0];
  startWalk(server, { uid: player.uid, team: teamId, heroes: contender.teams[teamId - 1], target });
  return { myGroupC: teamRecord(player, server, teamId) };
});

function startWalk(server: GameServer, order: Omit<Walker, 'from' | 'end'>): void {
  const walker = {
    ...order,
    from: ORIGINS[order.uid % ORIGINS.length],
    end: server.now + numberSetting(Setting.LIMIT_ARENA_TRIP),
  };
  contestOf(server).walkers.push(walker);
  server.pushToAll('ProtoActivity_ActArenaTargetUpReq', { atkGroupList: [walkerRecord(server, walker)] });
}

function leaveBerth(server: GameServer, target: string): void {
  const { berths } = contestOf(server);
  const berth = berths[target]!;
  restTeam(server, berth);
  berths[target] = undefined;
  sendBerth(server, target);
}

function restTeam(server: GameServer, { uid, team }: Pick<Berth, 'uid' | 'team'>, since = server.now): void {
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (!player) return;
  contenderOf(player, server).times[team - 1] = [Math.floor(since * 1000), 0, 0];
  sendTo(server, player, 'ProtoActivity_ActArenaMyGroupUpReq', { myGroupC: teamRecord(player, server, team) });
}

function sendTo<N extends Parameters<GameServer['pushTo']>[1]>(
  server: GameServer,
  player: Player,
  name: N,
  body: Init<Reply<N>>,
): void {
  server.pushTo(
    [...server.everyone].filter((connection) => connection.player === player),
    name,
    body,
  );
}

const sendBerth = (server: GameServer, target: string, info = '') =>
  server.pushToAll('ProtoActivity_ActArenaTargetUpReq', { actArenaTargetC: berthRecord(server, target, info) });

on('ProtoActivity_ActArenaGiveUpTargetReq', ({ target }, { server, player }) => {
  const berth = contestOf(server).berths[target];
  need(berth?.uid === player.uid, Text.TEAM_IS_GONE);
  leaveBerth(server, target);
  return { myGroupC: teamRecord(player, server, berth.team) };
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

function addPoints(server: GameServer, uid: number, points: number): void {
  const contest = contestOf(server);
  contest.points[uid] = (contest.points[uid] ?? 0) + points;
  (contest.since ??= {})[uid] = server.now;
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (player) sendTo(server, player, 'ProtoActivity_ActArenaMyPointUpReq', { point: contest.points[uid] });
}

function fatigueOf(server: GameServer, { wins, easyWins = 0, since }: Berth): number {
  const perWin = numberSetting(Setting.FATIGUE_PER_WIN);
  return fatigue(wins - easyWins, perWin, server.now - since, setting(Setting.FATIGUE_SPANS));
}

/** Simulates an attack on a ring. The holder gets a bonus, but he keeps his wounds and fatigue weakens him. */
function simulateAttack(server: GameServer, walker: Walker, berth: Berth): { isWon: boolean; setup: BattleSetup } {
  const attacker = server.playerByUid(walker.uid)!;
  const holder = server.playerByUid(berth.uid)!;
  const setup = duelOf(attacker, walker.heroes, holder, berth.heroes, BATTLE);
  setup.defInfos = setup.defInfos.filter(({ heroInfo }) => healthOf(berth, heroInfo.heroUid!));
  strengthen(setup.defInfos, readProps(row('HBUFF', setting(Setting.HOLDER_BONUS))?.prop));
  for (const { heroInfo } of setup.defInfos) woundHeroes(heroInfo, healthOf(berth, heroInfo.heroUid!));
  const damageShare = Math.max(0.2, 1 - (fatigueOf(server, berth) * DAMAGE_LOSS) / 10_000);
  for (const side of setup.defBaseArr) side.dmgRate = Math.round(10_000 * damageShare);
  const { star, data } = simulateBattle(setup);
  for (const { heroInfo } of setup.defInfos)
    berth.health[heroInfo.heroUid!] = healthLeft(data.defArr, BattleConfig.UNIT_TYPE_HERO, heroInfo.defId);
  return { isWon: star > 0, setup };
}

type Team = Pick<Berth, 'uid' | 'heroes'>;

function strengthOf(server: GameServer, { uid, heroes: placed }: Team): number {
  const player = server.playerByUid(uid)!;
  return powerOf(player, heroesInTeam(player, placed));
}

/**
 * Whether an attack tires the holder. Every attack tires a computer player, so that many weak players can drive out a
 * strong one. A player is tired only by attackers with at least `TIRING_SHARE` of his strength.
 */
const isTiringAttack = (server: GameServer, attacker: Team, holder: Team): boolean =>
  isComputerPlayer(holder.uid) || strengthOf(server, attacker) >= TIRING_SHARE * strengthOf(server, holder);

/**
 * Counts a victory and returns the share of its points that the winner gets, from 0 to 1. `isEasy` marks the victory of
 * a holder whom the attack did not tire.
 */
function victoryShare(
  server: GameServer,
  winner: Team & Pick<Berth, 'overWeaker'>,
  beaten: Team,
  isEasy = false,
): number {
  // Compare the best teams of both players: many use their second or third team here.
  const [winnerPower, loserPower] = [winner, beaten].map(({ uid }) => teamPower(server.playerByUid(uid)!));
  if (alwaysCounts(beaten.uid, isEasy ? 0 : loserPower / winnerPower)) return 1;
  const contest = contestOf(server);
  const strength = strengthOf(server, beaten) / winnerPower;
  if (strength < TIRING_SHARE) return victoryWorth((contest.victories ??= {}), winner.uid, beaten.uid, strength);
  // These limits count victories over all weaker players together, so that several friends who lose on purpose bring no
  // more points than one.
  winner.overWeaker = (winner.overWeaker ?? 0) + 1;
  if (winner.overWeaker > MAX_OVER_WEAKER_PER_RING) return 0;
  const counts = (contest.overWeaker ??= {});
  counts[winner.uid] = (counts[winner.uid] ?? 0) + 1;
  return counts[winner.uid] <= MAX_OVER_WEAKER ? 1 : 0;
}

function arrive(server: GameServer, walker: Walker): void {
  const { berths } = contestOf(server);
  const { target } = walker;
  const berth = berths[target];
  if (berth?.uid === walker.uid) {
    // Another team of the same player was faster and holds the ring.
    restTeam(server, walker);
    return;
  }
  const { isWon, setup } = berth ? simulateAttack(server, walker, berth) : { isWon: true, setup: null };
  const isTiring = !!berth && isTiringAttack(server, walker, berth);
  let share = 1;
  if (berth) share = isWon ? victoryShare(server, walker, berth) : victoryShare(server, berth, walker, !isTiring);
  const attackPoints = isWon ? Math.round(ATTACK_POINTS * share) : 0;
  const defencePoints = isWon ? 0 : Math.round(DEFENCE_POINTS * share);
  const oldBerth = BERTHS.find((name) => isWon && berths[name]?.uid === walker.uid);
  if (berth && setup && !isWon) holdBerth(server, berth, walker, setup, isTiring);
  else takeBerth(server, walker);
  if (attackPoints) addPoints(server, walker.uid, attackPoints);
  if (berth && defencePoints) addPoints(server, berth.uid, defencePoints);
  sendBerth(server, target, [target, walker.uid, attackPoints, berth?.uid ?? 0, defencePoints].join());
  // A player holds only one ring. Send the new one first: the client tells the player that he changed rings if it still
  // knows the old one.
  if (oldBerth) leaveBerth(server, oldBerth);
}

/** Counts and logs an attack that the holder has won, and sends the attacker to rest. */
function holdBerth(server: GameServer, berth: Berth, attacker: Walker, setup: BattleSetup, isTiring: boolean): void {
  berth.wins++;
  if (!isTiring) berth.easyWins = (berth.easyWins ?? 0) + 1;
  const names = [berth.uid, attacker.uid].map((uid) => profileOf(server.playerByUid(uid)!).name);
  const health = heroesInTeam(server.playerByUid(berth.uid)!, berth.heroes).map(({ uid }) => healthOf(berth, uid));
  const log = (contestOf(server).logs[attacker.target] ??= []);
  const report = keepApart(server, `Ring${attacker.target}`, setup);
  log.push([...names, health.reduce((sum, hp) => sum + hp, 0), report].join());
  log.splice(0, log.length - MAX_LOG_ENTRIES);
  restTeam(server, attacker);
}

function takeBerth(server: GameServer, { uid, team, heroes, target }: Walker): void {
  const { berths } = contestOf(server);
  const loser = berths[target];
  if (loser) restTeam(server, loser);
  berths[target] = { uid, team, heroes, since: server.now, wins: 0, health: {} };
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (!player) return;
  contenderOf(player, server).times[team - 1] = [0, 0, Math.floor(server.now * 1000)];
  sendTo(server, player, 'ProtoActivity_ActArenaMyGroupUpReq', { myGroupC: teamRecord(player, server, team) });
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

function updateContest(server: GameServer, contest: Contest, { plan }: Run): void {
  const { now } = server;
  const arrived = contest.walkers.filter(({ end }) => end <= now);
  contest.walkers = contest.walkers.filter(({ end }) => end > now);
  for (const walker of arrived) arrive(server, walker);
  if (now - contest.countedAt >= SECONDS_BETWEEN_POINTS) {
    contest.countedAt = now;
    const rates = setting(Setting.LIMIT_ARENA_RATES).split(',').map(Number);
    for (const [i, target] of BERTHS.entries()) {
      const berth = contest.berths[target];
      if (berth && now - berth.since >= SECONDS_BETWEEN_POINTS)
        addPoints(server, berth.uid, SECONDS_BETWEEN_POINTS * rates[i]);
    }
    sendRanks(server);
  }
  if (server.lords && now - contest.lordAt >= SECONDS_BETWEEN_COMPUTER_ATTACKS) {
    contest.lordAt = now;
    const computerPlayer = findComputerPlayer(server, Math.random, (player) => meetsCondition(player, plan.level1));
    const target = BERTHS[Math.floor(Math.random() * BERTHS.length)];
    const isBusy = !computerPlayer || BERTHS.some((one) => contest.berths[one]?.uid === computerPlayer.uid);
    if (!isBusy)
      startWalk(server, { uid: computerPlayer.uid, team: 1, heroes: teamsOf(computerPlayer)[CONQUEST], target });
  }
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
    const rewards = [...table('DYNASTY_AWARD').values()].filter(
      ({ id, type, integral }) => type === POINT_REWARDS && integral <= playerPoints && !claimed.includes(id),
    );
    mailRewards({ server, player }, { [translate('The Three Rings')]: rewards.map(({ rewards }) => rewards) });
  }
}

/** Frees all teams, saves the winners, who are shown until the next contest, and pays the prizes. */
function finishContest(server: GameServer): void {
  const contest = contestOf(server);
  for (const team of [...Object.values(contest.berths), ...contest.walkers]) if (team) restTeam(server, team, 0);
  contest.berths = {};
  contest.walkers = [];
  const places = ranking(server);
  rankLogs(server)[contest.plan] = places
    .slice(0, BERTHS.length)
    .map(([uid, points], i) => {
      const { name, icon } = profileOf(server.playerByUid(uid)!);
      return [uid, name, icon, points, i + 1].join();
    })
    .join(';');
  places.forEach(([uid], i) => payRankPrize(server, uid, RANK_REWARDS, translate('Three Rings'), i + 1));
}
