import { ComFunConfig } from '../../../core/ComFunConfig';
import type { Prop } from '../../../core/readProps';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { HeroData } from '../../heroes/HeroData';

/** Value of an attribute now and after the next step. */
export interface Gain {
  key: string;
  now: string;
  next: string;
}

/** The first attributes of a list are attack, defence and health. Only these have icons: pages 1 to 3 of "c_icon". */
const ATTRIBUTES_WITH_ICON = 3;
export const NO_ICON = 0;

/** Text such as "4%+60": a bonus as a share and as a fixed value. */
export const gainText = ({ share, flat }: Pick<Prop, 'share' | 'flat'> = { share: 0, flat: 0 }): string =>
  [share && `${share / 100}%`, flat && ComFunConfig.frameValue2(flat)].filter(Boolean).join('+') || '0';

/** Draws one row for each attribute, such as "attack 10 > 12". At the highest level only the last value is shown. */
export function showGains(list: UiList, gains: readonly Gain[], atTop: boolean): void {
  list.itemRenderer = (index: number, row: UiOf<'Hero3/gain_row'>) => {
    const { key, now, next } = gains[index];
    const hasIcon = index < ATTRIBUTES_WITH_ICON;
    row.setPage('c_icon', hasIcon ? index + 1 : NO_ICON);
    row.setPage('c_bg', index % 2);
    row.setPage('c_max', atTop);
    row.getChild('text_name').text = HeroData.getLgIDbyNameText(key);
    row.getChild('text_prop').text = now;
    row.getChild('text_prop_after').text = row.getChild('text_prop_max').text = next;
  };
  list.numItems = gains.length;
}
