export class FourServerWarLogic {
  private static _inst: FourServerWarLogic | null = null;

  static get inst(): FourServerWarLogic {
    return (FourServerWarLogic._inst ??= new FourServerWarLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  isOpen(): boolean {
    return false;
  }

  getStarTime(): number {
    return 0;
  }

  getEndTime(): number {
    return 0;
  }

  getTruceState(): number {
    return 1;
  }

  getServiceFlatInfo(_group: number, _server: number): string {
    return '';
  }

  getActStarTime(): number {
    return 0;
  }
}
