/**
 * Ignores login, clearing and requests, and getOutBool answers false.
 */
export class PictureBookLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static getOutBool(): boolean {
    return false;
  }

  static sendPicTureInfo(): void {}
}
