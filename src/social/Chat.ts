import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { keepRows } from '../core/keepRows';
import { numberSetting } from '../core/numberSetting';
import { prompt } from '../core/prompt';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { PointerInfo } from '../engine/Input';
import { runChatCommand } from '../devtools/chatCommands';
import { slipOf } from '../engine/slipOf';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiComponent } from '../engine/ui/UiComponent';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import type { ChatContactData } from './ChatContactData';
import type { ChatInfo } from './ChatInfo';
import { ChatLogic } from './ChatLogic';
import type { ChatParam } from './ChatParam';
import { chatRowUrl, drawChatRow, tickExchange } from './chatRows';
import { ChatTypeInterface as Channel, isPrivate } from './ChatTypeInterface';
import { citiesToTokens } from './cityTokens';
import { SentMessage } from './Drafts';
import { followChatLink } from './followChatLink';

const NEWEST = -1;
const NEAR_END = 20;
/** Pixels that a press may move before it counts as a drag. */
const DRAG_DISTANCE = 10;

const AT_MOST_TEXT = 106014;
const SWITCHED_OFF_TEXT = 110338;
const HOME_SERVER_TEXT = 110072;

const NAMES: Partial<Record<number, TextId>> = {
  [Channel.CHAT_TYPE_WORLD]: 1002002,
  [Channel.CHAT_TYPE_SYSTEM]: 1002003,
  [Channel.CHAT_TYPE_LEGION]: 105185,
  [Channel.CHAT_TYPE_DYNASTY_A]: 105629,
  [Channel.CHAT_TYPE_DYNASTY_B]: 105629,
  [Channel.CHAT_TYPE_ACTIVITY_WATCH]: 105629,
  [Channel.CHAT_TYPE_WDTX]: 105629,
  [Channel.CHAT_TYPE_CROSS_SERVER]: 110071,
  [Channel.CHAT_TYPE_FW_CROWW]: 110070,
  [Channel.CHAT_TYPE_KFZC]: 102105,
};

/**
 * Chat window at the left edge of the screen: a list of channels and private chats, the messages of the selected one,
 * and an input field.
 */
export class Chat extends QF_Window<'Chat/Chat'> {
  /** Seconds after which a press on a message counts as long. A long press does not follow the message's link. */
  static readonly CHAT_LONG_PRESS_TIME = 0.5;
  private readonly types = this.view.getChild('list_type');
  private readonly lines = this.view.getChild('list_content');
  private readonly input = this.view.getChild('com_input').getChild('text_input');
  private m_nSelectChannel = -1;
  /** Time from which the next message can be sent, in server seconds. */
  private m_nNextSendTime = 0;
  private m_aryShowChannelID: number[] = [];
  /**
   * Private chats in the order that the player sees. New messages do not reorder them, so that a tap does not open the
   * wrong chat.
   */
  private privateChats: ChatContactData[] = [];
  private pressed = { x: 0, y: 0, at: 0 };
  private m_isTouchChatInfo = false;
  /** `nChatID` of each listed message, in the order of the list. */
  private listedIds: number[] = [];
  /** Key, made by `readersKey`, of the chat channel or private chat whose unsent text is in the input field. */
  private readers = '';

