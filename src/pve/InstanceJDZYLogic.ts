/**
 * Gives the same answer for any chapter: no data, and not open. These queries are static, while
 * the other methods go through `inst`.
 */
export class InstanceJDZYLogic {
  private static _inst: InstanceJDZYLogic | null = null;

  static get inst(): InstanceJDZYLogic {
    return (InstanceJDZYLogic._inst ??= new InstanceJDZYLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  sendInstanceJDZYGetInfo(): void {}

  /**
   * The result can be null, so check it before reading `nOpen`.
   */
  static getData(_chapterId: number): { nOpen: number } | null {
    return null;
  }

  static getJDZYIsOpen(_chapterId: number): boolean {
    return false;
  }
}
