/*
 * Shows the player's mails by kind and lets the player open one, claim rewards in bulk or write a
 * new mail. On display it has `MailLogic` request the mails if that is still due, then picks a
 * kind and a report page and draws what is stored already. Replies and pushed mails reach it as
 * `MAIL_UPDATE`, which runs `update` again. Taps on tabs change `kind` or `subTab` and go through
 * `showFromTop`. `update` reads the mails anew into `mails`, and the row renderer looks them up
 * there by index.
 */
import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import type { MailInfo } from './MailInfo';
import { Attachment } from './mailRules';
import { MailLogic } from './MailLogic';
import { WriteTo } from './mailRecords';
import { mailTitle } from './mailText';

/**
 * The position sets the page number: the entry at index 0 is `subTab` 1, the one at index 3 is
 * `subTab` 4.
 */
const REPORT_PAGES: TextId[] = [Text.CITY_WAR, 108120, 800151, 802103];
const HEADINGS: TextId[] = [Text.FROM, Text.TITLE, 1001009];
const OLD_ONES_TEXT = 1001011;
const MAIL_KINDS = [0, 1, 2, 3] as const;

/** Pages of the controller `c_state` of a mail's row. */
enum RowPage {
  /**
   * The numbers go to `setPage` as they are, so the order here must match the order of the pages
   * in `c_state`.
   */
  UNREAD,
  HAS_REWARDS,
  DONE,
}

/** The mailbox with four kinds of mail. Battle reports have four pages. */
export class Mail extends QF_Window<'Mail/Mail'> {
  private kind = MailLogic.MAIL_TYPE_WAR_REPORT;
  /** Page of the battle reports, 1 to 4; 0 lists all reports. */
  private subTab = 0;
  /**
   * Must be replaced together with the list's `numItems`, because `drawMail` uses a row's index to
   * look up its mail here.
   */
  private mails: MailInfo[] = [];

  constructor() {
    super('Mail/Mail');
    const { view } = this;
    for (const kind of MAIL_KINDS)
      view.getChild(`btn_tab${(kind + 1) as 1}`).onClick(this, () => this.chooseKind(kind));
    view.getChild('list_tab').setRenderer(this, this.drawSubTab);
    view
      .getChild('list_tab')
      .on('clickitem', this, () => this.chooseSubTab(view.getChild('list_tab').selectedIndex + 1));
    // A virtual list reuses its rows while scrolling, so `drawMail` has to set everything that
    // differs between mails.
    view.getChild('list_content').setVirtual();
    view.getChild('list_content').setRenderer(this, this.drawMail);
    HEADINGS.forEach((text, i) => (view.getChild(`text_title_${i as 0}`).text = TemplateReader.getLanguageById(text)));
    view.getChild('text_tip').text = TemplateReader.getLanguageById(OLD_ONES_TEXT);
    view.getChild('btn_receive').onClick(this, () => MailLogic.sendReceiveAllReward(this.kind));
    view
      .getChild('btn_write_mail')
      .onClick(this, () => openPanel(PanelManageIdx.MAIL_WRITE_WND, { type: WriteTo.MEMBERS }));
  }

  /** Opens the first kind and the first page that have unread mails, unless `record` names a kind. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    MailLogic.sendInitMsg();
    const firstUnreadKind = MAIL_KINDS.find((kind) => MailLogic.isShowRedDot(kind));
    this.kind = record?.tab || (firstUnreadKind ?? MailLogic.MAIL_TYPE_WAR_REPORT);
    const firstUnreadPageOfReports = [1, 2, 3, 4].find((page) => MailLogic.isShowRedDotByTab(page));
    this.subTab = firstUnreadPageOfReports ?? this.subTab;
    // After a return from another window the list is redrawn without a jump to the top, so the
    // player does not lose the place.
    if (record?.isBack()) this.update();
    else this.showFromTop();
    GameEventManager.on(GameEventType.MAIL_UPDATE, this, this.update);
    this.view.getChild('btn_write_mail').enabled = !CharData.isDisableTextFun();
    return true;
  }

  /** Shows the mails of the selected kind, or those of the selected page of the battle reports. */
  private update(): void {
    const { view } = this;
    view.setPage('c_kind', this.kind);
    const tabs = view.getChild('list_tab');
    tabs.numItems = REPORT_PAGES.length;
    // Pages count from 1 and list entries from 0: page 3 selects entry 2, and page 0 gives -1,
    // which selects none.
    tabs.selectedIndex = this.subTab - 1;
    // `subTab` filters battle reports alone; for other kinds it is ignored, so it can keep its
    // value while the player looks at them.
    this.mails = MailLogic.data.getInfoArray(this.kind, this.subTab);
    view.getChild('list_content').numItems = this.mails.length;
    // The button claims all rewards and marks all mails as read.
    view.getChild('btn_receive').enabled = this.mails.some((mail) => mail.wantsAttention);
    view.setPage('empty', !this.mails.length);
    for (const kind of MAIL_KINDS)
      view.getChild(`btn_tab${(kind + 1) as 1}`).showRedPoint(MailLogic.isShowRedDot(kind));
  }

  private chooseKind(kind: number): void {
    this.kind = kind;
    this.showFromTop();
  }

  private chooseSubTab(subTab: number): void {
    this.subTab = subTab;
    this.showFromTop();
  }

  private showFromTop(): void {
    this.update();
    // An empty list has no row 0 to scroll to.
    if (this.mails.length) this.view.getChild('list_content').scrollToView(0);
  }

  private drawSubTab(index: number, tab: UiButton): void {
    tab.title = TemplateReader.getLanguageById(REPORT_PAGES[index]);
    tab.showRedPoint(MailLogic.isShowRedDotByTab(index + 1));
  }

  /** Draws the row of a mail. A tap marks the mail as read and opens it. */
  private drawMail(index: number, row: UiOf<'Mail/mail_row'>): void {
    const mail = this.mails[index];
    row.setPage('c_type', this.kind === MailLogic.MAIL_TYPE_WAR_REPORT);
    row.setPage('c_state', rowPageOf(mail));
    row.getChild('text_type').text = mail.strMailSenderName;
    row.getChild('text_title').text = mailTitle(mail);
    // The time of arrival is in milliseconds, the formatter takes seconds.
    row.getChild('text_time').text = TimeUtil.getDateTimeStr(mail.nReceiveTime / 1000, TimeUtil.ymd_hms);
    // A reused row still has the handler of the mail it showed before; without this, one tap would
    // open both.
    row.offAll(this);
    row.onClick(this, () => {
      // The reply refreshes the stored mail in place and raises `MAIL_UPDATE`. The window opened
      // next does not wait for it, since it finds the mail by uid in the stored data.
      MailLogic.sendGetOneInfo(mail.nMailUID);
      openPanel(PanelManageIdx.MAIL_DES_WND, { mailID: mail.nMailUID });
    });
  }
}

/**
 * Rewards come before the read status: a mail that was read but still has unclaimed rewards gives
 * `HAS_REWARDS`. Without rewards, or with expired ones, the read status decides.
 */
function rowPageOf({ nReadStatus, nAttachmentStatus }: MailInfo): RowPage {
  if (nAttachmentStatus === Attachment.CLAIMED) return RowPage.DONE;
  if (nAttachmentStatus === Attachment.WAITING) return RowPage.HAS_REWARDS;
  return nReadStatus ? RowPage.DONE : RowPage.UNREAD;
}
