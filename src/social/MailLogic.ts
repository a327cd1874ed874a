import { DELAY_SEND_MSG } from '../core/DELAY_SEND_MSG';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { currentGuideStep, guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SentTexts } from '../core/SentTexts';
import { SysGameConfig } from '../core/SysGameConfig';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { type MailBubble, MailData, WAR_REPORT } from './MailData';
import { MailInfo } from './MailInfo';
import { Attachment } from './mailRules';

type Mail = Messages['ProtoMail.Mail'];

export interface WrittenMail {
  aryPlayerUID: number[];
  title: string;
  content: string;
  type: number;
}

const { API } = Proto;
const PAGE_OF_ATTACKS = 2;
/** Template ids of mails about payments, which are hidden if `NOSHOWPAYFLAG` is set. */
const PAYMENT_MAILS = new Set([1001009, 1001010]);

/**
 * Requests, stores and sends the player's mails, battle reports included. The client requests all mails some seconds
 * after the login, or earlier if the player opens the mailbox. Later ones arrive by `recvPushMail`. Each change calls
 * `showChanges`, which updates the mailbox and the red dots.
 */
export class MailLogic {
  static readonly MAIL_TYPE_WAR_REPORT = WAR_REPORT;
  static readonly MAIL_TYPE_PERSONAL = 1;
  static readonly MAIL_TYPE_LEGION = 2;
  static readonly MAIL_TYPE_END = 4;

  private static store: MailData | null = null;
  /**
   * Whether the mails must be requested again. True after each login and reconnection, until `sendGetAll` has requested
   * them.
   */
  private static mustFetch = false;

