export class ChallengeTaskData {
  private static _inst: ChallengeTaskData | null = null;

  static get inst(): ChallengeTaskData {
    return (ChallengeTaskData._inst ??= new ChallengeTaskData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  isShowRedP(_functionId: number): boolean {
    return false;
  }

  showRewards(): void {}
}
