import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback, type Fn } from '../engine/Callback';
import { report } from '../engine/report';
import { QF_Window } from '../ui/framework/QF_Window';
import type { MessageBoxData } from '../ui/widgets/MessageBoxData';
import { MessageBoxKind } from '../core/MessageBoxKind';

/** A notice about the time played. Only its two buttons close it. */
export class AntiaddictionTips extends QF_Window<'NewLogin/Win_MessageBox'> {
  /** Ids of notices that the player has turned off. */
  static readonly _AllPopupHideID = new Set<number>();

  private okHandler: Callback | null = null;
  private cancelHandler: Callback | null = null;

  constructor() {
    super('NewLogin/Win_MessageBox');
    this.setMaskClick(false);
    const close = this.m_comWindow?.findChild('btn_close');
    if (close) close.visible = false;
    this.view.getChild('butn_ok_ltx').onClick(this, this.closeAndRun, ['okHandler']);
    this.view.getChild('butn_cancel_ltx').onClick(this, this.closeAndRun, ['cancelHandler']);
  }

  /** Shows the notice, unless the player has turned it off before. */
  override onDisplay(record?: MessageBoxData | null): boolean {
    if (!record) return false;
    this.forgetPreviousHandlers();
    if (isTurnedOff(record)) return false;
    super.onDisplay(record);
    const content = this.view.getChild('content');
    content.text = record.content;
    content.visible = !!record.content;
    this.view.getChild('butn_cancel_ltx').title = record.leftBtn || TemplateReader.getLanguageById(Text.CANCEL);
    this.view.getChild('butn_ok_ltx').title = record.rightBtn || TemplateReader.getLanguageById(Text.CONFIRM);
    return true;
  }

  /** `onClickOK` and `onClickCancel` set the handlers of the new notice later. */
  private forgetPreviousHandlers(): void {
    this.okHandler = this.cancelHandler = null;
  }

  onClickOK(caller: object | null, method: Fn, args: unknown[] = []): void {
    this.okHandler = Callback.of(caller, method, args);
  }

  onClickCancel(caller: object | null, method: Fn, args: unknown[] = []): void {
    this.cancelHandler = Callback.of(caller, method, args);
  }

  private closeAndRun(which: 'okHandler' | 'cancelHandler'): void {
    const handler = this[which];
    // Closed first, because the handler may open the next notice in this window.
    this.closeInterface();
    handler?.run();
  }
}

/** Whether the player has turned a notice off. Only questions of the kind `HIDEABLE_QUESTION` can be turned off. */
function isTurnedOff({ state, popupID }: MessageBoxData): boolean {
  if (state !== MessageBoxKind.HIDEABLE_QUESTION) return false;
  if (!popupID) report('a notice with a choice needs an id');
  return AntiaddictionTips._AllPopupHideID.has(popupID);
}
