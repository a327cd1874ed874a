/*
 * Ties the archery page to its activity: the button opens the archery panel and is usable only
 * while the activity has started. The page keeps no state of its own, as `update` reads the
 * activity afresh on ARROW_UPDATE.
 */
import { ActivityArrowLogic } from '../../activity/ActivityArrowLogic';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { EventPage } from '../EventPage';
import type { EventRecord } from '../eventRows';

/** Page of the event dialog: archery. */
export class EveArrow extends EventPage<'AcEvent/Com_arrow'> {
  constructor() {
    super('AcEvent/Com_arrow');
    this.view.getChild('lod_pic').url = ResConfig.ARROW_BG;
    this.view.getChild('btn_go').onClick(this, () => openPanel(PanelManageIdx.ACTIVITY_ARROW));
  }

  override onDisplay(record?: EventRecord): boolean {
    super.onDisplay(record);
    GameEventManager.on(GameEventType.ARROW_UPDATE, this, this.update);
    return true;
  }

  protected update(): void {
    const activity = ActivityLogic.inst.getDataByDefineID(ActivityArrowLogic.ARROW_ID);
    // `isStart` needs the id of an activity, so the check for a missing one comes first and makes
    // `isOn` false.
    const isOn = !!activity && ActivityLogic.inst.isStart(activity.activityId);
    const button = this.view.getChild('btn_go');
    button.enabled = isOn;
    // Tied to `isOn` too, so a disabled button carries no dot.
    button.showRedPoint(isOn && ActivityArrowLogic.isShowRedDot());
  }
}
