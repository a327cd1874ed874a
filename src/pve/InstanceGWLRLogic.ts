export class InstanceGWLRLogic {
  private static _inst: InstanceGWLRLogic | null = null;

  static get inst(): InstanceGWLRLogic {
    return (InstanceGWLRLogic._inst ??= new InstanceGWLRLogic());
  }

  monsterHunter: unknown = null;

  receiveLogin(): void {}

  clearData(): void {}

  monsterHunterReq(): void {}
}
