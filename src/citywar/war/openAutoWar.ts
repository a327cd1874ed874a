import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { FunctionMissionData } from '../../tasks/FunctionMissionData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PlayerGroupsData } from '../PlayerGroupsData';
import { TemplateReader } from '../../core/TemplateReader';
import { TroopsTab } from '../../core/panelTabs';
import { openPanel } from '../../core/openPanel';

/** Id of the mission that unlocks the automatic city war. */
const AUTO_WAR_MISSION = 1011;

/** Opens the window that sends groups to a city automatically. */
export function autoSet(cityId: number): void {
  if (!PlayerGroupsData.isAutoCWOpen()) {
    // The mission shows the player how to unlock the automatic city war.
    if (FunctionMissionData.inst.mapMission.has(AUTO_WAR_MISSION))
      openPanel(PanelManageIdx.FUNCTION_MISSION_DETAIL, { funId: AUTO_WAR_MISSION });
    else FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.TROOPS_AUTO_CW);
    return;
  }
  // The player must claim the collected rewards first.
  if (PlayerGroupsData.AutoCWRewardMax) {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(Text.AUTOMATIC_REWARDS_FULL),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.FORCE_MAIN, { tab: TroopsTab.AUTOMATIC_CITY_WARS })),
    });
    return;
  }
  // Stored for each player: when he has last opened this window.
  ComFunConfig.SaveLocalUserData(GameDataConfig.GAME_STORAGE_CITYWAR_AUTO_TIPS, CharData.time);
  openPanel(PanelManageIdx.FORCE_AUTO_CITY, {
    groupsArr: PlayerGroupsData.inst.cityWarGroups,
    optionalCityId: cityId,
  });
}
