import { GameDataConfig } from '../../../core/GameDataConfig';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';

/** The souls that a unit needs, and the item that can replace missing ones. */
export interface Souls {
  /** Id of the item with the unit's own souls. */
  soulItem: number;
  /** Id of the substitute item; 0 for none. */
  substituteItem: number;
  needed: number;
}

/** How many of the unit's own souls the player has, and how many together with the substitutes. */
export function countSouls({ soulItem, substituteItem }: Souls): { ownCount: number; totalCount: number } {
  const ownCount = CharData.getResValue(soulItem);
  return { ownCount, totalCount: ownCount + (substituteItem ? CharData.getResValue(substituteItem) : 0) };
}

/** Shows in a bar how many of the needed souls the player has. A longer bar behind it adds the substitutes. */
export function showSouls(view: UiOf<'Hero3/soul_bar'>, souls: Souls): void {
  const bar = view.getChild('bar_frag_long');
  showSubstitutes(bar, souls);
  bar.max = souls.needed;
  bar.value = countSouls(souls).ownCount;
  ComSlot.setComSlot(view.getChild('com_slot'), `${GameDataConfig.COST_TYPE_ITEM}:${souls.soulItem}:0`, false)
    .setOnClick(false)
    .setCountryVisible(false);
}

/**
 * Shows in a second, longer bar how far the unit's own souls suffice together with the substitutes. If the own souls
 * are not enough, a bubble at the end of this bar shows the number of substitutes.
 */
function showSubstitutes(bar: UiOf<'Hero3/soul_fill'>, souls: Souls): void {
  const { needed, substituteItem } = souls;
  const { ownCount, totalCount } = countSouls(souls);
  const substituteCount = totalCount - ownCount;
  const showsBubble = ownCount < needed && substituteCount > 0;
  // `title` is as wide as the full bar.
  const { x: left, width: fullWidth } = bar.getChild('title');
  const filledShare = needed ? Math.min(totalCount / needed, 1) : 0;
  const width = fullWidth * filledShare;
  bar.getChild('bar_preview').width = width;
  bar.getChild('bar_preview').visible = width > 0;
  const bubble = bar.getChild('com_bubble');
  bubble.x = left + width;
  bar.setPage('c_bubble', showsBubble);
  const slotText = `${GameDataConfig.COST_TYPE_ITEM}:${substituteItem}:${substituteCount}`;
  ComSlot.setComSlot(bubble.getChild('com_item'), slotText).setOnClick(false);
}
