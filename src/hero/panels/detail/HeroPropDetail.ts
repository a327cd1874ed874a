/*
 * Stores the record on opening, then gives the list one row per entry of `HeroData.getNewProp()`,
 * whose order and keys decide what `drawRow` looks up in the record.
 */
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
import { attributeValue } from './attributeList';
import type { HeroPropDetailData } from './HeroPropDetailData';

/** Lists every attribute of a hero or troop type, including those with the value 0. */
export class HeroPropDetail extends QF_Window<'Hero3/com_propDetail'> {
  private readonly list = this.view.getChild('lst_prop');
  private record: HeroPropDetailData | null = null;

  constructor() {
    super('Hero3/com_propDetail');
    this.list.setRenderer(this, this.drawRow);
  }

  override onDisplay(record: HeroPropDetailData): boolean {
    super.onDisplay(record);
    // Must precede setting `numItems`, because `drawRow` reads the record without a null check.
    this.record = record;
    this.list.numItems = HeroData.getNewProp().length;
    return true;
  }

  private drawRow(index: number, row: UiOf<'Hero3/com_propDetail.lst_prop_item'>): void {
    const { prop, second } = this.record!;
    const [key] = HeroData.getNewProp()[index];
    row.setPage('c_line', index % 2);
    row.getChild('text_name').text = prop ? HeroData.getLgIDbyNameText(key) : '';
    // A key missing from either record counts as 0: 100 in `prop` and 20 in `second` give 120.
    // Without `prop`, `second` is ignored and the row stays blank.
    row.getChild('text_prop').text = prop ? attributeValue(key, (prop[key] ?? 0) + (second?.[key] ?? 0)) : '';
  }
}
