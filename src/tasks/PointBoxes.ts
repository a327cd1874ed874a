import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { BubblePosition } from '../ui/widgets/CommonBoxReviewData';
import { TaskLogic } from './TaskLogic';

const POINTS_TEXT = 108261;
const BOXES = ['com_box_0', 'com_box_1', 'com_box_2', 'com_box_3', 'com_box_4'] as const;

/** Pages of the controller `c_fun` of a reward box. */
enum BoxState {
  TOO_FEW_POINTS,
  CLAIMABLE,
  CLAIMED,
}

/** Points for the daily tasks: a bar with today's points, and above it the reward boxes that the points open. */
export class PointBoxes {
  /** Points that each reward box needs. */
  private readonly m_aryActive = TemplateReader.getTemplateArray(TemplateReader.MISSION_BOX).map(
    ({ condition }) => condition,
  );

  constructor(private readonly view: UiOf<'Task/TaskDaily.com_activity'>) {
    BOXES.forEach((name, i) => {
      const box = view.getChild(name);
      // The table may have fewer boxes than the page.
      box.visible = i < this.m_aryActive.length;
      box.getChild('lod_bg_box').url = 'ui://Task/img_bg_box';
      box.getChild('title').text = String(this.m_aryActive[i] ?? '');
      box.getChild('btn_reward').onClick(this, () => this.pressBox(i));
    });
  }

  /**
   * Shows the points that the player has earned today by daily tasks, and a box for each number that brings a reward.
   */
  draw(): void {
    const { view, m_aryActive: pointsPerBox } = this;
    const pointsToday = TaskLogic.m_nActiveNum;
    view.getChild('text_cur_point').text = TemplateReader.getLanguageById2(POINTS_TEXT, pointsToday);
    const bar = view.getChild('com_bar');
    bar.max = pointsPerBox.at(-1) ?? 0;
    bar.value = Math.min(pointsToday, bar.max);
    BOXES.slice(0, pointsPerBox.length).forEach((name, i) =>
      view.getChild(name).setPage('c_fun', boxState(pointsPerBox[i])),
    );
  }

  /** Claims a reward box, or shows what is in it if the player can't claim it. */
  private pressBox(index: number): void {
    const neededPoints = this.m_aryActive[index];
    if (boxState(neededPoints) === BoxState.CLAIMABLE) TaskLogic.sendActiveReward(neededPoints);
    else
      openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
        reward: TaskLogic.getActiveRewardInfo(neededPoints),
        ArrowState: BubblePosition.HIGH_ABOVE,
        BoxCom: this.view.getChild(BOXES[index]).getChild('btn_reward'),
      });
  }
}

function boxState(neededPoints: number): BoxState {
  if (TaskLogic.m_mapActiveReward.has(neededPoints)) return BoxState.CLAIMED;
  return TaskLogic.m_nActiveNum >= neededPoints ? BoxState.CLAIMABLE : BoxState.TOO_FEW_POINTS;
}
