import type { UiObject } from '../../engine/ui/UiObject';
import type { UiProgressBar } from '../../engine/ui/UiProgressBar';
import type { CityWarInfoData } from './warRecords';

/**
 * Draws the numbers of groups on both sides as two adjacent bars. A side with more groups has a wider bar. The filled
 * part shows the groups of players, the rest NPC groups.
 */
export function showStrengths(
  ground: UiObject,
  bars: readonly [attack: UiProgressBar, defence: UiProgressBar],
  { atkNpcNum = 0, defNpcNum = 0, atkGroupsInfo = [], defGroupsInfo = [] }: CityWarInfoData['data'],
): void {
  const players = [atkGroupsInfo.length, defGroupsInfo.length];
  const totals = [atkNpcNum + players[0], defNpcNum + players[1]];
  const sum = totals[0] + totals[1];
  bars.forEach((bar, side) => {
    if (sum) bar.width = (totals[side] / sum) * ground.width;
    bar.max = totals[side];
    bar.value = players[side];
  });
  bars[1].x = ground.x + ground.width - bars[1].width;
}
