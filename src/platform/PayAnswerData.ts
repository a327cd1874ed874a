import { ComPublicData } from '../core/ComPublicData';

/** Reply of the host page to a payment. */
export class PayAnswerData extends ComPublicData {
  /** 0: a code to scan; 2: a page for the payment. */
  panelType = 0;
  qcode = '';
  currencyAmount: string | number = '';
  mini_code = '';
  mini_width = 0;
  mini_height = 0;
}
