/*
 * Drives the chat with a simulated world and connection: messages go straight into the handlers of
 * `ChatLogic`, panels are opened and tapped, and the results are read from the components and from
 * `sent`. The panel code and the tables are loaded once. The chat state, the recorded requests and
 * the chat window are reset before each test, but `LegionData`, the scene and mocked clocks are
 * not, so a test that changes them has to put them back. Panels do part of their work over time,
 * hence the calls of `world.advance` before rows are read.
 */
import { beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import type { World } from '../engine/testing/headless';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiInput } from '../engine/ui/UiInput';
import type { UiList } from '../engine/ui/UiList';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { decode, Proto } from '../proto/Proto';
import {
  childAt,
  isShown,
  loadPanelCode,
  pageOf,
  rowOf,
  startPanels,
  table,
  viewOf,
} from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { ChatInfo } from './ChatInfo';
import { ChatLogic } from './ChatLogic';
import './chatRegister';
import { ChatTypeInterface as Channel } from './ChatTypeInterface';
import { citiesToTokens, tokensToLinks } from './cityTokens';
import { connection, sent } from '../core/testing/sentRequests';
import { ItemId } from '../core/testing/ids';
import { recvPushNotice } from './notices';

const { API } = Proto;
const ME = 7;
const KENJI = 21;
const WULF = 22;
/**
 * Channel of the private chat with Kenji. Private chats have channels of their own, and
 * `CHAT_TYPE_PRIVATE` stands in for them as long as the channel is not known.
 */
const TALK = 1001;
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  // "An" is the beginning of "Anyi", so that a search for city names has to prefer the longer one.
  // Notice 2 has no text and notice 3 has an opening condition, which makes both unfit to be
  // announced.
  world = startPanels({
    City: table(
      'id name cityType openlv preCity',
      [7, 'An', 1, 1, -1],
      [1203, 'Anyi', 1, 1, -1],
      [9, 'Harbour', 11, 1, -1],
      [12, '长安', 1, 1, -1],
    ),
    Notice: table(
      'id type title openlv ani_type',
      [1, 2, '{s1} has won.', '', 1],
      [2, 2, '', '', 1],
      [3, 2, 'Hidden', 'fun:1', 1],
    ),
  });
  // Messages whose sender is `ME` count as the player's own.
  vi.spyOn(CharData, 'playerUid', 'get').mockReturnValue(ME);
  ManageBasis.GameSocket = connection;
});

beforeEach(() => {
  Requests.clearData();
  ManageBasis.PanelManage.hidePanel(Idx.CHAT_WND);
  ChatLogic.inst.clearData();
  // Emptied in place, because the connection keeps writing to this same array.
  sent.length = 0;
  connection.connected = true;
});

/**
 * Decoding zero bytes gives a message with default values in its fields, so a test names only
 * those it needs. The id is also the timestamp, which makes a higher id a later message. `more` is
 * applied last and can replace anything.
 */
const message = (channelId: number, messageId: number, sender: number, text: string, more: object = {}) =>
  Object.assign(decode('ProtoChat.ChatMessage', new Uint8Array()), {
    channelId,
    messageId: BigInt(messageId),
    timestamp: BigInt(messageId),
    playerUid: BigInt(sender),
    name: `Lord ${sender}`,
    text,
    ...more,
  });
const receive = (...chatMessages: ReturnType<typeof message>[]) => ChatLogic.recvSendInfo({ chatMessages });
const texts = (channel: number) => ChatLogic.data.getTypeData(channel).map((line) => line.getChatText());

