/*
 * Drives a real `GameSocket` over a headless socket and checks what it sends, which panels it
 * opens and when it gives up the connection. Before each test a new session connects, while stubs
 * record opened panels and changes of the scene. Tests feed encoded replies into
 * `socket.onmessage` and move the clock with `world.advance`. A test that connects again must
 * point `socket` to the newest socket, because the helpers use that variable.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { handlers } from '../core/features';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests, Wait } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { timer } from '../engine/Timers';
import type { HeadlessSocket } from '../engine/platform/HeadlessPlatform';
import { startHeadless, type World } from '../engine/testing/headless';
import { decode, encode, encodeReply, Proto, type RequestName } from '../proto/Proto';
import { CommonWait } from '../ui/widgets/CommonWait';
import { GameSocket } from './GameSocket';
import { LoginLogic } from './LoginLogic';
import { partOf } from '../core/testing/partOf';

const { API } = Proto;
const BAG = 'ProtoItem_ItemGetItemInfoReq';

let world: World;
let session: GameSocket;
let socket: HeadlessSocket;
let scene: SceneType;
/** Panels that the client has opened, in the order of opening. */
let opened: { id: number; content?: string; des?: string }[];
const changeScene = vi.fn();

/**
 * Reads the current socket only. Frames sent before a reconnection stay in the list of the earlier
 * socket.
 */
const frames = () => socket.sent.map((bytes) => decode('Proto.Message', bytes));
/**
 * By default the reply is a success (1) that names no request (0). The timestamp 0 keeps
 * `receiveHandler` from setting the server time.
 */
const answer = (name: RequestName, errno = 1, body?: object, answered = 0) =>
  socket.onmessage!(encodeReply(name, body, { answered, errno, timestamp: 0 }));
const shown = (id: PanelManageIdx) => opened.some((panel) => panel.id === id);

beforeEach(() => {
  world = startHeadless();
  // `Requests` and `handlers` are shared by all tests, unlike the session, so what an earlier test
  // left there is cleared.
  timer.clearAll(Requests);
  opened = [];
  scene = SceneType.HOME;
  handlers.clear();
  changeScene.mockClear();
  ManageBasis.SceneManage = partOf({
    // A getter, so that a test can change the scene by assigning `scene` after this setup.
    get CurrSceneID() {
      return scene;
    },
    changeScene,
  });
  // `dispatch` calls this when a handler throws. Without the stub, its `catch` block would throw
  // too.
  ManageBasis.SdkProcess = partOf({ alertGlobalError: vi.fn() });
  ManageBasis.PanelManage = {
    IsPanelShow: (id: number) => shown(id),
    getPanelUIParam: () => ({}),
    hidePanel: (id: number) => (opened = opened.filter((panel) => panel.id !== id)),
    dropHeldBack: () => {},
    showPanel: (id: number, record: object) => opened.push({ id, ...record }),
  } as never;
  session = new GameSocket();
  session.connect();
  socket = world.platform.sockets.at(-1)!;
  // Runs `openHandler`, which starts the check for late replies every second.
  socket.onopen!();
});

// Stops the heartbeat and the check for late replies, which the session runs as timers.
afterEach(() => session.onDestroy());

