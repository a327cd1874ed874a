/*
 * Runs a king war map without a screen and checks how presses, server news and jumps change the
 * window of a cell, the marches and the requests. The setup builds one world and one map, and the
 * tests share them, so they run in order and a test that moves the map away jumps back to `CELL`.
 * Server records are encoded and decoded before the game's handlers receive them, while requests
 * to the server are stubbed. Game time passes when a test advances the world. The last test
 * replaces the map and its files, so tests that need the first map must come before it.
 */
import { beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { loader } from '../../engine/Loader';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { World } from '../../engine/testing/headless';
import { root } from '../../engine/ui/UiRoot';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { decode, encode } from '../../proto/codec';
import { loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import { CityData } from '../../worldmap/CityData';
import { HegemonyMap } from '../kingWar/HegemonyMap';
import { MapBasis } from '../MapBasis';
import { MarchStatus } from '../rules';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { TeamMoveData } from '../marches/TeamMoveData';
import { partOf } from '../../core/testing/partOf';
import '../../ui/widgets/register';
import '../register';

const CELL = { x: 30, y: 60 };
const ENEMY = '1,2,3,4,5,-1';
const ROUTE = 'ProtoQinHuangTreasure.MarchRouteInfo';
const SPACE = 'ProtoQinHuangTreasure.SpaceInfo';
const MONSTER = 'ProtoQinHuangTreasure.WildMonsterInfo';
/**
 * Half of the 1334 by 750 stage. A jump to `CELL` puts that cell here, so a press at this point is
 * a press on `CELL`.
 */
const MIDDLE = { x: 667, y: 375 };
const destinationInfo = { destinationCoordinateInfo: { X: CELL.x, Y: CELL.y } };
const open = () => ResouMapLogic.recvGetSpaceInfo({ resourceInfo: decode(SPACE, encode(SPACE, destinationInfo)) });
const isOpen = () => ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.RMAP_FIELD_INFO);
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  ManageBasis.CityData = CityData.inst;
  ManageBasis.CharData = CharData;
  // Server time in seconds follows the test clock: advancing the world by 1500 ms adds 1.5 s.
  vi.spyOn(CharData, 'getCurServerTime').mockImplementation(() => timer.now / 1000);
  Object.assign(ManageBasis.classes, { LegionData, MainInterface: { getRect: () => [] } });
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.HEGEMONY });
  SysGameConfig.GUIDE_ONGOING = false;
  // With `true`, callers go on as if the request had left. `checkRoute`, for example, keeps its
  // order only then.
  vi.spyOn(Requests, 'send').mockReturnValue(true);
  world.platform.loadPicture = () => Promise.resolve({ width: 1, height: 1, resource: null });
  const files = ['KingWarMap', 'KNavMeshData', 'Hall'].map((name) => `res/resouMap/${name}.json`);
  files.push('res/bg/resouMap/ground_back.jpg');
  await new Promise((resolve) => loader.load(files, Callback.of(null, resolve)));
  // `isInFog` returns this value on a king war map, so `false` means that no march is hidden by
  // fog.
  vi.spyOn(ResouMapData, 'getCloudDispelByPosXY').mockReturnValue(false);
  root.addChild(new HegemonyMap(1)).onDisplay();
  MapBasis.MapJumpToCoordinatePoint(CELL.x, CELL.y);
});

