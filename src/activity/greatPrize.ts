import type { UiOf } from '../engine/ui/UiComponent';
import { itemRow } from '../items/itemRow';
import { nameItem } from '../items/names';
import { splitList } from '../core/splitList';
import { ComSlot } from '../ui/widgets/ComSlot';
import { drawPrize, heroOfReward } from '../ui/widgets/drawPrize';
import type { RowState } from './rowStates';

/** A hero is worth more to a player than any other reward, whatever its quality. */
const worthOf = (reward: string): number =>
  heroOfReward(reward) ? Infinity : (itemRow(reward.split(':')[1])?.quality ?? 0);

/** The most precious reward of a list "type:id:count,…", the first one of several. Undefined for an empty list. */
export const bestReward = (rewards: string): string | undefined =>
  splitList(rewards).reduce<string | undefined>(
    (best, reward) => (best && worthOf(best) >= worthOf(reward) ? best : reward),
    undefined,
  );

/** Shows the most precious reward of the highest target as a large picture, and the target below it. */
export function showGreatPrize(
  view: UiOf<'Activity/great_prize'>,
  targets: readonly RowState[],
  goalOf: (target: RowState) => number,
  titleOf: (target: RowState) => string,
): void {
  const [highest] = [...targets].sort((a, b) => goalOf(b) - goalOf(a));
  const prize = bestReward(String(highest?.row.rewards ?? ''));
  view.visible = !!prize;
  if (!prize) return;
  drawPrize(view.getChild('com_prize'), prize);
  ComSlot.setComSlot(view.getChild('com_slot'), prize);
  nameItem(view.getChild('text_name'), itemRow(prize.split(':')[1]));
  view.getChild('text_goal').text = titleOf(highest);
}
