import { SIDE_COLORS } from '../../battle/view/sides';
import type { UiObject } from '../../engine/ui/UiObject';
import type { UiProgressBar } from '../../engine/ui/UiProgressBar';
import type { CityWarInfoData } from './warRecords';

/**
 * Draws the numbers of groups on both sides as two adjacent bars. A side with more groups has a wider bar. The filled
 * part shows the groups of players, the rest NPC groups. `isForDefence`: the player is for the defenders, so they are
 * blue.
 */
export function showStrengths(
  ground: UiObject,
  bars: readonly [attack: UiProgressBar, defence: UiProgressBar],
  { atkNpcNum = 0, defNpcNum = 0, atkGroupsInfo = [], defGroupsInfo = [] }: CityWarInfoData['data'],
  isForDefence: boolean,
): void {
  const playersGroups = [atkGroupsInfo.length, defGroupsInfo.length];
  const allGroups = [atkNpcNum + playersGroups[0], defNpcNum + playersGroups[1]];
  const sum = allGroups[0] + allGroups[1];
  bars.forEach((bar, side) => {
    if (sum) bar.width = (allGroups[side] / sum) * ground.width;
    bar.max = allGroups[side];
    bar.value = playersGroups[side];
    const isDefence = side === 1;
    const color = SIDE_COLORS[isDefence === isForDefence ? 'blue' : 'red'];
    for (const part of ['ground', 'bar']) bar.findChild(part)!.color = color;
  });
  // The right bar ends where its background ends.
  bars[1].x = ground.x + ground.width - bars[1].width;
}
