import { rankScores } from '../core/ranked';
import { payRankPrize } from '../social/rankPrizes';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { BattleSetup } from '../../src/battle/sim/types';
import { BattleType } from '../../src/core/BattleType';
import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';
import { MOST_HEROES, PLACES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { FULL_HEALTH } from '../../src/pve/expedition/expeditionRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Reply } from '../../src/proto/Proto';
import { BERTHS, fatigue, statusOf, TEAMS, TeamStatus } from '../../src/pvp/limitArenaRules';
import { isRunning, type Run, runningActivities } from '../activities/schedule';
import { rankLogs } from '../activities/state';
import { mailRewards } from '../social/letters';
import { heroesInTeam } from '../battle/contestants';
import { attributesOf, LEVEL } from '../player/attributes';
import { meetsCondition } from '../player/functions';
import { keepApart, KEPT_APART } from '../battle/battleReports';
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
import { alwaysCounts, type Victories, worthOf } from './victories';

const { COMBAT_TYPE_LIMIT_ARENA: BATTLE } = BattleType;
const ACTIVITY = 141;
const CLOSED = 0;
const PREPARING = 1;
const RUNNING = 2;
/** Teams are set up from so long before it begins. */
const PREPARATION = 3600;
const ORIGINS = ['D', 'E'];
const POINT_REWARDS = 4;
const RANK_REWARDS = 51;
const COUNTED_EVERY = 10;
const LORDS_EVERY = 20;
/** Kinds of rankings that are told. */
const WHOLE_RANKING = 1;
const LEADERS = 2;
const FOR_ATTACK = 20;
const FOR_DEFENCE = 10;
/** Each of them can be watched again. */
const MOST_LINES = KEPT_APART;
/** What a tired holder loses of his strength for each point of fatigue, per 10000. */
const TIRED = 100;
/** Attackers with less than this share of his strength don't tire a player. */
const TIRING = 0.25;
/** So many victories over weaker players count in an evening, whoever is beaten, and so many while a team stays at a ring. */
const OVER_WEAKER = 30;
const OVER_WEAKER_THERE = 2;

interface Berth {
  uid: number;
  /** From 1 on. */
  team: number;
  heroes: string;
  since: number;
  wins: number;
  /** Those of them that have not tired him. */
  easyWins?: number;
  /** Victories over weaker players that have tired him. */
  overWeaker?: number;
  /** What earlier fights have left of his heroes, by uid, per ten thousand. */
  health: Record<string, number>;
}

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
  /** When each had so many. */
  since?: Record<string, number>;
  victories?: Victories;
  /** How many victories over weaker players each has had, without those too many at a ring. */
  overWeaker?: Record<string, number>;
  berths: Record<string, Berth | undefined>;
  /** Of each berth's fights, the newest last. */
  logs: Record<string, string[]>;
  walkers: Walker[];
  countedAt: number;
  lordAt: number;
}

const runOf = (server: GameServer): Run | undefined =>
  runningActivities({ server, now: server.now }).find(({ define }) => define.id === ACTIVITY);

const contestOf = ({ world }: GameServer) =>
  world.slice<Contest>('limitArena', () => ({
    start: 0,
    status: CLOSED,
    plan: 0,
    points: {},
    berths: {},
    logs: {},
    walkers: [],
    countedAt: 0,
    lordAt: 0,
  }));

/** The player's teams and claims of the present contest. */
function contender(player: Player, server: GameServer) {
  const { start } = contestOf(server);
  const own = player.slice('limitArena', () => ({
    start: 0,
    teams: ['', '', ''],
    times: [] as number[][],
    claimed: [] as number[],
  }));
  if (own.start !== start || !own.times.length)
    Object.assign(own, { start, times: Array.from({ length: TEAMS }, () => [0, 0, 0]), claimed: [] });
  return own;
}

// Records

const teamRecord = (
  player: Player,
  server: GameServer,
  teamId: number,
): Init<Messages['ProtoActivity.ActArenaMyGroupC']> => {
  const own = contender(player, server);
  return { teamId, teamstr: own.teams[teamId - 1], times: own.times[teamId - 1] };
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

function ranks(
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

/** While points are won everybody sees who leads, and where he stands himself. */
function tellRanks(server: GameServer): void {
  const rankList = ranks(server, BERTHS.length);
  const { points } = contestOf(server);
  const places = new Map(ranking(server).map(([uid], i) => [uid, i + 1]));
  for (const line of server.everyone) {
    const uid = line.player?.uid ?? 0;
    const own = { myRank: places.get(uid) ?? 0, point: points[uid] ?? 0 };
    server.pushTo([line], 'ProtoActivity_ActArenaGetRankReq', { rankList, ...own, type: LEADERS });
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
      selfAwards: contender(player, server).claimed,
      rank: placeOf(server, player),
    },
    targetList: BERTHS.map((target) => berthRecord(server, target)),
    atkGroupList: contest.walkers.map((walker) => walkerRecord(server, walker)),
    rankList: ranks(server),
  };
});

