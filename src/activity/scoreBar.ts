import type { UiOf } from '../engine/ui/UiComponent';
import type { UiComponent } from '../engine/ui/UiComponent';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { type DayBox, drawDayBox } from './offerCard';

/**
 * Value of a progress bar in percent. `costs` are the scores at which the reward boxes open. The boxes are at equal
 * distances on the bar, whatever their scores.
 */
export function scoreBar(score: number, costs: readonly number[]): number {
  const next = costs.findIndex((cost) => score < cost);
  if (next < 0) return 100;
  const before = costs[next - 1] ?? 0;
  return (100 / costs.length) * (next + (score - before) / (costs[next] - before));
}

interface ScoreBox extends DayBox {
  cost: number;
}

/** Draws the points of an activity, a reward box at each goal, and the contents of the next box. */
export function drawScore(
  area: UiOf<'Activity/Couple.com_under'>,
  score: number,
  boxes: readonly ScoreBox[],
  claim: (at: number) => void,
): void {
  const bar = area.getChild('bar_couple');
  [bar.max, bar.value] = [
    100,
    scoreBar(
      score,
      boxes.map(({ cost }) => cost),
    ),
  ];
  area.getChild('text_number').text = `${score}/${boxes.at(-1)?.cost ?? 0}`;
  for (let at = 0; ; at++) {
    const box = area.findChild(`com_box_${at}`) as UiComponent | null;
    if (!box) break;
    box.visible = at < boxes.length;
    if (boxes[at]) drawDayBox(box as UiOf<'Activity/day_box'>, boxes[at], () => claim(at));
  }
  const next = boxes.findIndex(({ cost }) => score < cost);
  const rewards = area.getChild('lis_reward');
  fillRewards(rewards, boxes[next]?.rewards);
  if (next >= 0) rewards.x = area.getChild(`com_box_${next}` as 'com_box_0').x;
}
