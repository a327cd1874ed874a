import { GameDataConfig } from '../../../core/GameDataConfig';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';

/** The souls that a unit needs, and the item that can replace missing ones. */
export interface Souls {
  own: number;
  /** Id of the substitute item; 0 for none. */
  substitute: number;
  needed: number;
}

export function countSouls({ own, substitute }: Souls): { own: number; all: number } {
  const held = CharData.getResValue(own);
  return { own: held, all: held + (substitute ? CharData.getResValue(substitute) : 0) };
}

/** The bar shows the unit's own souls. A second bar behind it adds the substitutes. */
export function showSouls(view: UiOf<'Hero3/soul_bar'>, souls: Souls): void {
  const soulCount = countSouls(souls);
  const bar = view.getChild('bar_frag_long');
  const reach = souls.needed ? Math.min(soulCount.all / souls.needed, 1) : 0;
  const width = bar.getChild('title').width * reach;
  bar.max = souls.needed;
  bar.value = soulCount.own;
  bar.getChild('bar_preview').width = width;
  bar.getChild('bar_preview').visible = width > 0;
  bar.getChild('com_bubble').x = bar.getChild('title').x + width;
  bar.setPage('c_bubble', soulCount.all > soulCount.own && soulCount.own < souls.needed);
  const item = GameDataConfig.COST_TYPE_ITEM;
  ComSlot.setComSlot(
    bar.getChild('com_bubble').getChild('com_item'),
    `${item}:${souls.substitute}:${soulCount.all - soulCount.own}`,
  ).setOnClick(false);
  ComSlot.setComSlot(view.getChild('com_slot'), `${item}:${souls.own}:0`, false)
    .setOnClick(false)
    .setCountryVisible(false);
}
