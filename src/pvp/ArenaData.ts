export class ArenaData {
  private static _inst: ArenaData | null = null;

  static get inst(): ArenaData {
    return (ArenaData._inst ??= new ArenaData());
  }

  receiveLogin(): void {}

  clearData(): void {}
}
