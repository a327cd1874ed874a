/*
 * Sorts the activity's target states once per refresh, then draws both the list rows and the great
 * prize from that one array.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';
import { showGreatPrize } from '../greatPrize';
import { inClaimOrder, type RowState, targetStates } from '../rowStates';
import { drawTargetRow } from '../targetRow';

/** Targets to be reached before the activity ends. */
export class ActivityLimitedTimeTarget extends ActivityPage<'Activity/TimeMission'> {
  protected override readonly background = 'camp';

  constructor() {
    super('Activity/TimeMission');
  }

  /** Lists the targets. Targets with a reward to claim come first, claimed targets last. */
  refresh(activity: ActivityInfo): void {
    const targets = inClaimOrder(targetStates(activity));
    // Shared by the rows and the great prize, so a goal reads the same in both; a missing text
    // becomes an empty string.
    const titleOf = ({ goal }: RowState) => ComFunConfig.formate(activity.temActivityDefine.text ?? '', goal);
    const list = this.view.getChild('lst_item');
    // Set again on each refresh because it closes over the new `targets`; it must precede
    // `numItems`, which makes the list draw.
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) => {
      const target = targets[index];
      const { panel, pl_param: fields } = target.row;
      // A row without a `panel` has nowhere to jump, so it passes null.
      const go = panel ? () => ManageBasis.PanelManage.Jump(String(panel), String(fields), this) : null;
      drawTargetRow(item, activity.activityId, target, titleOf(target), { go });
    });
    list.numItems = targets.length;
    showGreatPrize(this.view.getChild('com_great'), targets, ({ goal }) => goal, titleOf);
  }
}