it('the window of a cell shows who arrives there, and ignores a press on buttons that have just changed', () => {
  const { PanelManage } = ManageBasis;
  // Reports the same enemy march with `CELL` as its destination. Its hero key stays the same, so a
  // second call changes the status of the march instead of adding another one.
  const arrives = (marchingStatus: MarchStatus) =>
    ResouMapData.setMarchingData(
      [decode(ROUTE, encode(ROUTE, { heroUidStr: ENEMY, playerUid: 99, marchingStatus, destinationInfo }))],
      1,
    );
  const send = vi.spyOn(ResouMapLogic, 'MarchingTeamMove').mockReturnValue();
  onTestFinished(() => send.mockRestore());
  const press = () => PanelManage.getPanelById(PanelManageIdx.RMAP_FIELD_INFO)!.getSendButton()!.dispatch('click');
  open();
  world.advance(1000);
  // The march arrives while the window is open and changes its buttons. The press right after it
  // must send nothing; the same press one second later counts.
  arrives(MarchStatus.STATIONED);
  press();
  expect([send.mock.calls, isOpen()]).toEqual([[], true]);
  world.advance(1000);
  press();
  // The order carries what the player saw when he pressed: no element on the cell, and the enemy's
  // hero key.
  expect(send.mock.calls).toMatchObject([[{ seen: { resourceId: 0, heroIdsStr: ENEMY } }]]);
  open();
  arrives(MarchStatus.GONE);
  world.advance(200);
  expect(isOpen()).toBe(false);
  open();
  ResouMapData.EnteredTheMap = true;
  // The window was opened for an empty cell. A monster that appears there makes its content wrong,
  // so it must close.
  ResouMapData.setResouMapData([{ ...destinationInfo, resourceId: 2001, elementType: 2 }], 1);
  world.advance(200);
  expect(isOpen()).toBe(false);
  // The reply still describes an empty cell, but the map already has the monster. The monster's
  // details must be requested instead of opening the window.
  const askMonster = vi.spyOn(ResouMapLogic, 'sendGetWildMonsterInfo').mockReturnValue();
  open();
  expect([isOpen(), askMonster.mock.calls], 'the map knows the monster by now').toEqual([false, [[CELL.x, CELL.y]]]);
  askMonster.mockRestore();
  const monster = decode(MONSTER, encode(MONSTER, { ...destinationInfo, resourceId: 2001 }));
  ResouMapLogic.recvGetWildMonsterInfo({ resourceInfo: monster });
  // Pretends that requests are still waiting for replies, so the reconnect is not complete and the
  // window must not judge the cell by half-received data.
  const isAsked = vi.spyOn(Requests, 'isOpen').mockReturnValue(true);
  ResouMapLogic.socketReconnect();
  world.advance(1000);
  expect(isOpen(), 'stays open until everything has been received again after a reconnect').toBe(true);
  isAsked.mockRestore();
  ResouMapLogic.recvGetAllMarchRouteInfo({ marchRouteInfos: [] });
  world.advance(200);
  expect(isOpen()).toBe(false);
  world.advance(1000);
});

it('the window of a cell stays open when the stage is resized, and closes when the map moves', () => {
  open();
  stage.resize(1000, 750);
  expect(isOpen()).toBe(true);
  // Restores the size for which `MIDDLE` is the middle of the stage; the press tests below depend
  // on it.
  stage.resize(1334, 750);
  expect(isOpen()).toBe(true);
  MapBasis.inst!.MapMove(900, 0);
  expect(isOpen()).toBe(false);
  MapBasis.MapJumpToCoordinatePoint(CELL.x, CELL.y);
  world.advance(1000);
});

it('a jump to another place cancels the jump to a march that is still being requested', () => {
  const march = decode(ROUTE, encode(ROUTE, { heroUidStr: ENEMY, playerUid: 99, marchingStatus: MarchStatus.MOVES }));
  // `thenGoes` runs between the request for the march and its reply, which is the moment when a
  // jump must cancel the request. The second run begins after the first has made the map follow
  // the team, so its `false` also requires that this has ended.
  const follows = (thenGoes: () => void) => {
    ResouMapLogic.IsGetAllMRInfo = true;
    MapBasis.inst!.MapMarchingJump(ENEMY);
    thenGoes();
    ResouMapLogic.recvGetAllMarchRouteInfo({ marchRouteInfos: [march] });
    return !!MapBasis.inst!.MarchingFollowTeam;
  };
  expect([follows(() => {}), follows(() => MapBasis.MapJumpToCoordinatePoint(CELL.x, CELL.y))]).toEqual([true, false]);
});

