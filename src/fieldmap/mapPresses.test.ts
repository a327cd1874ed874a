/*
 * Checks which presses on the map ask what is on a cell: a tap of any tested length asks once,
 * while a drag, a pinch or a press that closes a window does not ask. The setup builds one map for
 * all cases, with simulated time and without real requests. The cases therefore share the map, the
 * spies and the window, and each must start with a cleared spy and a closed window.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { Callback } from '../engine/Callback';
import { loader } from '../engine/Loader';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import type { World } from '../engine/testing/headless';
import { root } from '../engine/ui/UiRoot';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { decode } from '../proto/Proto';
import { isShown, loadPanelCode, startPanels } from '../ui/framework/testing/panels';
import { CityData } from '../worldmap/CityData';
import { HegemonyMap } from './HegemonyMap';
import { MapBasis } from './MapBasis';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';
import './register';

const CELL = { x: 30, y: 60 };
/**
 * In protobuf, zero bytes decode to a message whose fields all have their defaults, which is
 * enough to open the window.
 */
const PLOT = decode('ProtoQinHuangTreasure.TreasureGetSpaceInfoResp', new Uint8Array());
/**
 * The point that is pressed. The jump at the end of the setup brings `CELL` under it, so the two
 * constants belong together.
 */
const MIDDLE = { x: 667, y: 375 };
interface Press {
  slip?: number;
  closes?: boolean;
  pinches?: boolean;
}
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  ManageBasis.CityData = CityData.inst;
  ManageBasis.CharData = CharData;
  // The timer counts milliseconds and the server time seconds, so both advance together with
  // `world.advance`.
  vi.spyOn(CharData, 'getCurServerTime').mockImplementation(() => timer.now / 1000);
  Object.assign(ManageBasis.classes, { LegionData });
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.HEGEMONY });
  SysGameConfig.GUIDE_ONGOING = false;
  vi.spyOn(Requests, 'send').mockReturnValue(true);
  world.platform.loadPicture = () => Promise.resolve({ width: 1, height: 1, resource: null });
  const files = ['KingWarMap', 'KNavMeshData', 'Hall'].map((name) => `res/resouMap/${name}.json`);
  files.push('res/bg/resouMap/ground_back.jpg');
  // The map is created only after its files have arrived; the promise turns the loader's callback
  // into something to wait for.
  await new Promise((resolve) => loader.load(files, Callback.of(null, resolve)));
  vi.spyOn(ResouMapData, 'getCloudDispelByPosXY').mockReturnValue(false);
  root.addChild(new HegemonyMap(1)).onDisplay();
  MapBasis.MapJumpToCoordinatePoint(CELL.x, CELL.y);
});

it.each([
  ['a tap', 100, {}, 1],
  ['a slow tap, let go before the mark is full', 600, {}, 1],
  ['a finger that stays longer than the mark', 1500, {}, 1],
  ['a slow drag', 600, { slip: 12 }, 0],
  ['a pinch', 600, { pinches: true }, 0],
  ['a slow tap that closes the window', 600, { closes: true }, 0],
])('%s of %i ms (%j) asks %i times what is on the cell', (_what, held, { slip = 3, closes, pinches }: Press, times) => {
  const ask = vi.spyOn(ResouMapLogic, 'askCell').mockReturnValue();
  // The spy outlives a case, so calls from the previous one would otherwise be counted here.
  ask.mockClear();
  if (closes) openPanel(PanelManageIdx.RMAP_FIELD_INFO, { type: 2, resp: PLOT });
  world.advance(100);
  // Makes sure that the closing case really starts with an open window, and the others without
  // one.
  expect(isShown(PanelManageIdx.RMAP_FIELD_INFO)).toBe(!!closes);
  const { input } = stage;
  const { x, y } = MIDDLE;
  input.pointerDown(1, x, y);
  // The time is split around the move: a press of 600 ms moves after 300 ms and ends 300 ms later.
  world.advance(held / 2);
  input.pointerMove(1, x + slip, y);
  if (pinches) input.pointerDown(2, x + 100, y);
  world.advance(held / 2);
  if (pinches) input.pointerUp(2, x + 100, y);
  input.pointerUp(1, x + slip, y);
  world.advance(1000);
  // Compares the whole list of calls, so a long press that asked both during the hold and on
  // release would fail.
  expect(ask.mock.calls).toEqual(Array(times).fill([CELL.x, CELL.y]));
  expect(isShown(PanelManageIdx.RMAP_FIELD_INFO)).toBe(false);
});
