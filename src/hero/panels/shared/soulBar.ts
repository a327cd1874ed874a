import { GameDataConfig } from '../../../core/GameDataConfig';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';

/** Souls of one unit, and the item that can stand in for those that are missing. */
export interface Souls {
  own: number;
  /** 0 for none. */
  standIn: number;
  needed: number;
}

export function heldSouls({ own, standIn }: Souls): { own: number; all: number } {
  const held = CharData.getResValue(own);
  return { own: held, all: held + (standIn ? CharData.getResValue(standIn) : 0) };
}

/** The bar fills with own souls; behind them stands how far the others would carry it. */
export function showSouls(view: UiOf<'Hero3/soul_bar'>, souls: Souls): void {
  const held = heldSouls(souls);
  const bar = view.getChild('bar_frag_long');
  const reach = souls.needed ? Math.min(held.all / souls.needed, 1) : 0;
  const width = bar.getChild('title').width * reach;
  bar.max = souls.needed;
  bar.value = held.own;
  bar.getChild('bar_preview').width = width;
  bar.getChild('bar_preview').visible = width > 0;
  bar.getChild('com_bubble').x = bar.getChild('title').x + width;
  bar.setPage('c_bubble', held.all > held.own && held.own < souls.needed ? 1 : 0);
  const item = GameDataConfig.COST_TYPE_ITEM;
  ComSlot.setComSlot(
    bar.getChild('com_bubble').getChild('com_item'),
    `${item}:${souls.standIn}:${held.all - held.own}`,
  ).setOnClick(false);
  ComSlot.setComSlot(view.getChild('com_slot'), `${item}:${souls.own}:0`, false)
    .setOnClick(false)
    .setCountryVisible(false);
}