  constructor() {
    super('Chat/Chat', { autoCenter: false, maskAlpha: 0 });
    const { view, types, lines, input } = this;
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('com_input').getChild('btn_send').onClick(this, this.onClickSend);
    input.maxLength = numberSetting(Setting.CHAT_LENGTH);
    input.prompt = TemplateReader.getLanguageById2(AT_MOST_TEXT, input.maxLength);
    input.on('change', this, () => ChatLogic.drafts.set(this.readers, input.text));
    input.on('enter', this, this.onClickSend);
    types.itemProvider = (index) =>
      `ui://Chat/${isPrivate(this.m_aryShowChannelID[index]) ? 'ChatTypeItem2' : 'ChatTypeItem'}`;
    types.setRenderer(this, this.drawChannel);
    types.on('clickitem', this, (row: UiButton) => this.chooseChannel(this.m_aryShowChannelID[types.itemIndexOf(row)]));
    lines.setVirtual();
    lines.itemProvider = (index) => chatRowUrl(ChatLogic.data.getChatInfoByIndex(this.m_nSelectChannel, index));
    lines.setRenderer(this, this.drawLine);
    lines.on('clickitem', this, (row: UiButton) =>
      this.followLine(ChatLogic.data.getChatInfoByIndex(this.m_nSelectChannel, lines.itemIndexOf(row))),
    );
    lines.on(
      'down',
      this,
      ({ stageX, stageY }: PointerInfo) => (this.pressed = { x: stageX, y: stageY, at: timer.now }),
    );
    lines.on('up', this, this.release);
    lines.scrollPane?.on('pulldownrelease', this, () => ChatLogic.sendGetInfo(this.m_nSelectChannel));
  }

  override resize(): void {
    const content = this.view;
    if (!content) return;
    const scale = stage.height / stage.designHeight;
    content.setScale(scale, scale);
    content.setXY(SysGameConfig.NotchLeft, 0);
    this.m_MaskCom?.setSize(stage.width, stage.height);
  }

  override onDisplay(record: ChatParam | null = null): boolean {
    super.onDisplay(record);
    GameEventManager.on(E.CHAT_UPDATE, this, this.onChatUpdate);
    GameEventManager.on(E.CHAT_CONTACT_UPDATE, this, this.onContactUpdate);
    GameEventManager.on(E.CHAT_CONTACT_CHANGE, this, this.onContactChange);
    GameEventManager.on(E.CHAT_RED_DOT_UPDATE, this, this.drawChannels);
    GameEventManager.on(E.CHAT_DRAFT_UPDATE, this, this.messageReturned);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    // If `record` names no channel, or the player returns to this window, the last selected channel stays selected.
    if (record?.tab && !record.isBack())
      this.m_nSelectChannel = record.tab === Channel.CHAT_TYPE_PRIVATE ? this.beginPrivateChat(record) : record.tab;
    this.privateChats = [];
    this.listChannels();
    if (!this.isListed) [this.m_nSelectChannel] = this.m_aryShowChannelID;
    this.view.getTransition('ani_open').play();
    this.showChannel();
    GameEventManager.event(E.MAIN_INTERFACE_GROUP_VISIBLE, ['gro_chat', false]);
    return true;
  }

  override onHide(): void {
    super.onHide();
    ChatLogic.clearLocalContactData();
    if (this.m_nSelectChannel === Channel.CHAT_TYPE_PRIVATE) [this.m_nSelectChannel] = this.m_aryShowChannelID;
    ChatLogic.m_nSelectChannel = this.m_nSelectChannel;
    GameEventManager.event(E.MAIN_INTERFACE_GROUP_VISIBLE, ['gro_chat', true]);
    GameEventManager.event(E.CHAT_TYPE_UPDATE, this.m_nSelectChannel);
  }

  private beginPrivateChat(record: ChatParam): number {
    const channel = ChatLogic.addLocalContactData(record);
    if (channel === Channel.CHAT_TYPE_PRIVATE) ChatLogic.sendGetInfo(channel, NEWEST, record.nPlayerUID);
    return channel;
  }

  // List of channels and private chats

  static getContactData(channel: number): ChatContactData | null {
    return ChatLogic.m_contactData.find(({ nChannelID }) => nChannelID === channel) ?? null;
  }

  getChatTypeIndex(channel: number): number {
    return Math.max(this.m_aryShowChannelID.indexOf(channel), 0);
  }

  private get isListed(): boolean {
    const { m_nSelectChannel: channel } = this;
    return (
      this.m_aryShowChannelID.includes(channel) && (channel !== Channel.CHAT_TYPE_LEGION || LegionData.isHaveLegion())
    );
  }

