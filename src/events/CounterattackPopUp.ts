import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { CharData } from '../player/CharData';
import { PopUpState } from '../ui/framework/PopPanelLogic';
import { NpcCounterattackLogic } from './NpcCounterattackLogic';

// In the counterattack, computer players attack the cities in several rounds. The page of this event opens by itself,
// once for each round.

/**
 * Number of the page about the counterattack (computer players attack the cities) in the window of the server missions.
 */
const COUNTERATTACK_PAGE = 3;
const SECONDS_ANNOUNCED_AHEAD = 900;

/** `mode` of `isPopPanel` that also announces a round shortly before it begins. */
const WITH_ANNOUNCEMENT = 0;

export class CounterattackPopUp {
  /**
   * Opens the page of the event, once for each round: with `mode` 0 from 15 minutes before the round on, otherwise from
   * its start on. With `show` false, only preloads the page. Returns whether a window was opened.
   */
  static isPopPanel(mode = WITH_ANNOUNCEMENT, show = true): boolean {
    if (!CounterattackPopUp.isPageDue(mode)) return false;
    // In the tutorial, an announced round may interrupt the player, but not one that has begun.
    const mustWaitForTutorial =
      SysGameConfig.GUIDE_ONGOING && NpcCounterattackLogic.inst.m_sInfo.startTime <= CharData.time;
    if (show && mustWaitForTutorial) return false;
    // From now on, this round counts as shown.
    NpcCounterattackLogic.inst.m_nPopPanelRound = NpcCounterattackLogic.inst.m_sInfo.getCurRound();
    if (show) return CounterattackPopUp.openPage();
    const { PopPanelLogic, PanelManage } = ManageBasis;
    PopPanelLogic.m_aryPreloadingRes.push(...(PanelManage.getPanelData(CounterattackPopUp.eventWindow)?.resName ?? []));
    return false;
  }

  /** Whether a round that was not shown yet has begun or, with `mode` 0, begins in less than 15 minutes. */
  private static isPageDue(mode: number): boolean {
    const haveLoginPopUpsEnded = ManageBasis.PopPanelLogic.m_nState === PopUpState.STOPPED;
    const wasRoundShown =
      NpcCounterattackLogic.inst.m_nPopPanelRound === NpcCounterattackLogic.inst.m_sInfo.getCurRound();
    if (!haveLoginPopUpsEnded || wasRoundShown || !CounterattackPopUp.isFought()) return false;
    const secondsAhead = mode === WITH_ANNOUNCEMENT ? SECONDS_ANNOUNCED_AHEAD : 0;
    return NpcCounterattackLogic.inst.m_sInfo.startTime - CharData.time <= secondsAhead;
  }

  /** Whether the player takes part in a counterattack that is announced or running and has enough cities to attack. */
  private static isFought(): boolean {
    return (
      isOpen(FunctionManageIdx.NPC_COUNTER_ATTACK) &&
      NpcCounterattackLogic.inst.isStart() &&
      !NpcCounterattackLogic.inst.m_sInfo.isEnd &&
      NpcCounterattackLogic.getHeldCityNum() >= numberSetting(Setting.COUNTERATTACK_CITIES)
    );
  }

  /** Returns false if the window was open already. The window of the server missions then changes to the page. */
  private static openPage(): boolean {
    const { eventWindow: window } = this;
    const isWindowOpen = ManageBasis.PanelManage.IsPanelShow(window);
    if (window === PanelManageIdx.NPC_COUNTERATTACK) return !isWindowOpen && openPanel(window);
    if (!isWindowOpen) return openPanel(window, { tab: COUNTERATTACK_PAGE - 1 });
    GameEventManager.event(GameEventType.SERVER_MISSION_UPDATE_CHAPTER, COUNTERATTACK_PAGE);
    return false;
  }

  /** Window with the page of the event. After the first reset, the server missions are over and do not contain it. */
  private static get eventWindow() {
    return NpcCounterattackLogic.inst.m_sInfo.resetTimes
      ? PanelManageIdx.NPC_COUNTERATTACK
      : PanelManageIdx.SERVER_MISSION;
  }
}
