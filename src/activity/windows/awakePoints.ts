import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiProgressBar } from '../../engine/ui/UiProgressBar';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, WAITING } from '../ActivityItemInfo';
import type { RowState } from '../rowStates';

// Rewards for the points that missions bring, in the window `ActivityAwake`.

export const isClaimable = ({ status }: RowState): boolean => status === CLAIMABLE;

type PointsItem = UiOf<'ActivityAwake/Awake.com_points.lst_rewards_item'>;

/** Draws the player's points and the rewards for them, with a progress bar before each reward. */
export function drawPoints(
  area: UiOf<'ActivityAwake/Awake.com_points'>,
  { activityId, mapOtherInfo }: ActivityInfo,
  rewards: readonly RowState[],
): void {
  const { score = 0 } = mapOtherInfo;
  const nextReward = rewards.find(isClaimable) ?? rewards.find(({ status }) => status === WAITING) ?? rewards.at(-1);
  const nextGoal = Number(nextReward?.row.param ?? 0);
  area.getChild('text_integral').text = ComFunConfig.frameColorCurrAndNeed(score, nextGoal);

  const list = area.getChild('lst_rewards');
  list.itemRenderer = (index: number, item: PointsItem) => drawPointsReward(item, activityId, rewards[index]);
  list.numItems = rewards.length;

  const barsBeforeRewards = getBarLength(rewards);
  barsBeforeRewards.forEach(([value, max], index) => {
    const bar = area.findChild(`bar_rewards${index + 1}`) as UiProgressBar | null;
    if (bar) [bar.max, bar.value] = [max, value];
  });
}

/** Draws a reward with the number of points that it requires (`param`). */
function drawPointsReward(item: PointsItem, activityId: number, reward: RowState): void {
  const { id, row, status } = reward;
  item.name = `points_${id}`;
  item.setPage('c_State', status);
  item.showRedPoint(status === CLAIMABLE);
  item.getChild('text_integral').text = String(row.param);
  ComSlot.setComSlot(item.getChild('com_slot'), String(row.rewards))
    .setOnClick(false)
    .setHideAni(status !== CLAIMABLE);
  item.offAll(item);
  item.onClick(item, () => onClickReward(activityId, reward));
}

/** Value and maximum of the progress bar before each reward. The goals must be in ascending order. */
export function getBarLength(
  rewards: readonly Pick<RowState, 'status' | 'count' | 'row'>[],
): [value: number, max: number][] {
  const goalOf = (index: number) => Number(rewards[index]?.row.param ?? 0);
  return rewards.map(({ status, count }, index) => {
    const isReached = status !== WAITING;
    const fullBar: [number, number] = [1, 1];
    if (isReached) return fullBar;
    const previousGoal = goalOf(index - 1);
    const distance = goalOf(index) - previousGoal;
    return [Math.min(Math.max(count - previousGoal, 0), distance), distance];
  });
}

/** Claims a reward, or describes it if it cannot be claimed now. */
export function onClickReward(activityId: number, { id, row, status }: RowState): void {
  if (status === CLAIMABLE) sendGetReward(activityId, id);
  else openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: String(row.rewards) });
}
