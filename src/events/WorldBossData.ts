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
import { ActivityInfo } from '../activity/ActivityInfo';
import { EventTab } from '../core/panelTabs';

// Data about the boss whom all players of the server fight together. There are two bosses, who come on different days
// of the week. One is fought in his own window (`WMAPBoss`), the other one marches across the field map (`RMAPBoss`).
//
// The server reports each attack of any player. It lowers the health of the boss and raises the player's total damage,
// which decides his place in the ranking. From certain amounts of damage on, the player can also claim damage rewards.
// After an attack, his team cannot attack again until `reviveTime`, unless he pays for its revival.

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

interface BossPhase {
  state: BossState;
  time: number;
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
const FIELD_BOSS_DAYS_SETTING = 918004;
const SKILLS = [100040, 100050, 100060];
const FIELD_BUFF = 2002;
const BAR_COLOURS = 4;
const LOWEST_BAR = 5;
const NO_BAR: HpBar = { BarL: '', BarBgL: '', hpNum: 0, latticeHp: 0, latticeHpMin: 0 };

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

  /** Restores the standard choices: the team revives automatically, but only without payment. */
  private resetRevival(): void {
    this.MyAutoBuy = false;
    this.MyAutoResurre = true;
  }

  // The current boss, and the state of the fight

  /** The boss that is announced or fought. If there is none, the boss who comes on this day of the week. */
  get worldBossOpenId(): BossActivityID {
    for (const id of [BossActivityID.RMAPBoss, BossActivityID.WMAPBoss]) if (getDataByDefineID(id)) return id;
    const fieldBossDays = TemplateReader.getGameConfig(FIELD_BOSS_DAYS_SETTING);
    const isFieldBossDay = fieldBossDays.includes(String(TimeUtil.getTimeDay2(CharData.time)));
    return isFieldBossDay ? BossActivityID.RMAPBoss : BossActivityID.WMAPBoss;
  }

  private get march() {
    return ManageBasis.classes.ResouMapData.getMarchingDataByUid(BOSS_KEY, TREASURE_MAP);
  }

  /** State of the current boss, and the time at which it changes next; 0 if that time is unknown. */
  get worldBossStatuInfo(): BossPhase {
    const id = this.worldBossOpenId;
    const activity = getDataByDefineID(id);
    if (!activity) return { state: BossState.CLOSED, time: 0 };
    return id === BossActivityID.WMAPBoss ? this.windowBossPhase(activity) : this.fieldBossPhase(activity);
  }

  /**
   * State of the boss who is fought in his own window: until he is dead, but only for a limited time. Once the fight is
   * over, this also resets the player's choices for revivals.
   */
  private windowBossPhase({ status, startTime, endTime, temActivityDefine }: ActivityInfo): BossPhase {
    const hasBegun = !!status;
    if (!hasBegun) return { state: BossState.WAITS, time: startTime };
    const fightEnd = startTime + Number(temActivityDefine.param);
    const isDead = !!this.worldBossInfo?.winPlayerany;
    if (CharData.time < fightEnd && !isDead) return { state: BossState.FIGHTS, time: fightEnd };
    this.resetRevival();
    return { state: BossState.OVER, time: endTime };
  }

  /**
   * State of the boss on the field map, and the `time` at which this state ends (0 if unknown). The boss marches there
   * from some minutes before the fight until he is beaten or the time is up. A beaten boss leaves a treasure.
   */
  private fieldBossPhase({ status, startTime }: ActivityInfo): BossPhase {
    const { march } = this;
    const hasFightBegun = !!status;
    if (march && !hasFightBegun) return { state: BossState.WAITS, time: startTime };
    const palace = ManageBasis.classes.PalaceData.inst;
    const isTreasureThere = palace.TreasureState2(BOSS_TREASURE_STATE_ID);
    if (isTreasureThere)
      return { state: BossState.OVER, time: palace.TreasureInfoMap.get(BOSS_TREASURE_STATE_ID)?.EndTime ?? 0 };
    if (march) return { state: BossState.FIGHTS, time: march.estimateTime };
    // During maintenance of the map all marches are missing, although the fight is not over.
    const isMapUnderMaintenance = !CharData.RMapStatus;
    return { state: isMapUnderMaintenance ? BossState.FIGHTS : BossState.CLOSED, time: 0 };
  }

