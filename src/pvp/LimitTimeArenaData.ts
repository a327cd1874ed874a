import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import { ArenaStatus, fatigue, healthPercent, restLeft, statusOf, type TeamStatus } from './limitArenaRules';
import type { ShownHero } from './fillHeroes';
import { claimableFirst, type PointReward, pointRewards, RewardState } from './limitArenaRewards';

/**
 * A berth and its holder. A berth is one of three positions that a team can take and hold in this contest to gain
 * points.
 */
export interface ActArenaTargetData {
  target: string;
  playerUid: number;
  name: string;
  /** Id of the hero shown at the berth; 0 if the berth is free. */
  heroTid: number;
  hps: string;
  /** Time at which the holder took the berth, in milliseconds. */
  winTime: number;
  winCount: number;
  /** Number of the victories in `winCount` that did not raise the holder's fatigue. */
  easyWins: number;
  gs: number;
  lv: number;
  factionPre: string;
  factionName: string;
}

interface BerthDetails {
  m_battlerReport: { landId: number; params: string }[];
  m_heroInfo: ShownHero[];
}

/** A team on its way to a berth. */
export interface LimitArenaBattleTeam {
  keyId: string;
  playerUid: number;
  heroId: number;
  target: string;
  from: string;
  /** Time at which the team's trip ends, in milliseconds. Despite the name, it is not the start of the trip. */
  beginTime: number;
}

/** One of the player's teams: its heroes, and the times that tell what it is doing (see `statusOf`). */
interface LimitTeam {
  heros: string[];
  times: number[];
}

interface RankEntry {
  rank: number;
  name: string;
  power: number;
  playerUid: number;
}

/** Fields of a berth that are not known of the winners of the last contest. */
const WITHOUT_BATTLES = {
  hps: '',
  winTime: 0,
  winCount: 0,
  easyWins: 0,
  gs: 0,
  lv: 0,
  factionPre: '',
  factionName: '',
};
/**
 * The contest in which teams take and hold three berths: the holders, the ranking, and the player's three teams and
 * rewards. `LimitTimeArenaLogic` receives the messages and stores them here with the functions `init…`: everything at
 * once (`init`), or one berth, team or ranking when it changes. A berth is called "A", "B" or "C" (`target`).
 */
export class LimitTimeArenaData {
  private static _inst: LimitTimeArenaData | null = null;

  static get inst(): LimitTimeArenaData {
    return (LimitTimeArenaData._inst ??= new LimitTimeArenaData());
  }

  m_status = ArenaStatus.CLOSED;
  /** The player's place in the ranking; 0 for none. */
  m_rank = 0;
  /** The player's points now. His rewards depend on them. */
  m_point = 0;
  /** His points in the ranking that was received last, which may be older. */
  m_rankPower = 0;
  /** Ids of the rewards that he has claimed. */
  m_pointArr: number[] = [];
  /** The ranking by place. Between two contests, it holds the winners of the last one. */
  m_rankData = new Map<number, RankEntry>();
  /** The berths with their present holders. */
  m_targetList = new Map<string, ActArenaTargetData>();
  /** Winners of the previous contest, by place. */
  m_lastTargetList = new Map<number, ActArenaTargetData>();
  /** Heroes and reports of the berths that the player has looked at. */
  details = new Map<string, BerthDetails>();
  /** The player's own teams, from 0 to 2. */
  MapHero: Record<number, LimitTeam> = {};
  /** All teams on their way to a berth. */
  LimitArenaBattleInfo = new Map<string, LimitArenaBattleTeam>();

  receiveLogin(): void {}

  clearData(): void {
    LimitTimeArenaData._inst = null;
  }

  /** Stores the state of the contest: the berths, the teams on their way, the ranking, and the player's own data. */
  init(reply: Reply<'ProtoActivity_ActArenaGetInfoReq'>): void {
    this.m_status = reply.status;
    for (const berth of reply.targetList) this.initTargetInfo(berth);
    for (const team of reply.myGroupList) this.initGroup(team);
    this.LimitArenaBattleInfo.clear();
    for (const team of reply.atkGroupList) this.initBattleTeam(team);
    if (reply.actArenaMyC) this.initOwnResult(reply.actArenaMyC);
    this.initRank(reply.rankList);
  }

  private initOwnResult({ point, selfAwards, rank }: Messages['ProtoActivity.ActArenaMyC']): void {
    this.m_point = this.m_rankPower = point;
    this.m_pointArr = selfAwards;
    // Some servers send the player's place only with the ranking. Without it, the last known place is kept, but before a
    // contest the player has no place.
    const lastKnownRank = this.m_status === ArenaStatus.PREPARING ? 0 : this.m_rank;
    this.m_rank = rank || lastKnownRank;
  }