describe('requests', () => {
  it('carry rising sequence numbers, the token if there is one, and the guide step if given', () => {
    session.sendMsg(API[BAG]);
    session.setToken('secret');
    session.sendMsg(API[BAG], null, Wait.NOTHING, 12);
    // A new connection keeps the token and does not restart the numbers: 1 and 2 went over the
    // first socket, so the next request is 3.
    session.connect();
    socket = world.platform.sockets.at(-1)!;
    socket.onopen!();
    session.sendMsg(API[BAG]);
    expect(frames()[0].header).toMatchObject({ sequence: 3, code: API[BAG], token: 'secret', guide: 0 });
    const [first, second] = world.platform.sockets.at(-2)!.sent.map((bytes) => decode('Proto.Message', bytes));
    expect([first.header!.sequence, first.header!.token, second.header!.token, second.header!.guide]).toEqual([
      1,
      '',
      'secret',
      12,
    ]);
    expect(first.request!.type_url).toBe('/ProtoItem.ItemGetItemInfoReq');
  });

  it('for a login carry no token, and continue a session only if the server supports that', () => {
    const LOGIN = 'ProtoPlayer_PlayerLoginReq';
    const logInAgain = () => {
      session.sendMsg(API[LOGIN]);
      const { token, session: continued } = frames().at(-1)!.header!;
      return [token, continued];
    };
    // No handler is registered for the login reply, so the token is set by hand. The reply itself
    // stores the offered session id; without an offer, an empty id replaces the earlier one.
    const login = (offered?: string) => {
      socket.onmessage!(encodeReply(LOGIN, {}, { answered: 1, timestamp: 0, session: offered }));
      session.setToken('secret');
    };
    LoginLogic.IsReconnect = true;
    login('first');
    expect(logInAgain()).toEqual(['', 'first']);
    login();
    expect(logInAgain()).toEqual(['', '']);
    // The id "second" is stored all the same, but `encode` names a session only while
    // `IsReconnect` is true.
    LoginLogic.IsReconnect = false;
    login('second');
    expect(logInAgain()).toEqual(['', '']);
  });

  it('without a connection open the reconnection window instead', () => {
    // Leaves the session without a socket, so `sendMsg` cannot send and calls `sendTimeOut`. As
    // the scene is not the login, that opens the window.
    session.disConnect();
    expect(session.sendMsg(API[BAG])).toBe(false);
    expect(shown(PanelManageIdx.COMMON_SOCKET_RECONNECT)).toBe(true);
  });

  it('show the waiting circle until the reply arrives or the connection is lost', () => {
    session.sendMsg(API[BAG], null, Wait.BLOCKED_INPUT);
    session.sendMsg(API[BAG], null, Wait.BLOCKED_INPUT);
    // One reply for two requests with the same code: the circle must stay for the second one.
    answer(BAG);
    expect(shown(PanelManageIdx.COMMON_WAIT)).toBe(true);
    socket.onclose!();
    expect([shown(PanelManageIdx.COMMON_WAIT), CommonWait.isWait()]).toEqual([false, false]);
  });
});

describe('a late reply', () => {
  it('ends the session after fifteen seconds, except on the login screen, for heartbeats and for pushed messages', () => {
    session.sendMsg(API[BAG]);
    answer(BAG, 1);
    session.sendMsg(API.ProtoPlayer_PlayerSyncLocalAttrReq);
    // Longer than the 15 seconds allowed for a reply, but shorter than the 30 seconds of silence
    // that end the connection.
    world.advance(20_000, 500);
    expect(opened).toEqual([]);
    // Whether a reply is awaited is decided when the request is sent, so the scene matters only
    // during this call.
    scene = SceneType.LOGIN;
    session.sendMsg(API[BAG]);
    scene = SceneType.HOME;
    world.advance(9_000, 500);
    expect(opened).toEqual([]);
    session.sendMsg(API[BAG]);
    world.advance(17_000, 500);
    expect(shown(PanelManageIdx.COMMON_SOCKET_RECONNECT)).toBe(true);
  });

  it('ends the session after thirty seconds without any message', () => {
    world.advance(29_000, 500);
    expect(opened).toEqual([]);
    // The silence is checked every ten seconds: after 10 and 20 seconds it is still short enough,
    // after 30 it is not. These 12 seconds lead past that check.
    world.advance(12_000, 500);
    expect(shown(PanelManageIdx.COMMON_SOCKET_RECONNECT)).toBe(true);
  });
});

