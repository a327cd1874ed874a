/*
 * These tests drive `LoginLogic` from the login request through the reply to the postponed
 * requests, without a real server. A fake socket and a fake `ManageBasis` stand in for the
 * surroundings, and hooks, requests and scene changes write their names into the shared `log`, so
 * one comparison checks both what ran and in which order. Time moves only through `world.advance`,
 * and a scene counts as shown only when a test calls `entered`. `LoginLogic`, the hook maps and
 * `ManageBasis` are shared by the tests, so the state is set again before each one and timers and
 * listeners are removed after it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { edition } from '../core/edition';
import { loginHooks, resetHooks } from '../core/features';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { SceneType } from '../core/SceneType';
import { startHeadless, type World } from '../engine/testing/headless';
import { timer } from '../engine/Timers';
import { decode, encode, Proto } from '../proto/Proto';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { LoginLogic } from './LoginLogic';
import { PlayerLoginData } from './PlayerLoginData';
import { partOf } from '../core/testing/partOf';

let world: World;
let log: string[];
let scene: SceneType;
/**
 * Holds the callback of the latest `changeScene` call; null until a login opens a scene.
 */
let entered: (() => void) | null;
const socket = {
  host: '',
  port: 0,
  connected: false,
  // Reads the field at each call, so a test opens or closes the connection by assigning
  // `socket.connected`.
  isConnected: () => socket.connected,
  connect: vi.fn(),
  sendMsg: vi.fn(),
  setToken: vi.fn(),
  sendHeartbeat: vi.fn(),
};

/**
 * The values pass through the encoder and decoder, so `LoginLogic` gets a decoded message as in a
 * real login. Entries in `values` replace the defaults.
 */
const reply = (values: object = {}) =>
  decode(
    'ProtoPlayer.PlayerLoginResp',
    encode('ProtoPlayer.PlayerLoginResp', { token: 'secret', serverTime: 1_800_000_000, ...values }),
  );
const ask = (name: string) => [() => log.push(name)];

beforeEach(() => {
  world = startHeadless();
  log = [];
  scene = SceneType.LOGIN;
  entered = null;
  // `sendWave` stops at a closed connection, so without this no request would reach the log.
  Object.assign(socket, { connected: true });
  for (const mock of [socket.connect, socket.sendMsg, socket.setToken, socket.sendHeartbeat]) mock.mockClear();
  Object.assign(ManageBasis, {
    GameSocket: socket,
    CharData: { initData: () => log.push('player'), lv: 30, charName: 'Leandros', playerUid: 10001, time: 0 },
    SdkProcess: { platform: '101', UserUploadData: vi.fn(), GetBlueVipInfoSucess: vi.fn() },
    DataStatistics: { LoginUpload: vi.fn() },
    SceneManage: {
      // A getter, because tests assign `scene` after this object is built.
      get CurrSceneID() {
        return scene;
      },
      changeScene(id: SceneType, _force: boolean, done: { run(): void }) {
        log.push(`scene ${id}`);
        // The callback is kept instead of run, which lets a test hold the login between the reply
        // and the first scene. Returning true makes `openFirstScene` stop at its first choice.
        entered = () => done.run();
        return true;
      },
    },
  });
  LoginLogic.waves = {
    withLogin: [],
    afterReply: ask('with the reply'),
    withFirstScene: ask('in the scene'),
    later: [ask('after 2 s'), ask('after 3 s'), ask('after 4 s')],
  };
  loginHooks.clear();
  resetHooks.clear();
  // Registered in a different order from the one the first login test expects, so that test proves
  // that the order does not come from registration.
  for (const name of ['Another', 'ShopLogic', 'MailLogic']) loginHooks.set(name, () => log.push(name));
  LoginLogic.IsReconnect = false;
  LoginLogic.PlayerLoginInfo = new PlayerLoginData('leandros', 'open sesame');
  // `disConnect` returns early while the server list is null, so the cleanup after each test
  // depends on this value.
  LoginLogic.serverList = [{ id: 3, name: 'Riverlands', status: 1, ip: 'server.example', port: 81 }];
  LoginLogic.selectServer = LoginLogic.serverList[0];
});

afterEach(() => {
  LoginLogic.disConnect();
  timer.clearAll(LoginLogic);
  GameEventManager.offAllCaller(LoginLogic);
  vi.unstubAllGlobals();
});

it('connects to the chosen server first, then logs in once', () => {
  socket.connected = false;
  LoginLogic.sendLoginMsg();
  LoginLogic.sendLoginMsg();
  expect([socket.host, socket.port]).toEqual(['server.example', 81]);
  expect(socket.sendMsg).not.toHaveBeenCalled();
  socket.connected = true;
  GameEventManager.event(GameEventType.SOCKET_OPEN);
  // The first event already removed the listener inside `sendLoginMsg`, so this one must not send
  // a second request.
  GameEventManager.event(GameEventType.SOCKET_OPEN);
  expect(socket.sendMsg).toHaveBeenCalledOnce();
  expect(socket.sendMsg.mock.calls[0]).toMatchObject([
    Proto.API.ProtoPlayer_PlayerLoginReq,
    { passport: 'leandros', password: 'open sesame', serverId: 3 },
  ]);
});

