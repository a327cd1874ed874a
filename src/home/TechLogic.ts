export class TechLogic {
  static data: { getTechLevel(id: number): number } = { getTechLevel: () => 0 };

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendTechGetInfo(): void {}

  static isQueueBusy(_queue: number): boolean {
    return false;
  }
}
