export class PlayerHeadFrameLogic {
  private static _inst: PlayerHeadFrameLogic | null = null;

  static get inst(): PlayerHeadFrameLogic {
    return (PlayerHeadFrameLogic._inst ??= new PlayerHeadFrameLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  updateHead(): void {}

  static sendGetInfo(): void {}
}
