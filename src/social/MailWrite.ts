import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SentTexts } from '../core/SentTexts';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { MailLogic, type WrittenMail } from './MailLogic';
import type { MailMember } from './MailMember';
import { type MailWriteData, WriteTo } from './mailRecords';

const TO_TEXT = 1001012;
const NO_TITLE_TEXT = 1001021;
const CHOSEN_TEXT = 1001019;
const WHOLE_LEGION_TEXT = 601138;
const MAILS_LEFT_TEXT = 601115;

/** Window to write a mail. */
export class MailWrite extends QF_Window<'Mail/MailWrite'> {
  private readonly title = this.view.getChild('input_title');
  private readonly letter = this.view.getChild('com_content_input').getChild('input_content');
  private readonly longestLetter = numberSetting(Setting.MAIL_TEXT_LENGTH);
  private writeTo = WriteTo.MEMBERS;
  private receivers: number[] = [];

  constructor() {
    super('Mail/MailWrite');
    this.setMaskClick(false);
    const { view, title, letter } = this;
    view.getChild('text_name_title').text = `${TemplateReader.getLanguageById(TO_TEXT)}:`;
    view.getChild('text_title_title').text = `${TemplateReader.getLanguageById(Text.TITLE)}:`;
    title.maxLength = numberSetting(Setting.MAIL_TITLE_LENGTH);
    title.prompt = TemplateReader.getLanguageById(NO_TITLE_TEXT);
    letter.maxLength = this.longestLetter;
    letter.on('change', this, this.update);
    view.getChild('btn_select').onClick(this, this.chooseReceivers);
    view.getChild('btn_ok').onClick(this, () => MailLogic.sendWriteMail(this.mail, this.place));
  }

  /** Prepares a mail to a player, to the whole legion, or to members whom the player will choose. */
  override onDisplay(record: MailWriteData): boolean {
    super.onDisplay(record);
    const { view } = this;
    this.writeTo = record.type;
    this.receivers = record.type === WriteTo.PLAYER ? [record.playerUID] : [];
    this.title.text = this.letter.text = '';
    view.getChild('btn_select').visible = record.type === WriteTo.MEMBERS;
    view.getChild('text_surplus_value').text = '';

    if (record.type === WriteTo.PLAYER) {
      const legion = LegionData.getLegionSimpleInfo(record.playerLegionID);
      view.getChild('text_name').text = LegionLogic.formatLegionFlagName(record.playerName, legion?.strIconName ?? '');
    } else if (record.type === WriteTo.LEGION) {
      this.prepareForLegion();
    } else {
      // `update` removes receivers who have left the legion.
      GameEventManager.on(GameEventType.LEGION_MEMBER, this, this.update);
      GameEventManager.on(GameEventType.LEGION_EXIT, this, this.update);
    }

    // Closes the window when the server has confirmed the mail.
    SentTexts.closeOnArrival(this, this.place, () => this.mail);
    this.restoreUnsent();
    this.update();
    return true;
  }

  /** Shows how many mails the player can still write to the whole legion today. Closes the window if he leaves it. */
  private prepareForLegion(): void {
    const { view } = this;
    view.getChild('text_name').text = TemplateReader.getLanguageById(WHOLE_LEGION_TEXT);
    view.getChild('text_surplus_value').text =
      `${TemplateReader.getLanguageById(MAILS_LEFT_TEXT)}: ${LegionData.getSurplusMailCount()}`;
    GameEventManager.on(GameEventType.LEGION_EXIT, this, this.closeInterface);
  }

  /** Name of the input field for `SentTexts`. The unconfirmed text is kept separately for each receiver or legion. */
  private get place(): string {
    const to = this.writeTo === WriteTo.PLAYER ? this.receivers[0] : LegionData.inst.legionID;
    return `mail ${this.writeTo} ${to}`;
  }

  /** Fills in a mail that was sent but never confirmed, for example because the connection was lost. */
  private restoreUnsent(): void {
    const unsent = SentTexts.unconfirmedAt<WrittenMail>(this.place);
    if (!unsent) return;
    this.receivers = [...unsent.aryPlayerUID];
    this.title.text = unsent.title === TemplateReader.getLanguageById(NO_TITLE_TEXT) ? '' : unsent.title;
    this.letter.text = unsent.content;
  }

  /** Shows the length of the letter and the number of receivers. Without a text or a receiver nothing can be sent. */
  private update(): void {
    const toMembers = this.writeTo === WriteTo.MEMBERS;
    // Removes receivers who have left the legion since they were selected.
    if (toMembers) this.receivers = this.receivers.filter((uid) => LegionData.getLengionJobInfoByUid(uid));
    const { view, receivers } = this;
    const { length: letterLength } = [...this.letter.text];
    view.getChild('text_warning').visible = letterLength >= this.longestLetter;
    view.getChild('text_content_length').text = `${letterLength}/${this.longestLetter}`;
    const hasReceivers = !toMembers || receivers.length > 0;
    view.getChild('btn_ok').enabled = !!this.letter.text.trim() && hasReceivers;
    if (toMembers) view.getChild('text_name').text = TemplateReader.getLanguageById2(CHOSEN_TEXT, receivers.length);
  }

  private chooseReceivers(): void {
    const mapSelect = Object.fromEntries(this.receivers.map((uid) => [uid, true]));
    openPanel(
      PanelManageIdx.MAIL_MEMBER_WND,
      { mapSelect },
      Callback.of(this, (picker: MailMember | null) => picker?.onCallback(this, this.setReceivers)),
    );
  }

  private setReceivers(rows: { playerUID: number }[]): void {
    this.receivers = rows.map(({ playerUID }) => playerUID);
    this.update();
  }

  private get mail(): WrittenMail {
    return {
      aryPlayerUID: this.receivers,
      type: this.writeTo === WriteTo.LEGION ? MailLogic.MAIL_TYPE_LEGION : MailLogic.MAIL_TYPE_PERSONAL,
      title: TemplateReader.filterDirtyWords(this.title.text.trim() || TemplateReader.getLanguageById(NO_TITLE_TEXT)),
      content: TemplateReader.filterDirtyWords(this.letter.text),
    };
  }
}