// A token holds the digits of the city id joined by "a_", so 1203 becomes {c_1a_2a_0a_3}. A number
// before the name is absorbed only if it is the id of that city: "7 An" becomes one token, while
// the 17 in "17 An" stays as text. The same holds for brackets. "9城" names city 9 by its number,
// but "99城" stays because there is no city 99. Where only the token matters, the link may be any
// string.
it.each([
  [
    'Anyi, not An.',
    '{c_1a_2a_0a_3}, not {c_7}.',
    "<a href='1203'>[color=#F8DA48][1203 Anyi][/color]</a>, not <a href='7'>[color=#F8DA48][7 An][/color]</a>.",
  ],
  ['To 7 An, not to 17 An', 'To {c_7}, not to 17 {c_7}', expect.any(String)],
  ['[1203 Anyi], [An] or [17 An]', '{c_1a_2a_0a_3}, {c_7} or [17 {c_7}]', expect.any(String)],
  [
    'An answer at 9城',
    'An answer at {c_9}'.replace('An ', '{c_7} '),
    "<a href='7'>[color=#F8DA48][7 An][/color]</a> answer at <a href='9'>[color=#F8DA48][Harbour][/color]</a>",
  ],
  ['去长安吧 99城', '去{c_1a_2}吧 99城', "去<a href='12'>[color=#F8DA48][12长安][/color]</a>吧 99城"],
])('city names are sent as tokens: %s', (typed, token, link) => {
  expect([citiesToTokens(typed), tokensToLinks(token)]).toEqual([token, link]);
});

// A link whose value cannot be read is dropped, which leaves the link id 0. A troop needs six
// numbers: "21:101:101:3:30:5:" has them and its empty seventh field is cut off, but
// "21:101:101:3" has four. The offer lacks the wanted item and the end time. For link 27 the
// separator is ":", so the first field is "5,tab", which is not a number.
it.each([
  ['an unknown hero', 4, '21:501:99999999:2:30:5:4', 0],
  ['a hero', 4, '21:501:1004:2:30:5:4', 4],
  ['a troop type and an unused field', 5, '21:101:101:3:30:5:', 5],
  ['a troop type without a level', 5, '21:101:101:3', 0],
  ['half an offer', 96, `77,3:${ItemId.BREATH_OF_LIFE}:5`, 0],
  ['foreign fields', 27, '5,tab:9', 0],
])('a link with %s', (_what, lineId, lineValue, kept) => {
  expect(new ChatInfo().init(message(1, 1, KENJI, 'Look', { lineId, lineValue })).nLinkID).toBe(kept);
});

// The last column lists the markup that must survive. A valid place link lets a player's message
// keep its colours but not its anchors. The value "x" is no pair of coordinates, so that message
// is treated like a typed one. Sender 0 is the game and keeps both.
it.each([
  ['typed by a player', KENJI, {}, []],
  ['with a place that he shares', KENJI, { lineId: 2, lineValue: '12,30' }, ['[color=']],
  ['with a link that leads nowhere', KENJI, { lineId: 2, lineValue: 'x' }, []],
  ['of the game', 0, {}, ['[color=', '<a ']],
])('a message %s contains only markup that its sender may use', (_what, sender, link, marks) => {
  const text = "[color=#27c45b][12,30][/color] <a href='9'>Harbour</a>";
  // The same text is also passed as a link parameter, since parameters are another way for markup
  // to get into a message.
  const shown = new ChatInfo().init(message(1, 1, sender, text, { ...link, params: [text] }));
  for (const part of [shown.getChatText(), shown.aryLinkParam[0]])
    expect(['[color=', '<a '].filter((mark) => part.includes(mark))).toEqual(marks);
});

it('a new private chat gets its own channel with the first message', () => {
  openPanel(Idx.CHAT_WND, { tab: Channel.CHAT_TYPE_PRIVATE, nPlayerUID: KENJI, strPlayerName: 'Kenji' });
  world.advance(50);
  const chat = viewOf(Idx.CHAT_WND);
  // The channel is still unknown, so the history is requested by the receiver's uid. Message id -1
  // asks for the newest messages.
  expect(sent).toEqual([
    [API.ProtoChat_ChatGetMsgReq, { channelId: Channel.CHAT_TYPE_PRIVATE, messageId: -1, receiverUid: KENJI }],
  ]);
  // The reply has no contacts, and so no channel for Kenji either.
  ChatLogic.recvGetRecentContacts({ recentContacts: [] });
  const input = childAt<UiInput>(chat, 'com_input/text_input');
  const send = () => childAt(chat, 'com_input/btn_send').dispatch('click');
  input.write('Hello');
  // Without a connection nothing is sent, and the text has to stay in the field.
  connection.connected = false;
  send();
  expect(input.text).toBe('Hello');
  connection.connected = true;
  send();
  expect([sent.at(-1), input.text]).toEqual([
    [API.ProtoChat_ChatReq, { channelId: Channel.CHAT_TYPE_PRIVATE, text: 'Hello', receiverUid: KENJI }],
    '',
  ]);
  // The player's own message comes back with the real channel. Its receiver shows that this
  // channel belongs to the chat with Kenji.
  receive(message(TALK, 1, ME, 'Hello', { receiverUid: BigInt(KENJI) }));
  world.advance(50);
  expect(childAt(rowOf(chat, 'list_content', 0), 'text_content').text).toBe('Hello');
  input.write('Again');
  send();
  // The second message follows too soon and is refused, so its text stays. The two requests are
  // the one for the history and the first message.
  expect([sent.length, input.text]).toEqual([2, 'Again']);
  ManageBasis.PanelManage.hidePanel(Idx.CHAT_WND);
  // The selection has moved from the placeholder to the real channel.
  expect(ChatLogic.m_nSelectChannel).toBe(TALK);
});

