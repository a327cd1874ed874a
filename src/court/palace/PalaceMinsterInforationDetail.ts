import type { ComPublicData } from '../../core/ComPublicData';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { MinisterLogic } from '../MinisterLogic';
import { ordinaryAndSpecial, posts, type PowerSum, sumName, sumPost, valueTexts } from './powers';

const TWO_VALUES_TEXT = 110017;
const THREE_VALUES_TEXT = 110022;

/** Window with the total of each attribute over the powers of all posts at court. */
export class PalaceMinsterInforationDetail extends QF_Window<'Palace/win_prop_infor'> {
  constructor() {
    super('Palace/win_prop_infor');
  }

  /**
   * Lists ordinary and special attributes. A minister sees three values: from his own levels, from the holders of the
   * posts, and from his own post. Other players have no third value.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const sums = new Map<string, PowerSum>();
    for (const { id } of posts()) sumPost(sums, id);
    const isMinister = MinisterLogic.inst.getOwnMinisterID() > 0;
    this.view.setPage('c_state', isMinister);
    const [ordinary, special] = ordinaryAndSpecial(sums);
    for (const [name, group] of [
      ['lis_prop_all1', ordinary],
      ['lis_prop_all2', special],
    ] as const) {
      const list = this.view.getChild(name);
      list.setRenderer(this, (index: number, row: UiOf<'Palace/sum_line'>) => {
        const [own = '', fromHolders = '', fromOwnPost = ''] = valueTexts(group[index]);
        row.getChild('text_prop1').text = sumName(group[index]);
        row.getChild('text_prop').text = isMinister
          ? TemplateReader.getLanguageById2(THREE_VALUES_TEXT, own, fromHolders, fromOwnPost)
          : TemplateReader.getLanguageById2(TWO_VALUES_TEXT, own, fromHolders);
      });
      list.numItems = group.length;
    }
    return true;
  }
}