it('runs the login hooks, stores the player data, opens the scene, and sends its requests in waves', () => {
  LoginLogic.onReceiveLogin(reply());
  expect(log).toEqual(['MailLogic', 'ShopLogic', 'Another', 'player', 'with the reply', `scene ${SceneType.HOME}`]);
  expect(socket.setToken).toHaveBeenCalledWith('secret', true);
  log.length = 0;
  // Ten seconds without a scene send nothing, because the delays count from the moment the scene
  // is shown and not from the reply.
  world.advance(10_000, 100);
  expect(log).toEqual([]);
  entered!();
  world.advance(2500, 100);
  expect(log).toEqual(['in the scene', 'after 2 s']);
  // Now 4.5 seconds after the scene, past the timers at 3 and 4 seconds.
  world.advance(2000, 100);
  expect(log.slice(2)).toEqual(['after 3 s', 'after 4 s']);
});

it('uses the rules that the server names, otherwise those of its channel', () => {
  const held = ['0', ''].map((sentEdition) => {
    LoginLogic.onReceiveLogin(reply({ edition: sentEdition }));
    return edition();
  });
  expect(held).toEqual(['0', '101']);
});

it('uses the time zone of the server, otherwise that of the page', () => {
  vi.stubGlobal('serverZone', 8);
  // The text '0' is not empty, so it counts as a zone and gives 0; only the empty text falls back
  // to the 8 of the page.
  const held = ['5.5', '0', ''].map((zone) => {
    LoginLogic.onReceiveLogin(reply({ zone }));
    return GameConfig.serverZone;
  });
  expect(held).toEqual([5.5, 0, 8]);
});

it('after a reconnection sends the requests again and keeps the picture of the lost cities open', () => {
  scene = SceneType.HOME;
  LoginLogic.IsReconnect = true;
  GameDataConfig.IS_RESET_SERVETMISSION = true;
  LoginLogic.onReceiveLogin(reply());
  // No hook names and no scene change appear: a reconnection skips `prepareFeatures`, and a player
  // outside the login screen stays where he is.
  expect(log).toEqual(['player', 'with the reply', 'in the scene']);
  expect(GameDataConfig.IS_RESET_SERVETMISSION).toBe(true);
});

it('if the connection is lost again at once, no wave is sent before the second login is answered', () => {
  scene = SceneType.HOME;
  LoginLogic.onReceiveLogin(reply());
  world.advance(1000, 100);
  // One second after the reply, all three postponed waves are still waiting, and this call cancels
  // them.
  LoginLogic.sendLoginMsg(false, true);
  log.length = 0;
  world.advance(5000, 100);
  expect(log).toEqual([]);
});

it('the next player on a device has sound, even if the last one had turned it off', () => {
  QF_SoundManager.musicMuted = QF_SoundManager.soundMuted = true;
  GameLocalStorage.setItem('sound', 2);
  LoginLogic.onReceiveLogin(reply());
  // Nothing is stored for music, which counts as on, while the stored 2 counts as off.
  expect([QF_SoundManager.musicMuted, QF_SoundManager.soundMuted]).toEqual([false, true]);
  GameLocalStorage.setItem('sound', 1);
  LoginLogic.onReceiveLogin(reply());
  expect(QF_SoundManager.soundMuted).toBe(false);
});

it('deletes all data when the login screen opens, and sends no postponed requests', () => {
  resetHooks.set('Another', () => log.push('forget another'));
  resetHooks.set('CharData', () => log.push('forget the player'));
  LoginLogic.onReceiveLogin(reply());
  entered!();
  log.length = 0;
  LoginLogic.disConnect();
  // Long enough for the heartbeat, due 300 ms after the reply, and for the last wave at 4 seconds.
  world.advance(6000, 100);
  expect(log).toEqual(['forget the player', 'forget another']);
  expect(socket.sendHeartbeat).not.toHaveBeenCalled();
});

// The two levels on either side of the limit: 29 still starts on the map, 30 in the city.
it.each([
  [29, SceneType.WMAP],
  [30, SceneType.HOME],
])('level %i begins in scene %i', (lv, id) => {
  ManageBasis.CharData = partOf({ ...ManageBasis.CharData, lv });
  LoginLogic.onReceiveLogin(reply());
  expect(log).toContain(`scene ${id}`);
});

it('recognises testers by whole entries of the list', () => {
  // The account 'leandros' is part of 'leandros2', so a plain text search would wrongly find it.
  hostPage.whiteacconut = 'leandros2,other';
  expect(LoginLogic.isWhitelist()).toBe(false);
  hostPage.whiteacconut = ['other', 'leandros'];
  expect(LoginLogic.isWhitelist()).toBe(true);
  delete hostPage.whiteacconut;
});