it('new messages do not cover the button that closes the chat', () => {
  openPanel(Idx.COMMON_NOTICE, { noticeID: 1, aryTextParam: ['Kenji'] });
  openPanel(Idx.CHAT_WND, { tab: Channel.CHAT_TYPE_WORLD });
  world.advance(1000);
  // A tap goes to whatever lies on top at that position, unlike `dispatch`, which would reach the
  // button even under a notice.
  world.tap(childAt(viewOf(Idx.CHAT_WND), 'btn_close'));
  expect([Idx.CHAT_WND, Idx.COMMON_NOTICE].map(isShown)).toEqual([false, true]);
});

it('private chats keep their order while the chat is open, and are sorted when it opens again', () => {
  receive(message(TALK, 1, KENJI, 'Hi'), message(TALK + 1, 2, WULF, 'Ho'));
  // Rows without `com_name` or `text_title` give an empty list, which `flatMap` removes.
  const names = () =>
    childAt<UiList>(viewOf(Idx.CHAT_WND), 'list_type')
      .children.map((row) => (row as UiOf<'Chat/ChatTypeItem2'>).findChild('com_name'))
      .flatMap((name) => (name as UiOf<'Chat/ChatTypeItem2'> | null)?.findChild('text_title')?.text ?? []);
  openPanel(Idx.CHAT_WND, { tab: Channel.CHAT_TYPE_WORLD });
  world.advance(50);
  const before = names();
  receive(message(TALK, 3, KENJI, 'Are you there?'), message(TALK + 2, 4, 23, 'I am new'));
  // Kenji's newer message does not move his row, and the new chat is added at the end.
  expect(names()).toEqual([...before, 'Lord 23']);
  openPanel(Idx.CHAT_WND);
  // The latest messages have the times 4, 3 and 2, so the newest chat comes first among the
  // private ones.
  expect(names().slice(-3)).toEqual(['Lord 23', 'Lord 21', 'Lord 22']);
});

it('keeps a text that the player has begun to write for its receivers only', () => {
  const { platform } = world;
  // Hiding the window first makes sure that a draft survives closing and not just a change of
  // channel.
  const open = (record?: object) => {
    ManageBasis.PanelManage.hidePanel(Idx.CHAT_WND);
    openPanel(Idx.CHAT_WND, record);
    world.advance(50);
    return childAt<UiInput>(viewOf(Idx.CHAT_WND), 'com_input/text_input');
  };
  const toKenji = { tab: Channel.CHAT_TYPE_PRIVATE, nPlayerUID: KENJI, strPlayerName: 'Kenji' };
  const toLegion = { tab: Channel.CHAT_TYPE_LEGION };
  const input = open(toKenji);
  input.focus();
  // `platform.editing` is the platform's text field during input. It has its own copy of the text,
  // so both copies are checked below.
  platform.editing!.onInput('Secret');
  // The player selects another channel while he writes. The field keeps the focus, but its text must stay with the
  // previous channel.
  rowOf(viewOf(Idx.CHAT_WND), 'list_type', 0).dispatch('click');
  expect([input.focused, platform.editing!.text, input.text]).toEqual([true, '', '']);
  // Moves the clock ahead, because a player must wait between two messages.
  const later = vi.spyOn(CharData, 'time', 'get').mockReturnValue(60);
  onTestFinished(() => later.mockRestore());
  platform.editing!.onInput('Hello');
  platform.editing!.onEnter();
  expect(sent.at(-1)).toEqual([API.ProtoChat_ChatReq, { channelId: Channel.CHAT_TYPE_WORLD, text: 'Hello' }]);
  expect([platform.editing!.text, input.text]).toEqual(['', '']);
  platform.editing!.onInput('To all');
  // Each draft comes back with its own receiver, even though both were typed into the same field.
  expect([open(toKenji).text, open().text]).toEqual(['Secret', 'To all']);

  LegionData.inst.m_nID = 5;
  open(toLegion).write('To my legion');
  // The draft was written for members of legion 5. The id changes here without `LEGION_UPDATE`, so
  // the event of the one-second timer has to bring the change to the window.
  LegionData.inst.m_nID = 6;
  GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1S);
  expect(input.text).toBe('');
  LegionData.inst.m_nID = 0;

  // Another player logs in on the same page: he must not see the drafts of the previous player.
  ChatLogic.inst.clearData();
  expect([open().text, open(toKenji).text]).toEqual(['', '']);
});

