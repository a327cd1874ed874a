/** The defence teams of the western expedition, one for each chapter. */
class DefenceTeams {
  teams: Record<number, { aryValidHeroID: number[] }> = {};

  /** The chapter whose team holds a hero, by his template id. */
  getGroupIdx(heroId: number): number | undefined {
    const chapter = Object.keys(this.teams).find((id) => this.teams[Number(id)].aryValidHeroID.includes(heroId));
    return chapter === undefined ? undefined : Number(chapter);
  }
}

export class InstanceZSXYLogic {
  static data = new DefenceTeams();

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetInfo(): void {}
}
