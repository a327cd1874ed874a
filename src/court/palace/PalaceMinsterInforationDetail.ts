import type { ComPublicData } from '../../core/ComPublicData';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { MinisterLogic } from '../MinisterLogic';
import { ordinaryAndSpecial, type PowerSum, sumName, sumPost, valueTexts } from './powerAttributes';
import { posts } from './powers';

const TWO_VALUES_TEXT = 110017;
const THREE_VALUES_TEXT = 110022;

const isMinister = () => MinisterLogic.inst.getOwnMinisterID() > 0;

/**
 * What the player's own levels add to an attribute, and what the levels of the posts' holders add. A minister has a third
 * value, from his own post.
 */
function valuesLine(sum: PowerSum, hasThirdValue: boolean): string {
  const [own = '', fromHolders = '', fromOwnPost = ''] = valueTexts(sum);
  return hasThirdValue
    ? TemplateReader.getLanguageById2(THREE_VALUES_TEXT, own, fromHolders, fromOwnPost)
    : TemplateReader.getLanguageById2(TWO_VALUES_TEXT, own, fromHolders);
}

/** Window with the total of each attribute over the powers of all posts at court. */
export class PalaceMinsterInforationDetail extends QF_Window<'Palace/win_prop_infor'> {
  constructor() {
    super('Palace/win_prop_infor');
  }

  /** Lists the ordinary and the special attributes that the player gets from all posts together. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const sums = new Map<string, PowerSum>();
    for (const { id } of posts()) sumPost(sums, id);
    const getsBonusAsHolder = isMinister();
    this.view.setPage('c_state', getsBonusAsHolder);
    const [ordinary, special] = ordinaryAndSpecial(sums);
    this.showSums('lis_prop_all1', ordinary);
    this.showSums('lis_prop_all2', special);
    return true;
  }

  /** Lists attributes with their values. Ministers see a third value: the bonus that only they get. */
  private showSums(listName: 'lis_prop_all1' | 'lis_prop_all2', sums: PowerSum[]): void {
    const list = this.view.getChild(listName);
    const hasThirdValue = isMinister();
    list.setRenderer(this, (index: number, row: UiOf<'Palace/sum_line'>) => {
      row.getChild('text_prop1').text = sumName(sums[index]);
      row.getChild('text_prop').text = valuesLine(sums[index], hasThirdValue);
    });
    list.numItems = sums.length;
    // The other list then takes the whole width.
    list.visible = sums.length > 0;
  }
}
