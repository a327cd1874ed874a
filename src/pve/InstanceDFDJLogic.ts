/**
 * Keeps one static counter, which starts at 0 and returns there in `clearData`.
 */
export class InstanceDFDJLogic {
  /** Refreshes used today. */
  static refreshTimes = 0;

  static receiveLogin(): void {}

  static clearData(): void {
    InstanceDFDJLogic.refreshTimes = 0;
  }
}
