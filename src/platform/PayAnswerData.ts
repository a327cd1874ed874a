import { ComPublicData } from '../core/ComPublicData';

/** Reply of the host page to a payment. */
export class PayAnswerData extends ComPublicData {
  /** 0: the window shows the QR code `qcode`; 2: the window shows the payment page `mini_code`. */
  panelType = 0;
  qcode = '';
  currencyAmount: string | number = '';
  mini_code = '';
  mini_width = 0;
  mini_height = 0;
}