it('a march that resumes after a battle keeps what a second battle has changed', () => {
  const fight = (killMarchNum: number, holyGrailId = 1) => {
    const record = {
      heroUidStr: ENEMY,
      playerUid: 99,
      marchingStatus: MarchStatus.FIGHTS,
      holyGrailId,
      killMarchNum,
    };
    ResouMapLogic.recvReturnMarchRouteStatus({
      marchRouteInfos: [decode(ROUTE, encode(ROUTE, record))],
      factionKingAreaIndex: 1,
    });
  };
  // The second battle comes 1.5 s after the first, before the march has resumed. If resuming
  // restored the record of the first battle, the count would fall back from 2 to 1.
  fight(1);
  world.advance(1500);
  fight(2);
  world.advance(5000);
  const march = () => ResouMapData.getMarchingDataByUid(ENEMY, 1);
  expect(march()).toMatchObject({ status: MarchStatus.MOVES, killMarchNum: 2 });
  fight(3);
  world.advance(1500);
  // The second report takes the grail away. The march must then stay in its fight: a resumption
  // still pending from the first report would set it moving and could give the grail back.
  fight(3, 0);
  world.advance(5000);
  expect(march(), 'the march has lost the grail').toMatchObject({ status: MarchStatus.FIGHTS, holyGrailId: 0 });
});

it('the window of a monster shows the health that other players have left it', () => {
  const cell = { destinationCoordinateInfo: { X: CELL.x, Y: CELL.y } };
  const MONSTER = 'ProtoQinHuangTreasure.WildMonsterInfo';
  // The rate counts hundredths of a percent: 8000 is shown as 80%, and 6000 as 60%.
  const wounded = (rate: number) => ({ ...cell, resourceId: 2001, elementType: 2, wildMonsterHPRate: String(rate) });
  ResouMapData.EnteredTheMap = true;
  const untold = { ...cell, resourceId: 2001, elementType: 2 };
  ResouMapData.setResouMapData([untold], 1);
  ResouMapLogic.recvGetWildMonsterInfo({ resourceInfo: decode(MONSTER, encode(MONSTER, wounded(8000))) });
  const { view } = ManageBasis.PanelManage.getPanelById(PanelManageIdx.RMAP_FIELD_INFO)!;
  const healthAfter = (news: object) => {
    ResouMapData.setResouMapData([news], 1);
    world.advance(200);
    return view.getChild('text_MonHp').text;
  };
  // The first news says nothing about health, so the window must keep 80% and not fall back to
  // full health. The second brings a new rate.
  expect([healthAfter({ ...untold, difPlayerUids: [5] }), healthAfter(wounded(6000))]).toEqual(['80%', '60%']);
  ResouMapData.setResouMapData([{ ...cell, elementType: -1 }], 1);
  world.advance(1000);
});

// Columns: name, milliseconds held, pixels moved, expected requests. A press of 600 ms is too long
// for a tap and too short for the mark, so it requests nothing. Moving by 3 pixels still counts as
// holding still; 12 pixels make a drag.
it.each([
  ['a tap', 100, 3, 1],
  ['a press released before the mark is complete', 600, 3, 0],
  ['a press until the mark is complete', 1500, 3, 1],
  ['a drag', 600, 12, 0],
])('%s of %i ms that moves by %i pixels requests the details of the cell %i times', (_what, held, slip, times) => {
  const ask = vi.spyOn(ResouMapLogic, 'askCell').mockReturnValue();
  // The spy is not restored after a row, so calls from earlier rows would be counted too.
  ask.mockClear();
  const { input } = stage;
  const { x, y } = MIDDLE;
  input.pointerDown(1, x, y);
  world.advance(held / 2);
  input.pointerMove(1, x + slip, y);
  world.advance(held / 2);
  input.pointerUp(1, x + slip, y);
  world.advance(1000);
  expect(ask.mock.calls).toEqual(Array(times).fill([CELL.x, CELL.y]));
});

