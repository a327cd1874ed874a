import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { QF_Window } from '../ui/framework/QF_Window';
import { pictureAddress } from './openAddress';
import { PageFrame } from './PageFrame';
import type { PayAnswerData } from './PayAnswerData';

const CODE = 0;
const PAGE = 2;
/** Pixels that the window's border needs around an embedded page. */
const FRAME_WIDTH = 73;
const FRAME_HEIGHT = 112;

/** Shows a QR code or a web page for a payment. Closes when the payment has arrived. */
export class SDKShowPayErweima extends QF_Window<'Common/Com_recharge'> {
  private readonly page = new PageFrame();
  private readonly area: { width: number; height: number };

  constructor() {
    super('Common/Com_recharge');
    const { width, height } = this.view.getChild('lod_insert');
    this.area = { width, height };
  }

  override onDisplay(record?: PayAnswerData | null): boolean {
    if (!record) return false;
    super.onDisplay(record);
    const { view } = this;
    view.setPage('c_state', record.panelType === PAGE ? PAGE : CODE);
    if (record.panelType === PAGE) {
      // The host page may send the sizes as strings.
      this.makeRoom(Number(record.mini_width) || this.area.width, Number(record.mini_height) || this.area.height);
      this.page.open(record.mini_code);
    } else {
      this.makeRoom(this.area.width, this.area.height);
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

  private makeRoom(width: number, height: number): void {
    const insert = this.view.getChild('lod_insert');
    this.view.setSize(width + FRAME_WIDTH, height + FRAME_HEIGHT);
    insert.setSize(width, height);
    insert.setXY(FRAME_WIDTH / 2, FRAME_HEIGHT - 40);
  }
}
