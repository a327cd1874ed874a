import { ComFunConfig } from '../core/ComFunConfig';
import { DAY } from '../core/day';
import { CharData } from '../player/CharData';
import type { MailInfo } from './MailInfo';

export const WAR_REPORT = 0;
const HIDDEN_BUBBLES_KEY = 'BATTLE_MAIL_TIPS';
const SECONDS_TO_KEEP = 7 * DAY;

/** Content of the mail bubble on the main interface. */
export interface MailBubble {
  tipsType: number;
  aryId: unknown[];
  com?: { visible: boolean };
}

/** The player's mails by kind, the newest first. */
export class MailData {
  readonly m_mapData = new Map<number, MailInfo[]>();

  clearData(kind: number): void {
    this.m_mapData.set(kind, []);
  }

  addData(kind: number, mail: MailInfo): void {
    this.removeData(kind, mail);
    const mails = this.m_mapData.get(kind);
    if (mails) mails.push(mail);
    else this.m_mapData.set(kind, [mail]);
  }

  removeData(kind: number, mail: MailInfo): void {
    const mails = this.getInfoArray(kind);
    const index = mails.findIndex(({ nMailUID }) => nMailUID === mail.nMailUID);
    if (index >= 0) mails.splice(index, 1);
  }

  getInfoArray(kind: number, subTab = 0): MailInfo[] {
    const mails = this.m_mapData.get(kind) ?? [];
    return kind === WAR_REPORT && subTab > 0 ? mails.filter((mail) => mail.subTab === subTab) : mails;
  }

  getInfoByID(mailUid: number): MailInfo | null {
    return this.getInfoArray(this.getMailType(mailUid)).find(({ nMailUID }) => nMailUID === mailUid) ?? null;
  }

  getMailType(mailUid: number): number {
    for (const [kind, mails] of this.m_mapData) if (mails.some(({ nMailUID }) => nMailUID === mailUid)) return kind;
    return 0;
  }

  onSort(): void {
    for (const mails of this.m_mapData.values())
      mails.sort((a, b) => b.nReceiveTime - a.nReceiveTime || b.nMailUID - a.nMailUID);
  }

  /** Uids of battle reports for which the mail bubble on the main interface has been hidden. */
  static get seenReports(): number[] {
    return ComFunConfig.LoadLocalUserData(HIDDEN_BUBBLES_KEY) || [];
  }

  /**
   * Hides the bubble and saves the uids of its reports, so that the bubble does not appear for them again. Forgets
   * saved reports that were read or deleted, or are older than `SECONDS_TO_KEEP`.
   */
  hideBubble({ com, aryId }: MailBubble): void {
    if (com) com.visible = false;
    const oldest = CharData.getCurServerTime() - SECONDS_TO_KEEP;
    const stillNeeded = MailData.seenReports.filter((uid) => {
      const mail = this.getInfoByID(uid);
      return mail?.nReadStatus === 0 && mail.nReceiveTime / 1000 >= oldest;
    });
    ComFunConfig.SaveLocalUserData(HIDDEN_BUBBLES_KEY, [...new Set([...stillNeeded, ...aryId.map(Number)])]);
  }
}
