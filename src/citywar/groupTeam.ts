import { BattleType } from '../core/BattleType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { prompt } from '../core/prompt';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { HeroData } from '../hero/heroes/HeroData';
import { PlayerGroupsData, ShownGroups } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';
import { fullGroups, mayFormGroup } from './rules';

/** Number of groups that the player can still form from his heroes. */
export const moreGroups = (): number =>
  Math.max(0, fullGroups(HeroData.getHeroNum()) - PlayerGroupsData.inst.getGroupsArray().length);

/** Called when the player has chosen the heroes and the name of a group. */
function onHeroTeamCallback(heroUids: number[], name: string, groupUid: number): void {
  if (!SysGameConfig.GUIDE_GROUP_FAKE_DATA) {
    PlayerGroupsLogic.sendGroupsAddGroupReq(groupUid, name, heroUids);
    return;
  }
  // In the tutorial, show a made-up group instead of sending the new group to the server.
  SysGameConfig.GUIDE_GROUP_FAKE_DATA = ShownGroups.MADE_UP;
  GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
}

/**
 * Opens the window in which the player forms a group or changes the group `groupUid`; 0 forms a new one. `onShown` is
 * called when the window is open.
 */
export function chooseTeam(groupUid = 0, onShown: Callback | null = null): void {
  const hasEnoughHeroes = mayFormGroup(PlayerGroupsData.inst.getGroupsArray().length, HeroData.getHeroNum());
  if (!groupUid && !hasEnoughHeroes && !SysGameConfig.GUIDE_ONGOING) {
    prompt(Text.TOO_FEW_HEROES);
    return;
  }
  openPanel(
    PanelManageIdx.HERO_TEAM_WND,
    {
      nFormationID: BattleType.COMBAT_TYPE_GROUPS,
      aryHero: heroCandidates(),
      nGroupUID: groupUid,
      // In the tutorial the window closes at once. Otherwise it closes when the server has accepted the group.
      isSaveAutoClose: SysGameConfig.GUIDE_ONGOING,
      // `false`: the callback can run several times, because the window stays open if the server refuses the group.
      hCallback: Callback.of(null, onHeroTeamCallback, [], false),
    },
    onShown,
  );
}
