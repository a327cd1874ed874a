import { trialNews } from '../gloryTexts';
import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { openPanel } from '../../core/openPanel';
import { QF_Window } from '../../ui/framework/QF_Window';
import { GloryState } from '../privilegeRules';
import { ActivityPrivilegeLogic } from '../ActivityPrivilegeLogic';
import { getPanelIDByPanelID } from '../runningActivities';

/** Pages of the controller `c_state`. */
enum Trial {
  RUNNING,
  ENDED,
}

/** Informs the player that the trial of the glory privilege has begun or ended. */
export class ActivityPrivilegeMB extends QF_Window<'Common/Win_message'> {
  constructor() {
    super('Common/Win_message');
    this.view.getChild('btn_none').onClick(this, this.closeInterface);
    this.view.getChild('n29').onClick(this, () => {
      this.closeInterface();
      const panelID = ACTIVITY_TAB.ACTIVITY_PRIVILEGE;
      openPanel(getPanelIDByPanelID(panelID), { panelID, tab: 1 });
    });
  }

  /** Shows whether the trial has begun or ended. With that, the hint in the main interface disappears. */
  override onDisplay(): boolean {
    super.onDisplay();
    // A tap beside the window must not close it.
    this.setMaskClick(false);
    const { m_data } = ActivityPrivilegeLogic.inst;
    m_data.markNewsRead();
    const isRunning = m_data.stateRYTX === GloryState.TRIAL;
    this.view.setPage('c_state', isRunning ? Trial.RUNNING : Trial.ENDED);
    this.view.getChild('text_desc').text = trialNews();
    return true;
  }
}
