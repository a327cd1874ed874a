import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleAniBase } from './BattleAniBase';

/** A reusable display object that belongs to a unit on the screen, such as its bar, label or shadow. */
export abstract class BattleDis<D = unknown> {
  private static readonly inUse = new Map<unknown, Set<BattleDis>>();

  disobject!: D;
  ani: BattleAniBase | null = null;
  data: BattleUnitData | null = null;

  /** Cleans all instances of this class that are in use. */
  static cleanAll(): void {
    for (const instance of [...(BattleDis.inUse.get(this) ?? [])]) instance.clean();
  }

  abstract clean(): void;

  protected markInUse(): void {
    const instances = BattleDis.inUse.get(this.constructor);
    if (instances) instances.add(this);
    else BattleDis.inUse.set(this.constructor, new Set([this]));
  }

  /** Removes this instance from the instances in use. Returns false if it was not in use. */
  protected markUnused(): boolean {
    return BattleDis.inUse.get(this.constructor)?.delete(this) ?? false;
  }
}
