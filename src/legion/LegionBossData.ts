import { BattleType } from '../core/BattleType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import type { Reply } from '../proto/Proto';
import { VipData } from '../shop/vip/VipData';
import { highestBox, BOXES } from './boss/bossRules';
import { LegionBossMainInfo, wholePercent } from './LegionBossMainInfo';

/** Entry in the ranking of the legions: how far a legion has got with the bosses. */
export interface LegionBossRankInfo {
  /** Index of the boss that the legion fights now. */
  instId: number;
  fUid: number;
  name: string;
  /** Health that the boss has lost, in whole percent. */
  ratio: number;
}

export interface PlayerInjury {
  photo: number;
  playerName: string;
  playerUid: number;
  dayInjury: number;
  weekInjury: number;
}

/**
 * The bosses that the legion fights this week, one after another. A boss is named by its index in `BossTMArr`
 * (`instId`, from 0). Each has four reward boxes for every member: with each quarter of its health that the boss loses,
 * the members can open one more.
 *
 * `LegionBossLogic` stores the server's replies in the static fields (`set…`). Windows and red dots ask what the player
 * can do: attack the current boss (`isCanAttack`), or open boxes (`IsOpenCollection`).
 */
export class LegionBossData {
  private static _inst: LegionBossData | null = null;
  // What the server has sent; null until then

  /** The progress of the player's legion, and the boxes that he has opened. */
  static BossMainInfo: LegionBossMainInfo | null = null;
  /** The ranking of all legions, as one list. */
  static BossRankinfoAr: LegionBossRankInfo[] | null = null;
  /** The same ranking in groups: the legions by the index of the boss that they fight now. */
  static BossRankinfoArr: Record<number, LegionBossRankInfo[]> | null = null;
  /** The members of the player's legion with the damage that they have done. */
  static PlayerInjuryRankInfo: PlayerInjury[] | null = null;

  static get inst(): LegionBossData {
    return (LegionBossData._inst ??= new LegionBossData());
  }

  /** Rows of the bosses that are shown; the position is the boss index. */
  readonly BossTMArr: TableRows['FACTION_BOSS'][] = TemplateReader.getTemplateArray(TemplateReader.FACTION_BOSS).filter(
    ({ show }) => show === 1,
  );

  receiveLogin(): void {}

  clearData(): void {
    LegionBossData.BossMainInfo = null;
    LegionBossData.BossRankinfoArr = null;
    LegionBossData.BossRankinfoAr = null;
    LegionBossData.PlayerInjuryRankInfo = null;
  }

  static setBossMianInfo(info: Reply<'ProtoFactionBoss_FactionBossGetMainInfoReq'>): void {
    LegionBossData.BossMainInfo = new LegionBossMainInfo(info);
  }

  /** Stores whether the current boss can be attacked now. */
  static setBossBattle(canBeAttacked: boolean): void {
    if (LegionBossData.BossMainInfo) LegionBossData.BossMainInfo.battle = canBeAttacked;
  }

  /** Takes over the ranking of the legions, and groups them by the boss that they fight now. */
  static setBossRankInfo({ infos }: Reply<'ProtoFactionBoss_FactionBossGetFactionBossRankInfoReq'>): void {
    const legions = infos.map(({ instId, factionUid, name, ratio }) => ({
      instId,
      fUid: factionUid,
      name,
      ratio: wholePercent(ratio),
    }));
    LegionBossData.BossRankinfoAr = legions;
    LegionBossData.BossRankinfoArr = {};
    for (const legion of legions) (LegionBossData.BossRankinfoArr[legion.instId] ??= []).push(legion);
  }

  static setInjuryRankInfo({ infos }: Reply<'ProtoFactionBoss_FactionBossGetInjuryRankInfoReq'>): void {
    LegionBossData.PlayerInjuryRankInfo = infos.map((info) => ({
      photo: info.photo,
      playerName: info.playerName,
      playerUid: num(info.playerUid),
      dayInjury: num(info.dayInjury),
      weekInjury: num(info.weekInjury),
    }));
  }

  /** Number of bosses that the legion may still kill today. */
  static RemainingkillNum(): number {
    const info = LegionBossData.BossMainInfo;
    return info ? numberSetting(Setting.BOSSES_A_DAY) - info.clearanceTimes : 0;
  }

  static IsAllBossDead(): boolean {
    const info = LegionBossData.BossMainInfo;
    if (!info) return true;
    const isLastBoss = info.instId >= LegionBossData.inst.BossTMArr.length - 1;
    return isLastBoss && info.ratio >= 100;
  }

  /** Whether the legion can still kill a boss today. */
  static canKillBoss = (): boolean => LegionBossData.RemainingkillNum() > 0 && !LegionBossData.IsAllBossDead();

  static attacksLeft = (): number => VipData.getSurplusValue(BattleType.COMBAT_TYPE_LEGION_BOSS);

  static isCanAttack(): boolean {
    return LegionBossData.attacksLeft() > 0 && LegionBossData.canKillBoss();
  }

  /** Whether the player can open a reward box of this boss (an index) now. */
  static IsOpenCollection(boss: number): boolean {
    const info = LegionBossData.BossMainInfo;
    if (!info || boss > info.instId) return false;
    const isKilled = boss < info.instId;
    const highestUnlockedBox = isKilled ? BOXES.length : highestBox(info.ratio);
    const openedBoxes = info.reward[boss];
    return BOXES.some((box) => box <= highestUnlockedBox && !openedBoxes?.[box]);
  }

  /** Whether the player can open a reward box of any boss. */
  static IsOpenOneCollection(): boolean {
    const currentBoss = LegionBossData.BossMainInfo?.instId ?? -1;
    return Array.from({ length: currentBoss + 1 }, (_, boss) => boss).some(LegionBossData.IsOpenCollection);
  }

  static IsShowRedPoint(): boolean {
    return (
      FunctionManage.inst.IsOpen(FunctionManageIdx.LEGION_BOSS) &&
      (LegionBossData.isCanAttack() || LegionBossData.IsOpenOneCollection())
    );
  }
}
