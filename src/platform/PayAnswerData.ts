import { ComPublicData } from '../core/ComPublicData';

/** What the payment window shows. Also the pages of its controller `c_state`. */
export enum PaymentWindow {
  /** The QR code `qcode`. */
  QR_CODE = 0,
  /** The payment page `mini_code`. */
  WEB_PAGE = 2,
}

/** Reply of the host page to a payment. */
export class PayAnswerData extends ComPublicData {
  panelType = PaymentWindow.QR_CODE;
  qcode = '';
  currencyAmount: string | number = '';
  mini_code = '';
  mini_width = 0;
  mini_height = 0;
}
