import { BattleType } from '../core/BattleType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { MOST_HEROES } from '../core/teamPlaces';
import { Callback } from '../engine/Callback';
import { heroCandidates } from '../hero/heroCandidates';
import { HeroData } from '../hero/HeroData';
import { PlayerGroupsData } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';

const MORE_POSSIBLE = 109010;
const TOO_FEW_HEROES = 109016;

/** How many more groups the player's heroes fill. */
export function moreGroupsText(): string {
  const free = Math.floor(HeroData.getHeroNum() / MOST_HEROES) - PlayerGroupsData.inst.getGroupsArray().length;
  return free > 0
    ? TemplateReader.getLanguageById(MORE_POSSIBLE, [free])
    : TemplateReader.getLanguageById(TOO_FEW_HEROES);
}

/** Lets the player put a group together; 0 is a new one. The list may have another order by the time he saves. */
export function chooseTeam(groupUid = 0, shown: Callback | null = null): void {
  openPanel(
    PanelManageIdx.HERO_TEAM_WND,
    {
      nFormationID: BattleType.COMBAT_TYPE_GROUPS,
      aryHero: heroCandidates(),
      nGroupUID: groupUid,
      hCallback: Callback.of(null, (heroUids: number[], name: string, uid: number) =>
        PlayerGroupsLogic.sendGroupsAddGroupReq(uid, name, heroUids),
      ),
    },
    shown,
  );
}