on('ProtoActivity_ActArenaGetRankReq', (_request, { server, player }) => ({
  rankList: ranks(server),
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

// Orders

const isFor = (player: Player, { plan }: Contest) => meetsCondition(player, row('ACTIVITY_PLAN', plan)?.level1 ?? '');

on('ProtoActivity_ActArenaTeamUpReq', ({ teamId, teamStr }, { server, player, now }) => {
  const own = contender(player, server);
  const uids = teamStr.split(',').map(Number);
  const placed = uids.filter((uid) => uid > 0);
  const others = own.teams.flatMap((team, i) => (i === teamId - 1 ? [] : team.split(',').map(Number)));
  need(isFor(player, contestOf(server)), Text.NOT_OPEN);
  need(contestOf(server).status !== CLOSED && teamId >= 1 && teamId <= TEAMS, Text.NOT_OPEN);
  need(uids.length === PLACES && placed.length <= MOST_HEROES && new Set(placed).size === placed.length, Text.NO_TEAM);
  need(
    placed.every((uid) => heroesOf(player)[uid] && !others.includes(uid)),
    Text.NO_TEAM,
  );
  need(stateOf(own, teamId, now) < TeamStatus.STATIONED);
  own.teams[teamId - 1] = teamStr;
  return { myGroupC: teamRecord(player, server, teamId) };
});

const stateOf = ({ teams: all, times }: ReturnType<typeof contender>, teamId: number, now: number): TeamStatus =>
  statusOf(all[teamId - 1].split(','), times[teamId - 1], numberSetting(Setting.LIMIT_ARENA_REST), now);

on('ProtoActivity_ActArenaOnAtkUpReq', ({ teamId, target }, context) => {
  const { server, player, now } = context;
  const own = contender(player, server);
  const contest = contestOf(server);
  need(isFor(player, contest), Text.NOT_OPEN);
  need(contest.status === RUNNING && (BERTHS as readonly string[]).includes(target), Text.NOT_OPEN);
  need(teamId >= 1 && teamId <= TEAMS);
  const state = stateOf(own, teamId, now);
  need(state === TeamStatus.READY || state === TeamStatus.STATIONED);
  need(contest.berths[target]?.uid !== player.uid);
  const held = BERTHS.find((one) => contest.berths[one]?.uid === player.uid && contest.berths[one].team === teamId);
  if (held) leaveBerth(server, held);
  own.times[teamId - 1] = [0, Math.floor(now * 1000), 0];
  setOff(server, { uid: player.uid, team: teamId, heroes: own.teams[teamId - 1], target });
  return { myGroupC: teamRecord(player, server, teamId) };
});

function setOff(server: GameServer, order: Omit<Walker, 'from' | 'end'>): void {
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
  rest(server, berth);
  berths[target] = undefined;
  tellBerth(server, target);
}

function rest(server: GameServer, { uid, team }: Pick<Berth, 'uid' | 'team'>, since = server.now): void {
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (!player) return;
  contender(player, server).times[team - 1] = [Math.floor(since * 1000), 0, 0];
  tell(server, player, 'ProtoActivity_ActArenaMyGroupUpReq', { myGroupC: teamRecord(player, server, team) });
}

function tell<N extends Parameters<GameServer['pushTo']>[1]>(
  server: GameServer,
  player: Player,
  name: N,
  body: Init<Reply<N>>,
): void {
  server.pushTo(
    [...server.everyone].filter((line) => line.player === player),
    name,
    body,
  );
}

const tellBerth = (server: GameServer, target: string, info = '') =>
  server.pushToAll('ProtoActivity_ActArenaTargetUpReq', { actArenaTargetC: berthRecord(server, target, info) });

on('ProtoActivity_ActArenaGiveUpTargetReq', ({ target }, { server, player }) => {
  const berth = contestOf(server).berths[target];
  need(berth?.uid === player.uid, Text.TEAM_IS_GONE);
  leaveBerth(server, target);
  return { myGroupC: teamRecord(player, server, berth.team) };
});

on('ProtoActivity_ActArenaGetSelfAwardReq', ({ awardId }, context) => {
  const { server, player } = context;
  const own = contender(player, server);
  const award = row('DYNASTY_AWARD', awardId);
  need(award && award.type === POINT_REWARDS && !own.claimed.includes(awardId));
  need((contestOf(server).points[player.uid] ?? 0) >= award.integral, Text.NOT_ENOUGH);
  own.claimed.push(awardId);
  give(context, award.rewards);
  return { awardId, selfAwards: own.claimed };
});

// Fights

function addPoints(server: GameServer, uid: number, points: number): void {
  const contest = contestOf(server);
  contest.points[uid] = (contest.points[uid] ?? 0) + points;
  (contest.since ??= {})[uid] = server.now;
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (player) tell(server, player, 'ProtoActivity_ActArenaMyPointUpReq', { point: contest.points[uid] });
}

function tiredness(server: GameServer, { wins, easyWins = 0, since }: Berth): number {
  const perWin = numberSetting(Setting.FATIGUE_PER_WIN);
  return fatigue(wins - easyWins, perWin, server.now - since, setting(Setting.FATIGUE_SPANS));
}

/** The holder has a bonus, but also his wounds, and he tires. */
function fight(server: GameServer, walker: Walker, berth: Berth): { isWon: boolean; setup: BattleSetup } {
  const attacker = server.playerByUid(walker.uid)!;
  const holder = server.playerByUid(berth.uid)!;
  const setup = duelOf(attacker, walker.heroes, holder, berth.heroes, BATTLE);
  setup.defInfos = setup.defInfos.filter(({ heroInfo }) => healthOf(berth, heroInfo.heroUid!));
  strengthen(setup.defInfos, readProps(row('HBUFF', setting(Setting.HOLDER_BONUS))?.prop));
  for (const { heroInfo } of setup.defInfos) woundHeroes(heroInfo, healthOf(berth, heroInfo.heroUid!));
  const strength = Math.max(0.2, 1 - (tiredness(server, berth) * TIRED) / 10_000);
  for (const side of setup.defBaseArr) side.dmgRate = Math.round(10_000 * strength);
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

/** The world's lords are tired by everybody: together the weak drive away a strong one. */
const tires = (server: GameServer, attacker: Team, holder: Team): boolean =>
  isComputerPlayer(holder.uid) || strengthOf(server, attacker) >= TIRING * strengthOf(server, holder);

/** The share of its points that it brings; `isEasy` if it costs the winner nothing. */
function victory(server: GameServer, winner: Team & Pick<Berth, 'overWeaker'>, beaten: Team, isEasy = false): number {
  // Equals are those whose best teams are: many send their second and third ones.
  const [own, other] = [winner, beaten].map(({ uid }) => teamPower(server.playerByUid(uid)!));
  if (alwaysCounts(beaten.uid, isEasy ? 0 : other / own)) return 1;
  const contest = contestOf(server);
  const strength = strengthOf(server, beaten) / own;
  if (strength < TIRING) return worthOf((contest.victories ??= {}), winner.uid, beaten.uid, strength);
  // They share the same few: where friends attack anyway, others who lose on purpose add nothing.
  winner.overWeaker = (winner.overWeaker ?? 0) + 1;
  if (winner.overWeaker > OVER_WEAKER_THERE) return 0;
  const all = (contest.overWeaker ??= {});
  all[winner.uid] = (all[winner.uid] ?? 0) + 1;
  return all[winner.uid] <= OVER_WEAKER ? 1 : 0;
}

function arrive(server: GameServer, walker: Walker): void {
  const { berths, logs } = contestOf(server);
  const { target } = walker;
  const berth = berths[target];
  if (berth?.uid === walker.uid) {
    // Another team of his was faster.
    rest(server, walker);
    return;
  }
  const result = berth ? fight(server, walker, berth) : { isWon: true, setup: null };
  const isTiring = !!berth && tires(server, walker, berth);
  const worth = !berth ? 1 : result.isWon ? victory(server, walker, berth) : victory(server, berth, walker, !isTiring);
  const attackPoints = result.isWon ? Math.round(FOR_ATTACK * worth) : 0;
  const defencePoints = result.isWon ? 0 : Math.round(FOR_DEFENCE * worth);
  const left = BERTHS.find((one) => result.isWon && berths[one]?.uid === walker.uid);
  if (berth && result.setup && !result.isWon) {
    berth.wins++;
    if (!isTiring) berth.easyWins = (berth.easyWins ?? 0) + 1;
    const names = [berth.uid, walker.uid].map((uid) => profileOf(server.playerByUid(uid)!).name);
    const health = heroesInTeam(server.playerByUid(berth.uid)!, berth.heroes).map(({ uid }) => healthOf(berth, uid));
    const log = (logs[target] ??= []);
    const report = keepApart(server, `Ring${target}`, result.setup);
    log.push([...names, health.reduce((sum, one) => sum + one, 0), report].join());
    log.splice(0, log.length - MOST_LINES);
    rest(server, walker);
  } else {
    if (berth) rest(server, berth);
    const { uid, team, heroes: placed } = walker;
    berths[target] = { uid, team, heroes: placed, since: server.now, wins: 0, health: {} };
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    if (player) {
      contender(player, server).times[team - 1] = [0, 0, Math.floor(server.now * 1000)];
      tell(server, player, 'ProtoActivity_ActArenaMyGroupUpReq', { myGroupC: teamRecord(player, server, team) });
    }
  }
  if (attackPoints) addPoints(server, walker.uid, attackPoints);
  if (berth && defencePoints) addPoints(server, berth.uid, defencePoints);
  tellBerth(server, target, [target, walker.uid, attackPoints, berth?.uid ?? 0, defencePoints].join());
  // Nobody holds two berths. The new one is told first, so that its holder reads what became of the old one.
  if (left) leaveBerth(server, left);
}

// The course of a contest

everySecond((server) => {
  const contest = contestOf(server);
  const run = runOf(server);
  const status = !run
    ? CLOSED
    : isRunning(run, server.now)
      ? RUNNING
      : run.start - server.now < PREPARATION
        ? PREPARING
        : CLOSED;
  if (status !== contest.status || (status !== CLOSED && run && run.start !== contest.start)) {
    if (contest.status === RUNNING) finish(server);
    if (run && status !== CLOSED && run.start !== contest.start) {
      sendUnclaimed(server, contest);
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
    contest.status = status;
    server.pushToAll('ProtoActivity_ActArenaStateUpReq', { status });
  }
  if (run && status === RUNNING) goOn(server, contest, run);
});

function goOn(server: GameServer, contest: Contest, { plan }: Run): void {
  const { now } = server;
  const arrived = contest.walkers.filter(({ end }) => end <= now);
  contest.walkers = contest.walkers.filter(({ end }) => end > now);
  for (const walker of arrived) arrive(server, walker);
  if (now - contest.countedAt >= COUNTED_EVERY) {
    contest.countedAt = now;
    const rates = setting(Setting.LIMIT_ARENA_RATES).split(',').map(Number);
    for (const [i, target] of BERTHS.entries()) {
      const berth = contest.berths[target];
      if (berth && now - berth.since >= COUNTED_EVERY) addPoints(server, berth.uid, COUNTED_EVERY * rates[i]);
    }
    tellRanks(server);
  }
  if (server.lords && now - contest.lordAt >= LORDS_EVERY) {
    contest.lordAt = now;
    const lord = findComputerPlayer(server, Math.random, (one) => meetsCondition(one, plan.level1));
    const target = BERTHS[Math.floor(Math.random() * BERTHS.length)];
    const isBusy = !lord || BERTHS.some((one) => contest.berths[one]?.uid === lord.uid);
    if (!isBusy) setOff(server, { uid: lord.uid, team: 1, heroes: teamsOf(lord)[CONQUEST], target });
  }
}

/** What his points have brought a player can be claimed until the next contest, which sends him the rest. */
function sendUnclaimed(server: GameServer, { points }: Contest): void {
  for (const [uid, reached] of Object.entries(points)) {
    const player = isComputerPlayer(Number(uid)) ? null : server.playerByUid(Number(uid));
    if (!player) continue;
    const { claimed } = contender(player, server);
    const left = [...table('DYNASTY_AWARD').values()].filter(
      ({ id, type, integral }) => type === POINT_REWARDS && integral <= reached && !claimed.includes(id),
    );
    mailRewards({ server, player }, { [translate('The Three Rings')]: left.map(({ rewards }) => rewards) });
  }
}

/** All teams are free again; those who see the berths see the winners there until the next time. */
function finish(server: GameServer): void {
  const contest = contestOf(server);
  for (const team of [...Object.values(contest.berths), ...contest.walkers]) if (team) rest(server, team, 0);
  contest.berths = {};
  contest.walkers = [];
  const board = ranking(server);
  rankLogs(server)[contest.plan] = board
    .slice(0, BERTHS.length)
    .map(([uid, points], i) => {
      const { name, icon } = profileOf(server.playerByUid(uid)!);
      return [uid, name, icon, points, i + 1].join();
    })
    .join(';');
  board.forEach(([uid], i) => payRankPrize(server, uid, RANK_REWARDS, translate('Three Rings'), i + 1));
}
