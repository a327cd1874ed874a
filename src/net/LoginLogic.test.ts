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

let world: World;
let log: string[];
let scene: SceneType;
let entered: (() => void) | null;
const socket = {
  host: '',
  port: 0,
  connected: false,
  isConnected: () => socket.connected,
  connect: vi.fn(),
  sendMsg: vi.fn(),
  setToken: vi.fn(),
  sendHeartbeat: vi.fn(),
};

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
  Object.assign(socket, { connected: true });
  for (const mock of [socket.connect, socket.sendMsg, socket.setToken, socket.sendHeartbeat]) mock.mockClear();
  Object.assign(ManageBasis, {
    GameSocket: socket,
    CharData: { initData: () => log.push('player'), lv: 30, charName: 'Leandros', playerUid: 10001, time: 0 },
    SdkProcess: { platform: '101', UserUploadData: vi.fn() },
    DataStatistics: { LoginUpload: vi.fn() },
    SceneManage: {
      get CurrSceneID() {
        return scene;
      },
      changeScene(id: SceneType, _force: boolean, done: { run(): void }) {
        log.push(`scene ${id}`);
        entered = () => done.run();
        return true;
      },
    },
  });
  LoginLogic.waves = {
    sent: [],
    reply: ask('with the reply'),
    scene: ask('in the scene'),
    later: [ask('after 2 s'), ask('after 3 s'), ask('after 4 s')],
  };
  loginHooks.clear();
  resetHooks.clear();
  for (const name of ['Another', 'ShopLogic', 'MailLogic']) loginHooks.set(name, () => log.push(name));
  LoginLogic.IsReconnect = false;
  LoginLogic.PlayerLoginInfo = new PlayerLoginData('leandros', 'open sesame');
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
  GameEventManager.event(GameEventType.SOCKET_OPEN);
  expect(socket.sendMsg).toHaveBeenCalledOnce();
  expect(socket.sendMsg.mock.calls[0]).toMatchObject([
    Proto.API.ProtoPlayer_PlayerLoginReq,
    { passport: 'leandros', password: 'open sesame', serverId: 3 },
  ]);
});

it('prepares the features, fills the player, opens the scene, and asks in waves', () => {
  LoginLogic.onReceiveLogin(reply());
  expect(log).toEqual(['MailLogic', 'ShopLogic', 'Another', 'player', 'with the reply', `scene ${SceneType.HOME}`]);
  expect(socket.setToken).toHaveBeenCalledWith('secret', true);
  log.length = 0;
  world.advance(10_000, 100);
  expect(log).toEqual([]);
  entered!();
  world.advance(2500, 100);
  expect(log).toEqual(['in the scene', 'after 2 s']);
  world.advance(2000, 100);
  expect(log.slice(2)).toEqual(['after 3 s', 'after 4 s']);
});

it('goes by the rules that the server names, and else by those of its channel', () => {
  const held = ['0', ''].map((told) => {
    LoginLogic.onReceiveLogin(reply({ edition: told }));
    return edition();
  });
  expect(held).toEqual(['0', '101']);
});

it('counts days in the zone that the server names, and else in that of the page', () => {
  vi.stubGlobal('serverZone', 8);
  const held = ['5.5', '0', ''].map((zone) => {
    LoginLogic.onReceiveLogin(reply({ zone }));
    return GameConfig.serverZone;
  });
  expect(held).toEqual([5.5, 0, 8]);
});

it('after a lost line only asks again, and lets the show of the fallen cities go on', () => {
  scene = SceneType.HOME;
  LoginLogic.IsReconnect = true;
  GameDataConfig.IS_RESET_SERVETMISSION = true;
  LoginLogic.onReceiveLogin(reply());
  expect(log).toEqual(['player', 'with the reply', 'in the scene']);
  expect(GameDataConfig.IS_RESET_SERVETMISSION).toBe(true);
});

it('when the line dies again at once, the waves of the first login do not go out before the second one is answered', () => {
  scene = SceneType.HOME;
  LoginLogic.onReceiveLogin(reply());
  world.advance(1000, 100);
  LoginLogic.sendLoginMsg(false, true);
  log.length = 0;
  world.advance(5000, 100);
  expect(log).toEqual([]);
});

it('nobody inherits the silence of whoever played before him', () => {
  QF_SoundManager.musicMuted = QF_SoundManager.soundMuted = true;
  GameLocalStorage.setItem('sound', 2);
  LoginLogic.onReceiveLogin(reply());
  expect([QF_SoundManager.musicMuted, QF_SoundManager.soundMuted]).toEqual([false, true]);
  GameLocalStorage.setItem('sound', 1);
  LoginLogic.onReceiveLogin(reply());
  expect(QF_SoundManager.soundMuted).toBe(false);
});

it('forgets everything when the login screen comes back, waves that are still to come included', () => {
  resetHooks.set('Another', () => log.push('forget another'));
  resetHooks.set('CharData', () => log.push('forget the player'));
  LoginLogic.onReceiveLogin(reply());
  entered!();
  log.length = 0;
  LoginLogic.disConnect();
  world.advance(6000, 100);
  expect(log).toEqual(['forget the player', 'forget another']);
  expect(socket.sendHeartbeat).not.toHaveBeenCalled();
});

it.each([
  [29, SceneType.WMAP],
  [30, SceneType.HOME],
])('level %i begins in scene %i', (lv, id) => {
  ManageBasis.CharData = { ...ManageBasis.CharData, lv } as never;
  LoginLogic.onReceiveLogin(reply());
  expect(log).toContain(`scene ${id}`);
});

it('knows testers by whole entries only', () => {
  hostPage.whiteacconut = 'leandros2,other';
  expect(LoginLogic.isWhitelist()).toBe(false);
  hostPage.whiteacconut = ['other', 'leandros'];
  expect(LoginLogic.isWhitelist()).toBe(true);
  delete hostPage.whiteacconut;
});
