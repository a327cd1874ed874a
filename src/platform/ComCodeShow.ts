/*
 * Hands the `param` of the opening record to the loader `lod_des` as its address.
 */
import type { ComPublicData } from '../core/ComPublicData';
import { QF_Window } from '../ui/framework/QF_Window';

/** Shows a QR code large enough to scan. */
export class ComCodeShow extends QF_Window<'Common/com_qlCode'> {
  constructor() {
    super('Common/com_qlCode');
    this.view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    // A missing record or `param` gives an empty text here, not the word "undefined".
    this.view.getChild('lod_des').url = String(record?.param ?? '');
    return true;
  }
}
