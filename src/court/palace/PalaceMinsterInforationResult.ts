import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { gainsAfter, powerRow, sumName, totalText } from './powers';
import type { MinisterPowerUpgradeData } from './records';

/** Compares the power of a post at court before and after it has gained a level. */
export class PalaceMinsterInforationResult extends QF_Window<'Palace/com_MinsterPower_Result'> {
  constructor() {
    super('Palace/com_MinsterPower_Result');
  }

  /** Shows the stars and attributes of the previous and the new level side by side. */
  override onDisplay(record: MinisterPowerUpgradeData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const previousLevel = powerRow(record.lId);
    const { name = '', star = 0, item: post = 0 } = powerRow(record.nId) ?? {};
    view.getChild('text_name').text = name;
    view.getChild('com_star').setPage('c_star', previousLevel?.star ?? 0);
    view.getChild('com_star2').setPage('c_star', star);
    // The player already has the new level: the previous one is one step back.
    const sumsBefore = gainsAfter(post, -1);
    const sumsNow = [...gainsAfter(post, 0)];
    const list = view.getChild('lis_prop');
    list.setRenderer(this, (index: number, row: UiOf<'Palace/com_MinsterPower_Result.lis_prop_item'>) => {
      const [key, sum] = sumsNow[index];
      row.getChild('text_prop').text = sumName(sum);
      row.getChild('text_value').text = totalText(sumsBefore.get(key));
      row.getChild('text_value1').text = totalText(sum);
    });
    list.numItems = sumsNow.length;
    return true;
  }
}
