import { sendGetReward } from '../claims';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE } from '../ActivityItemInfo';
import type { RowState } from '../rowStates';

// Rewards for the total number of completed missions, in the window `ActivityThreeDayTarget`.

type TotalItem = UiOf<'ThreeDayTarget/ThreeDayTarget.com_sum.lst_slot_item'>;

/** Draws the rewards for the total number of completed missions, with a progress bar before each reward. */
export function drawTotals(
  area: UiOf<'ThreeDayTarget/ThreeDayTarget.com_sum'>,
  { activityId, mapOtherInfo }: ActivityInfo,
  totals: readonly RowState[],
): void {
  const { doneNum: missionsDone = 0 } = mapOtherInfo;
  const goals = totals.map(({ row }) => Number(row.target ?? 0));
  const nextGoal = goals.find((goal) => goal > missionsDone) ?? goals.at(-1) ?? 0;
  area.getChild('text_num').text = TemplateReader.getLanguageById2(
    Text.COUNT_OF_MOST,
    Math.min(missionsDone, nextGoal),
    nextGoal,
  );

  const list = area.getChild('lst_slot');
  list.itemRenderer = (index: number, item: TotalItem) => {
    drawTotal(item, activityId, totals[index]);
    // The bar shows the missions since the previous reward.
    const previousGoal = goals[index - 1] ?? 0;
    const bar = item.getChild('bar_num');
    bar.max = goals[index] - previousGoal;
    bar.value = Math.max(missionsDone - previousGoal, 0);
  };
  list.numItems = totals.length;
}

/** Draws a reward for a number of completed missions. A tap claims it if possible, and otherwise describes it. */
function drawTotal(item: TotalItem, activityId: number, { id, row, status }: RowState): void {
  const reward = String(row.rewards);
  item.name = `sum_${id}`;
  item.setPage('c_state', status);
  item.showRedPoint(status === CLAIMABLE);
  ComSlot.setComSlot(item.getChild('com_slot_cumulative'), reward).setOnClick(false);
  item.offAll(item);
  item.onClick(item, () => {
    const [type, itemId, count] = reward.split(':').map(Number);
    if (status === CLAIMABLE) sendGetReward(activityId, id);
    else ComSlot.ShowItemInfo(type, itemId, count);
  });
}