  /** On the day on which the server was opened, players can claim a reward box until shortly before the boss comes. */
  isFirstServerDayDay(): boolean {
    // Format: "second minute hour …".
    const bossHour = Number(
      TemplateReader.getTemplateById(TemplateReader.EVENT, EventTab.WORLD_BOSS)?.openTime.split(' ')[2],
    );
    const secondsBeforeBoss = numberSetting(Setting.BOSS_FIRST_BOX);
    const claimsEnd = TimeUtil.getTodayTimeStamp(bossHour, 0, 0) - secondsBeforeBoss;
    const serverOpened = CharData.OpenSeverTimeStamp;
    const isOpeningDay = TimeUtil.isSameDay(claimsEnd, serverOpened);
    const wasOpenedInTime = serverOpened < claimsEnd;
    return isOpeningDay && wasOpenedInTime && CharData.time < claimsEnd;
  }

  /**
   * Pictures and values of the top health bar. A boss may have several bars on top of one another: behind the top one,
   * the next one is seen.
   */
  getBossHpBar(percent: number, bars = this.bars): HpBar {
    if (!bars) return NO_BAR;
    const top = topBar(percent, bars);
    const { hpNum: barsBelow } = top;
    // -1 for a dead boss.
    const isAlive = barsBelow >= 0;
    const hasNextBar = barsBelow > 0;
    return {
      ...top,
      BarL: isAlive ? barPicture(barsBelow) : '',
      BarBgL: hasNextBar ? barPicture(barsBelow - 1) : '',
    };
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

  /** Stores the state of the fight. */
  setWorldBossInfo(reply: Reply<'ProtoWorldBoss_WorldBossInitReq'>): void {
    const info = (this.worldBossInfo ??= new WorldBossInfo());
    Object.assign(info, bossValues(reply.worldBossInfo));
    info.winPlayerany = reply.winPlayer ?? null;
    info.bulletChat = reply.bulletChat;
    // Messages to all players contain nothing about the player himself.
    const hasPlayerData = reply.sign;
    if (hasPlayerData) {
      info.buffCount = reply.num;
      info.reviveTime = num(reply.reviveTime);
      info.reviveCount = reply.reviveCount;
      info.damageRewardMap = new Set(splitList(reply.damageReward).map(Number));
    }
    this.clearEndedFight(info);
    this.setBoxes(reply.randomReward);
  }

  /** The player's choices for revivals end with the fight. His rewards and buffs stay until the event is closed. */
  private clearEndedFight(info: WorldBossInfo): void {
    const { state } = this.worldBossStatuInfo;
    if (state >= BossState.OVER) this.resetRevival();
    if (state !== BossState.CLOSED) return;
    info.damageRewardMap.clear();
    info.buffCount = info.reviveCount = info.reviveTime = 0;
    this.clearFight();
  }

  setBossFirstDayInfo({ receive, randomReward }: Reply<'ProtoWorldBoss_WorldBossFirstDayInfoReq'>): void {
    this.isRecvBox = receive;
    this.setBoxes(randomReward);
  }

  private setBoxes(boxes: readonly WireBox[]): void {
    this.worldBossBoxReward = boxes.map(boxOf).sort((a, b) => b.time - a.time);
    this.MyBoxReward = this.worldBossBoxReward.find(({ playerUid }) => playerUid === CharData.playerUid) ?? null;
  }

  /** Stores the damage ranking from the server. */
  setRankAward({ rankReward: rows }: Reply<'ProtoWorldBoss_WorldBossRankAwardReq'>): void {
    this.MyRankAwardData = null;
    this.serverRank = rows.find(({ playerUid }) => num(playerUid) === CharData.playerUid)?.rank ?? 0;
    this.worldBossRankAwardMap.clear();
    for (const { playerUid, name, headFrame, damage, factionUid, actRewardStr } of rows)
      this.setRow({ playerUid: num(playerUid), name, headFrame, damage: num(damage), factionUid, actRewardStr });
    this.RankAwardUpData();
  }

  /** Adds a player to the damage ranking, or updates him. His rank is calculated by `RankAwardUpData`. */
  private setRow(row: Omit<WorldBossRankAward, 'rank'>): void {
    const existing = this.worldBossRankAwardMap.get(row.playerUid);
    const entry = existing ? Object.assign(existing, row) : { ...row, rank: 0 };
    this.worldBossRankAwardMap.set(row.playerUid, entry);
    if (row.playerUid === CharData.playerUid) this.MyRankAwardData = entry;
  }

  /** Sorts the damage ranking and numbers its ranks. */
  RankAwardUpData(): void {
    this.worldBossRankAward = [...this.worldBossRankAwardMap.values()].sort(
      (a, b) => b.damage - a.damage || a.playerUid - b.playerUid,
    );
    this.worldBossRankAward.forEach((row, i) => (row.rank = i + 1));
    this.correctOwnRank();
  }

  /**
   * The server sends only the first `PLACES_SENT` players and the player himself. If he is not among the first, others
   * are missing above him in the list. His rank is then at least the one that the server has sent.
   */
  private correctOwnRank(): void {
    const ownEntry = this.MyRankAwardData;
    const isBelowFirst = !!ownEntry && ownEntry.rank > PLACES_SENT;
    if (isBelowFirst) ownEntry.rank = Math.max(ownEntry.rank, this.serverRank);
  }

  /** Stores an attack of any player: his last damage, the health of the boss, and the player's total in the ranking. */
  setBossBattle(report: Report): void {
    const { name, heroId, win, headFrame, factionUid, actRewardStr } = report;
    const playerUid = num(report.playerUid);
    // The time at which the attacker's hero revives.
    const time = num(report.time);
    const bossDamage = num(report.bossDamage);
    const info = this.worldBossInfo;
    this.worldBossBattleInfo.set(playerUid, { playerUid, name, heroId, time, win, headFrame, bossDamage });
    // Reports may arrive in the wrong order. The boss only loses health, so the lower value is the newer one.
    if (info) info.minHp = Math.min(info.minHp, num(report.bossHp));
    if (info && playerUid === CharData.playerUid) info.reviveTime = time;
    this.setRow({ playerUid, name, headFrame, factionUid, actRewardStr, damage: num(report.totalDamage) });
    // Sorts the ranking again.
    this.RankAwardUpData();
  }

  setBossBuff({ num: count }: Reply<'ProtoWorldBoss_WorldBossBugBuffReq'>): void {
    if (this.worldBossInfo) this.worldBossInfo.buffCount = count;
  }

  /** Marks damage rewards as claimed and shows what they contain together. `reward` lists their ids. */
  setGetReward({ reward: claimedIds }: Reply<'ProtoWorldBoss_WorldBossGetRewardReq'>): void {
    const counts = new Map<string, number>();
    for (const id of splitList(claimedIds).map(Number)) {
      const row = TemplateReader.getTemplateById(TemplateReader.BOSSDAMAGE, id);
      if (!row) continue;
      this.worldBossInfo?.damageRewardMap.add(id);
      for (const entry of splitList(row.rewards)) {
        const [type, itemId, count] = entry.split(':');
        const item = `${type}:${itemId}`;
        counts.set(item, (counts.get(item) ?? 0) + Number(count));
      }
    }
    showRewards([...counts].map(([item, count]) => `${item}:${count}`));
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

  /** Reward for a rank, on request with what other activities add for the player who holds the rank. */
  static getRankAward(rank: number, withActivityExtra = false): string {
    const rows = TemplateReader.getTemplateArray(TemplateReader.RANK_AWARD).filter(
      ({ type }) => type === GameDataConfig.RANK_AWARD_TYPE_3,
    );
    const reward = rankReward(rows, rank, CharData.worldLv);
    if (!withActivityExtra) return reward;
    const extra = WorldBossData.inst.worldBossRankAward.find((row) => row.rank === rank)?.actRewardStr;
    return reward && extra ? `${reward},${extra}` : reward;
  }

  get BossDamageTMArr(): RowOf<typeof TemplateReader.BOSSDAMAGE>[] {
    const kind = BOSS_KINDS[this.worldBossOpenId];
    return TemplateReader.getTemplateArray(TemplateReader.BOSSDAMAGE).filter(({ type }) => type === kind);
  }

  /** Whether the player can claim a reward for his damage. */
  IsGetDamageRewards(): boolean {
    const { worldBossInfo: info, MyRankAwardData: ownEntry } = this;
    if (!info || !ownEntry || this.worldBossStatuInfo.state === BossState.CLOSED) return false;
    return this.BossDamageTMArr.some(({ id, damage }) => !info.damageRewardMap.has(id) && damage <= ownEntry.damage);
  }

  /** Price of the next revival. */
  getGoldCount(): number {
    return Number(nextPrice(this.CostArr, this.worldBossInfo?.reviveCount ?? 0));
  }

  /** Whether the boss `id` needs a red dot; without an id, whether any boss needs one. */
  isShowRedPoint(id?: BossActivityID): boolean {
    if (id === undefined) return this.needsWindowBossDot() || this.needsFieldBossDot();
    return id === BossActivityID.RMAPBoss ? this.needsFieldBossDot() : this.needsWindowBossDot();
  }

  private isFought(id: BossActivityID): boolean {
    return this.worldBossOpenId === id && this.worldBossStatuInfo.state === BossState.FIGHTS;
  }

  /** The boss on the field map has a red dot while he is fought. */
  private needsFieldBossDot(): boolean {
    return this.isFought(BossActivityID.RMAPBoss) && FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_BOSS);
  }

  /** The boss with his own window has a red dot while he is fought, or while the player can claim something there. */
  private needsWindowBossDot(): boolean {
    const isFought = this.isFought(BossActivityID.WMAPBoss);
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.WORLD_BOSS)) return false;
    // On the server's first day, there is a box before the boss comes.
    const hasFirstDayBox = !this.isRecvBox && this.isFirstServerDayDay();
    const isCurrent = this.worldBossOpenId === BossActivityID.WMAPBoss;
    return hasFirstDayBox || isFought || (isCurrent && this.IsGetDamageRewards());
  }
}

/**
 * Picture of a health bar with `barsBelow` more bars under it. The lowest bar has its own colour, and the others repeat
 * four colours.
 */
function barPicture(barsBelow: number): string {
  const colour = barsBelow === 0 ? LOWEST_BAR : BAR_COLOURS - ((barsBelow - 1) % BAR_COLOURS);
  return `ui://AcEvent/bar_${colour}`;
}

/** The boss and his health. Without a boss, the values of a new `WorldBossInfo`. */
function bossValues(boss: Reply<'ProtoWorldBoss_WorldBossInitReq'>['worldBossInfo']) {
  if (boss) return { bossId: boss.bossId, minHp: num(boss.surplusHp), maxHp: num(boss.hpTotal), heroId: boss.heroId };
  const { bossId, minHp, maxHp, heroId } = new WorldBossInfo();
  return { bossId, minHp, maxHp, heroId };
}

/** Attributes that the purchased buff of the field map's boss raises. Format in the table: "attribute_value,…". */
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
