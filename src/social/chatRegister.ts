/*
 * Connects the chat to the rest of the game as a side effect of being imported. Server messages
 * are led to their handlers, the `ChatLogic` instance is offered as a hook, and the chat's windows
 * are made known to the panel manager. The logic is loaded at once because messages can arrive
 * while no window is open, whereas the window classes come through a dynamic import.
 */
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { ChatLogic } from './ChatLogic';
import { ChatParam } from './ChatParam';
import { recvPushNotice, RecvNoticeType } from './notices';
import { recvViewItemInfo } from './viewBelongings';

// The methods are passed without their class, so one that relied on a dynamic `this` would not
// find it.
addHandlers({
  ProtoChat_ChatGetMsgReq: ChatLogic.recvGetInfo,
  ProtoChat_ChatRecentContactsReq: ChatLogic.recvGetRecentContacts,
  ProtoChat_ChatReq: ChatLogic.recvSendInfo,
  ProtoChat_ChatPushNoticeReq: recvPushNotice,
  ProtoChat_ChatGetChatPushNoticeInfoReq: RecvNoticeType,
  ProtoChat_ChatItemExchangeItemUidsReq: ChatLogic.recvItemExchangeItemUids,
  ProtoChat_ChatDeleteReq: ChatLogic.recvChatDelete,
  ProtoItem_ItemGetOtherPlayerItemInfoReq: recvViewItemInfo,
});
addHooks({ ChatLogic: () => ChatLogic.inst });

const { PANELLAYER, POPUPLAYER, NOTICELAYER } = PanelManageLayer;

/**
 * Each `_class` has to be the name of an export of `chatPanels`.
 */
const panels = addPanels(
  () => import('./chatPanels'),
  {
    name: PanelManageIdx.CHAT_WND,
    _class: 'Chat',
    resName: ['Chat', 'Common', 'Head'],
    parentID: PANELLAYER,
    isForWriting: true,
    record: () => new ChatParam(),
  },
  { name: PanelManageIdx.CHAT_FUN, _class: 'ChatFun', resName: ['Chat'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_ANNOUNCE, _class: 'ComAnnounce', resName: ['MainInterface'], parentID: NOTICELAYER },
);

/**
 * Adds types only. The tuples are the arguments that go with an event.
 */
declare module '../core/features' {
  interface EventData {
    [GameEventType.CHAT_CONTACT_CHANGE]: [change: { lastChannelID: number; curChannelID: number }];
    [GameEventType.CHAT_TYPE_UPDATE]: [channel: number];
    [GameEventType.CHAT_UPDATE]: [change?: { type?: number; refreshList?: boolean }];
    [GameEventType.RMAP_BATTLE_MAIL]: [notice: { noticeId: number; noticeParam: string; textParams: string[] }];
    [GameEventType.RMAP_BULLET]: [notice: { noticeId: number; noticeParam: string; textParams: string[] }];
  }
  interface PanelTypes extends TypesOf<typeof panels> {}
}
