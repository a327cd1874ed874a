/*
 * Tests the progress, pop-ups, world resets, round times and gold of the counterattack against a
 * simulated clock. `beforeEach` clears the shared logic object and installs stubs that read `now`,
 * `cities` and `isWriting` on each call. A test then feeds server messages through `receiveInfo`,
 * changes those variables, and checks `inst` and the calls of `show`. The last two tests call the
 * rules directly.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { DAY, HOUR } from '../../core/day';
import { FunctionManage } from '../../core/FunctionManage';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { openWhenFree } from '../../core/openWhenFree';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { decode } from '../../proto/Proto';
import { GodHeroLogic } from '../GodHeroLogic';
import { NpcCounterattackLogic } from '../NpcCounterattackLogic';
import { goldFor, nextRound } from './counterattackRules';
import { CounterattackPopUp } from '../CounterattackPopUp';

const { inst } = NpcCounterattackLogic;
const NEEDED = 6;
let now: number;
let cities: number;
let isWriting: boolean;
const show = vi.fn();

/**
 * Takes times in seconds, like `now`, and sends them in milliseconds, because
 * `NpcCounterattackInfo.init` divides by 1000. Decoding no bytes supplies the fields that a test
 * doesn't set.
 */
const receiveInfo = (info: { isEnd?: number; curRound?: number; start?: number; end?: number; resetTimes?: number }) =>
  NpcCounterattackLogic.recvCityWarGetActInfoResp({
    cityWarInfo: {
      ...decode('ProtoCityWar.CityWarActInfo', new Uint8Array()),
      isEnd: 0,
      curRound: 1,
      maxRound: 5,
      resetTimes: 0,
      ...info,
      startTime: BigInt(1000 * (info.start ?? 5000)),
      endTime: BigInt(1000 * (info.end ?? 9000)),
    },
    actRet: undefined,
  });

beforeEach(() => {
  vi.restoreAllMocks();
  // Drops the calls of the previous test. The return value has to be set after the reset, which
  // would remove it.
  show.mockReset().mockReturnValue(true);
  now = 1000;
  cities = NEEDED;
  isWriting = false;
  CharData.oldresetTimes = -1;
  inst.clearData();
  TemplateReader.useTables({
    GameConfig: { key: ['id', 'data'], data: [[Setting.COUNTERATTACK_CITIES, String(NEEDED)]] },
    WorldExpRate: {
      key: ['id', 'type', 'minLv'],
      data: [
        [201, 2, 1],
        [202, 2, 4],
      ],
    },
  });
  vi.spyOn(CharData, 'time', 'get').mockImplementation(() => now);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  vi.spyOn(GodHeroLogic, 'sendHeroAttackResetReq').mockReturnValue();
  vi.spyOn(NpcCounterattackLogic, 'getHeldCityNum').mockImplementation(() => cities);
  Object.assign(ManageBasis, {
    SceneManage: { CurrSceneID: SceneType.HOME },
    PanelManage: {
      IsPanelShow: () => false,
      IsNoMainUIShow: () => isWriting,
      AddPackageShowOrder: {},
      getPanelById: () => null,
      showPanel: show,
      getPanelUIParam: () => ({}),
    },
    PopPanelLogic: { m_nState: 3 },
  });
});

