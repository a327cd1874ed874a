import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { QF_Window } from '../../ui/framework/QF_Window';
import { GloryState } from '../ActivityPrivilegeData';
import { ActivityPrivilegeLogic } from '../ActivityPrivilegeLogic';

/** Tells that the trial of the privileges runs, or has ended. */
export class ActivityPrivilegeMB extends QF_Window<'Common/Win_message'> {
  constructor() {
    super('Common/Win_message');
    this.view.getChild('btn_none').onClick(this, this.closeInterface);
    this.view.getChild('n29').onClick(this, () => {
      this.closeInterface();
      openPanel(PanelManageIdx.ACTIVITY9, { panelID: ACTIVITY_TAB.ACTIVITY_PRIVILEGE, tab: 1 });
    });
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.setMaskClick(false);
    const { m_data } = ActivityPrivilegeLogic.inst;
    const isRunning = m_data.stateRYTX === GloryState.TRIAL;
    if (isRunning) GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_RYTX_MB, '1');
    m_data.isShowBubble = false;
    GameEventManager.event(GameEventType.ACTIVITY_PRIVILEGE_UPDATE);
    this.view.setPage('c_state', isRunning ? 0 : 1);
    this.view.getChild('text_desc').text = ActivityPrivilegeLogic.trialNews();
    return true;
  }
}
