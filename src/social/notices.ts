import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { ComAnnounce } from './ComAnnounce';

// Notices of the server, such as news about battles

const { API } = Proto;
/** Ids of notices whose text arguments are server ids. */
const NOTICES_ABOUT_SERVERS = [2049, 2082];
/** Places where a notice appears. */
enum Notice {
  CARD = 1,
  /** The notice appears at the top of the screen. */
  BANNER,
  /** Moves across a map. */
  BULLET,
  /** The notice appears in the list of battles of a contest. */
  BATTLE,
}

/**
 * Shows a notice of the server where its row in the table `NOTICE` says. Notices of the kinds `BULLET` and `BATTLE`
 * appear on maps, and are dropped elsewhere.
 */
export function recvPushNotice({
  noticeId: noticeID,
  noticeParam,
  textParams,
}: Reply<'ProtoChat_ChatPushNoticeReq'>): void {
  const scene = ManageBasis.SceneManage.CurrSceneID;
  const isInContest = scene === SceneType.HEGEMONY;
  const isOnFieldMap = scene === SceneType.RMAP;
  const notice = { noticeID, noticeParam, aryTextParam: [...textParams] };
  switch (Number(TemplateReader.getTemplateById(TemplateReader.NOTICE, noticeID)?.type)) {
    case Notice.CARD:
      openPanel(PanelManageIdx.COMMON_NOTICE, notice);
      break;
    case Notice.BANNER:
      if (NOTICES_ABOUT_SERVERS.includes(noticeID)) notice.aryTextParam = serverNames(textParams);
      ComAnnounce.addNotice(notice);
      break;
    case Notice.BULLET:
      if (isInContest || isOnFieldMap)
        GameEventManager.event(GameEventType.RMAP_BULLET, { noticeId: noticeID, noticeParam, textParams });
      break;
    case Notice.BATTLE:
      if (isInContest)
        GameEventManager.event(GameEventType.RMAP_BATTLE_MAIL, { noticeId: noticeID, noticeParam, textParams });
  }
}

/** Requests all saved notices of a type. */
export function sendNoticeType(noticeType: number): void {
  Requests.send(API.ProtoChat_ChatGetChatPushNoticeInfoReq, { noticeType });
}

export function RecvNoticeType(reply: Reply<'ProtoChat_ChatGetChatPushNoticeInfoReq'>): void {
  GameEventManager.eventMsg(API.ProtoChat_ChatGetChatPushNoticeInfoReq, reply);
}

const serverNames = (ids: readonly (string | number)[]) =>
  ids.map((id) => CrossServerLogic.inst.getServiceName(Number(id)));
