import { BattleType } from '../core/BattleType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import type { Reply } from '../proto/Proto';
import { VipData } from '../shop/VipData';
import { highestBox, BOXES } from './boss/bossRules';
import { LegionBossMainInfo, wholePercent } from './LegionBossMainInfo';

/** A legion's progress with the bosses. */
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
 * The bosses that the legion fights this week, one after another. They are numbered from 0 in the order of the table.
 * Each has four reward boxes for every member: one opens with each quarter of the health that the boss has lost.
 *
 * `LegionBossLogic` stores the server's replies here (`set…`). Windows and red dots ask what the player can do: attack
 * the current boss (`isCanAttack`), or open boxes (`IsOpenCollection`).
 */
export class LegionBossData {
  private static _inst: LegionBossData | null = null;
  /** The legion's progress with the bosses; null until the server has sent it. */
  static BossMainInfo: LegionBossMainInfo | null = null;
  /** The legions by the index of their current boss. */
  static BossRankinfoArr: Record<number, LegionBossRankInfo[]> | null = null;
  /** All legions in the order of the ranking. */
  static BossRankinfoAr: LegionBossRankInfo[] | null = null;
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

  static setBossBattle(battle: boolean): void {
    if (LegionBossData.BossMainInfo) LegionBossData.BossMainInfo.battle = battle;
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
  static isBossThere = (): boolean => LegionBossData.RemainingkillNum() > 0 && !LegionBossData.IsAllBossDead();

  static attacksLeft = (): number => VipData.getSurplusValue(BattleType.COMBAT_TYPE_LEGION_BOSS);

  static isCanAttack(): boolean {
    return LegionBossData.attacksLeft() > 0 && LegionBossData.isBossThere();
  }

  /** Whether the player can open a reward box of this boss. The more health the boss has lost, the more boxes are his. */
  static IsOpenCollection(boss: number): boolean {
    const info = LegionBossData.BossMainInfo;
    if (!info || boss > info.instId) return false;
    const isKilled = boss < info.instId;
    const lastBox = isKilled ? BOXES.length : highestBox(info.ratio);
    return BOXES.some((box) => box <= lastBox && !info.reward[boss]?.[box]);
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