  static get data(): MailData {
    return (MailLogic.store ??= new MailData());
  }

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, MailLogic, MailLogic.fetchSoon);
    MailLogic.fetchSoon();
  }

  static clearData(): void {
    MailLogic.store = null;
    MailLogic.mustFetch = false;
    timer.clear(MailLogic, MailLogic.sendGetAll);
    GameEventManager.offAllCaller(MailLogic);
  }

  /**
   * Requests the mails after a delay. Called after each login and reconnection, because mails may have arrived in the
   * meantime.
   */
  private static fetchSoon(): void {
    MailLogic.mustFetch = true;
    timer.once(DELAY_SEND_MSG.Mail, MailLogic, MailLogic.sendGetAll);
  }

  // Requests to the server

  /** Called when the mailbox opens: requests the mails now if the delayed request has not been sent yet. */
  static sendInitMsg(): void {
    if (MailLogic.mustFetch) MailLogic.sendGetAll();
  }

  /** Requests the mails of all kinds. While disconnected it does nothing: the next login requests them. */
  static sendGetAll(): void {
    if (!ManageBasis.GameSocket.canSend()) return;
    MailLogic.mustFetch = false;
    timer.clear(MailLogic, MailLogic.sendGetAll);
    for (let kind = 0; kind < MailLogic.MAIL_TYPE_END; kind++) MailLogic.sendGetInfo(kind);
  }

  static sendGetInfo(type: number): void {
    Requests.send(API.ProtoMail_MailGetAllPlayerMailReq, { type });
  }

  static sendGetOneInfo(mailUid: number): void {
    Requests.send(API.ProtoMail_MailGetOneMailDetailInfoReq, { mailUid });
  }

  static sendReceiveReward(mailUid: number): void {
    Requests.send(API.ProtoMail_MailRecMailRewardReq, { mailUid }, { once: mailUid });
  }

  static sendReceiveAllReward(type: number): void {
    Requests.send(API.ProtoMail_MailOnekeyAcqMailRewardReq, { type }, { once: type, guide: currentGuideStep() });
  }

  static sendWriteMail(mail: WrittenMail, place: string): void {
    const { aryPlayerUID: playerUid, title: mailTitle, content: mailContent, type } = mail;
    SentTexts.send(API.ProtoMail_MailWriteMailReq, { playerUid, mailTitle, mailContent, type }, { place, text: mail });
  }

  // Replies to requests, and new mails

  static recvGetInfo({ type, mails }: Reply<'ProtoMail_MailGetAllPlayerMailReq'>): void {
    MailLogic.data.clearData(type);
    for (const mail of mails) if (!isHidden(mail)) MailLogic.data.addData(type, new MailInfo(mail));
    MailLogic.showChanges();
    if (type === MailLogic.MAIL_TYPE_WAR_REPORT) MailLogic.checkMailBubble();
  }

  /** Called when a mail has arrived or was deleted. */
  static recvPushMail({ mail, mailType, operateType }: Reply<'ProtoMail_MailPushReq'>): void {
    if (!mail || isHidden(mail)) return;
    const isNew = operateType === 0;
    if (isNew) MailLogic.data.addData(mailType, new MailInfo(mail));
    else MailLogic.data.removeData(mailType, new MailInfo(mail));
    MailLogic.showChanges();
    if (isNew && mailType === MailLogic.MAIL_TYPE_WAR_REPORT) MailLogic.checkMailBubble(mail);
  }

  static recvGetOneInfo({ mail }: Reply<'ProtoMail_MailGetOneMailDetailInfoReq'>): void {
    if (mail) MailLogic.data.getInfoByID(mail.mailUid)?.init(mail);
    MailLogic.showChanges();
  }

  static recvReceiveReward({ items, mailUid }: Reply<'ProtoMail_MailRecMailRewardReq'>): void {
    showRewards(rewardText(items), { isAddPer: true });
    markClaimed(mailUid);
    MailLogic.showChanges();
  }

  static recvReceiveAllReward({ items, ids }: Reply<'ProtoMail_MailOnekeyAcqMailRewardReq'>): void {
    showRewards(rewardText(items));
    for (const uid of ids) {
      const mail = markClaimed(uid);
      if (mail) mail.nReadStatus = 1;
    }
    MailLogic.showChanges();
    guideDone();
  }

  static recvWriteMail(): void {
    prompt(Text.DONE);
    SentTexts.confirmSent();
  }

  /** Sorts the mails and updates the mailbox and the red dots. */
  private static showChanges(): void {
    MailLogic.data.onSort();
    GameEventManager.event(GameEventType.MAIL_UPDATE);
  }

  // Red dots, and the mail bubble on the main interface

  static isShowRedDot(kind = -1): boolean {
    const kinds = kind < 0 ? [0, 1, 2, 3] : [kind];
    return kinds.some((checkedKind) => MailLogic.data.getInfoArray(checkedKind).some((mail) => mail.wantsAttention));
  }

  static isShowRedDotByTab(subTab: number): boolean {
    return MailLogic.data.getInfoArray(MailLogic.MAIL_TYPE_WAR_REPORT, subTab).some((mail) => mail.wantsAttention);
  }

  /** Announces a new battle report by a bubble. Without `mail`, announces all reports that still need it. */
  static checkMailBubble(mail?: Mail): void {
    const reports = mail ? [new MailInfo(mail)] : MailLogic.attacksToAnnounce();
    // The reports are sorted, the latest first. The oldest one selects the look of the bubble.
    const oldestReport = reports.at(-1);
    const tipsType = oldestReport?.bubble ?? 0;
    const needsBubble = tipsType > 0;
    const aryId = reports.map(({ nMailUID }) => nMailUID);
    if (needsBubble) GameEventManager.event(GameEventType.BATTLE_MAIL_TIPS, [{ tipsType, aryId }]);
  }

  /** Unread reports about attacks whose bubble the player has not hidden yet. */
  private static attacksToAnnounce(): MailInfo[] {
    const { seenReports: withHiddenBubble } = MailData;
    return MailLogic.data
      .getInfoArray(MailLogic.MAIL_TYPE_WAR_REPORT, PAGE_OF_ATTACKS)
      .filter(({ nReadStatus, nMailUID }) => nReadStatus === 0 && !withHiddenBubble.includes(nMailUID));
  }

  static hideBubble(bubble: MailBubble): void {
    MailLogic.data.hideBubble(bubble);
  }
}

function isHidden(mail: Mail): boolean {
  return SysGameConfig.NOSHOWPAYFLAG && PAYMENT_MAILS.has(mail.mailDefId);
}

/** Marks the rewards of a mail as claimed, and returns the mail. */
function markClaimed(uid: number): MailInfo | null {
  const mail = MailLogic.data.getInfoByID(uid);
  if (mail?.nAttachmentStatus === Attachment.WAITING) mail.nAttachmentStatus = Attachment.CLAIMED;
  return mail;
}

function rewardText(items: readonly Messages['ProtoMail.MailItem'][]): string {
  return items.map(({ type, id, num }) => `${type}:${id}:${num}`).join(',');
}
