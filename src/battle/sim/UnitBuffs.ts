import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleBuffData } from './BattleBuffData';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleUnitData } from './BattleUnitData';
import { UnitAttributes } from './UnitAttributes';

/** Whether a new buff replaces the unit's earlier one of the same group. */
const isOnlyOneOfItsGroup = (buff: BattleBuffData): boolean => Number(buff.func) === BattleBuffConfig.BUFF_OVER;

/** The lists of a unit's buffs. The rules in `BattleBuffLogic` decide when buffs are added and removed. */
export abstract class UnitBuffs extends UnitAttributes {
  /**
   * Buffs by key. A key stays when its list becomes empty, so that buffs always run in the order in which their keys
   * were first added in the wave.
   */
  buffTotalList = new Map<string, BattleBuffData[]>();
  /** For each group that allows only one buff, the buff that the unit has. */
  buffListByGid = new Map<string, BattleBuffData>();
  /** Number of all buffs that were cast on the unit. Each new one gets it as its `index`. */
  buffCount = 0;
  mark: Record<string, number> = {};
  // What buffs forbid: lists with the `index` of each buff that forbids it. An empty list allows it.
  readonly buff_no_move: number[] = [];
  /**
   * Normal attacks and timed skills, power skills, team skills, and connect skills (reactions to a buff on an enemy).
   */
  readonly buff_no_n_skill: number[] = [];
  readonly buff_no_p_skill: number[] = [];
  readonly buff_no_heji_skill: number[] = [];
  readonly buff_no_fallbuff_skill: number[] = [];

  /** The unit itself, or the main unit of a follower. */
  abstract get mainData(): BattleUnitData;

  /** Called when a buff interrupts the preparation of the power skill. */
  protected abstract stopPreparing(): void;

  /** Adds a buff to the unit's lists. Returns all buffs of the unit with this key. */
  addBuff(buff: BattleBuffData): BattleBuffData[] | undefined {
    // Followers (soldiers that are only shown) use the buffs of their main unit.
    const isFollower = !this.armyMain;
    if (isFollower) return undefined;
    const buffsWithKey = this.buffTotalList.get(buff.key) ?? [];
    this.buffTotalList.set(buff.key, buffsWithKey);
    buffsWithKey.push(buff);
    if (isOnlyOneOfItsGroup(buff)) this.buffListByGid.set(String(buff.group), buff);
    for (const forbiddingBuffs of this.listsOfForbidding(buff)) forbiddingBuffs.push(buff.index);
    const interruptsPowerSkill = buff.interrupt === 1;
    if (interruptsPowerSkill) this.stopPreparing();
    return buffsWithKey;
  }

  /** Removes a buff from the unit's lists. What it forbade is possible again, unless other buffs forbid it too. */
  delBuff(buff: BattleBuffData): void {
    // Followers (soldiers that are only shown) have no buffs of their own.
    const isFollower = !this.armyMain;
    if (isFollower) return;
    if (isOnlyOneOfItsGroup(buff)) this.buffListByGid.delete(String(buff.group));
    const buffsWithKey = this.buffTotalList.get(buff.key);
    if (buffsWithKey && buffsWithKey.length > 0) this.removeByIndex(buffsWithKey, buff.index);
    else BattleLog.error(`删除BUFF为空 ${this.name} buffkey:${buff.key}`);
    for (const forbiddingBuffs of this.listsOfForbidding(buff)) removeFirst(forbiddingBuffs, buff.index);
  }

  private removeByIndex(buffs: BattleBuffData[], index: number): void {
    // If two neighbouring buffs have the same index, only the first is removed: the second moves up, and the loop skips
    // it. Battle results depend on this behaviour.
    for (let i = 0; i < buffs.length; i++) {
      if (buffs[i].index !== index) continue;
      const [removed] = buffs.splice(i, 1);
      if (BattleBuffConfig.ShieldBuffArr.includes(removed.tempkey)) this.shieldchange(-removed.value1);
    }
  }

  /**
   * Each action, such as walking, has a list of the buffs that forbid it. Returns the lists to which this buff
   * belongs.
   */
  private listsOfForbidding(buff: BattleBuffData): number[][] {
    const lists: number[][] = [];
    if (buff.nomove) lists.push(this.buff_no_move);
    if (buff.nonatk) lists.push(this.buff_no_n_skill);
    if (buff.nopatk) lists.push(this.buff_no_p_skill);
    if (buff.hjlimit === 1) lists.push(this.buff_no_heji_skill);
    if (buff.fallbufflimit === 1) lists.push(this.buff_no_fallbuff_skill);
    return lists;
  }

  getBuffByKey(key: string): BattleBuffData[] | undefined {
    return this.mainData.buffTotalList.get(key);
  }

  getBuffTotalList(): Map<string, BattleBuffData[]> {
    return this.mainData.buffTotalList;
  }

  getBuffTypeNum(): number {
    let count = 0;
    for (const list of this.mainData.buffTotalList.values()) if (list.length > 0) count++;
    return count;
  }

  isHadBuffByKey(key: string): boolean {
    const list = this.mainData.buffTotalList.get(key);
    return list !== undefined && list.length > 0;
  }

  isHadBuffByKeyArr(keys: readonly string[]): boolean {
    return keys.some((key) => this.isHadBuffByKey(key));
  }

  /** Removes all buffs without ending their effects: no scripts run and no skills react. */
  protected clearBuffs(): void {
    this.shieldhp = 0;
    this.buffTotalList.clear();
    this.buffListByGid.clear();
    for (const list of [
      this.buff_no_move,
      this.buff_no_n_skill,
      this.buff_no_p_skill,
      this.buff_no_heji_skill,
      this.buff_no_fallbuff_skill,
    ])
      list.length = 0;
  }

  isChaos(): boolean {
    return this.isHadBuffByKey(BattleBuffConfig.BUFF_CHAOS);
  }

  isForbiddenReviveBuff(): boolean {
    return this.isHadBuffByKey(BattleBuffConfig.BUFF_NORECOVER);
  }

  shieldchange(delta: number): number {
    const [value, change] = BattleFormula.valueChange(this.shieldhp, delta);
    this.shieldhp = value;
    return change;
  }
}

function removeFirst(list: number[], value: number): void {
  const at = list.indexOf(value);
  if (at >= 0) list.splice(at, 1);
}