  private listChannels(): void {
    const talks = ChatLogic.m_contactData;
    const listed = talks.filter(
      ({ nChannelID }, i) => i < ChatLogic.CHAT_MAX_PRIVATE_TYPE_VALUE || nChannelID === this.m_nSelectChannel,
    );
    this.privateChats = keepRows(this.privateChats, listed, ({ nPlayerUID }) => nPlayerUID).filter((talk) =>
      talks.includes(talk),
    );
    this.m_aryShowChannelID = [
      ...ChatLogic.getShowBaseChannel(),
      ...this.privateChats.map(({ nChannelID }) => nChannelID),
    ];
  }

  private drawChannels(): void {
    this.listChannels();
    this.types.numItems = this.m_aryShowChannelID.length;
    this.types.selectedIndex = this.getChatTypeIndex(this.m_nSelectChannel);
    this.showDraft();
  }

  private drawChannel(index: number, row: UiComponent): void {
    const channel = this.m_aryShowChannelID[index];
    const holder = (row.findChild('com_name') as UiComponent | null) ?? row;
    holder.findChild('text_title')!.text = channelName(channel);
    row.findChild('img_red_dot')!.visible = ChatLogic.isShowRedDotByType(channel);
    row.setPage('c_select', channel === this.m_nSelectChannel);
  }

  private chooseChannel(channel: number): void {
    const refusal =
      channel === Channel.CHAT_TYPE_LEGION && !LegionData.isHaveLegion()
        ? Text.NO_LEGION
        : channel === Channel.CHAT_TYPE_KFZC && !CharData.RMapStatus
          ? Text.MAP_CLOSED
          : 0;
    if (refusal) {
      this.types.selectedIndex = this.getChatTypeIndex(this.m_nSelectChannel);
      prompt(refusal);
      return;
    }
    this.m_nSelectChannel = channel;
    this.showChannel();
    const contact = Chat.getContactData(channel);
    if (!ChatLogic.data.getTypeData(channel).length && contact)
      ChatLogic.sendGetInfo(Channel.CHAT_TYPE_PRIVATE, NEWEST, contact.nPlayerUID);
  }

  private showChannel(): void {
    // The input field is hidden in the system channel, which changes the height of the list. Set the page first, so
    // that `fillLines` scrolls to the real end.
    this.view.setPage('c_input', this.m_nSelectChannel === Channel.CHAT_TYPE_SYSTEM);
    this.fillLines(true);
    ChatLogic.drafts.fieldIsEmpty(readersKey(this.m_nSelectChannel));
    this.drawChannels();
  }

  // List of messages

  private fillLines(toEnd: boolean): void {
    const { lines, m_nSelectChannel: channel } = this;
    this.listedIds = ChatLogic.data.getTypeData(channel).map(({ nChatID }) => nChatID);
    lines.numItems = this.listedIds.length;
    this.view.getChild('text_empty').visible = !lines.numItems;
    if (toEnd && lines.numItems) lines.scrollPane?.scrollBottom();
    ChatLogic.updateRedDot(channel, ChatLogic.data.getMaxChatID(channel));
  }

  private drawLine(index: number, row: UiComponent): void {
    const line = ChatLogic.data.getChatInfoByIndex(this.m_nSelectChannel, index);
    if (line) drawChatRow(row, line, this);
  }

  private onChatUpdate(update?: { type?: number; refreshList?: boolean }): void {
    if (update && update.type !== this.m_nSelectChannel) return;
    if (!this.isListed) {
      // The selected channel is no longer available, for example because the player has left his legion. Text written
      // for this channel must not be sent to another one.
      this.input.blur();
      [this.m_nSelectChannel] = this.m_aryShowChannelID;
      this.showChannel();
      return;
    }
    const pane = this.lines.scrollPane;
    const atEnd = !pane || pane.contentHeight - (pane.posY + this.lines.height) <= NEAR_END;
    const toEnd = atEnd || !!update?.refreshList;
    const before = this.lines.getFirstChildInView();
    const read = this.listedIds[before];
    this.fillLines(toEnd);
    // Messages may have been added or removed above the visible part: keep the message that the player is reading in
    // view.
    const now = this.listedIds.indexOf(read);
    if (!toEnd && now >= 0 && now !== before) this.lines.scrollToView(now, false, true);
  }