it('a message that has not arrived returns to the field when it is empty, and is never sent twice', () => {
  ChatLogic.inst.receiveLogin();
  openPanel(Idx.CHAT_WND, { tab: Channel.CHAT_TYPE_WORLD });
  world.advance(50);
  const input = childAt<UiInput>(viewOf(Idx.CHAT_WND), 'com_input/text_input');
  const clock = vi.spyOn(CharData, 'time', 'get').mockReturnValue(1000);
  onTestFinished(() => clock.mockRestore());
  // Moves the clock 60 seconds ahead to get past the waiting time between messages. The length of
  // `sent` afterwards serves as the number of the request.
  const write = (text: string) => {
    clock.mockReturnValue(CharData.time + 60);
    input.write(text);
    childAt(viewOf(Idx.CHAT_WND), 'com_input/btn_send').dispatch('click');
    return sent.length;
  };
  const arrives = (request: number) =>
    Requests._received(API.ProtoChat_ChatReq, request, 1, () => ChatLogic.recvSendInfo({ chatMessages: [] }));
  const fields: string[] = [];
  const note = () => fields.push(input.text);

  const refused = write('Refused');
  note();
  // Result 700 instead of 1 refuses the message, and its text returns to the empty field.
  Requests._received(API.ProtoChat_ChatReq, refused, 700, () => {});
  note();
  const first = write('One');
  write('Two');
  input.write('Three');
  connection.isCaughtUp = false;
  // The connection is lost with "One" and "Two" unanswered. "One" turns out to have arrived while
  // the connection catches up. "Two" is then known to be lost, but it must not overwrite "Three",
  // which is being written.
  Requests._lost();
  arrives(first);
  connection.isCaughtUp = true;
  Requests._caughtUp();
  note();
  // Sending "Three" empties the field, and now "Two" can return to it.
  arrives(write('Three'));
  note();
  // The reply to this message arrives only after the request has timed out.
  const late = write('Two');
  world.advance(20_000);
  note();
  // The timeout has already put "Two" back. The late reply proves that it did arrive, so it is
  // taken out again, or the player would send it a second time.
  arrives(late);
  note();
  expect(fields).toEqual(['', 'Refused', 'Three', 'Two', 'Two', '']);
});

it('shows a new message that arrives together with messages of other channels', () => {
  openPanel(Idx.CHAT_WND, { tab: Channel.CHAT_TYPE_WORLD });
  world.advance(50);
  // The message of the open channel comes first, so a window that looked only at the last one
  // would miss it.
  receive(message(Channel.CHAT_TYPE_WORLD, 5, WULF, 'World'), message(Channel.CHAT_TYPE_KFZC, 5, WULF, 'Field'));
  expect(childAt<UiList>(viewOf(Idx.CHAT_WND), 'list_content').numItems).toBe(1);
});

