import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { itemRow } from '../../items/itemRow';
import { LegionData } from '../../legion/LegionData';
import { BubblePosition } from '../../ui/widgets/CommonBoxReviewData';
import { ComSlot } from '../../ui/widgets/ComSlot';

/** Pages of the controller "type" of a package. */
enum LegionGift {
  SHOWN,
  NONE,
}

/**
 * Shows the gift "type:id:count" that the player's legion gets with a package of gold. Players without a legion do not
 * see the gift.
 */
export function showLegionGift(item: UiOf<'Recharge/package'>, gift: string): void {
  const slot = item.getChild('com_icon');
  const isShown = !!gift && LegionData.isHaveLegion();
  slot.visible = isShown;
  item.setPage('type', isShown ? LegionGift.SHOWN : LegionGift.NONE);
  if (!isShown) return;
  ComSlot.setComSlot(slot, gift, true).setOnClick(false);
  slot.onClick(null, onClickcomGift, [gift, slot]);
}

/** Shows what the gift contains. `click.stop` prevents that the same tap also buys the package. */
function onClickcomGift(gift: string, button: UiObject, click: PointerInfo): void {
  click.stop();
  // The gift is an item that contains a box. The player is shown what this box contains.
  const giftItem = firstItemOf(gift);
  const box = firstItemOf(giftItem?.data);
  if (!box) return;
  const isInLowerHalf = button.localToStage(0, 0).y > stage.height / 2;
  openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
    title: box.name,
    reward: box.data,
    ArrowState: isInLowerHalf ? BubblePosition.ABOVE : BubblePosition.BELOW,
    BoxCom: button,
  });
}

/** Table row of the first item in rewards "type:id:count,…". */
function firstItemOf(rewards: unknown) {
  const [firstReward] = splitList(rewards);
  return itemRow(firstReward?.split(':')[1]);
}
