import { BattleType } from '../../core/BattleType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { CommonTeamViewMemberData } from '../../ui/widgets/CommonTeamViewMemberData';
import { ArenaData } from './ArenaData';
import { isFight } from './arenaRules';
import type { ArenaHero, RefreshUser } from './RefreshUser';

/** Values of `nShowBtnSelect`: the buttons of the window with an opponent's team. */
enum TeamButtons {
  NONE = 0,
  FIGHT = 4,
}

/** Text of the button that attacks the holder of a place. A sweep is a victory without a battle. */
export const fightOrSweep = (place: number): string =>
  TemplateReader.getLanguageById(isFight(place, ArenaData.Rank) ? Text.FIGHT : Text.SWEEP);

/** Shows an opponent's team. Only opponents of the player's own arena stage (league) get a fight button there. */
export function showOpponentsTeam(user: RefreshUser, stage: number): void {
  const canFight = stage === ArenaData.stage && user.playerUid !== CharData.playerUid;
  openPanel(PanelManageIdx.COMMON_TEAM_VIEW, {
    nPlayerName: user.name,
    nPlayerLv: user.level,
    nMaxPower: user.power,
    aryMember: user.heroInfo.map(teamMember),
    nShowBtnSelect: canFight ? TeamButtons.FIGHT : TeamButtons.NONE,
    // The fight button sends this opponent back, see `ArenaMain.challenge`.
    btn4Obj: canFight ? user : null,
    btnName: canFight ? fightOrSweep(user.ranking) : '',
    battleType: BattleType.COMBAT_TYPE_JJC,
  });
}

/** A hero in the window with an opponent's team. */
const teamMember = (hero: ArenaHero): CommonTeamViewMemberData =>
  Object.assign(new CommonTeamViewMemberData(), {
    nHeroID: hero.id,
    nHeroLv: hero.level,
    nArmyID: hero.soldierId,
    nHeroStar: hero.star,
    potential: hero.heroQuality,
  });
