import { ActivityLogic } from '../activity/ActivityLogic';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { Callback } from '../engine/Callback';
import { ActivityCrossPreheatLogic } from '../events/ActivityCrossPreheatLogic';
import { ServerMissionLogic } from '../events/ServerMissionLogic';
import { CharData } from '../player/CharData';
import { FourServerWarLogic } from '../pvp/season/FourServerWarLogic';
import { EventTab, OpeningNotice } from '../core/panelTabs';
import { hostPage } from '../core/hostPage';

// What happens when the player taps an icon of the main interface that does more than open a panel.

/** Red dot of the server missions. Before a season it belongs to the season's shop. During a season there is none. */
export function hasMissionOrSeasonDot(): boolean {
  if (ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_COMPETING)) return false;
  return ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_PREHEAT)
    ? ActivityCrossPreheatLogic.getShopRedPoint()
    : ServerMissionLogic.isShowRedDot();
}

export function gettingStronger() {
  return ActivityLogic.inst.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_GETTINGSTRONGER);
}

export function openGettingStronger(): void {
  const activity = gettingStronger();
  if (activity)
    openPanel(ActivityLogic.inst.getPanelIDByActID(activity.activityId), { defaultActID: activity.activityId });
}

/** Opens the rewards for campaign stars. Before they are unlocked, leads the player to the next city to win. */
export function openCampaignRewards(): void {
  const { SceneManage } = ManageBasis;
  // Restarts the time after which a hand points to the missions of an idle player.
  CharData.m_nHomeNoOperTime = 0;
  CharData.m_nWorldNoOperTime = 0;
  const showNextCity = () => ManageBasis.WorldMap.inst?.RecoverCity();
  if (FunctionManage.inst.IsOpen(F.MAP_STAR)) openPanel(P.MAP_CITY_STEP_REWARDS, {}, thenGuideDone());
  else if (SceneManage.CurrSceneID === SceneType.WMAP) showNextCity();
  else SceneManage.changeScene(SceneType.WMAP, false, Callback.of(null, showNextCity));
}

/** Announces the war of four servers before and during its battle. Afterwards, opens its page in the events window. */
export function openFourServerWar(): void {
  const fourServerWar = FourServerWarLogic.inst;
  const now = CharData.time;
  if (now > fourServerWar.getEndTime()) {
    openPanel(P.AC_EVENT, { tab: EventTab.WAR_OF_FOUR_SERVERS });
    return;
  }
  const isRunning = now >= fourServerWar.getStarTime();
  openPanel(P.ACTIVITY_OPENING, {
    ActivityNowID: isRunning ? OpeningNotice.WAR_OF_FOUR_SERVERS_RUNNING : OpeningNotice.WAR_OF_FOUR_SERVERS_SOON,
    ActivityStartTime: isRunning ? fourServerWar.getStarTime() : fourServerWar.getActStarTime(),
  });
}

export function openCustomerChat(): void {
  const { showSDKKefu } = hostPage;
  showSDKKefu?.();
}