  /** Stores one of the player's three teams: its heroes, and what it is doing. */
  initGroup({ teamId, teamstr, times }: Messages['ProtoActivity.ActArenaMyGroupC']): void {
    this.MapHero[teamId - 1] = { heros: splitList(teamstr), times: times.map(num) };
  }

  /** Stores who holds a berth (a position to take and hold). */
  initTargetInfo(berth: Messages['ProtoActivity.ActArenaTargetC']): void {
    if (!berth.target) return;
    this.m_targetList.set(berth.target, {
      target: berth.target,
      playerUid: num(berth.playerUid),
      name: berth.name,
      heroTid: berth.heroTid,
      hps: berth.hps,
      winTime: num(berth.winTime),
      winCount: berth.winCount,
      easyWins: berth.easyWins,
      gs: num(berth.gs),
      lv: berth.lv,
      factionPre: berth.factionPre,
      factionName: berth.factionName,
    });
  }

  /** Stores a team that is on its way to a berth. */
  initBattleTeam({ playerUid: owner, teamId, heroTid, infos }: Messages['ProtoActivity.ActArenaAtkGroupC']): void {
    const [berth = '', startingPoint = '', arrival = '0'] = infos;
    const playerUid = num(owner);
    const keyId = `${playerUid}-${teamId}`;
    this.LimitArenaBattleInfo.set(keyId, {
      keyId,
      playerUid,
      heroId: heroTid,
      target: berth,
      from: startingPoint,
      // Despite its name, `beginTime` is the time at which the team arrives.
      beginTime: Number(arrival),
    });
  }

  /** Replaces the whole ranking. */
  initRank(list: Messages['ProtoActivity.ActArenaRankC'][]): void {
    this.m_rankData = new Map();
    this.refreshSimRank(list);
  }

  /** Replaces only the places in `list`. */
  refreshSimRank(list: Messages['ProtoActivity.ActArenaRankC'][]): void {
    for (const { rank, name, point, playerUid } of list)
      this.m_rankData.set(rank, { rank, name, power: point, playerUid: num(playerUid) });
  }

  /**
   * Stores the winners of the last contest, "uid,name,hero,points,place;…". They are shown at the berths and in the
   * ranking until the next contest begins.
   */
  initLastTargetInfo(log: string): void {
    this.m_lastTargetList.clear();
    for (const winner of splitList(log, ';')) {
      const [uid, name, hero, points, place] = winner.split(',');
      const playerUid = Number(uid);
      const rank = Number(place);
      this.m_rankData.set(rank, { rank, name, power: Number(points), playerUid });
      this.m_lastTargetList.set(rank, { ...WITHOUT_BATTLES, target: place, playerUid, name, heroTid: Number(hero) });
    }
  }

  /** A place of the ranking. If no player has it yet, its name says so. */
  getRankData(rank: number): RankEntry {
    const vacantPlace = { rank, name: TemplateReader.getLanguageById(Text.NONE_YET), power: 0, playerUid: 0 };
    return this.m_rankData.get(rank) ?? vacantPlace;
  }

  // Teams and berths

  getStatusTypeByLimitTimeArena(team: LimitTeam | undefined): TeamStatus {
    return statusOf(team?.heros ?? [], team?.times ?? [], numberSetting(Setting.LIMIT_ARENA_REST), CharData.time);
  }

  restLeft(team: LimitTeam): number {
    return restLeft(team.times, numberSetting(Setting.LIMIT_ARENA_REST), CharData.time);
  }

  heldSeconds({ winTime }: ActArenaTargetData): number {
    return winTime ? Math.max(0, Math.floor(CharData.time - winTime / 1000)) : 0;
  }

  /** How tired the holder of a berth is. The more tired he is, the less damage his team does. */
  getPLZByData(berth: ActArenaTargetData): number {
    const spans = TemplateReader.getGameConfig(Setting.FATIGUE_SPANS);
    const tiringWins = berth.winCount - berth.easyWins;
    return fatigue(tiringWins, numberSetting(Setting.FATIGUE_PER_WIN), this.heldSeconds(berth), spans);
  }

  readonly getHpPointByHps = healthPercent;

  // Rewards for points

  /** All rewards for points, in the order of their table. */
  private get rewards(): PointReward[] {
    return pointRewards(this.m_point, this.m_pointArr);
  }

  /** Rewards that can be claimed come first, claimed ones last. */
  get sortedRewards(): PointReward[] {
    return claimableFirst(this.rewards);
  }

  /** The next reward that is not claimed yet; the last one if all are claimed. */
  getCanGetPiontReward(): PointReward | undefined {
    const { rewards } = this;
    return rewards.find(({ state }) => state !== RewardState.TAKEN) ?? rewards.at(-1);
  }

  /** Whether the player can claim a reward for his points. */
  getRedLimitTimeArenaRank(): boolean {
    return this.rewards.some(({ state }) => state === RewardState.READY);
  }
}