it('marks unread messages only', () => {
  receive(
    message(TALK, 1, KENJI, 'Hi'),
    message(TALK + 1, 1, WULF, 'Ho'),
    message(Channel.CHAT_TYPE_WORLD, 5, WULF, 'All'),
  );
  expect([TALK, TALK + 1, Channel.CHAT_TYPE_WORLD].map((channel) => ChatLogic.isShowRedDotByType(channel))).toEqual([
    true,
    true,
    false,
  ]);
  // An older message is put before the newer one by its id, and leaves the marks as they were.
  ChatLogic.recvGetInfo({ chatMessages: [message(Channel.CHAT_TYPE_WORLD, 4, WULF, 'Older')] });
  expect([texts(Channel.CHAT_TYPE_WORLD), ChatLogic.isShowRedDot()]).toEqual([['Older', 'All'], true]);
  openPanel(Idx.CHAT_WND, { tab: TALK });
  world.advance(50);
  expect([TALK, TALK + 1].map((channel) => ChatLogic.isShowRedDotByType(channel))).toEqual([false, true]);
  // Removes Wulf's messages from the world channel and leaves Kenji's chat alone.
  ChatLogic.recvChatDelete({ playerUid: BigInt(WULF) });
  expect([texts(Channel.CHAT_TYPE_WORLD), texts(TALK)]).toEqual([[], ['Hi']]);
});

it('marks private chats with messages that came while the player was offline', () => {
  const history = [message(TALK, 1, KENJI, 'Hi'), message(TALK + 1, 1, WULF, 'Ho')];
  receive(...history);
  // Notes message 1 as read in both chats. This has to outlast `clearData`, so that after the next
  // login only message 2 of Kenji counts as unread.
  for (const channel of [TALK, TALK + 1]) ChatLogic.updateRedDot(channel, 1);
  ChatLogic.inst.clearData();
  ChatLogic.recvGetInfo({ chatMessages: [...history, message(TALK, 2, KENJI, 'Are you there?')] });
  expect([TALK, TALK + 1].map((channel) => ChatLogic.isShowRedDotByType(channel))).toEqual([true, false]);
});

it('cuts a message that is far too long', () => {
  expect(new ChatInfo().init(message(1, 1, KENJI, 'x'.repeat(99_999))).strChatText.length).toBeLessThan(1000);
});

it('keeps the old messages until the newest ones arrive', () => {
  receive(message(Channel.CHAT_TYPE_WORLD, 5, WULF, 'Here'));
  ChatLogic.sendGetInfo(Channel.CHAT_TYPE_WORLD, -1);
  expect(texts(Channel.CHAT_TYPE_WORLD)).toEqual(['Here']);
  // Tells the handler which request is being answered, as it is called directly here. A reply with
  // the newest messages replaces the old ones instead of being merged with them, so message 5
  // disappears.
  Requests.answered = { channel: Channel.CHAT_TYPE_WORLD, newest: true };
  ChatLogic.recvGetInfo({ chatMessages: [message(Channel.CHAT_TYPE_WORLD, 9, WULF, 'New')] });
  Requests.answered = undefined;
  expect(texts(Channel.CHAT_TYPE_WORLD)).toEqual(['New']);
});

it('after leaving his legion the player sees another channel, and neither its messages nor his text for it', () => {
  ChatLogic.inst.receiveLogin();
  // Legion 0 means that the player has none.
  const belongTo = (legion: number) => {
    LegionData.inst.m_nID = legion;
    GameEventManager.event(GameEventType.LEGION_UPDATE);
  };
  belongTo(5);
  receive(message(Channel.CHAT_TYPE_LEGION, 1, WULF, 'Here'));
  openPanel(Idx.CHAT_WND, { tab: Channel.CHAT_TYPE_LEGION });
  world.advance(50);
  const lines = () => childAt<UiList>(viewOf(Idx.CHAT_WND), 'list_content').numItems;
  expect(lines()).toBe(1);
  const input = childAt<UiInput>(viewOf(Idx.CHAT_WND), 'com_input/text_input');
  input.focus();
  expect(input.focused).toBe(true);
  belongTo(0);
  expect(input.focused).toBe(false);
  expect([texts(Channel.CHAT_TYPE_LEGION), lines()]).toEqual([[], 0]);
  // Row 0 is selected in place of the legion's row.
  expect(pageOf(rowOf(viewOf(Idx.CHAT_WND), 'list_type', 0), 'c_select')).toBe(1);
});

