/** One hero of the opponent's team. */
export class CommonTeamViewMemberData {
  nHeroID = 0;
  nHeroLv = 0;
  nHeroStar = 0;
  nHeroHp = 0;
  nArmyID = 0;
  nArmyLv = 0;
  potential = 0;
}
