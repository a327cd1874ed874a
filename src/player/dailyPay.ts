import { Text } from '../core/texts';
import { ComSlot } from '../ui/widgets/ComSlot';
import { DailyPay, MilitaryDot, MilitaryLogic, firstRowOf, rankOf } from './MilitaryLogic';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { rankRow } from './militaryRows';
import { splitList } from '../core/splitList';

// The daily rewards of military ranks. The player can claim one for each rank that he has reached.

const CLAIM_ONE_OF_TEXT = 212003;

/** Shows the daily reward that the player can claim next. If he has claimed all, shows that of his own rank. */
export function showReward(view: UiOf<'Bag/Military'>): void {
  const { m_mapRewardState: payByRank, waitingRank: rankOfNextReward } = MilitaryLogic.inst;
  const claimableCount = [...payByRank.values()].filter((state) => state === DailyPay.CLAIMABLE).length;
  const button = view.getChild('btn_receive');
  button.enabled = claimableCount > 0;
  button.title =
    claimableCount > 1
      ? TemplateReader.getLanguageById2(CLAIM_ONE_OF_TEXT, claimableCount)
      : TemplateReader.getLanguageById(Text.CLAIM);
  button.showRedPoint(MilitaryLogic.inst.isShowRedDot(MilitaryDot.DAILY_PAY));

  const ownRank = rankOf(MilitaryLogic.inst.m_nTemID);
  // A reward has at most two items.
  const rewards = splitList(rankRow(firstRowOf(rankOfNextReward || ownRank))?.dailyReward);
  for (const [i, name] of (['com_item', 'com_item1'] as const).entries()) {
    const slot = view.getChild(name);
    slot.visible = i in rewards;
    if (slot.visible) ComSlot.setComSlot(slot, rewards[i], true).setOnClick(true);
  }
}
