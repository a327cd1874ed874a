import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleAniBase } from './BattleAniBase';

/** What a unit carries along over its head or under its feet; used again and again. */
export abstract class BattleDis<D = unknown> {
  private static readonly inUse = new Map<unknown, Set<BattleDis>>();

  disobject!: D;
  ani: BattleAniBase | null = null;
  data: BattleUnitData | null = null;

  /** Takes back whatever of this class is still out. */
  static cleanAll(): void {
    for (const one of [...(BattleDis.inUse.get(this) ?? [])]) one.clean();
  }

  abstract clean(): void;

  protected taken(): void {
    const all = BattleDis.inUse.get(this.constructor);
    if (all) all.add(this);
    else BattleDis.inUse.set(this.constructor, new Set([this]));
  }

  /** False when it had been given back before. */
  protected givenBack(): boolean {
    return BattleDis.inUse.get(this.constructor)?.delete(this) ?? false;
  }
}
