/**
 * Holds no state; its login and clearing hooks do nothing.
 */
export class FBInteriorLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
