import { propName } from '../../core/attr';
import { QF_Window } from '../framework/QF_Window';
import type { ComPropPreviewParamn } from './ComPropPreviewParamn';

/** Lists attributes with their bonuses. */
export class ComPropPreview extends QF_Window<'Common/com_prop'> {
  constructor() {
    super('Common/com_prop');
  }

  override onDisplay(record: ComPropPreviewParamn): boolean {
    super.onDisplay(record);
    const { aryProp } = record;
    this.view.setPage('c_state', aryProp.length ? 0 : 1);
    const list = this.view.getChild('lst_propL');
    list.itemRenderer = (index, row) => {
      const { name, type, base } = aryProp[index];
      row.getChild('title').text = propName(name, type);
      row.getChild('text_num').text = base > 0 ? `+${base}` : '';
    };
    list.numItems = aryProp.length;
    return true;
  }
}
