export class HegemonyScene {
  private static _inst: HegemonyScene | null = null;

  static get inst(): HegemonyScene {
    return (HegemonyScene._inst ??= new HegemonyScene());
  }

  /** The map moves to where the legion sets out, as soon as the server tells it. */
  isAreaUp = true;

  setMapType(_variant: number): void {}

  createTeamCallback(_teams: object, _phantoms: object): boolean {
    return false;
  }
}
