import { Attachment } from './mailRules';
import { num } from '../core/num';
import { safeText } from '../core/safeText';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';

export interface MailItemInfo {
  nType: number;
  nID: number;
  nNum: number;
}

export class MailInfo {
  nMailUID = 0;
  nReadStatus = 0;
  nAttachmentStatus = Attachment.NONE;
  /** Time of arrival in milliseconds. */
  nReceiveTime = 0;
  strMailTitle = '';
  nMailSenderUID = 0;
  strMailSenderName = '';
  strMailContent = '';
  nMailTemID = 0;
  nBattleReportID = '';
  nSendLegionUID = 0;
  /** Time until which the rewards can be claimed, in server seconds; 0 for no limit. */
  claimUntil = 0;
  aryItem: MailItemInfo[] = [];

  constructor(mail: Messages['ProtoMail.Mail']) {
    this.init(mail);
  }

  /** Takes over a received mail. */
  init(mail: Messages['ProtoMail.Mail']): void {
    // Mails of players could contain markup that imitates links; those of the game may have links.
    const cleaned = mail.senderUid ? safeText : (text: string) => text;
    this.nMailUID = mail.mailUid;
    this.nReadStatus = mail.readStatus;
    this.nAttachmentStatus = mail.attachmentStatus;
    this.nReceiveTime = num(mail.receiveTime);
    this.strMailTitle = cleaned(mail.mailTitle);
    this.nMailSenderUID = num(mail.senderUid);
    this.strMailSenderName = mail.senderName;
    this.strMailContent = cleaned(mail.content);
    this.nMailTemID = mail.mailDefId;
    this.nBattleReportID = mail.battleReportId;
    this.nSendLegionUID = mail.senderFactionUid;
    this.claimUntil = mail.claimUntil;
    this.aryItem = mail.item.map(({ type, id, num: count }) => ({ nType: type, nID: id, nNum: count }));
  }

  /** Whether the mail is unread or has unclaimed rewards. */
  get wantsAttention(): boolean {
    return this.nReadStatus === 0 || this.nAttachmentStatus === Attachment.WAITING;
  }

  get template() {
    return TemplateReader.getTemplateById(TemplateReader.MAIL_TEMPLATE, this.nMailTemID);
  }

  /** Page of the battle reports on which the mail is listed; 0 for none. */
  get subTab(): number {
    return (this.template?.tab2 ?? 0) % 10;
  }

  /** Type of the bubble that announces the mail on the main interface; 0 for no bubble. */
  get bubble(): number {
    return Math.floor((this.template?.tab2 ?? 0) / 10);
  }
}
