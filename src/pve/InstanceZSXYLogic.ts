export class InstanceZSXYLogic {
  static data: { teams: unknown[]; getGroupIdx(uid: number): number } = { teams: [], getGroupIdx: () => -1 };

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetInfo(): void {}
}
