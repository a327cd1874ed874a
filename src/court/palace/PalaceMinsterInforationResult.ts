import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { addGains, powerRow, type PowerSum, sumName, valueTexts } from './powers';
import type { MinisterPowerUpgradeData } from './records';

const gains = (level: number) => {
  const sums = new Map<string, PowerSum>();
  addGains(sums, powerRow(level)?.prop1, '');
  return sums;
};

/** A power before and after its step. */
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
    const before = gains(lId);
    const after = [...gains(nId)];
    const list = view.getChild('lis_prop');
    list.setRenderer(this, (index: number, row: UiOf<'Palace/com_MinsterPower_Result.lis_prop_item'>) => {
      const [key, sum] = after[index];
      const old = before.get(key);
      row.getChild('text_prop').text = sumName(sum);
      row.getChild('text_value').text = (old && valueTexts(old)[0]) || '+0';
      row.getChild('text_value1').text = valueTexts(sum)[0] ?? '+0';
    });
    list.numItems = after.length;
    return true;
  }
}
