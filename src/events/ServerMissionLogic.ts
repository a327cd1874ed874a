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

  getChapterStarTime(_chapter: number): number {
    return 0;
  }

  getChapterEndTime(_chapter: number): number {
    return 0;
  }

  popPanel(_show: boolean): boolean {
    return false;
  }

  popPanelPrelude(_show: boolean): boolean {
    return false;
  }

  popPanelPreludeReset(_show: boolean): boolean {
    return false;
  }

  openInspectPop(): void {}

  /** The first mission of the third chapter stands open in the first cycle. */
  isFirstWarMissionOpen(): boolean {
    return this.isMissionOpen(3, 0);
  }

  /** In the first cycle a mission of a chapter, from 0 on, is still to be done. */
  isMissionOpen(_chapter: number, _place: number): boolean {
    return false;
  }
}