it('a tap counts even in a slow frame, and right after a drag that has closed a window', () => {
  const ask = vi.spyOn(ResouMapLogic, 'askCell').mockReturnValue();
  ask.mockClear();
  const { x, y } = MIDDLE;
  stage.input.pointerDown(1, x, y);
  // One single frame lasts 400 ms. The player has only tapped, so the long frame must not turn the
  // tap into a held press.
  world.frame(400);
  stage.input.pointerUp(1, x, y);
  expect(ask).toHaveBeenCalledOnce();
  const info = { hideTime: 0 };
  const panel = vi.spyOn(ManageBasis.PanelManage, 'getPanelById').mockReturnValue(partOf(info));
  onTestFinished(() => panel.mockRestore());
  world.advance(1000);
  world.drag(x, y, x + 60, y);
  // The stubbed panel shares this object, so it now seems to have closed at the end of the drag.
  // The tap 100 ms later must still count, although a window has closed just before it.
  info.hideTime = CharData.time;
  world.advance(100);
  world.click(x, y);
  expect(ask).toHaveBeenCalledTimes(2);
});

it.each([
  ['his legion', 5, Text.NO_TARGET],
  ['a legion', 0, Text.JOIN_LEGION_FIRST],
])('a player without %s in the king war reads the reason when he sends a team', (_what, legion, why) => {
  const { m_nID } = LegionData.inst;
  LegionData.inst.m_nID = legion;
  const shown = vi.spyOn(ManageBasis.PanelManage, 'showPanel').mockReturnValue(null as never);
  onTestFinished(() => {
    LegionData.inst.m_nID = m_nID;
    shown.mockRestore();
  });
  // Without `isPrompt` this is an order from a window; a tap would only ask for the cell. No team
  // is selected and the player has no start area, so the choice between the two texts depends on
  // his side alone.
  ResouMapLogic.MarchingTeamMove(new TeamMoveData({ aimsX: CELL.x, aimsY: CELL.y, isPrompt: false }));
  expect(shown.mock.lastCall?.[1]).toMatchObject({ des: TemplateReader.getLanguageById(why) });
});

it('a press hits the right cell on a map with smaller cells, whatever the order and form of its file', () => {
  MapBasis.inst!.dispose();
  // Blocked cells outlast the map that loaded them. Without this, the check below could pass or
  // fail because of the old file.
  ResouMapData.NoMoveNode.clear();
  const [map, ways] = ['res/resouMap/KingWarMap.json', 'res/resouMap/KNavMeshData.json'];
  const [ground, road, hall, clouds] = loader.get(map).layers;
  // The clouds come first and have another name, so code that takes the first layer for the ground
  // would read the wrong pictures.
  const layers = [{ ...clouds, name: 'sky' }, ground, road, hall];
  loader.set(map, { ...loader.get(map), tilewidth: 200, tileheight: 100, layers });
  // The blocked cell is given as text: column 31, row 60, the right-hand neighbour of `CELL`.
  loader.set(ways, { ...loader.get(ways), NoMoveNode: ['31060'] });
  const shown = root.addChild(new HegemonyMap(1));
  shown.onDisplay();
  MapBasis.MapJumpToCoordinatePoint(CELL.x, CELL.y);
  const middle = shown.globalToMapLocal(MIDDLE.x, MIDDLE.y);
  // Cells are now 200 map pixels wide, so this is exactly one column to the right: from 30 to 31.
  const beside = ResouMapData.RMapPixelToPoint2(middle.x + 200, middle.y);
  expect(beside).toEqual({ x: CELL.x + 1, y: CELL.y });
  expect(ResouMapData.getNoMoveNodeByXY(beside.x, beside.y)).toBe(true);
  // The ground layer is stored row by row, so the picture of `CELL` is at index 30 + 60 * width.
  expect(shown.getXYZtoImgID(CELL.x, CELL.y).id).toBe(ground.data[CELL.x + CELL.y * ground.width]);
});
