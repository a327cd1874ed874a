/*
 * Previews what a war order gives: `refresh` flattens the free and the paid rewards of the level
 * rows into two merged lists. The button closes the window and leads on to the offers, which lie
 * in the task window for `TASKS_ORDER` and in `ActivityWarOrder` for other war orders.
 */
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TASK_TYPE } from '../../tasks/TASK_TYPE';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityWindow } from '../ActivityWindow';
import { ActivityWarOrderLogic } from './ActivityWarOrderLogic';
import { mergeDrop } from './warOrderOffers';
import { TASKS_ORDER } from './warOrderRules';

/** Value of `param` with which `ActivityWarOrder` opens its offers. */
const OFFERS = '2';

/** Shows all free and all paid rewards of a war order, with a button that opens the offers. */
export class ActivityWarOrder_Tip extends ActivityWindow<'WarOrder/CrossWarOrder_sale'> {
  constructor() {
    super('WarOrder/CrossWarOrder_sale');
    this.view.getChild('btn_buy').onClick(this, this.openBuy);
  }

  refresh(activity: ActivityInfo): void {
    const levels = ActivityWarOrderLogic.levelRows(activity);
    this.view.setPage('c_type', activity.temActivityDefine.id === TASKS_ORDER);
    fillRewards(this.view.getChild('lst_up'), mergeDrop(levels.flatMap(({ freerewards }) => splitList(freerewards))));
    fillRewards(this.view.getChild('lst_down'), mergeDrop(levels.flatMap(({ payrewards }) => splitList(payrewards))));
  }

  private openBuy(): void {
    // Read before the window closes, so that the target does not depend on what the binding holds
    // afterwards.
    const { activity, m_activityId: activityId } = this.binding;
    this.closeInterfaceAndRestore();
    // `TaskWarOrder` turns `tab2: 1` into its offers; `ActivityWarOrder` finds them at index 2 of
    // its `PARTS`.
    if (activity?.temActivityDefine.id === TASKS_ORDER)
      openPanel(PanelManageIdx.TASK_DLG, { taskType: TASK_TYPE.WARORDER, tab2: 1 });
    else openPanel(PanelManageIdx.ACTIVITY_WARORDER, { tab: activityId, param: OFFERS });
  }
}
