/*
 * Checks how the state sent by the server for the glory privilege turns into windows, bubbles, red
 * dots, shortened times and new requests. `receiveInfo` feeds a reply straight into the logic,
 * with every field at zero unless a test sets it. The faked surroundings count what comes out:
 * `opened` collects the ids of shown panels, and `sent` counts requests. The logic is a singleton,
 * so it is cleared before each test together with both counters and the scene.
 */
import { getRYTXTimeText } from './gloryTexts';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { DAY } from '../core/day';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { connection } from '../core/testing/sentRequests';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { startHeadless, type World } from '../engine/testing/headless';
import type { Reply } from '../proto/Proto';
import { ActivityPrivilegeLogic } from './ActivityPrivilegeLogic';
import { partOf } from '../core/testing/partOf';
import '../player/testing/player';

const NOW = 1_000_000;

let world: World;
let sent = 0;
const opened: number[] = [];
/**
 * Tests change `CurrSceneID` on this object, and the logic has to see the change through
 * `ManageBasis.SceneManage`.
 */
const scene = { CurrSceneID: SceneType.HOME, IsChangeScene: false };

function receiveInfo(info: Partial<Reply<'ProtoActivity_ActivityPrivilegeInfoReq'>>): void {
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
  ManageBasis.CharData = partOf({ time: NOW });
  ManageBasis.GameSocket = connection;
  ManageBasis.SceneManage = partOf(scene);
  ManageBasis.PanelManage = {
    IsPanelShow: () => false,
    getPanelUIParam: () => ({}),
    showPanel: (id: number) => !!opened.push(id),
  } as never;
  // The incremented counter is never zero, so the faked call reports success, as `showPanel` above
  // does with the new length.
  vi.spyOn(Requests, 'send').mockImplementation(() => !!++sent);
  vi.spyOn(FunctionManage.inst, 'getOpenLV').mockReturnValue(30);
});

beforeEach(() => {
  ActivityPrivilegeLogic.inst.clearData();
  scene.CurrSceneID = SceneType.HOME;
  sent = opened.length = 0;
});

it('reports the end of a trial at once, or later if the player is busy', () => {
  const { inst } = ActivityPrivilegeLogic;
  receiveInfo({ freeState: 1 });
  expect([inst.m_data.isShowBubble, ActivityPrivilegeLogic.isRYTX()]).toEqual([true, true]);
  receiveInfo({ freeState: 3 });
  expect([opened.length, ActivityPrivilegeLogic.isRYTX()]).toEqual([1, false]);

  inst.clearData();
  // Unlike the first half, this key is stored and the player is in battle. The start of the trial
  // now shows no bubble, and its end shows one instead of opening a second window.
  GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_RYTX_MB, 1);
  scene.CurrSceneID = SceneType.BATTLE;
  receiveInfo({ freeState: 1 });
  expect(inst.m_data.isShowBubble).toBe(false);
  receiveInfo({ freeState: 3 });
  expect([inst.m_data.isShowBubble, opened.length]).toEqual([true, 1]);
});

it.each([
  ['no card', { open: 0 }, false],
  ['a new card', { open: 1 }, true],
  ['taken today', { open: 1, whether: 1, nextTime: BigInt(NOW + 1) }, false],
  ['the next day', { open: 1, whether: 1, nextTime: BigInt(NOW) }, true],
])('shows a red dot for the daily reward: %s', (_name, info, red) => {
  // `nextTime` is the first second of the next reward: at `NOW + 1` it is still too early, at
  // exactly `NOW` the dot is back.
  receiveInfo(info);
  expect(ActivityPrivilegeLogic.isShowRedDot()).toBe(red);
});

it('rounds shortened times to whole seconds, and shows the time left', () => {
  // The cuts are "10,45". Building takes 61 * 90 / 100 = 54.9, rounded up to 55, and research 100
  // * 55 / 100 = 55.
  expect([
    ActivityPrivilegeLogic.getBuildRYTXLevelupTime(61),
    ActivityPrivilegeLogic.getTechRYTXLevelupTime(100),
  ]).toEqual([55, 55]);
  const text = (freeState: number, left: number) => {
    receiveInfo({ freeState, invalidTime: BigInt(NOW + left) });
    return getRYTXTimeText();
  };
  // A trial shows its own text however long it lasts. A bought privilege shows days from one full
  // day on, and a time below that.
  expect([text(2, 0), text(1, 2 * DAY), text(2, DAY), text(2, DAY - 1)]).toEqual(['', 'Trial', 'Days: 1', 'Time']);
});

it('requests the privilege data when its level is reached, and every ten seconds after it has expired', () => {
  const reach = (resID: number, lastValue: number, value: number) =>
    GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, { resID, lastValue, value });
  // The opening level is 30, so only the step from 5 to 40 crosses it. A rise from 40 to 41, or
  // the same numbers for gold, must not send anything.
  reach(SysGameConfig.PLAYER_ATTR_LV, 5, 40);
  reach(SysGameConfig.PLAYER_ATTR_LV, 40, 41);
  reach(SysGameConfig.PLAYER_ATTR_GOLD, 5, 40);
  expect(sent).toBe(1);
  ActivityPrivilegeLogic.inst.receiveLogin();
  receiveInfo({ freeState: 2, invalidTime: BigInt(NOW - 1) });
  for (let second = 0; second < 12; second++) {
    GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1S);
    world.advance(1000);
  }
  // One request came from the level, two more from the login and the twelve seconds with expired
  // data.
  expect(sent).toBe(3);
});
