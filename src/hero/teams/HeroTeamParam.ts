import { ComPublicData } from '../../core/ComPublicData';
import type { TextId } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import type { HeroTeam_Hero } from './HeroTeam_Hero';

/** Key in `SentTexts` for the name and heroes of a troop group; `groupUid` is 0 for a new group. */
export const placeOfGroup = (groupUid: number): string => `troop group ${groupUid}`;

/** What a battle type requires of its team, and what the team window shows. */
export class HeroTeamParam extends ComPublicData {
  /** The battle type. */
  nFormationID = 0;
  nCityID = 0;
  nInstID = 0;
  aryHero: HeroTeam_Hero[] | null = null;
  /** Index of the team, if the battle type has several teams. */
  nGroupUID = 0;
  strBan = '';
  strBanTip = '';
  /** Called with the uids of the heroes in the order of the team's positions, the team's name and `nGroupUID`. */
  hCallback: Callback | null = null;
  isSaveAutoClose = true;
  nEnemyPower = 0;
  nCombatBtnLangId: TextId = 0;
  isOnlyTeamRebirth = false;
  nSpecifiedHeroValue = -1;
  strSpecifiedDefaultHero = '';
}
