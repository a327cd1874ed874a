import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import type { Messages } from '../../generated/proto/messages';
import type { Reply } from '../../proto/Proto';
import {
  type RankEntry,
  type ActArenaTargetData,
  type BerthDetails,
  type LimitArenaBattleTeam,
  readBerth,
  readBattleTeam,
  readWinners,
} from './limitArenaRecords';
import { ArenaStatus, fatigue, healthPercent, restLeft, statusOf, type TeamStatus } from './limitArenaRules';
import { claimableFirst, type PointReward, pointRewards, RewardState } from './limitArenaRewards';

/** One of the player's teams: its heroes, and the times that tell what it is doing (see `statusOf`). */
interface LimitTeam {
  heros: string[];
  times: number[];
}

/**
 * The contest in which teams take and hold three berths: the holders, the ranking, and the player's three teams and
 * rewards. A berth is called "A", "B" or "C" (`target`).
 *
 * `LimitTimeArenaLogic` receives the messages. The functions `init…` only store them: `init` everything at once, the
 * others one berth, team or ranking when it has changed.
 */
export class LimitTimeArenaData {
  private static _inst: LimitTimeArenaData | null = null;

  static get inst(): LimitTimeArenaData {
    return (LimitTimeArenaData._inst ??= new LimitTimeArenaData());
  }

  m_status = ArenaStatus.CLOSED;

  // The player's own result

  /** His points now. His rewards depend on them. */
  m_point = 0;
  /** Ids of the rewards that he has claimed for his points. */
  m_pointArr: number[] = [];
  /** His place and his points (not his power) in the ranking as it was last received; place 0 for none. */
  m_rank = 0;
  m_rankPower = 0;

  // The contest

  /** The ranking by place. After a contest, its winners stay here until the server sends the next ranking. */
  m_rankData = new Map<number, RankEntry>();
  /** The holders of the berths, by the berth's letter. */
  m_targetList = new Map<string, ActArenaTargetData>();
  /** The winners of the last contest by place. Between two contests, the first of them stands at berth "A", and so on. */
  m_lastTargetList = new Map<number, ActArenaTargetData>();
  /** Heroes and reports of the berths that the player has looked at. */
  details = new Map<string, BerthDetails>();

  // Teams

  /** The player's own teams, from 0 to 2. */
  MapHero: Record<number, LimitTeam> = {};
  /** All players' teams that are on their way to a berth, by `keyId`. Despite the name, these are not battles. */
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

  /** Stores the player's points, rewards and place. */
  private initOwnResult({ point, selfAwards, rank }: Messages['ProtoActivity.ActArenaMyC']): void {
    this.m_point = this.m_rankPower = point;
    this.m_pointArr = selfAwards;
    // Some servers send the player's place only with the ranking. Without it, the last known place is kept, but before
    // a contest the player has no place.
    const lastKnownRank = this.m_status === ArenaStatus.PREPARING ? 0 : this.m_rank;
    this.m_rank = rank || lastKnownRank;
  }

  /** Stores one of the player's three teams: its heroes, and what it is doing. */
  initGroup({ teamId, teamstr, times }: Messages['ProtoActivity.ActArenaMyGroupC']): void {
    this.MapHero[teamId - 1] = { heros: splitList(teamstr), times: times.map(num) };
  }

  /** Stores who holds a berth (a position to take and hold). */
  initTargetInfo(berth: Messages['ProtoActivity.ActArenaTargetC']): void {
    if (berth.target) this.m_targetList.set(berth.target, readBerth(berth));
  }

  /** Stores a team that is on its way to a berth. */
  initBattleTeam(wire: Messages['ProtoActivity.ActArenaAtkGroupC']): void {
    const team = readBattleTeam(wire);
    this.LimitArenaBattleInfo.set(team.keyId, team);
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

  /** Stores the winners of the last contest, which the server has sent as one text. */
  initLastTargetInfo(log: string): void {
    this.m_lastTargetList.clear();
    for (const { entry, berth } of readWinners(log)) {
      this.m_rankData.set(entry.rank, entry);
      this.m_lastTargetList.set(entry.rank, berth);
    }
  }

  /** A place of the ranking. If no player has it yet, its name says so. */
  getRankData(rank: number): RankEntry {
    const vacantPlace = { rank, name: TemplateReader.getLanguageById(Text.NONE_YET), power: 0, playerUid: 0 };
    return this.m_rankData.get(rank) ?? vacantPlace;
  }

  // Teams and berths

  /** What one of the player's teams is doing now. */
  getStatusTypeByLimitTimeArena(team: LimitTeam | undefined): TeamStatus {
    return statusOf(team?.heros ?? [], team?.times ?? [], numberSetting(Setting.LIMIT_ARENA_REST), CharData.time);
  }

  /** Seconds for which one of the player's teams must still rest. */
  restLeft(team: LimitTeam): number {
    return restLeft(team.times, numberSetting(Setting.LIMIT_ARENA_REST), CharData.time);
  }

  /** Seconds since the holder took his berth. */
  heldSeconds({ winTime }: ActArenaTargetData): number {
    return winTime ? Math.max(0, Math.floor(CharData.time - winTime / 1000)) : 0;
  }

  /** How tired the holder of a berth is. The more tired he is, the less damage his team does. */
  getPLZByData(berth: ActArenaTargetData): number {
    const spans = TemplateReader.getGameConfig(Setting.FATIGUE_SPANS);
    const tiringWins = berth.winCount - berth.easyWins;
    return fatigue(tiringWins, numberSetting(Setting.FATIGUE_PER_WIN), this.heldSeconds(berth), spans);
  }

  /** Average health of a team in per cent, from the field `hps` of its berth. */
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
