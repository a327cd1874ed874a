/*
 * Fills four slots with the same item once, on construction, and wires two buttons that lead to
 * other panels. Each display then decides anew which of these buttons the player sees, so a change
 * made while the window is open shows only at the next display.
 */
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { GuideMissionLogic } from '../../tasks/GuideMissionLogic';
import { TASK_TYPE } from '../../tasks/TASK_TYPE';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';

/** Item that completed missions bring, as "type:id:count". */
const TOKEN = '3:20090:0';

/** Shows where the player gets the tokens of the three-day target. */
export class ActivityThreeDayTargetDrop extends QF_Window<'ThreeDayTarget/com_drop_layer'> {
  constructor() {
    super('ThreeDayTarget/com_drop_layer');
    const { view } = this;
    for (const at of [1, 2, 3, 4] as const) ComSlot.setComSlot(view.getChild(`com_slot_item${at}`), TOKEN);
    // Returns the tap handler: the panel and its fields are bound during construction, while
    // hiding and opening wait for the tap.
    const openAlone = (panel: PanelManageIdx, fields: object) => () => {
      // Hiding comes first, since afterwards it could also hide the panel just opened.
      ManageBasis.PanelManage.hideAllNoMainUI();
      openPanel(panel, fields);
    };
    view.getChild('btn_jump3').onClick(this, openAlone(PanelManageIdx.TASK_DLG, { taskType: TASK_TYPE.ACHIEVEMENT }));
    view.getChild('btn_jump4').onClick(this, openAlone(PanelManageIdx.GUIDE_MISSION_DETAIL, {}));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.view.getChild('btn_jump3').visible = isOpen(FunctionManageIdx.TASK_ACHIEVEMENT);
    // When all guide missions are done, their window would be empty.
    this.view.getChild('btn_jump4').visible = GuideMissionLogic.getMissionArrInfo().length > 0;
    return true;
  }
}
