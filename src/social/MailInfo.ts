import { num } from '../core/num';
import { safeText } from '../core/safeText';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';

export interface MailItemInfo {
  nType: number;
  nID: number;
  nNum: number;
}

/** What became of a mail's attachment. */
export enum Attachment {
  NONE,
  CLAIMED,
  WAITING,
  EXPIRED,
}

export class MailInfo {
  nMailUID = 0;
  nReadStatus = 0;
  nAttachmentStatus = Attachment.NONE;
  /** Milliseconds. */
  nReceiveTime = 0;
  strMailTitle = '';
  nMailSenderUID = 0;
  strMailSenderName = '';
  strMailContent = '';
  nMailTemID = 0;
  nBattleReportID = '';
  nSendLegionUID = 0;
  /** Until when its gift can be claimed, in server seconds; 0 without end. */
  claimUntil = 0;
  aryItem: MailItemInfo[] = [];

  constructor(mail: Messages['ProtoMail.Mail']) {
    this.init(mail);
  }

  init(mail: Messages['ProtoMail.Mail']): void {
    const safe = mail.senderUid ? safeText : (text: string) => text;
    this.nMailUID = mail.mailUid;
    this.nReadStatus = mail.readStatus;
    this.nAttachmentStatus = mail.attachmentStatus;
    this.nReceiveTime = num(mail.receiveTime);
    this.strMailTitle = safe(mail.mailTitle);
    this.nMailSenderUID = num(mail.senderUid);
    this.strMailSenderName = mail.senderName;
    this.strMailContent = safe(mail.content);
    this.nMailTemID = mail.mailDefId;
    this.nBattleReportID = mail.battleReportId;
    this.nSendLegionUID = mail.senderFactionUid;
    this.claimUntil = mail.claimUntil;
    this.aryItem = mail.item.map(({ type, id, num: count }) => ({ nType: type, nID: id, nNum: count }));
  }

  /** Unread, or something in it waits to be taken. */
  get wantsAttention(): boolean {
    return this.nReadStatus === 0 || this.nAttachmentStatus === Attachment.WAITING;
  }

  get template() {
    return TemplateReader.getTemplateById(TemplateReader.MAIL_TEMPLATE, this.nMailTemID);
  }

  /** Under which page of the battle reports it stands; 0 for none. */
  get subTab(): number {
    return (this.template?.tab2 ?? 0) % 10;
  }

  /** The bubble that tells of it; 0 for none. */
  get bubble(): number {
    return Math.floor((this.template?.tab2 ?? 0) / 10);
  }
}
