export class MailLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static isShowRedDot(): boolean {
    return false;
  }

  /** The bubble was seen, and with it the mails that it told of. */
  static hideBubble(tip: { com?: { visible: boolean } }): void {
    if (tip.com) tip.com.visible = false;
  }
}
