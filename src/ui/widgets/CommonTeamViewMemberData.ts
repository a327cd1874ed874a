/** One hero of a shown team. */
export class CommonTeamViewMemberData {
  nHeroID = 0;
  nHeroLv = 0;
  nHeroStar = 0;
  nHeroHp = 0;
  nArmyID = 0;
  nArmyLv = 0;
  potential = 0;
}
