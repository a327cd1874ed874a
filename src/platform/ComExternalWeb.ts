import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { SysGameConfig } from '../core/SysGameConfig';
import { stage } from '../engine/Stage';
import { QF_Window } from '../ui/framework/QF_Window';
import type { ComExternalWebData } from './ComExternalWebData';
import { PageFrame } from './PageFrame';
import { QF_SdkProcess } from './QF_SdkProcess';

/**
 * Shows a web page. In a browser the page is in a frame above the game, in a native app it is in the app's own web
 * view.
 */
export class ComExternalWeb extends QF_Window<'Common/Win_externalWeb'> {
  private readonly frame = new PageFrame();

  constructor() {
    super('Common/Win_externalWeb');
  }

  /** Opens the web page `record.url`. The title is a text id, a text or a picture. */
  override onDisplay(record?: ComExternalWebData | null): boolean {
    if (!record?.url) return false;
    super.onDisplay(record);
    const { nLanguageID, strTitle, strURL } = record;
    // An empty title would replace the text of `nLanguageID`.
    this.setTitle({ nLanguageID, strTitle: strTitle || undefined, strURL });
    const isInApp = SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC;
    // The app shows the page in its own view above the game, so this window is invisible then.
    this.view.alpha = isInApp ? 0 : 1;
    const { width, height } = stage;
    if (isInApp) QF_SdkProcess.inst.openWebView(record.url, width * 0.1, height * 0.1, width * 0.8, height * 0.8);
    else this.frame.open(record.url);
    return true;
  }

  /** Places the frame of the web page once the window has reached its final position. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.resize();
  }

  /** Places the frame between the two markers in the window. */
  override resize(): void {
    super.resize();
    const start = this.view?.findChild('pos_start')?.localToStage(0, 0);
    const end = this.view?.findChild('pos_end')?.localToStage(0, 0);
    // `frame` is not set yet when the base constructor calls `resize`.
    if (start && end) this.frame?.place(start.x, start.y, end.x - start.x, end.y - start.y);
  }

  override onHide(): void {
    super.onHide();
    this.frame.close();
    if (SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC) QF_SdkProcess.inst.closeWebView();
  }
}
