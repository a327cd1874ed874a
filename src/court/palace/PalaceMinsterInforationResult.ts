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
    const { nId: newLevel, lId: previousLevel } = record;
    view.getChild('text_name').text = powerRow(newLevel)?.name ?? '';
    view.getChild('com_star').setPage('c_star', powerRow(previousLevel)?.star ?? 0);
    view.getChild('com_star2').setPage('c_star', powerRow(newLevel)?.star ?? 0);
    const post = powerRow(newLevel)?.item ?? 0;
    // The player already has the new level, so the previous one is a step back.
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
