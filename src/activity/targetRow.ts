import { sendGetReward } from './claims';
import { ComFunConfig } from '../core/ComFunConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { RechargeTab } from '../core/RechargeTab';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { fillRewards } from '../ui/widgets/rewardStrip';
import type { ActivityInfo } from './ActivityInfo';
import type { RowState } from './rowStates';
import { isStart } from './runningActivities';
import { drawStateButton, type WayOn } from './stateButton';
import { nameOf } from './wordingOf';

/**
 * Draws a row with goal, progress, rewards and a button. The button claims the reward, or leads to the place where the
 * goal can be reached.
 */
export function drawTargetRow(
  item: UiOf<'Activity/target_row'>,
  activityId: number,
  state: RowState,
  title: string,
  wayOn: WayOn,
  claim = (): void => sendGetReward(activityId, state.id),
): void {
  const { id, status, count, goal, row } = state;
  const progress = ComFunConfig.frameColorCurrAndNeed(Math.min(count, goal), goal);
  item.name = `row_${id}`;
  item.setPage('c_state', status);
  item.getChild('text_title').text = title;
  item.getChild('text_des').text = goal ? `(${progress})` : '';
  fillRewards(item.getChild('lst_item'), row.rewards as string);
  drawStateButton(item.getChild('btn_ok'), status, wayOn, claim);
}

/**
 * Button for goals that are not reached yet: opens the panel where the player can reach them. The button is disabled
 * while the activity is not running.
 */
export function wayOnOf({ activityId, temActivityDefine: define }: ActivityInfo): WayOn {
  const panel = define.jump_panelid as PanelManageIdx;
  if (!panel) return { title: undefined, go: null };
  const title = nameOf({ name: define.jump_name, name2: define.jump_name2 });
  const go = panel === PanelManageIdx.RECHARGE_DLG ? toRecharge : () => void openPanel(panel);
  return { title, go: isStart(activityId) ? go : null };
}

/** Opens the page where the player can recharge. */
export function toRecharge(): void {
  openPanel(PanelManageIdx.RECHARGE_DLG, CharData.isColorGoldSwitch() ? { tab: RechargeTab.COLOUR_GOLD } : {});
}
