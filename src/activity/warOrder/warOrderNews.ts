import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { showRewards } from '../../ui/widgets/showRewards';
import type { ActivityBinding } from '../ActivityBinding';
import { type OrderProgress, type LevelRow, rewardsBetween, rowOfAward } from './warOrderRules';
import { mergeDrop } from './warOrderOffers';

/** States of the reward window after the order was bought, without and with extra levels. */
const UNLOCKED = 4;
const UNLOCKED_WITH_LEVELS = 5;

/**
 * Shows the paid rewards when the player has just bought the order. A player without the order sees them as an
 * advertisement after he has claimed the free reward of certain levels, which are marked with `exhibition`. `previous`
 * is the progress that was shown last.
 */
export function showNews(
  binding: ActivityBinding,
  rows: readonly LevelRow[],
  previous: OrderProgress,
  { level, isBuy, records }: OrderProgress,
): void {
  const hasJustBought = isBuy && !previous.isBuy;
  if (hasJustBought) showUnlockedRewards(rows, previous.level, level);
  if (isBuy) return;

  const newAwards = records.filter((award) => !previous.records.includes(award));
  const claimedRows = newAwards.map(rowOfAward);
  const leadsToAdvertisement = rows.some(({ id, exhibition }) => exhibition && claimedRows.includes(id));
  if (!leadsToAdvertisement) return;
  // Opens as soon as the player has closed the window with the claimed reward.
  const showPaidRewards = () => void openPanel(PanelManageIdx.ACTIVITY_WARORDER_TIP, { tab: binding.m_activityId });
  GameEventManager.once(GameEventType.COMMON_OBTAINITEM_ONHIDE, binding, showPaidRewards);
}

/** Shows the paid rewards that the player can claim because he has just bought the order. */
function showUnlockedRewards(rows: readonly LevelRow[], oldLevel: number, level: number): void {
  const paidRewards = rows.map((row) => ({ ...row, freerewards: '' }));
  const rewards = mergeDrop(splitList(rewardsBetween(paidRewards, 0, level, { withPaid: true })));
  const cState = level === oldLevel ? UNLOCKED : UNLOCKED_WITH_LEVELS;
  showRewards(rewards, { cState, param: `${oldLevel},${level}` });
}
