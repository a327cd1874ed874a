export class NpcCounterattackLogic {
  private static _inst: NpcCounterattackLogic | null = null;

  static get inst(): NpcCounterattackLogic {
    return (NpcCounterattackLogic._inst ??= new NpcCounterattackLogic());
  }

  m_sInfo: unknown = null;

  receiveLogin(): void {}

  clearData(): void {}

  isStart(): boolean {
    return false;
  }

  isPopPanel(): boolean {
    return false;
  }
}
