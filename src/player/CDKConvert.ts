import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { QF_Window } from '../ui/framework/QF_Window';
import { sendActivateGift } from './giftCodes';

/** The window for gift codes. Fills in a code from the clipboard. */
export class CDKConvert extends QF_Window<'PlayerHead/CDKConvert'> {
  private readonly input = this.view.getChild('txt_input_cdk');

  constructor() {
    super('PlayerHead/CDKConvert');
    const button = this.view.getChild('btnConvert');
    button.title = TemplateReader.getLanguageById(Text.REDEEM);
    button.onClick(this, this.convertCDK);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.setMaskClick(false);
    this.input.text = '';
    this.ReadClipboard();
    return true;
  }

  /** Fills in the text of the clipboard if it can be a code. */
  ReadClipboard(): void {
    const isInApp = SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC;
    if (isInApp) {
      this.setReadClipboard(ManageBasis.SdkProcess.clipboardText());
      return;
    }
    // `readText` fails if the player does not allow access to the clipboard. The input field stays empty then.
    globalThis.navigator?.clipboard?.readText?.().then(
      (text) => this.setReadClipboard(text),
      () => {},
    );
  }

  setReadClipboard(text: string): void {
    const canBeCode = /^[A-Za-z0-9]+$/.test(text);
    if (canBeCode) this.input.text = text;
  }

  convertCDK(): void {
    sendActivateGift(this.input.text);
  }
}
