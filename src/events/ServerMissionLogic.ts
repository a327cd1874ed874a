export class ServerMissionLogic {
  private static _inst: ServerMissionLogic | null = null;

  static get inst(): ServerMissionLogic {
    return (ServerMissionLogic._inst ??= new ServerMissionLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  isShowRedDot(): boolean {
    return false;
  }

  isFirstRound(): boolean {
    return false;
  }

  getChapterServerMissionID(): number {
    return 0;
  }

  getChapterStarTime(): number {
    return 0;
  }

  getChapterEndTime(): number {
    return 0;
  }

  popPanel(): boolean {
    return false;
  }

  popPanelPrelude(): boolean {
    return false;
  }

  popPanelPreludeReset(): boolean {
    return false;
  }

  openInspectPop(): void {}
}