it('keeps the message in view when older ones are added or removed above it', () => {
  const many = (from: number, count: number) =>
    Array.from({ length: count }, (_, i) => message(Channel.CHAT_TYPE_WORLD, from + i, WULF, `Line ${from + i}`));
  receive(...many(50, 30));
  openPanel(Idx.CHAT_WND, { tab: Channel.CHAT_TYPE_WORLD });
  world.advance(50);
  const list = childAt(viewOf(Idx.CHAT_WND), 'list_content') as UiList;
  expect(list.scrollPane!.isBottomMost).toBe(true);
  list.scrollPane!.scrollTop();
  // Pulling the list down at its top asks for messages before the oldest known one, which has id
  // 50.
  list.scrollPane!.event('pulldownrelease');
  expect(sent.at(-1)).toEqual([
    API.ProtoChat_ChatGetMsgReq,
    { channelId: Channel.CHAT_TYPE_WORLD, messageId: 50, receiverUid: 0 },
  ]);
  ChatLogic.recvGetInfo({ chatMessages: many(30, 20) });
  const read = () => {
    const first = list.getFirstChildInView();
    return [first, (list.rowAt(first) as UiOf<'Chat/ChatItem'>).getChild('text_content').text];
  };
  expect(read()).toEqual([20, 'Line 50']);
  // Receives so many messages that the oldest ones are removed.
  receive(...many(80, 470));
  expect(read()).toEqual([0, 'Line 50']);
});

it('shows the newest message after a change from the channel without an input field', () => {
  receive(...Array.from({ length: 30 }, (_, i) => message(Channel.CHAT_TYPE_WORLD, i + 1, KENJI, `Line ${i}`)));
  // The second call changes the channel while the window is open, and no time passes before the
  // position is checked.
  for (const tab of [Channel.CHAT_TYPE_SYSTEM, Channel.CHAT_TYPE_WORLD]) openPanel(Idx.CHAT_WND, { tab });
  expect((childAt(viewOf(Idx.CHAT_WND), 'list_content') as UiList).scrollPane!.isBottomMost).toBe(true);
});

it('refuses the legion channel to players without a legion', () => {
  openPanel(Idx.CHAT_WND, { tab: Channel.CHAT_TYPE_LEGION });
  world.advance(50);
  const chat = viewOf(Idx.CHAT_WND);
  const selected = () => [0, 1, 2, 3].map((row) => pageOf(rowOf(chat, 'list_type', row), 'c_select'));
  expect(selected()).toEqual([1, 0, 0, 0]);
  // Row 3 is the legion's channel. The click must leave the selection as it was.
  rowOf(chat, 'list_type', 3).dispatch('click');
  expect(selected()).toEqual([1, 0, 0, 0]);
  // A permitted row does react to a click, so the refusal above is not just a click that got lost.
  rowOf(chat, 'list_type', 1).dispatch('click');
  expect([selected(), pageOf(chat, 'c_input')]).toEqual([[0, 1, 0, 0], 1]);
});

it('shows announcements one after the other', () => {
  const notice = (noticeId: number, ...textParams: string[]) =>
    recvPushNotice({ noticeId, noticeParam: '', textParams, noticeTime: 0n });
  const shown = () => (isShown(Idx.COMMON_ANNOUNCE) ? childAt(viewOf(Idx.COMMON_ANNOUNCE), 'textDes').text : null);
  // Swallows a single error message. Further ones would still be printed.
  vi.spyOn(console, 'error').mockReturnValueOnce();
  notice(1, 'Kenji');
  notice(1, 'Wulf');
  // These three must not take a turn in the queue: one has no text, one has an unmet condition,
  // and 99 is not in the table.
  notice(2);
  notice(3);
  notice(99);
  world.advance(1000);
  expect(shown()).toBe('Kenji has won.');
  world.advance(3600);
  expect(shown()).toBe('Wulf has won.');
  world.advance(5000);
  expect(shown()).toBeNull();
  notice(1, 'Kenji');
  // The end of a scene change must not leave an announcement on the screen.
  GameEventManager.event(GameEventType.SCENE_JUMP_ANIMATION_HIDE);
  expect(shown()).toBeNull();
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.LOGIN });
  notice(1, 'Kenji');
  expect(shown()).toBeNull();
  // The scene is shared state, so it is set back after the check that nothing is announced during
  // login.
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.HOME });
});
