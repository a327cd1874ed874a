import { getDataByDefineID } from '../activity/heldActivities';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { nextPrice } from '../core/nextPrice';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { BOSS_KEY } from '../fieldmap/rules';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { BOSS_KINDS, BossActivityID, PLACES_SENT, rankReward, topBar } from './boss/bossRules';

type Wire<K extends string> = K extends keyof Messages ? Messages[K] : never;
type Killer = Wire<'ProtoWorldBoss.WinPlayer'>;
type ChatLine = Wire<'ProtoWorldBoss.BulletChat'>;
type WireBox = Wire<'ProtoWorldBoss.RandomReward'>;
type Report = Reply<'ProtoWorldBoss_WorldBossAttackReq'>;

export enum BossState {
  WAITS,
  FIGHTS,
  OVER,
  CLOSED,
}

/** State of the boss fight, which all players of the server share. */
export class WorldBossInfo {
  bossId = 1001;
  minHp = 100;
  maxHp = 100;
  /** Id of the hero whose animated picture the boss has. */
  heroId = 30001;
  winPlayerany: Killer | null = null;
  bulletChat: ChatLine[] = [];
  buffCount = 0;
  /** Time from which the player may attack again; 0 before his first attack. */
  reviveTime = 0;
  reviveCount = 0;
  /** Ids of the claimed damage rewards. */
  damageRewardMap = new Set<number>();
}

/** A player in the damage ranking. */
export interface WorldBossRankAward {
  playerUid: number;
  name: string;
  headFrame: string;
  /** Rank, from 1. */
  rank: number;
  damage: number;
  factionUid: number;
  actRewardStr: string;
}

/** The latest attack of a player. */
export interface WorldBossBattleTeam {
  playerUid: number;
  name: string;
  heroId: number;
  /** Time from which this player may attack again. */
  time: number;
  win: boolean;
  bossDamage: number;
  headFrame: string;
}

export interface WorldBossBoxReward {
  playerUid: number;
  name: string;
  headFrame: string;
  factionUid: number;
  time: number;
  reward: string;
  rewardArr: string[];
}

interface HpBar {
  BarL: string;
  BarBgL: string;
  /** Number of full health bars below the one that is shown. */
  hpNum: number;
  latticeHp: number;
  latticeHpMin: number;
}

const BOSS_TREASURE_STATE_ID = 2;
const TREASURE_MAP = 0;
const WORLD_BOSS_EVENT_ID = 2;
const FIELD_BOSS_DAYS_SETTING = 918004;
const SKILLS = [100040, 100050, 100060];
const FIELD_BUFF = 2002;
const bar = (index: number) => `ui://AcEvent/bar_${index}`;
const NO_BAR: HpBar = { BarL: '', BarBgL: '', hpNum: 0, latticeHp: 0, latticeHpMin: 0 };

/** Data about the boss that all players of the server fight together. */
export class WorldBossData {
  private static _inst: WorldBossData | null = null;

  static get inst(): WorldBossData {
    return (WorldBossData._inst ??= new WorldBossData());
  }

  static readonly WMAPBoss = BossActivityID.WMAPBoss;
  static readonly RMAPBoss = BossActivityID.RMAPBoss;

  worldBossInfo: WorldBossInfo | null = null;
  readonly worldBossRankAwardMap = new Map<number, WorldBossRankAward>();
  /** Ranking, sorted by damage. */
  worldBossRankAward: WorldBossRankAward[] = [];
  MyRankAwardData: WorldBossRankAward | null = null;
  /** The player's own rank in the last ranking from the server. */
  private serverRank = 0;
  readonly worldBossBattleInfo = new Map<number, WorldBossBattleTeam>();
  /** Reward boxes that players have opened, the latest first. */
  worldBossBoxReward: WorldBossBoxReward[] = [];
  MyBoxReward: WorldBossBoxReward | null = null;
  /** Not 0 if the player has claimed the box of the server's first day. */
  isRecvBox = 0;
  MyAutoResurre = true;
  MyAutoBuy = false;

