export interface PhantomChoice {
  pHeroUID: number;
  pArmyUID: number;
  phantomShowHeroID: number;
  phantomShowArmyID: number;
}

/** The teams of the window that sets up several of them. */
export class CommonBattleTeamData {
  private static _inst: CommonBattleTeamData | null = null;

  static get inst(): CommonBattleTeamData {
    return (CommonBattleTeamData._inst ??= new CommonBattleTeamData());
  }

  tem_MapHero: Record<number, { heros: (number | string)[]; power?: number }> = {};
  phantom: Record<number, PhantomChoice> = {};

  /** The team that holds a hero, or nothing. */
  getGroupIdx(_uid: number): number | undefined {
    return undefined;
  }

  checkTeamNum(_prompt = true, _teams = 3): boolean {
    return false;
  }

  checkOfficerTeam(_needed: number, _prompt = true): number[] | false {
    return false;
  }
}
