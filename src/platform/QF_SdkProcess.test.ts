import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { GameConfig } from '../core/GameConfig';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { PlatformType } from '../core/PlatformType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { startHeadless, type World } from '../engine/testing/headless';
import { LoginLogic } from '../net/LoginLogic';
import { appAddress, frameAddress } from './openAddress';
import { QF_SdkProcess } from './QF_SdkProcess';
import { UserUploadDataType } from './UserUploadDataType';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { LegionData } from '../legion/LegionData';
import { partOf } from '../core/testing/partOf';

Object.assign(ManageBasis.classes, { LegionData, PlayerHeadFrameLogic });

let world: World;
const calls: unknown[][] = [];
const answers: Record<string, unknown> = {};
const given = [
  'testchannel',
  'reviewVersion',
  'playerUrl',
  'report',
  'PlatformClass',
  'getSdkInterceptPanel',
  'getSdkInterceptPanelMain',
  'open',
];

beforeEach(() => {
  world = startHeadless();
  calls.length = 0;
  TemplateReader.useTables({});
  Object.assign(GameConfig, { isUseSdk: 1, iosVerify: false, andVerify: false, iosVerifyOther: false });
  SysGameConfig.ApkVersion = '';
  ManageBasis.CharData = partOf({ charName: 'Leandros', lv: 32, playerUid: 10001, getHeadId: 1001 });
  hostPage.PlatformClass = {
    createClass: () => ({ call: (...values: unknown[]) => (calls.push(values), answers[String(values[0])]) }),
  };
  LoginLogic.selectServer = { id: 3, name: 'Riverlands', status: 1, ip: 'server.example', port: 81 };
});

afterEach(() => {
  SysGameConfig.EquipmentPlatform = EquipmentPlatformType.PC;
  for (const name of given) delete hostPage[name];
});

const on = (device: EquipmentPlatformType) => {
  SysGameConfig.EquipmentPlatform = device;
  return new QF_SdkProcess();
};

it.each([
  [
    'five fields',
    'leo||key||12||101||x',
    '',
    { passport: 'leo', password: 'key', channelId: 12, platform: '101', otherParam: 'x', cert: '0' },
    {},
  ],
  [
    'a version under review',
    `leo||key||12||${PlatformType.Tavo_Ios}||x||c||1.2`,
    '',
    { cert: 'c' },
    { iosVerify: true },
  ],
  [
    'a version under review on a channel',
    'leo||key||12||101||x||c||1.2',
    PlatformType.Brelin_MV_Android1,
    {},
    { andVerify: true },
  ],
  ['another version', 'leo||key||12||101||x||c||1.3', '', {}, { iosVerifyOther: false }],
  ['no version where none is under review', `leo||key||12||${PlatformType.Tavo_Ios}||x||c||`, '', {}, {}, ''],
  [
    'an unknown store of one channel',
    `leo||key||nowhere||${PlatformType.Brelin_Android}||x`,
    '',
    { channelId: Number(PlatformType.Brelin_Android), otherParam: 'it_qploqiqplkk|36752' },
    {},
  ],
])('takes the login text with %s', (_, text, channel, account, flags, reviewVersion = '1.2') => {
  Object.assign(hostPage, { reviewVersion, testchannel: channel });
  new QF_SdkProcess().loginSuccess(text);
  expect(LoginLogic.PlayerLoginInfo).toMatchObject(account);
  expect({ ...GameConfig }).toMatchObject({ iosVerify: false, andVerify: false, iosVerifyOther: false, ...flags });
});

it.each([
  ['0,0,4,4|1', 0, 0],
  ['10,0,40,80|1', 30, 0],
  ['10,0,40,80|2', 0, 30],
])('moves the layout out of the cut-out %s', (text, left, right) => {
  new QF_SdkProcess().jni_notch(text);
  expect([SysGameConfig.NotchLeft, SysGameConfig.NotchRight]).toEqual([left, right]);
});

it('adds a colon to operations with one value on iOS', () => {
  on(EquipmentPlatformType.ios).ChangeFlashText('Starting');
  on(EquipmentPlatformType.android).ChangeFlashText('Starting');
  expect(calls).toEqual([
    ['ChangeFlashText:', 'Starting'],
    ['ChangeFlashText', 'Starting'],
  ]);
});

it('reports a player to the page, and updates the list of servers after a change', () => {
  const report = vi.fn();
  Object.assign(hostPage, { report, playerUrl: 'players?v=1' });
  const requestedUrls: string[] = [];
  world.platform.files = (url) => (requestedUrls.push(url), '[]');
  ManageBasis.CharData = partOf({ charName: 'Ein & Alles', lv: 32, playerUid: 10001, getHeadId: 1001 });
  LegionData.AllLegionSimpleInfo = { [LegionData.inst.legionID]: partOf({ leaderName: 'Aurelia' }) };
  const sdk = new QF_SdkProcess();
  sdk.passport = 'leo&type=x';
  sdk.UserUploadData(UserUploadDataType.SELECT_SERVER);
  expect(requestedUrls).toEqual([]);
  sdk.UserUploadData(UserUploadDataType.LEVEL_UP);
  expect(report).toHaveBeenCalledTimes(2);
  expect(report).toHaveBeenLastCalledWith(expect.objectContaining({ LeaderName: 'Aurelia' }));
  expect(new URLSearchParams(requestedUrls[0].split('?')[1]).getAll('type')).toEqual(['update']);
  expect(requestedUrls[0]).toContain('rolename=Ein%20%26%20Alles');
});

it('opens only web addresses', () => {
  const open = vi.fn();
  Object.assign(hostPage, { open });
  const sdk = new QF_SdkProcess();
  for (const address of ['javascript:alert(1)', 'data:text/html,x', 'https://pay.example/1'])
    sdk.doPayCb({ open_code: address });
  expect(open.mock.calls.map(([address]) => address)).toEqual(['https://pay.example/1']);
  expect(frameAddress('file:///etc/passwd')).toBeNull();
  expect(['market://details?id=war', 'intent://war'].map(appAddress)).toEqual(['market://details?id=war', null]);
});

it.each([
  ['', false, 0],
  ['-1', true, 0],
  ['https://page.example/', true, 1],
])('a page that answers "%s" to a panel takes it over: %s', (answer, taken, opened) => {
  const open = vi.fn();
  Object.assign(hostPage, { open, getSdkInterceptPanel: () => answer });
  expect(new QF_SdkProcess().sdkInterceptPanel(20100, 0)).toBe(taken);
  expect(open).toHaveBeenCalledTimes(opened);
});

it('lets the page replace a panel that is opened for an activity', () => {
  const getSdkInterceptPanelMain = vi.fn(() => '-1');
  Object.assign(hostPage, { getSdkInterceptPanelMain });
  ManageBasis.CharData = partOf({ playerUid: 7 });
  ManageBasis.ActivityLogic = { getData: () => ({ temActivityDefine: { id: 75 } }) } as never;
  expect(new QF_SdkProcess().sdkInterceptPanel(20100, 11801)).toBe(true);
  expect(getSdkInterceptPanelMain).toHaveBeenCalledWith(75, { playerUid: 7 });
});
