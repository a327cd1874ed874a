import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';
import { inClaimOrder, targetStates } from '../rowStates';
import { drawTargetRow } from '../targetRow';

/** Targets to be reached before the activity ends. */
export class ActivityLimitedTimeTarget extends ActivityPage<'Activity/TimeMission'> {
  protected override readonly background = 'camp';
  protected override readonly hero = 1016;

  constructor() {
    super('Activity/TimeMission');
  }

  /** Lists the targets. Targets with a reward to claim come first, claimed targets last. */
  refresh(activity: ActivityInfo): void {
    const targets = inClaimOrder(targetStates(activity));
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) => {
      const target = targets[index];
      const title = ComFunConfig.formate(activity.temActivityDefine.text ?? '', target.goal);
      const { panel, pl_param: fields } = target.row;
      const go = panel ? () => ManageBasis.PanelManage.Jump(String(panel), String(fields), this) : null;
      drawTargetRow(item, activity.activityId, target, title, { go });
    });
    list.numItems = targets.length;
  }
}