  // Seconds of each phase of an attack: run to the boss, strike, fall.
  readonly Hero_Move_Time = numberSetting(Setting.BOSS_APPROACH);
  readonly Hero_Atk_Time = numberSetting(Setting.BOSS_BLOWS);
  readonly Hero_Death_Time = numberSetting(Setting.BOSS_FALL);
  readonly Hero_Total_Time = this.Hero_Move_Time + this.Hero_Atk_Time + this.Hero_Death_Time;
  readonly ResurrectionTime = numberSetting(Setting.BOSS_REVIVAL_PAUSE);
  readonly CostArr = splitList(TemplateReader.getGameConfig(Setting.BOSS_REVIVAL_PRICES));
  /** Attributes that each purchased buff raises, in hundredths of a percent. */
  readonly BuffDaraMap = new Map<BossActivityID, [attribute: string, value: number][]>([
    [
      BossActivityID.WMAPBoss,
      SKILLS.map((skill): [string, number] => {
        const [attribute = '', value = 0] = ManageBasis.classes.HeroData.getSkillAttributes(skill, 1);
        return [String(attribute), Number(value)];
      }),
    ],
    [BossActivityID.RMAPBoss, fieldBuff()],
  ]);

  receiveLogin(): void {}

  clearData(): void {
    this.worldBossInfo = null;
    this.clearFight();
    this.MyBoxReward = null;
    this.resetRevival();
  }

  private clearFight(): void {
    this.worldBossRankAwardMap.clear();
    this.worldBossRankAward = [];
    this.worldBossBattleInfo.clear();
    this.MyRankAwardData = null;
    this.serverRank = 0;
  }

  private resetRevival(): void {
    this.MyAutoBuy = false;
    this.MyAutoResurre = true;
  }

  // The current boss, and the state of the fight

  get worldBossOpenId(): BossActivityID {
    for (const id of [BossActivityID.RMAPBoss, BossActivityID.WMAPBoss]) if (getDataByDefineID(id)) return id;
    const isOnLand = TemplateReader.getGameConfig(FIELD_BOSS_DAYS_SETTING).includes(
      String(TimeUtil.getTimeDay2(CharData.time)),
    );
    return isOnLand ? BossActivityID.RMAPBoss : BossActivityID.WMAPBoss;
  }

  private get march() {
    return ManageBasis.classes.ResouMapData.getMarchingDataByUid(BOSS_KEY, TREASURE_MAP);
  }

  get worldBossStatuInfo(): { state: BossState; time: number } {
    const id = this.worldBossOpenId;
    const activity = getDataByDefineID(id);
    if (!activity) return { state: BossState.CLOSED, time: 0 };
    const { status, startTime, endTime, temActivityDefine } = activity;
    if (id === BossActivityID.WMAPBoss) {
      const end = startTime + Number(temActivityDefine.param);
      if (!status) return { state: BossState.WAITS, time: startTime };
      if (CharData.time < end && !this.worldBossInfo?.winPlayerany) return { state: BossState.FIGHTS, time: end };
      this.resetRevival();
      return { state: BossState.OVER, time: endTime };
    }
    const { march } = this;
    if (!status && march) return { state: BossState.WAITS, time: startTime };
    const palace = ManageBasis.classes.PalaceData.inst;
    if (palace.TreasureState2(BOSS_TREASURE_STATE_ID))
      return { state: BossState.OVER, time: palace.TreasureInfoMap.get(BOSS_TREASURE_STATE_ID)?.EndTime ?? 0 };
    if (march) return { state: BossState.FIGHTS, time: march.estimateTime };
    return { state: CharData.RMapStatus ? BossState.CLOSED : BossState.FIGHTS, time: 0 };
  }

  /** On the day on which the server was opened, players can claim a reward box until shortly before the boss comes. */
  isFirstServerDayDay(): boolean {
    const hour = Number(
      TemplateReader.getTemplateById(TemplateReader.EVENT, WORLD_BOSS_EVENT_ID)?.openTime.split(' ')[2],
    );
    const opened = CharData.OpenSeverTimeStamp;
    const end = TimeUtil.getTodayTimeStamp(hour, 0, 0) - numberSetting(Setting.BOSS_FIRST_BOX);
    return opened < end && TimeUtil.isSameDay(end, opened) && CharData.time < end;
  }

  /** Pictures and values of the top health bar. A boss may have several bars on top of one another. */
  getBossHpBar(percent: number, bars = this.bars): HpBar {
    if (!bars) return NO_BAR;
    const { hpNum, latticeHp, latticeHpMin } = topBar(percent, bars);
    const above = (index: number) => bar(4 - ((index - 1) % 4));
    const [BarL, BarBgL] =
      hpNum < 0
        ? ['', '']
        : hpNum === 0
          ? [bar(5), '']
          : hpNum === 1
            ? [bar(4), bar(5)]
            : [above(hpNum), above(hpNum - 1)];
    return { BarL, BarBgL, hpNum, latticeHp, latticeHpMin };
  }

