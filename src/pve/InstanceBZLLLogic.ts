/**
 * Keeps the sweep count in static data shared by all callers.
 */
export class InstanceBZLLLogic {
  /** Sweeps that are left. */
  static data = { surplusMopUpCount: 0 };

  static receiveLogin(): void {}

  static clearData(): void {
    // Replaces the whole object, so a reference taken earlier keeps the old count.
    InstanceBZLLLogic.data = { surplusMopUpCount: 0 };
  }
}
