import { CampaginLogic } from '../battle/CampaginLogic';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { followMapLink } from './followMapLink';
import type { MailInfo } from './MailInfo';
import { Attachment } from './mailRules';
import { MailLogic } from './MailLogic';
import { type MailDesData, WriteTo } from './mailRecords';
import { mailText, mailTitle } from './mailText';

const REPLY_TEXT = 1001017;
const CLAIM_TEXT = 105191;
const CLAIM_UNTIL_TEXT = 1001028;
/** Pages of the controller `c_state`: what is at the lower edge of the mail. */
enum Footer {
  NOTHING,
  CLAIMED,
  CLAIM_BUTTON,
  REPLY_BUTTON,
  EXPIRED,
}

const PAGE_OF_REWARDS = {
  [Attachment.NONE]: Footer.NOTHING,
  [Attachment.CLAIMED]: Footer.CLAIMED,
  [Attachment.WAITING]: Footer.CLAIM_BUTTON,
  [Attachment.EXPIRED]: Footer.EXPIRED,
};

/** Pages of the controller `c_report`: the button of the battle report. */
enum ReportButton {
  NONE,
  OF_EXPIRED_MAIL,
  SHOWN,
}

/** Window with a single mail and its buttons. */
export class MailDes extends QF_Window<'Mail/MailDes'> {
  private uid = 0;

  constructor() {
    super('Mail/MailDes');
    const { view } = this;
    const { getLanguageById } = TemplateReader;
    view.getChild('text_sender_title').text = `${getLanguageById(Text.FROM)}:`;
    view.getChild('text_title_title').text = `${getLanguageById(Text.TITLE)}:`;
    view.getChild('btn_reward').title = getLanguageById(CLAIM_TEXT);
    view.getChild('btn_receive').title = getLanguageById(Text.CLAIMED);
    view.getChild('btn_write_mail').title = getLanguageById(REPLY_TEXT);
    view.getChild('btn_reward').onClick(this, () => MailLogic.sendReceiveReward(this.uid));
    view.getChild('btn_write_mail').onClick(this, this.reply);
    view.getChild('btn_report').onClick(this, () => CampaginLogic.reqViewReport(this.mail?.nBattleReportID ?? ''));
    view.getChild('com_content').getChild('text_content').on('link', this, followMapLink);
  }

  private get mail(): MailInfo | null {
    return MailLogic.data.getInfoByID(this.uid);
  }

  override onDisplay(record: MailDesData): boolean {
    super.onDisplay(record);
    this.uid = record.mailID;
    if (!this.mail) return false;
    this.update();
    this.view.getChild('btn_write_mail').enabled = !CharData.isDisableTextFun();
    GameEventManager.on(GameEventType.MAIL_UPDATE, this, this.update);
    return true;
  }

  /** Shows the mail. If it was deleted in the meantime, the window stays unchanged. */
  private update(): void {
    const { view, mail } = this;
    if (!mail) return;
    view.getChild('text_sender').text = mail.strMailSenderName;
    view.getChild('text_title').text = mailTitle(mail);
    view.getChild('com_content').getChild('text_content').text = mailText(mail) + claimingDeadline(mail);

    const list = view.getChild('list_content');
    list.itemRenderer = (index, slot) => {
      const { nType: type, nID: itemID, nNum: itemValue } = mail.aryItem[index];
      ComSlot.createEx(slot, { type, itemID, itemValue, isClick: true });
    };
    list.numItems = mail.aryItem.length;
    list.visible = mail.nAttachmentStatus !== Attachment.NONE;

    // The player can answer a personal mail. Below other mails is the button that claims their rewards.
    const isPersonal = MailLogic.data.getMailType(this.uid) === MailLogic.MAIL_TYPE_PERSONAL;
    view.setPage(
      'c_state',
      isPersonal ? Footer.REPLY_BUTTON : (PAGE_OF_REWARDS[mail.nAttachmentStatus] ?? Footer.NOTHING),
    );
    view.setPage('c_report', reportButtonOf(mail));
  }

  /** Opens a new mail to the sender. */
  private reply(): void {
    const { mail } = this;
    if (!mail) return;
    openPanel(PanelManageIdx.MAIL_WRITE_WND, {
      type: WriteTo.PLAYER,
      playerUID: mail.nMailSenderUID,
      playerName: mail.strMailSenderName,
      playerLegionID: mail.nSendLegionUID,
    });
    this.closeInterface();
  }
}

function reportButtonOf({ nBattleReportID, nAttachmentStatus }: MailInfo): ReportButton {
  if (['', '0'].includes(nBattleReportID)) return ReportButton.NONE;
  return nAttachmentStatus === Attachment.EXPIRED ? ReportButton.OF_EXPIRED_MAIL : ReportButton.SHOWN;
}

/**
 * Paragraph with the time until which the rewards can be claimed. Empty if there are no unclaimed rewards or no time
 * limit.
 */
function claimingDeadline({ nAttachmentStatus, claimUntil }: MailInfo): string {
  if (nAttachmentStatus !== Attachment.WAITING || !claimUntil) return '';
  const date = TimeUtil.getDateTimeStr(claimUntil, TimeUtil.ymd_hm);
  return `\n\n${TemplateReader.getLanguageById2(CLAIM_UNTIL_TEXT, date)}`;
}
