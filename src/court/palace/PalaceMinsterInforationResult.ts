import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { gainsAfter, powerRow, sumName, totalText } from './powers';
import type { MinisterPowerUpgradeData } from './records';

/** Compares the power of a post at court before and after it has gained a level. */
export class PalaceMinsterInforationResult extends QF_Window<'Palace/com_MinsterPower_Result'> {
  constructor() {
    super('Palace/com_MinsterPower_Result');
  }

  override onDisplay(record: MinisterPowerUpgradeData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { nId, lId } = record;
    view.getChild('text_name').text = powerRow(nId)?.name ?? '';
    view.getChild('com_star').setPage('c_star', powerRow(lId)?.star ?? 0);
    view.getChild('com_star2').setPage('c_star', powerRow(nId)?.star ?? 0);
    const post = powerRow(nId)?.item ?? 0;
    const before = gainsAfter(post, -1);
    const after = [...gainsAfter(post, 0)];
    const list = view.getChild('lis_prop');
    list.setRenderer(this, (index: number, row: UiOf<'Palace/com_MinsterPower_Result.lis_prop_item'>) => {
      const [key, sum] = after[index];
      row.getChild('text_prop').text = sumName(sum);
      row.getChild('text_value').text = totalText(before.get(key));
      row.getChild('text_value1').text = totalText(sum);
    });
    list.numItems = after.length;
    return true;
  }
}
