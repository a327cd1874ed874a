import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { attributesOfPost, sumName, totalText } from './powerAttributes';
import { powerRow } from './powers';
import type { MinisterPowerUpgradeData } from './records';

const ONE_LEVEL_EARLIER = -1;

/** Compares the power of a post at court before and after it has gained a level. */
export class PalaceMinsterInforationResult extends QF_Window<'Palace/com_MinsterPower_Result'> {
  constructor() {
    super('Palace/com_MinsterPower_Result');
  }

  /** Shows the stars and attributes of the previous and the new level side by side. */
  override onDisplay(record: MinisterPowerUpgradeData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { lId: previousLevelId, nId: newLevelId } = record;
    const previousLevel = powerRow(previousLevelId);
    const newLevel = powerRow(newLevelId);
    view.getChild('text_name').text = newLevel?.name ?? '';
    view.getChild('com_star').setPage('c_star', previousLevel?.star ?? 0);
    view.getChild('com_star2').setPage('c_star', newLevel?.star ?? 0);
    const { item: post = 0 } = newLevel ?? {};
    this.compareAttributes(post);
    return true;
  }

  /** Lists the attributes that the post gives the player now, each beside its value one level earlier. */
  private compareAttributes(post: number): void {
    const previousAttributes = attributesOfPost(post, ONE_LEVEL_EARLIER);
    const newAttributes = [...attributesOfPost(post)];
    const list = this.view.getChild('lis_prop');
    list.setRenderer(this, (index: number, row: UiOf<'Palace/com_MinsterPower_Result.lis_prop_item'>) => {
      const [key, newValue] = newAttributes[index];
      row.getChild('text_prop').text = sumName(newValue);
      row.getChild('text_value').text = totalText(previousAttributes.get(key));
      row.getChild('text_value1').text = totalText(newValue);
    });
    list.numItems = newAttributes.length;
  }
}
