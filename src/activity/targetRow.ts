import { ComFunConfig } from '../core/ComFunConfig';
import type { UiOf } from '../engine/ui/UiComponent';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { ActivityLogic } from './ActivityLogic';
import type { RowState } from './rowStates';
import { drawStateButton, type WayOn } from './stateButton';

/** Draws a row "goal, progress, rewards, button": it claims what is reached, and leads on while it is open. */
export function drawTargetRow(
  item: UiOf<'Activity/target_row'>,
  activityId: number,
  state: RowState,
  title: string,
  wayOn: WayOn,
): void {
  const { id, status, count, goal, row } = state;
  item.name = `row_${id}`;
  item.setPage('c_state', status);
  item.getChild('text_title').text = title;
  item.getChild('text_des').text = goal ? `(${ComFunConfig.frameColorCurrAndNeed(count, goal)})` : '';
  fillRewards(item.getChild('lst_item'), row.rewards as string);
  drawStateButton(item.getChild('btn_ok'), status, wayOn, () => ActivityLogic.sendGetReward(activityId, id));
}
