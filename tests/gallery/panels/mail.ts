import { MailLogic } from '../../../src/social/MailLogic';
import { decode } from '../../../src/proto/codec';
import type { PanelSamples } from '../panels';

const REPORTS = 0;
const PERSONAL = 1;
const _LEGION = 2;
const SYSTEM = 3;
const letters: [
  kind: number,
  template: number,
  attachment: number,
  read: number,
  sender: string,
  title: string,
  text: string,
][] = [
  [SYSTEM, 1, 2, 0, 'The Chancellor', 'Leandros', ''],
  [SYSTEM, 1, 1, 1, 'The Chancellor', 'Leandros', ''],
  [PERSONAL, 0, 0, 0, 'Kenji', 'Meet me at the ford', 'My scouts have seen riders in the north.\\nWill you come?'],
  [PERSONAL, 0, 0, 1, 'Wei Lan', 'Thank you', 'The grain has arrived.'],
  [REPORTS, 1001, 0, 1, 'The Marshal', 'Oakford', 'Oakford'],
  [REPORTS, 1002, 0, 0, 'The Marshal', 'Marcus', 'Marcus,120,88,Marcus'],
];

function mails(): void {
  MailLogic.clearData();
  letters.forEach(([kind, mailDefId, attachmentStatus, readStatus, senderName, mailTitle, content], i) => {
    const mail = Object.assign(decode('ProtoMail.Mail', new Uint8Array()), {
      mailUid: i + 1,
      receiveTime: BigInt(Date.UTC(2026, 4, 9, 12, i)),
      mailDefId,
      attachmentStatus,
      readStatus,
      senderName,
      mailTitle,
      content,
      senderUid: 7n,
      param: attachmentStatus ? String(Date.UTC(2026, 4, 24, 12) / 1000) : '',
      item: attachmentStatus
        ? [
            { type: 3, id: 10001, num: 200 },
            { type: 3, id: 20078, num: 10 },
          ]
        : [],
    });
    MailLogic.recvPushMail({ mail, mailType: kind, operateType: 0 });
  });
}

export const panels: PanelSamples = {
  MAIL_WND: () => {
    mails();
    return { tab: 3 };
  },
  MAIL_DES_WND: () => {
    mails();
    return { mailID: 1 };
  },
  MAIL_WRITE_WND: () => ({ type: 1, playerUID: 7, playerName: 'Kenji' }),
  MAIL_MEMBER_WND: () => ({ mapSelect: {} }),
};
