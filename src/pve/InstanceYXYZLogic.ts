/**
 * Keeps the reset count in static data shared by all callers.
 */
export class InstanceYXYZLogic {
  /** Resets used today. */
  static data = { resetCount: 0 };

  static receiveLogin(): void {}

  static clearData(): void {
    // Assigns a new object, so read `data` afresh instead of holding a reference.
    InstanceYXYZLogic.data = { resetCount: 0 };
  }
}
