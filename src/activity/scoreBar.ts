import type { UiOf } from '../engine/ui/UiComponent';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { type DayBox, drawDayBox } from './offerCard';
import { numberedName } from '../core/numberedName';

/**
 * Value of a progress bar in percent. `costs` are the scores at which the reward boxes open. The boxes are at equal
 * distances on the bar, whatever their scores.
 */
export function scoreBar(score: number, costs: readonly number[]): number {
  const nextBox = costs.findIndex((cost) => score < cost);
  if (nextBox < 0) return 100;
  const previousCost = costs[nextBox - 1] ?? 0;
  const partToNextBox = (score - previousCost) / (costs[nextBox] - previousCost);
  return (100 / costs.length) * (nextBox + partToNextBox);
}

interface ScoreBox extends DayBox {
  cost: number;
}

/** Draws the points of an activity, a reward box at each goal, and the contents of the next box. */
export function drawScore(
  area: UiOf<'Activity/Couple.com_under'>,
  score: number,
  boxes: readonly ScoreBox[],
  claim: (index: number) => void,
): void {
  const costs = boxes.map(({ cost }) => cost);
  const bar = area.getChild('bar_couple');
  bar.max = 100;
  bar.value = scoreBar(score, costs);
  area.getChild('text_number').text = `${score}/${costs.at(-1) ?? 0}`;
  drawBoxes(area, boxes, claim);
  drawNextRewards(area, score, boxes);
}

/** Shows the contents of the next box, at the place of this box. After the last box, shows nothing. */
function drawNextRewards(area: UiOf<'Activity/Couple.com_under'>, score: number, boxes: readonly ScoreBox[]): void {
  const nextBox = boxes.findIndex(({ cost }) => score < cost);
  const contents = area.getChild('lis_reward');
  fillRewards(contents, boxes[nextBox]?.rewards);
  const hasNextBox = nextBox >= 0;
  if (hasNextBox) contents.x = area.getChild(numberedName('com_box_', nextBox)).x;
}

/** Draws the boxes `com_box_0`, `com_box_1` … of the area, and hides those that the activity does not need. */
function drawBoxes(
  area: UiOf<'Activity/Couple.com_under'>,
  boxes: readonly ScoreBox[],
  claim: (index: number) => void,
): void {
  for (let index = 0; ; index++) {
    const component = area.findChild(`com_box_${index}`) as UiOf<'Activity/day_box'> | null;
    if (!component) return;
    const box = boxes[index];
    component.visible = !!box;
    if (box) drawDayBox(component, box, () => claim(index));
  }
}