  /** Rewards for the player who kills the boss. */
  get killRewards(): string {
    const table = this.worldBossOpenId === BossActivityID.RMAPBoss ? TemplateReader.HLBOSS : TemplateReader.BOSS;
    const row = TemplateReader.getTemplateById(table, this.worldBossInfo?.bossId);
    return ComFunConfig.StringToArray(row?.killRewards).join();
  }

  private get bars(): number {
    const { worldBossInfo, march } = this;
    if (this.worldBossOpenId === BossActivityID.RMAPBoss)
      return (march && TemplateReader.getTemplateById(TemplateReader.HLBOSS, march.escortQuality)?.hpNum) || 0;
    return (worldBossInfo && TemplateReader.getTemplateById(TemplateReader.BOSS, worldBossInfo.bossId)?.hpNum) || 0;
  }

  // Storing data from the server

  setWorldBossInfo(reply: Reply<'ProtoWorldBoss_WorldBossInitReq'>): void {
    const info = (this.worldBossInfo ??= new WorldBossInfo());
    const { bossId, minHp, maxHp, heroId } = new WorldBossInfo();
    const bossRecord = reply.worldBossInfo;
    Object.assign(
      info,
      bossRecord
        ? {
            bossId: bossRecord.bossId,
            minHp: num(bossRecord.surplusHp),
            maxHp: num(bossRecord.hpTotal),
            heroId: bossRecord.heroId,
          }
        : { bossId, minHp, maxHp, heroId },
    );
    info.winPlayerany = reply.winPlayer ?? null;
    info.bulletChat = reply.bulletChat;
    if (reply.sign) {
      info.buffCount = reply.num;
      info.reviveTime = num(reply.reviveTime);
      info.reviveCount = reply.reviveCount;
      info.damageRewardMap = new Set(splitList(reply.damageReward).map(Number));
    }
    const { state } = this.worldBossStatuInfo;
    if (state >= BossState.OVER) this.resetRevival();
    if (state === BossState.CLOSED) {
      info.damageRewardMap.clear();
      info.buffCount = info.reviveCount = info.reviveTime = 0;
      this.clearFight();
    }
    this.setBoxes(reply.randomReward);
  }

  setBossFirstDayInfo({ receive, randomReward }: Reply<'ProtoWorldBoss_WorldBossFirstDayInfoReq'>): void {
    this.isRecvBox = receive;
    this.setBoxes(randomReward);
  }

  private setBoxes(boxes: readonly WireBox[]): void {
    this.worldBossBoxReward = boxes.map(boxOf).sort((a, b) => b.time - a.time);
    this.MyBoxReward = this.worldBossBoxReward.find(({ playerUid }) => playerUid === CharData.playerUid) ?? null;
  }

  setRankAward({ rankReward: rows }: Reply<'ProtoWorldBoss_WorldBossRankAwardReq'>): void {
    this.MyRankAwardData = null;
    this.serverRank = rows.find(({ playerUid }) => num(playerUid) === CharData.playerUid)?.rank ?? 0;
    this.worldBossRankAwardMap.clear();
    for (const { playerUid, name, headFrame, damage, factionUid, actRewardStr } of rows)
      this.setRow({ playerUid: num(playerUid), name, headFrame, damage: num(damage), factionUid, actRewardStr });
    this.RankAwardUpData();
  }

  private setRow(row: Omit<WorldBossRankAward, 'rank'>): void {
    const existing = this.worldBossRankAwardMap.get(row.playerUid);
    const entry = existing ? Object.assign(existing, row) : { ...row, rank: 0 };
    this.worldBossRankAwardMap.set(row.playerUid, entry);
    if (row.playerUid === CharData.playerUid) this.MyRankAwardData = entry;
  }

  RankAwardUpData(): void {
    this.worldBossRankAward = [...this.worldBossRankAwardMap.values()].sort(
      (a, b) => b.damage - a.damage || a.playerUid - b.playerUid,
    );
    this.worldBossRankAward.forEach((row, i) => (row.rank = i + 1));
    // The client knows only the highest ranks. A player below them is shown no higher than the rank that the server has
    // sent.
    const ownEntry = this.MyRankAwardData;
    if (ownEntry && ownEntry.rank > PLACES_SENT) ownEntry.rank = Math.max(ownEntry.rank, this.serverRank);
  }

