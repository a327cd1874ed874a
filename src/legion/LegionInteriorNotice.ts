import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { safeText } from '../core/safeText';
import { SentTexts } from '../core/SentTexts';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { QF_Window } from '../ui/framework/QF_Window';
import type { WrittenNotice } from './affairs';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';

const TITLE_TEXT = 601141;
const TO_ALL_TEXT = 601149;
const ASK_REPLACE_TEXT = 601151;
/** Number of characters of the old notice that are quoted in the question whether to replace it. */
const QUOTED_CHARACTERS = 120;

/** Editor for the legion's notice, which all members see. */
export class LegionInteriorNotice extends QF_Window<'Common/Win2_InputMBox3'> {
  private readonly input = this.view.getChild('text_title').getChild('title');
  /**
   * The notice that the player has read. If another officer has changed it since, the player is asked before he
   * replaces it.
   */
  private lastReadNotice = '';

  constructor() {
    super('Common/Win2_InputMBox3');
    const { view } = this;
    this.setTitle({ nLanguageID: TITLE_TEXT });
    view.getChild('lbl_title1').title = TemplateReader.getLanguageById(TO_ALL_TEXT);
    view.getChild('btn_cancel').onClick(this, this.discard);
    view.getChild('btn_ok').onClick(this, this.confirm);
    this.input.on('change', this, this.update);
  }

  /** Shows the current notice, or what the player has written last if the server has not confirmed it. */
  override onDisplay(): boolean {
    super.onDisplay();
    const unconfirmed = SentTexts.unconfirmedAt<WrittenNotice>(this.storageKey);
    // If another officer changes this notice, the player is asked before he replaces it.
    this.lastReadNotice = unconfirmed?.read ?? LegionData.inst.m_strNotice;
    this.input.text = unconfirmed?.notice ?? this.lastReadNotice;
    // The window closes when the server has confirmed the new notice.
    SentTexts.closeOnArrival(this, this.storageKey, () => this.draft);
    GameEventManager.on(GameEventType.LEGION_UPDATE, this, this.showOfficerChange);
    this.update();
    return true;
  }

  /** Shows changes by other officers until the player starts to write. */
  private showOfficerChange(): void {
    const { m_strNotice: currentNotice } = LegionData.inst;
    const hasWritten = this.input.text !== this.lastReadNotice;
    if (hasWritten || this.lastReadNotice === currentNotice) return;
    this.lastReadNotice = currentNotice;
    this.input.replace(currentNotice);
    this.update();
  }

  private get draft(): WrittenNotice {
    return { notice: this.typedNotice, read: this.lastReadNotice };
  }

  /** The text in the input field, without spaces at its ends, and cut at the greatest length. */
  private get typedNotice(): string {
    return [...this.input.text.trim()].slice(0, LegionData.LEGION_NOTICE_LENGTH_MAX).join('');
  }

  private get storageKey(): string {
    return `notice of ${LegionData.inst.legionID}`;
  }

  private update(): void {
    const { length } = [...this.input.text];
    const most = LegionData.LEGION_NOTICE_LENGTH_MAX;
    this.view.getChild('text_warning').visible = length >= most;
    this.view.getChild('text_num').text = `${length}/${most}`;
    this.view.getChild('btn_ok').enabled = this.input.text.trim() !== '';
  }

  /** Sends the new notice. If another officer has changed the old one meanwhile, asks the player before replacing it. */
  private confirm(): void {
    const { m_strNotice: currentNotice } = LegionData.inst;
    const changesNothing = this.typedNotice === currentNotice;
    const hasReadCurrent = this.lastReadNotice === currentNotice;
    if (changesNothing) this.discard();
    else if (hasReadCurrent) LegionLogic.sendInteriorNotice(this.draft, this.storageKey);
    else this.askToReplace(currentNotice);
  }

  /**
   * Another officer has changed the notice since this player began to write: asks whether to replace it nevertheless.
   */
  private askToReplace(currentNotice: string): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById2(ASK_REPLACE_TEXT, safeText(shortened(currentNotice))),
      // The question closes if the notice changes again.
      about: () => LegionData.inst.m_strNotice,
      okHandler: Callback.of(this, () => {
        this.lastReadNotice = currentNotice;
        this.confirm();
      }),
    });
  }

  private discard(): void {
    SentTexts.forget(this.storageKey);
    this.closeInterface();
  }
}

function shortened(notice: string): string {
  const letters = [...notice.replace(/\s+/g, ' ')];
  return letters.length > QUOTED_CHARACTERS ? `${letters.slice(0, QUOTED_CHARACTERS).join('')}…` : letters.join('');
}