it('the window opens once for each round that has begun, if players hold enough cities', () => {
  expect([inst.isStart(), CounterattackPopUp.isPopPanel(1)]).toEqual([false, false]);
  receiveInfo({ start: 5000 });
  expect([inst.isStart(), CounterattackPopUp.isPopPanel(1), CounterattackPopUp.isPopPanel()]).toEqual([
    true,
    false,
    false,
  ]);
  now = 5000;
  cities = NEEDED - 1;
  expect(CounterattackPopUp.isPopPanel(1)).toBe(false);
  cities = NEEDED;
  // The refusal with five cities did not use up the round: it still opens the window, but only
  // once.
  expect([CounterattackPopUp.isPopPanel(1), CounterattackPopUp.isPopPanel(1)]).toEqual([true, false]);
  expect(show).toHaveBeenCalledWith(PanelManageIdx.SERVER_MISSION, { tab: 2 }, null);

  receiveInfo({ curRound: 2, start: 6000 });
  // Round 2 is announced for 6000, but it is only 5000, so round 1 still counts.
  expect([inst.m_sInfo.getCurRound(), CounterattackPopUp.isPopPanel(1)]).toEqual([1, false]);
  now = 6000;
  expect([inst.m_sInfo.getCurRound(), CounterattackPopUp.isPopPanel(1)]).toEqual([2, true]);
  // After a reset of the world, the event has its own window.
  receiveInfo({ curRound: 3, resetTimes: 1 });
  expect(CounterattackPopUp.isPopPanel(1)).toBe(true);
  expect(show).toHaveBeenLastCalledWith(PanelManageIdx.NPC_COUNTERATTACK, {}, null);
  receiveInfo({ curRound: 5, isEnd: 1 });
  // The rounds are over at 6000, but the event lasts until its end at 9000.
  expect([inst.isStart(), CounterattackPopUp.isPopPanel(1)]).toEqual([true, false]);
  now = 9000;
  expect(inst.isStart()).toBe(false);
});

it('before the first counterattack, the event is still to come and not over', () => {
  const state = () => [inst.m_sInfo.isStillToCome(), inst.isStart()];
  // `isEnd` together with a start in the future means that nothing has begun yet.
  receiveInfo({ isEnd: 1, start: 5000, end: 0 });
  expect(state()).toEqual([true, false]);
  now = 5000;
  expect(state()).toEqual([false, false]);
});

it('a reset of the world raises the server level, and is shown when the player has finished writing', () => {
  receiveInfo({ resetTimes: 1 });
  // The first message after the start sets the level, but shows nothing although it reports a
  // reset.
  expect([show.mock.calls.length, CharData.severLv]).toEqual([0, 4]);
  isWriting = true;
  receiveInfo({ resetTimes: 2 });
  timer._update(HOUR * 1000);
  expect(show).not.toHaveBeenCalled();
  isWriting = false;
  timer._update(1000);
  expect([show.mock.calls[0][0], CharData.severLv]).toEqual([PanelManageIdx.EPICTASKS_WRTINGOFF, 4]);
  // Receiving the same number of resets again must not repeat the window.
  receiveInfo({ resetTimes: 2 });
  expect(show).toHaveBeenCalledTimes(1);
  // The number of resets outlives the data of the event.
  inst.endEvent();
  expect(inst.m_sInfo.resetTimes).toBe(2);
});

it('no other window opens by itself during the reset animation', () => {
  const openWindow = vi.fn();
  GameDataConfig.IS_RESET_SERVETMISSION = true;
  openWhenFree('result', openWindow);
  timer._update(HOUR * 1000);
  expect(openWindow).not.toHaveBeenCalled();
  GameDataConfig.IS_RESET_SERVETMISSION = false;
  timer._update(1000);
  expect(openWindow).toHaveBeenCalledOnce();
});

// Rounds are 7200 seconds apart. After 21:00 the next would be at 23:00, past the last hour, so it
// moves to 8:00 of the next day, 32 hours after midnight. After 20:00 it falls exactly on 22:00,
// which still counts.
it.each([
  [8, 10],
  [21, 24 + 8],
  [20, 22],
])('the round after the one at %i:00 begins %i hours after midnight', (hour, next) => {
  expect(nextRound(DAY + hour * HOUR, DAY, '8,22,7200')).toBe(DAY + next * HOUR);
});

it('gold grows more slowly with each defeated group, up to a limit', () => {
  const settings = new Map([
    [1127017, 5],
    [1127018, 0.8],
    [1127019, 100],
    [1127022, 2],
  ]);
  // For 10 groups, 5 * 10 ** 0.8 is about 31.5, rounded up to 32 and halved to 16. For 1000, the
  // limit of 100 applies before the division by 2, so 50 remain.
  expect([0, 1, 10, 1000].map((kills) => goldFor(kills, (id) => settings.get(Number(id))!))).toEqual([0, 2, 16, 50]);
});
