/*
 * Fills a list item from a challenge task and wires its button to claim that task by id. `Row`
 * lists just the members used here, so windows with different item types can share the drawing.
 * Progress is capped at the goal: 7 of 5 is drawn as 5 of 5.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import type { UiObject } from '../../engine/ui/UiObject';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ChallengeTask } from './ChallengeTaskData';
import { ChallengeTaskLogic } from './ChallengeTaskLogic';

type Row = Pick<UiComponent, 'name' | 'setPage'> & {
  getChild(name: 'text_name' | 'text_des' | 'text_num'): { text: string };
  getChild(name: 'lis_reward'): UiList;
  getChild(name: 'btn_ok'): UiObject;
};

/** Draws a challenge task with its rewards and the button that claims them. */
export function drawChallenge(item: Row, { row, state, value, goal }: ChallengeTask): void {
  item.name = `challenge_${row.id}`;
  item.setPage('c_state', state);
  item.getChild('text_name').text = row.name;
  // With a goal of 3, `{s1}` becomes "3". A string pattern replaces the first occurrence only.
  item.getChild('text_des').text = row.desc.replace('{s1}', () => String(goal));
  // The text is such as "(2/5)".
  item.getChild('text_num').text = `(${ComFunConfig.frameColorCurrAndNeed2(Math.min(value, goal), goal)})`;
  fillRewards(item.getChild('lis_reward'), row.rewards);
  const claimButton = item.getChild('btn_ok');
  // An item can be drawn again for another task; a handler left from before would claim that
  // earlier task as well.
  claimButton.offAll(item);
  claimButton.onClick(item, () => ChallengeTaskLogic.sendMissionGetChallengeRawReq(row.id));
}
