/*
 * Draws one row per entry of the record's `aryProp`, with the attribute's name and bonus, and sets
 * `c_state` by whether there are any.
 */
import { propName } from '../../core/attr';
import { QF_Window } from '../framework/QF_Window';
import type { ComPropPreviewParamn } from './ComPropPreviewParamn';

/** Lists attributes with their bonuses. */
export class ComPropPreview extends QF_Window<'Common/com_prop'> {
  constructor() {
    super('Common/com_prop');
  }

  /** Lists the attributes in `record`, for example "Attack +20". */
  override onDisplay(record: ComPropPreviewParamn): boolean {
    super.onDisplay(record);
    const { aryProp: attributes } = record;
    const isEmpty = !attributes.length;
    this.view.setPage('c_state', isEmpty);
    const list = this.view.getChild('lst_propL');
    list.itemRenderer = (index, row) => {
      const { name, type, base: bonus } = attributes[index];
      row.getChild('title').text = propName(name, type);
      // A bonus of 0 or less leaves the number blank: 20 gives "+20", 0 gives ''.
      row.getChild('text_num').text = bonus > 0 ? `+${bonus}` : '';
    };
    // Set after the renderer, which reads `attributes` of this record, not of an earlier one.
    list.numItems = attributes.length;
    return true;
  }
}