describe('a message', () => {
  it('reaches its handler with the context of its request; an error there does not stop later messages', () => {
    const seen: unknown[] = [];
    handlers.set(BAG, (reply: { items?: unknown }) => seen.push(Requests.answered, reply));
    ManageBasis.GameSocket = session;
    Requests.send(API[BAG], null, { context: 'mine' });
    // `sendMsg` raises the counter after sending, so the request just sent has the number before
    // it.
    answer(BAG, 1, {}, session.m_nMsgSequence - 1);
    expect(seen[0]).toBe('mine');
    handlers.set(BAG, () => {
      throw new Error('broken');
    });
    answer(BAG, 1, {});
    // These bytes are no valid message: `readMessage` reports them and returns null, and
    // `receiveHandler` stops there.
    socket.onmessage!(new Uint8Array([255, 255, 255]));
    handlers.set(BAG, () => seen.push('next'));
    answer(BAG, 1, {});
    expect(seen.at(-1)).toBe('next');
  });

  it('without a body is read as an empty one', () => {
    const handler = vi.fn();
    handlers.set(BAG, handler);
    // `dispatch` decodes zero bytes if the body is missing, which gives the list in the reply its
    // empty default.
    socket.onmessage!(encode('Proto.Message', { header: { code: API[BAG] }, response: { errno: 1 } }));
    expect(handler).toHaveBeenCalledWith(expect.objectContaining({ itemInfoResp: [] }));
  });

  it('with data but no handler is reported; a mere confirmation is not', () => {
    const error = vi.spyOn(console, 'error').mockReturnValue();
    // The type of this reply has no fields, so `dispatch` does not miss a handler.
    answer('ProtoFaction_FactionAssembleArmyReq');
    expect(error).not.toHaveBeenCalled();
    answer(BAG);
    expect(error).toHaveBeenCalledOnce();
    const listener = vi.fn();
    GameEventManager.onMsg(API[BAG], null, listener);
    answer(BAG);
    // The listener counts as handling the second reply, so the number of errors stays at 1.
    expect([listener.mock.calls.length, error.mock.calls.length]).toEqual([1, 1]);
    GameEventManager.offMsg(API[BAG], null, listener);
  });

  it.each([
    { errno: 0, prompts: 0 },
    { errno: 3, prompts: 1 },
    { errno: 500, prompts: 1 },
    { errno: 96, prompts: 1, login: true },
    { errno: 11, box: true, prompts: 0 },
    { errno: 3112, name: 'ProtoCityPos_CityPosCommonReq', event: GameEventType.OFFICER_BATTLE_NEED_UPDATE, prompts: 0 },
    { errno: 1085, name: 'ProtoCityPos_CityPosCommonReq', event: GameEventType.OFFICER_CITYPOS_ERROR, prompts: 1 },
  ])('refused with $errno', ({ errno, prompts, login = false, box = false, name = BAG, event }) => {
    const handler = vi.fn();
    const listener = vi.fn();
    handlers.set(name as RequestName, handler);
    // The replies below name no request. Without a login, the refusal 96 would then count as one
    // for an early request and be ignored.
    session.setToken('secret');
    if (event) GameEventManager.once(event, null, listener);
    answer(name as RequestName, errno);
    expect(handler).not.toHaveBeenCalled();
    expect(opened.filter(({ id }) => id === PanelManageIdx.COMMON_PROMPT_TEXT)).toHaveLength(prompts);
    expect(shown(PanelManageIdx.COMMON_MESSAGEBOX)).toBe(box);
    if (event) expect(listener).toHaveBeenCalledOnce();
    if (login) expect(changeScene).toHaveBeenCalledWith(SceneType.LOGIN, true);
    else expect(changeScene).not.toHaveBeenCalled();
  });

  it('mentions other servers if the account is unknown and there are several servers', () => {
    const listener = vi.fn();
    GameEventManager.on(GameEventType.LOGIN_REFUSED, null, listener);
    for (const servers of [1, 2]) {
      // Only the length of the list is read, so empty entries are enough. With one server the
      // error number is passed on as the reason, with two the text about other servers replaces
      // it.
      LoginLogic.serverList = Array.from({ length: servers }, () => ({}) as never);
      answer('ProtoPlayer_PlayerLoginReq', 1106138);
    }
    GameEventManager.off(GameEventType.LOGIN_REFUSED, null, listener);
    expect(listener.mock.calls).toEqual([[1106138], [1106155]]);
  });

  it('ends the session only after a login', () => {
    session.sendHeartbeat();
    session.setToken('secret');
    session.sendHeartbeat();
    // The heartbeats have the numbers 1, sent before the token was set, and 2, sent after it. A
    // refusal of 1 is ignored because `lastBeforeLogin` is 1; the refusal of 2 ends the session.
    const last = session.m_nMsgSequence - 1;
    answer('ProtoPlayer_PlayerHeartbeatReq', 96, undefined, last - 1);
    expect(changeScene).not.toHaveBeenCalled();
    answer('ProtoPlayer_PlayerHeartbeatReq', 96, undefined, last);
    expect(changeScene).toHaveBeenCalledOnce();
  });

  it('that ends the session shows the reason if there is one', () => {
    answer('ProtoPlayer_PlayerKickReq', 1, { errorId: 0 });
    expect(changeScene).toHaveBeenCalledWith(SceneType.LOGIN, true);
    expect(session.isConnected()).toBe(false);
    // The first kick has closed the connection, so the second one needs a new socket.
    session.connect();
    socket = world.platform.sockets.at(-1)!;
    socket.onopen!();
    answer('ProtoPlayer_PlayerKickReq', 1, { errorId: 96 });
    expect(shown(PanelManageIdx.COMMON_MESSAGEBOX)).toBe(true);
    expect(session.m_strSocketToken).toBe('');
  });
});
