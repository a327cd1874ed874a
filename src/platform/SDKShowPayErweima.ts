import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { QF_Window } from '../ui/framework/QF_Window';
import { pictureAddress } from './openAddress';
import { PageFrame } from './PageFrame';
import { type PayAnswerData, PaymentWindow } from './PayAnswerData';

/** Pixels that the window's border needs around an embedded page. */
const FRAME_WIDTH = 73;
const FRAME_HEIGHT = 112;

/** Shows a QR code or a web page for a payment. Closes when the payment has arrived. */
export class SDKShowPayErweima extends QF_Window<'Common/Com_recharge'> {
  private readonly page = new PageFrame();
  private readonly usualSize: { width: number; height: number };

  constructor() {
    super('Common/Com_recharge');
    const { width, height } = this.view.getChild('lod_insert');
    this.usualSize = { width, height };
  }

  /** Shows what the host page has sent for the payment: a web page in its own size, or a QR code with the price. */
  override onDisplay(record?: PayAnswerData | null): boolean {
    if (!record) return false;
    super.onDisplay(record);
    const { view } = this;
    const isPage = record.panelType === PaymentWindow.WEB_PAGE;
    view.setPage('c_state', isPage ? PaymentWindow.WEB_PAGE : PaymentWindow.QR_CODE);
    if (isPage) {
      // The host page may send the sizes as strings.
      this.fitTo(
        Number(record.mini_width) || this.usualSize.width,
        Number(record.mini_height) || this.usualSize.height,
      );
      this.page.open(record.mini_code);
    } else {
      this.fitTo(this.usualSize.width, this.usualSize.height);
      view.getChild('lod_des').url = pictureAddress(record.qcode) ?? '';
      view.getChild('text_des').text = String(record.currencyAmount ?? '');
    }
    GameEventManager.on(GameEventType.RECHARGE_UPDATA, this, this.closeInterfaceAndRestore);
    return true;
  }

  /** Places the embedded page once the window has reached its final position. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.resize();
  }

  override onHide(): void {
    super.onHide();
    this.page.close();
  }

  override resize(): void {
    super.resize();
    const insert = this.view?.getChild('lod_insert');
    // `page` is not set yet when the base constructor calls `resize`.
    if (!insert || !this.page) return;
    const start = insert.localToStage(0, 0);
    const end = insert.localToStage(insert.width, insert.height);
    this.page.place(start.x, start.y, end.x - start.x, end.y - start.y, this.view.scaleX);
  }

  /** Sets the size of the window so that a code or page of this size fits into its border. */
  private fitTo(width: number, height: number): void {
    const insert = this.view.getChild('lod_insert');
    this.view.setSize(width + FRAME_WIDTH, height + FRAME_HEIGHT);
    insert.setSize(width, height);
    insert.setXY(FRAME_WIDTH / 2, FRAME_HEIGHT - 40);
  }
}
