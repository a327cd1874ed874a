import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import type { Controller } from '../engine/ui/Controller';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { LegionData } from '../legion/LegionData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import type { ChatInfo } from '../social/ChatInfo';
import { ChatLogic } from '../social/ChatLogic';
import { ChatTypeInterface } from '../social/ChatTypeInterface';
import { ComponentBasis } from '../ui/framework/ComponentBasis';

/** Number of messages shown at once. */
const MAX_LIST_NUM = 2;
/** Position of the red dot, relative to its usual place at the button's upper right corner. */
const DOT_X = 20;
const DOT_Y = -25;

/** The newest chat messages. A tap opens the chat. Other screens can pass their own component. */
export class ChatSimple extends ComponentBasis {
  m_aryChatData: ChatInfo[] = [];

  private readonly m_btnChat: UiObject | null;
  private readonly m_comChat: UiComponent | null;
  private readonly m_lstContent: UiList | null;
  private readonly m_CScene: Controller | null;

  constructor(component: UiComponent | null = null) {
    super();
    this.m_comBase = component ?? UiPackage.createComponent('MainInterface/MainInterface_Char')!;
    if (!component) this.addChild(this.view);
    this.m_btnChat = this.view.findChild('btn_chat');
    this.m_comChat = this.view.findChild('com_chat');
    this.m_lstContent = this.view.findChild('list_chat_content');
    this.m_CScene = this.view.findController('c_scene');
    this.m_lstContent?.setRenderer(this, (index: number, row: UiObject) =>
      showMessage(row as UiComponent, this.m_aryChatData[index]),
    );
    // The component of another screen may lack some of these children.
    for (const name of ['lod_chat_bg', 'btn_chat', 'com_chat', 'list_chat_content']) {
      (this.view.findChild(name) as UiObject | null)?.onClick(this, () => openPanel(PanelManageIdx.CHAT_WND));
    }
  }

  override onDisplay(): boolean {
    super.onDisplay();
    if (this.m_CScene) this.m_CScene.selectedIndex = ManageBasis.SceneManage.CurrSceneID;
    this.update();
    for (const type of [E.CHAT_UPDATE, E.CHAT_TYPE_UPDATE, E.LEGION_EXIT, E.CHAT_RED_DOT_UPDATE])
      GameEventManager.on(type, this, this.update);
    return true;
  }

  /** Shows the newest messages, and a red dot if the player has unread private messages. */
  update(): void {
    this.m_aryChatData = newestMessages();
    if (this.m_lstContent) this.m_lstContent.numItems = this.m_aryChatData.length;
    const background = this.view.findChild('lod_chat_bg') as UiObject | null;
    if (background) background.visible = this.m_aryChatData.length > 0;
    if (this.m_comChat) showMessage(this.m_comChat, this.m_aryChatData.at(-1));
    this.m_btnChat?.showRedPoint(ChatLogic.isShowRedDot(), 0, DOT_X, DOT_Y, 'MainInterface');
  }
}

/** Writes a message into a row, with the symbol of its channel. All private chats have the same symbol. */
function showMessage(row: UiComponent, message: ChatInfo | undefined): void {
  const channel = message?.nChatType ?? 0;
  row.setPage('type', isPrivate(channel) ? ChatTypeInterface.CHAT_TYPE_PRIVATE : channel);
  row.setPage('c_show', CrossServerLogic.inst.isCrossService());
  const text = row.findChild('text_content') as UiObject;
  text.width = row.width;
  text.text = message ? message.getChatText(true) : '';
}

const isPrivate = (channel: number) => channel >= ChatTypeInterface.CHAT_PRIVATE_BEGIN_CHANNEL_ID;

/** Whether the player may see the messages of a channel here. */
function isShown(channel: number): boolean {
  if (channel === ChatTypeInterface.CHAT_TYPE_LEGION && !LegionData.isHaveLegion()) return false;
  return isPrivate(channel) || ChatLogic.getShowBaseChannel().includes(channel);
}

/**
 * The newest messages of the selected chat channel. If it has none, those of the first chat channel that has some. The
 * oldest comes first.
 */
function newestMessages(): ChatInfo[] {
  const channels = ChatLogic.m_data.m_mapClientData;
  const newestOf = (channel: number) =>
    (channels.get(channel) ?? []).slice(-MAX_LIST_NUM).filter((message) => isShown(message.nChatType));
  const selected = ChatLogic.m_nSelectChannel;
  const canShowSelected = !!channels.get(selected)?.length && isShown(selected);
  const channelNumbers = [...channels.keys()].sort((a, b) => a - b);
  const messages = canShowSelected
    ? newestOf(selected)
    : (channelNumbers.map(newestOf).find((found) => found.length) ?? []);
  return messages.sort((a, b) => a.nChatTimestamp - b.nChatTimestamp);
}
