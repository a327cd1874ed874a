import { ActivityArrowLogic } from '../../activity/ActivityArrowLogic';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Page } from '../../ui/framework/Page';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { EventRecord, EventRow } from '../eventRows';

/** Archery among the events of the server. */
export class EveArrow extends Page<'AcEvent/Com_arrow'> {
  constructor() {
    super('AcEvent/Com_arrow');
    this.view.getChild('lod_pic').url = ResConfig.ARROW_BG;
    this.view.getChild('btn_go').onClick(this, () => openPanel(PanelManageIdx.ACTIVITY_ARROW));
  }

  override onDisplay(record?: EventRecord): boolean {
    this.onHide();
    const row = record as EventRow | null;
    this.view.text = row?.describe ?? '';
    fillRewards(this.view.getChild('lst_item'), row?.rewards);
    this.update();
    GameEventManager.on(GameEventType.ARROW_UPDATE, this, this.update);
    return true;
  }

  private update(): void {
    const activity = ActivityLogic.inst.getDataByDefineID(ActivityArrowLogic.ARROW_ID);
    const isOn = !!activity && ActivityLogic.inst.isStart(activity.activityId);
    const button = this.view.getChild('btn_go');
    button.enabled = isOn;
    button.showRedPoint(isOn && ActivityArrowLogic.isShowRedDot());
  }
}