  private onContactUpdate(): void {
    this.drawChannels();
    ChatLogic.updateRedDot(this.m_nSelectChannel);
  }

  private onContactChange({ lastChannelID, curChannelID }: { lastChannelID: number; curChannelID: number }): void {
    if (lastChannelID === this.m_nSelectChannel) this.m_nSelectChannel = curChannelID;
  }

  private tick(): void {
    // The player may have changed his legion since the last second: the legion channel has a separate draft for each
    // legion.
    this.showDraft();
    for (const row of this.lines.children) {
      const line = ChatLogic.data.getChatInfoByIndex(this.m_nSelectChannel, this.lines.itemIndexOf(row));
      if (line) tickExchange(row as UiComponent, line);
    }
  }

  private release(info: PointerInfo): void {
    const isSteady = slipOf(this.pressed, info) < DRAG_DISTANCE;
    this.m_isTouchChatInfo = isSteady && timer.now - this.pressed.at >= Chat.CHAT_LONG_PRESS_TIME * 1000;
  }

  private followLine(line: ChatInfo | null): void {
    const isLongPress = this.m_isTouchChatInfo;
    this.m_isTouchChatInfo = false;
    if (line && !isLongPress) followChatLink(line, this);
  }

  // Sending messages and keeping drafts

  private onClickSend(): void {
    const { input, m_nSelectChannel: type } = this;
    if (import.meta.env?.DEV && runChatCommand(input.text)) return;
    if (type === Channel.CHAT_TYPE_SYSTEM) return;
    if (CharData.isDisableTextFun()) {
      prompt(SWITCHED_OFF_TEXT);
      return;
    }
    const text = TemplateReader.filterDirtyWords(citiesToTokens(input.text));
    const hasJustSent = CharData.time < this.m_nNextSendTime;
    if (!text.trim()) {
      // After a double tap on the send button, the first tap has already sent the text and emptied the field: show no
      // message.
      if (!hasJustSent) prompt(Text.WRITE_SOMETHING);
    } else if (hasJustSent) {
      prompt(Text.WAIT_BETWEEN_LINES);
    } else if (ChatLogic.sendChatInfo({ type, text }, new SentMessage(this.readers, input.text))) {
      this.m_nNextSendTime = CharData.time + numberSetting(Setting.CHAT_PAUSE) + 1;
      ChatLogic.drafts.remove(this.readers);
      this.showDraft();
    }
  }

  /**
   * Called when `ChatLogic.drafts` has changed a draft. A message that did not reach the server can be sent again
   * without waiting.
   */
  private messageReturned(): void {
    this.m_nNextSendTime = 0;
    this.showDraft();
  }

  /** Shows the draft of the selected channel in the input field. */
  private showDraft(): void {
    const { input } = this;
    const readers = readersKey(this.m_nSelectChannel);
    const draft = ChatLogic.drafts.get(readers);
    if (readers === this.readers && draft === input.text) return;
    input.replace(draft);
    // Set last: `replace` closes the field, which may raise a `change` event. Its text belongs to the previous key.
    this.readers = readers;
  }
}

/**
 * Key under which the draft of a channel is stored. A private chat is identified by the other player, because its
 * channel number changes with the first message. The legion channel is identified by the legion, because the player may
 * join another legion.
 */
function readersKey(channel: number): string {
  const contact = Chat.getContactData(channel);
  if (contact) return `player ${contact.nPlayerUID}`;
  return channel === Channel.CHAT_TYPE_LEGION ? `legion ${LegionData.inst.legionID}` : `channel ${channel}`;
}

function channelName(channel: number): string {
  if (isPrivate(channel)) return Chat.getContactData(channel)?.strName ?? '';
  const id =
    channel === Channel.CHAT_TYPE_WORLD && CrossServerLogic.inst.isCrossService() ? HOME_SERVER_TEXT : NAMES[channel];
  return id ? TemplateReader.getLanguageById(id) : '';
}
