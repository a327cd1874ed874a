import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { DAY } from '../core/day';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { line } from '../core/testing/sentRequests';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { startHeadless, type World } from '../engine/testing/headless';
import type { Reply } from '../proto/Proto';
import { ActivityPrivilegeLogic } from './ActivityPrivilegeLogic';
import '../player/testing/player';

const NOW = 1_000_000;

let world: World;
let sent = 0;
const opened: number[] = [];
const scene = { CurrSceneID: SceneType.HOME, IsChangeScene: false };

function tell(info: Partial<Reply<'ProtoActivity_ActivityPrivilegeInfoReq'>>): void {
  ActivityPrivilegeLogic.recvGetInfo({
    open: 0,
    whether: 0,
    nextTime: 0n,
    smallState: 0,
    invalidTime: 0n,
    freeState: 0,
    firstPrerogative: 0,
    firstPrerogativeTime: 0n,
    ...info,
  });
}

beforeAll(() => {
  world = startHeadless();
  TemplateReader.useTables({
    Language: {
      key: ['id', 'name'],
      data: [
        [108544, 'Trial'],
        [108425, 'Days: {s1}'],
        [108539, 'Time'],
      ],
    },
    GameConfig: { key: ['id', 'data'], data: [[108040, '10,45']] },
  });
  ManageBasis.CharData = { time: NOW } as never;
  ManageBasis.GameSocket = line as never;
  ManageBasis.SceneManage = scene as never;
  ManageBasis.PanelManage = {
    IsPanelShow: () => false,
    getPanelUIParam: () => ({}),
    showPanel: (id: number) => !!opened.push(id),
  } as never;
  vi.spyOn(Requests, 'send').mockImplementation(() => !!++sent);
  vi.spyOn(FunctionManage.inst, 'getOpenLV').mockReturnValue(30);
});

beforeEach(() => {
  ActivityPrivilegeLogic.inst.clearData();
  scene.CurrSceneID = SceneType.HOME;
  sent = opened.length = 0;
});

it('tells of the end of a trial at once, or later when the player is busy', () => {
  const { inst } = ActivityPrivilegeLogic;
  tell({ freeState: 1 });
  expect([inst.m_data.isShowBubble, ActivityPrivilegeLogic.isRYTX()]).toEqual([true, true]);
  tell({ freeState: 3 });
  expect([opened.length, ActivityPrivilegeLogic.isRYTX()]).toEqual([1, false]);

  inst.clearData();
  GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_RYTX_MB, 1);
  scene.CurrSceneID = SceneType.BATTLE;
  tell({ freeState: 1 });
  expect(inst.m_data.isShowBubble).toBe(false);
  tell({ freeState: 3 });
  expect([inst.m_data.isShowBubble, opened.length]).toEqual([true, 1]);
});

it.each([
  ['no card', { open: 0 }, false],
  ['a new card', { open: 1 }, true],
  ['taken today', { open: 1, whether: 1, nextTime: BigInt(NOW + 1) }, false],
  ['the next day', { open: 1, whether: 1, nextTime: BigInt(NOW) }, true],
])('marks the daily reward: %s', (_name, info, red) => {
  tell(info);
  expect(ActivityPrivilegeLogic.isShowRedDot()).toBe(red);
});

it('shortens times to whole seconds and tells how long it lasts', () => {
  expect([
    ActivityPrivilegeLogic.getBuildRYTXLevelupTime(61),
    ActivityPrivilegeLogic.getTechRYTXLevelupTime(100),
  ]).toEqual([55, 55]);
  const text = (freeState: number, left: number) => {
    tell({ freeState, invalidTime: BigInt(NOW + left) });
    return ActivityPrivilegeLogic.getRYTXTimeText();
  };
  expect([text(2, 0), text(1, 2 * DAY), text(2, DAY), text(2, DAY - 1)]).toEqual(['', 'Trial', 'Days: 1', 'Time']);
});

it('asks again when the level opens it, and with pauses when its time is over', () => {
  const reach = (resID: number, lastValue: number, value: number) =>
    GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, { resID, lastValue, value });
  reach(SysGameConfig.PLAYER_ATTR_LV, 5, 40);
  reach(SysGameConfig.PLAYER_ATTR_LV, 40, 41);
  reach(SysGameConfig.PLAYER_ATTR_GOLD, 5, 40);
  expect(sent).toBe(1);
  ActivityPrivilegeLogic.inst.receiveLogin();
  tell({ freeState: 2, invalidTime: BigInt(NOW - 1) });
  for (let second = 0; second < 12; second++) {
    GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1S);
    world.advance(1000);
  }
  expect(sent).toBe(3);
});
