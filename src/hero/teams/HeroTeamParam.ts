import { ComPublicData } from '../../core/ComPublicData';
import type { TextId } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import type { HeroTeam_Hero } from './HeroTeam_Hero';

/** Where a troop group is put together; 0 is a new one. */
export const placeOfGroup = (groupUid: number): string => `troop group ${groupUid}`;

/** What a battle mode wants of the team that is set up. */
export class HeroTeamParam extends ComPublicData {
  /** The battle type. */
  nFormationID = 0;
  nCityID = 0;
  nInstID = 0;
  aryHero: HeroTeam_Hero[] | null = null;
  /** Which team of a mode with several. */
  nGroupUID = 0;
  strBan = '';
  strBanTip = '';
  /** Gets the uids by place, the team's name and `nGroupUID`. */
  hCallback: Callback | null = null;
  isSaveAutoClose = true;
  nEnemyPower = 0;
  nCombatBtnLangId: TextId = 0;
  isOnlyTeamRebirth = false;
  nSpecifiedHeroValue = -1;
  strSpecifiedDefaultHero = '';
}
