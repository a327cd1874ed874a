/*
 * Importing this code connects mail to the rest of the game: replies of the server go to the
 * static handlers of `MailLogic`, and four windows become known to the panel system. The windows'
 * classes come from a dynamic import of './mailPanels', so each `_class` must equal an export name
 * there.
 */
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { MailLogic } from './MailLogic';
import { MailDesData, MailMemberData, MailWriteData } from './mailRecords';

addHandlers({
  ProtoMail_MailGetAllPlayerMailReq: MailLogic.recvGetInfo,
  ProtoMail_MailGetOneMailDetailInfoReq: MailLogic.recvGetOneInfo,
  ProtoMail_MailRecMailRewardReq: MailLogic.recvReceiveReward,
  ProtoMail_MailOnekeyAcqMailRewardReq: MailLogic.recvReceiveAllReward,
  ProtoMail_MailWriteMailReq: MailLogic.recvWriteMail,
  ProtoMail_MailPushReq: MailLogic.recvPushMail,
});
addHooks({ MailLogic });

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
const resName = ['Mail', 'Common', 'Head'];

const panels = addPanels(
  () => import('./mailPanels'),
  { name: PanelManageIdx.MAIL_WND, _class: 'Mail', resName, parentID: PANELLAYER },
  {
    name: PanelManageIdx.MAIL_DES_WND,
    _class: 'MailDes',
    resName,
    parentID: PANELLAYER,
    // A factory, so that records aren't shared: one object here would carry its `mailID` into
    // later uses.
    record: () => new MailDesData(),
  },
  {
    name: PanelManageIdx.MAIL_WRITE_WND,
    _class: 'MailWrite',
    resName,
    parentID: POPUPLAYER,
    isForWriting: true,
    record: () => new MailWriteData(),
  },
  {
    name: PanelManageIdx.MAIL_MEMBER_WND,
    _class: 'MailMember',
    resName,
    parentID: POPUPLAYER,
    record: () => new MailMemberData(),
  },
);

declare module '../core/features' {
  interface EventData {
    [GameEventType.BATTLE_MAIL_TIPS]: [tips: { tipsType: number; aryId: number[] }];
  }
  // Derives the panel types from the `addPanels` call above, so a new entry there needs no second
  // declaration here.
  interface PanelTypes extends TypesOf<typeof panels> {}
}
