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
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import type { ChatContactData } from './ChatContactData';
import type { ChatInfo } from './ChatInfo';
import { ChatLogic } from './ChatLogic';
import type { ChatParam } from './ChatParam';
import { chatRowUrl, drawChatRow } from './chatRows';
import { ChatTypeInterface as Channel, isPrivate } from './ChatTypeInterface';
import { citiesToTokens } from './cityTokens';
import { SentMessage } from './Drafts';
import { tickExchange } from './exchangeRow';
import { followChatLink } from './followChatLink';
import { needText } from './needText';

/** Argument of `ChatLogic.sendGetInfo` that requests the newest messages. */
const NEWEST = -1;
/** A list that is scrolled this close to its end, in pixels, stays at the end when a message arrives. */
const NEAR_END = 20;
/** Pixels that a press may move before it counts as a drag. */
const DRAG_DISTANCE = 10;

const LONGEST_MESSAGE_TEXT = 106014;
const SWITCHED_OFF_TEXT = 110338;
const HOME_SERVER_TEXT = 110072;

const CHANNEL_NAMES: Partial<Record<number, TextId>> = {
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
 *
 * `showChannel` shows a channel. New messages call `onChatUpdate`, which keeps the place where the player is reading.
 * The rows of the messages are drawn by `chatRows`. Text that the player has not sent stays as a draft of its channel.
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
  private draftKey = '';

  constructor() {
    super('Chat/Chat', { autoCenter: false, maskAlpha: 0 });
    const { view, types, lines, input } = this;
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('com_input').getChild('btn_send').onClick(this, this.onClickSend);

    input.maxLength = numberSetting(Setting.CHAT_LENGTH);
    input.prompt = TemplateReader.getLanguageById2(LONGEST_MESSAGE_TEXT, input.maxLength);
    input.on('change', this, () => ChatLogic.drafts.set(this.draftKey, input.text));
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

  /** Opens the channel or the private chat that `record` names, otherwise the one that was open last. */
  override onDisplay(record: ChatParam | null = null): boolean {
    super.onDisplay(record);
    GameEventManager.on(E.CHAT_UPDATE, this, this.onChatUpdate);
    GameEventManager.on(E.CHAT_CONTACT_UPDATE, this, this.onContactUpdate);
    GameEventManager.on(E.CHAT_CONTACT_CHANGE, this, this.onContactChange);
    GameEventManager.on(E.CHAT_RED_DOT_UPDATE, this, this.drawChannels);
    GameEventManager.on(E.CHAT_DRAFT_UPDATE, this, this.messageReturned);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    if (record?.tab && !record.isBack())
      this.m_nSelectChannel = record.tab === Channel.CHAT_TYPE_PRIVATE ? this.beginPrivateChat(record) : record.tab;
    // Sorts the private chats anew: their order is only kept while the window is open.
    this.privateChats = [];
    this.listChannels();
    if (!this.isSelectionListed) this.m_nSelectChannel = this.m_aryShowChannelID[0];
    this.view.getTransition('ani_open').play();
    this.showChannel();
    // Hides the latest messages on the main interface while this window is open.
    GameEventManager.event(E.MAIN_INTERFACE_GROUP_VISIBLE, ['gro_chat', false]);
    return true;
  }

  override onHide(): void {
    super.onHide();
    ChatLogic.clearLocalContactData();
    // Nobody has written in this private chat, and it was removed above.
    if (this.m_nSelectChannel === Channel.CHAT_TYPE_PRIVATE) this.m_nSelectChannel = this.m_aryShowChannelID[0];
    ChatLogic.m_nSelectChannel = this.m_nSelectChannel;
    GameEventManager.event(E.MAIN_INTERFACE_GROUP_VISIBLE, ['gro_chat', true]);
    GameEventManager.event(E.CHAT_TYPE_UPDATE, this.m_nSelectChannel);
  }

  /** Opens the private chat with the player in `record`. Returns its channel. */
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

  /** Whether the player can still read the selected channel. */
  private get isSelectionListed(): boolean {
    const { m_nSelectChannel: channel } = this;
    const isLostLegion = channel === Channel.CHAT_TYPE_LEGION && !LegionData.isHaveLegion();
    return this.m_aryShowChannelID.includes(channel) && !isLostLegion;
  }

  /** Lists the channels, then the private chats. Chats that the player already sees keep their places. */
  private listChannels(): void {
    const allChats = ChatLogic.m_contactData;
    const { CHAT_MAX_PRIVATE_TYPE_VALUE: mostChats } = ChatLogic;
    // The selected chat is always listed.
    const chatsToList = allChats.filter(({ nChannelID }, i) => i < mostChats || nChannelID === this.m_nSelectChannel);
    // No chat moves under the player's finger: new ones are added below.
    const shownAndNewChats = keepRows(this.privateChats, chatsToList, ({ nPlayerUID }) => nPlayerUID);
    // `keepRows` keeps all shown chats, also those that the player has deleted now.
    const stillExists = (chat: ChatContactData) => allChats.includes(chat);
    this.privateChats = shownAndNewChats.filter(stillExists);
    const privateChannels = this.privateChats.map(({ nChannelID }) => nChannelID);
    this.m_aryShowChannelID = [...ChatLogic.getShowBaseChannel(), ...privateChannels];
  }

  private drawChannels(): void {
    this.listChannels();
    this.types.numItems = this.m_aryShowChannelID.length;
    this.types.selectedIndex = this.getChatTypeIndex(this.m_nSelectChannel);
    this.showDraft();
  }

  private drawChannel(index: number, row: UiComponent): void {
    const channel = this.m_aryShowChannelID[index];
    // Only rows of private chats have `com_name`.
    const nameArea = (row.findChild('com_name') as UiComponent | null) ?? row;
    nameArea.findChild('text_title')!.text = channelName(channel);
    row.findChild('img_red_dot')!.visible = ChatLogic.isShowRedDotByType(channel);
    row.setPage('c_select', channel === this.m_nSelectChannel);
  }

  /**
   * Called when the player taps a channel or a private chat. Requests the messages of a private chat if none are known.
   */
  private chooseChannel(channel: number): void {
    const refusal = refusalOf(channel);
    if (refusal) {
      this.types.selectedIndex = this.getChatTypeIndex(this.m_nSelectChannel);
      prompt(refusal);
      return;
    }
    this.m_nSelectChannel = channel;
    this.showChannel();
    const otherPlayer = Chat.getContactData(channel);
    if (!ChatLogic.data.getTypeData(channel).length && otherPlayer)
      ChatLogic.sendGetInfo(Channel.CHAT_TYPE_PRIVATE, NEWEST, otherPlayer.nPlayerUID);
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

  /** Lists the messages of the selected channel and marks them as seen. */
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

  /** Whether the newest messages are in view. */
  private get isAtEnd(): boolean {
    const { scrollPane, height } = this.lines;
    return !scrollPane || scrollPane.contentHeight - (scrollPane.posY + height) <= NEAR_END;
  }

  /**
   * Shows the first channel, because the selected one is no longer available: the player may have left his legion. Text
   * that he was writing for the old channel must not be sent to the new one.
   */
  private leaveLostChannel(): void {
    this.input.blur();
    this.m_nSelectChannel = this.m_aryShowChannelID[0];
    this.showChannel();
  }

  /**
   * Shows new and deleted messages. `refreshList` means that the player has written one of them: the list then scrolls
   * to its end.
   */
  private onChatUpdate(update?: { type?: number; refreshList?: boolean }): void {
    const isOtherChannel = update && update.type !== this.m_nSelectChannel;
    if (isOtherChannel) return;
    if (!this.isSelectionListed) {
      this.leaveLostChannel();
      return;
    }
    const hasWritten = !!update?.refreshList;
    const toEnd = this.isAtEnd || hasWritten;
    const firstVisible = this.lines.getFirstChildInView();
    const readMessage = this.listedIds[firstVisible];
    this.fillLines(toEnd);
    if (!toEnd) this.keepInView(readMessage, firstVisible);
  }

  /** Scrolls back to a message if others were added or removed above it. */
  private keepInView(message: number, oldPosition: number): void {
    const position = this.listedIds.indexOf(message);
    if (position >= 0 && position !== oldPosition) this.lines.scrollToView(position, false, true);
  }

  private onContactUpdate(): void {
    this.drawChannels();
    ChatLogic.updateRedDot(this.m_nSelectChannel);
  }

  /** A new private chat gets its channel number with the first message: keep it selected. */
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

  /** Notes whether the player has held a message for long, so that `followLine` ignores the tap. */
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

  /** Sends the text of the input field to the selected channel, or says why it cannot be sent. */
  private onClickSend(): void {
    const { input, m_nSelectChannel: type } = this;
    const isDeveloperCommand = import.meta.env?.DEV && runChatCommand(input.text);
    if (isDeveloperCommand || type === Channel.CHAT_TYPE_SYSTEM) return;
    if (CharData.isDisableTextFun()) {
      prompt(SWITCHED_OFF_TEXT);
      return;
    }
    const text = TemplateReader.filterDirtyWords(citiesToTokens(input.text));
    if (!this.canSendNow(text)) return;
    const isSent = ChatLogic.sendChatInfo({ type, text }, new SentMessage(this.draftKey, input.text));
    if (!isSent) return;
    this.m_nNextSendTime = CharData.time + numberSetting(Setting.CHAT_PAUSE) + 1;
    // Empties the input field.
    ChatLogic.drafts.remove(this.draftKey);
    this.showDraft();
  }

  /** Whether the text is not empty, and the pause after the last message is over. If not, a message says so. */
  private canSendNow(text: string): boolean {
    const hasJustSent = CharData.time < this.m_nNextSendTime;
    if (!hasJustSent) return needText(text);
    // The first tap of a double tap has sent the text and emptied the field: show no message.
    const isDoubleTap = !text.trim();
    if (!isDoubleTap) prompt(Text.WAIT_BETWEEN_LINES);
    return false;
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
    if (readers === this.draftKey && draft === input.text) return;
    input.replace(draft);
    // Set last: `replace` closes the field, which may raise a `change` event. Its text belongs to the previous key.
    this.draftKey = readers;
  }
}

/** Id of the text that says why the player cannot open a channel; 0 if he can. */
function refusalOf(channel: number): TextId | 0 {
  if (channel === Channel.CHAT_TYPE_LEGION && !LegionData.isHaveLegion()) return Text.NO_LEGION;
  if (channel === Channel.CHAT_TYPE_KFZC && !CharData.RMapStatus) return Text.MAP_CLOSED;
  return 0;
}

/**
 * Key under which the draft of a channel is stored. A private chat is identified by the other player, because its
 * channel number changes with the first message. The legion channel is identified by the legion, because the player may
 * join another legion.
 */
function readersKey(channel: number): string {
  const otherPlayer = Chat.getContactData(channel);
  if (otherPlayer) return `player ${otherPlayer.nPlayerUID}`;
  return channel === Channel.CHAT_TYPE_LEGION ? `legion ${LegionData.inst.legionID}` : `channel ${channel}`;
}

function channelName(channel: number): string {
  if (isPrivate(channel)) return Chat.getContactData(channel)?.strName ?? '';
  // During a season, a contest between several servers, the world channel is that of the player's own server.
  const isHomeServer = channel === Channel.CHAT_TYPE_WORLD && CrossServerLogic.inst.isCrossService();
  const name = isHomeServer ? HOME_SERVER_TEXT : CHANNEL_NAMES[channel];
  return name ? TemplateReader.getLanguageById(name) : '';
}
