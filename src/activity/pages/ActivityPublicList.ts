import { ComFunConfig } from '../../core/ComFunConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';
import { showGreatPrize } from '../greatPrize';
import { inClaimOrder, type RowState, rowStates, targetStates } from '../rowStates';
import { drawTargetRow, wayOnOf } from '../targetRow';
import { wordingOf } from '../wordingOf';

/** List of targets for an amount, such as money paid or gold spent. The buttons of all targets open the same panel. */
abstract class AmountList<K extends 'Activity/PublicList' | 'Activity/DailyPay'> extends ActivityPage<K> {
  protected override readonly background = 'treasury';

  protected abstract targetsOf(activity: ActivityInfo): RowState[];

  /** Lists the targets. Targets with a reward to claim come first, claimed targets last. */
  refresh(activity: ActivityInfo): void {
    const { temActivityDefine: define, activityId } = activity;
    const titleWithPlaceholder = wordingOf(define.text);
    const targets = inClaimOrder(this.targetsOf(activity));
    const list = this.view.getChild('lst_item');
    // Each table has another name for the column with the amount.
    const goalOf = ({ row }: RowState) => Number(row.aim ?? row.money ?? row.target);
    const titleOf = (target: RowState) => ComFunConfig.formate(titleWithPlaceholder, goalOf(target));
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) => {
      const target = targets[index];
      drawTargetRow(item, activityId, { ...target, goal: goalOf(target) }, titleOf(target), wayOnOf(activity));
    });
    list.numItems = targets.length;
    showGreatPrize(this.view.getChild('com_great') as UiOf<'Activity/great_prize'>, targets, goalOf, titleOf);
  }
}

export class ActivityPublicList extends AmountList<'Activity/PublicList'> {
  constructor() {
    super('Activity/PublicList');
  }

  protected targetsOf(activity: ActivityInfo): RowState[] {
    return targetStates(activity);
  }
}

/** Targets for the payments of a single day. The server chooses which targets of the table are shown. */
export class ActivityDailyRecharge extends AmountList<'Activity/DailyPay'> {
  constructor() {
    super('Activity/DailyPay');
  }

  protected targetsOf(activity: ActivityInfo): RowState[] {
    return rowStates(activity).filter(({ id }) => activity.mapItem.has(id));
  }
}
