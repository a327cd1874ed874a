export class LimitTimeArenaLogic {
  static sendLimitArenaInfo(): void {}
}