  setBossBattle(report: Report): void {
    const { name, heroId, win, headFrame, factionUid, actRewardStr } = report;
    const playerUid = num(report.playerUid);
    const time = num(report.time);
    const info = this.worldBossInfo;
    this.worldBossBattleInfo.set(playerUid, {
      playerUid,
      name,
      heroId,
      time,
      win,
      headFrame,
      bossDamage: num(report.bossDamage),
    });
    // Reports may arrive in the wrong order. The boss only loses health, so the lower value is the newer one.
    if (info) info.minHp = Math.min(info.minHp, num(report.bossHp));
    if (info && playerUid === CharData.playerUid) info.reviveTime = time;
    this.setRow({ playerUid, name, headFrame, factionUid, actRewardStr, damage: num(report.totalDamage) });
    this.RankAwardUpData();
  }

  setBossBuff({ num: count }: Reply<'ProtoWorldBoss_WorldBossBugBuffReq'>): void {
    if (this.worldBossInfo) this.worldBossInfo.buffCount = count;
  }

  setGetReward({ reward }: Reply<'ProtoWorldBoss_WorldBossGetRewardReq'>): void {
    const sums = new Map<string, number>();
    for (const id of splitList(reward).map(Number)) {
      const row = TemplateReader.getTemplateById(TemplateReader.BOSSDAMAGE, id);
      if (!row) continue;
      this.worldBossInfo?.damageRewardMap.add(id);
      for (const piece of splitList(row.rewards)) {
        const [type, item, count] = piece.split(':');
        const key = `${type}:${item}`;
        sums.set(key, (sums.get(key) ?? 0) + Number(count));
      }
    }
    showRewards([...sums].map(([key, count]) => `${key}:${count}`));
  }

  /** Adds a box that a player has opened. Returns true if it is the player's own box. */
  setGetBossBoxReward(reply: Reply<'ProtoWorldBoss_WorldBossGetRandomRewardReq'>): boolean {
    const box = boxOf(reply);
    this.worldBossBoxReward = [box, ...this.worldBossBoxReward].sort((a, b) => b.time - a.time);
    const isOwn = box.playerUid === CharData.playerUid;
    if (isOwn) this.MyBoxReward = box;
    return isOwn;
  }

  // Rewards, prices and red dots

  static getRankAward(rank: number, withActivityExtra = false): string {
    const rows = TemplateReader.getTemplateArray(TemplateReader.RANK_AWARD).filter(
      ({ type }) => type === GameDataConfig.RANK_AWARD_TYPE_3,
    );
    const reward = rankReward(rows, rank, CharData.worldLv);
    const extra =
      withActivityExtra && WorldBossData.inst.worldBossRankAward.find((row) => row.rank === rank)?.actRewardStr;
    return reward && extra ? `${reward},${extra}` : reward;
  }

  get BossDamageTMArr(): RowOf<typeof TemplateReader.BOSSDAMAGE>[] {
    const kind = BOSS_KINDS[this.worldBossOpenId];
    return TemplateReader.getTemplateArray(TemplateReader.BOSSDAMAGE).filter(({ type }) => type === kind);
  }

  IsGetDamageRewards(): boolean {
    const { worldBossInfo: info, MyRankAwardData: own } = this;
    if (!info || !own || this.worldBossStatuInfo.state === BossState.CLOSED) return false;
    return this.BossDamageTMArr.some(({ id, damage }) => !info.damageRewardMap.has(id) && damage <= own.damage);
  }

  /** Price of the next revival. */
  getGoldCount(): number {
    return Number(nextPrice(this.CostArr, this.worldBossInfo?.reviveCount ?? 0));
  }

  /** Whether the boss `id` needs a red dot; without an id, whether any boss needs one. */
  isShowRedPoint(id?: BossActivityID): boolean {
    if (id === undefined)
      return this.isShowRedPoint(BossActivityID.WMAPBoss) || this.isShowRedPoint(BossActivityID.RMAPBoss);
    const isCurrent = this.worldBossOpenId === id;
    const isFought = isCurrent && this.worldBossStatuInfo.state === BossState.FIGHTS;
    if (id === BossActivityID.RMAPBoss) return isFought && FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_BOSS);
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.WORLD_BOSS)) return false;
    return (!this.isRecvBox && this.isFirstServerDayDay()) || isFought || (isCurrent && this.IsGetDamageRewards());
  }
}

function fieldBuff(): [string, number][] {
  const row = TemplateReader.getTemplateById(TemplateReader.HBUFF, FIELD_BUFF);
  return [...splitList(row?.prop), ...splitList(row?.props)].map((piece) => {
    const [attribute, value] = piece.split('_');
    return [attribute, Number(value)];
  });
}

const boxOf = ({ playerUid, name, headFrame, factionUid, time, reward }: WireBox): WorldBossBoxReward => ({
  playerUid: num(playerUid),
  name,
  headFrame,
  factionUid,
  time: num(time),
  reward,
  rewardArr: splitList(reward),
});
