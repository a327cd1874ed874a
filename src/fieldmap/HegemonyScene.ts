export class HegemonyScene {
  private static _inst: HegemonyScene | null = null;

  static get inst(): HegemonyScene {
    return (HegemonyScene._inst ??= new HegemonyScene());
  }

  createTeamCallback(_teams: object, _phantoms: object): boolean {
    return false;
  }
}
