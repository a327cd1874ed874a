/*
 * Drives the field map's march code through the headless world and checks what a player would see
 * or what would be sent to the server. Most tests put march records into the shared `ResouMapData`
 * with `putMarch`, then open a panel, run a layer's loop or enable a whole scene, and read the
 * resulting state. Calls that would leave the client are replaced by spies, whose recorded calls
 * are then the result. The data stores, `ManageBasis` and `field.map` live as long as the module,
 * so marches stay from one test to the next, and tests that depend on such state set it
 * themselves.
 */
import { beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import '../../citywar/register';
import { GameEventManager } from '../../core/GameEventManager';
import { Requests } from '../../core/Requests';
import { SysGameConfig } from '../../core/SysGameConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Callback } from '../../engine/Callback';
import { loader } from '../../engine/Loader';
import { stage } from '../../engine/Stage';
import type { World } from '../../engine/testing/headless';
import { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { HeroData } from '../../hero/heroes/HeroData';
import { LegionBaseInfo } from '../../legion/LegionBaseInfo';
import { LegionData } from '../../legion/LegionData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { childAt, isShown, loadPanelCode, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import { decode, encode } from '../../proto/codec';
import { Proto } from '../../proto/Proto';
import { CityData } from '../../worldmap/CityData';
import { Crowd } from './Crowd';
import { cellAt, cellCentre, cellKey, type Point } from '../grid';
import { HegemonyScene } from '../kingWar/HegemonyScene';
import { HMapMarchData } from '../kingWar/HMapMarchData';
import { recvGetMarchInfo } from '../kingWar/kingWarRequests';
import { ManResClass } from '../elements/ManResClass';
import { MapBasis } from '../MapBasis';
import { MarchStatus } from '../rules';
import { ResTeamUIType, RMap_ResTeamUILayer } from '../RMap_ResTeamUILayer';
import { RMap_TeamLayer } from './RMap_TeamLayer';
import { RMap_TeamRouteLayer } from './RMap_TeamRouteLayer';
import { RMapScene } from '../RMapScene';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { field } from '../shownMap';
import { TeamMoveData } from './TeamMoveData';
import '../register';
import { AREA } from '../elements/elementTypes';
import { partOf } from '../../core/testing/partOf';

const { RMAP_MARCHING_FOLLOW_INFO: BUTTONS, RMAP_MARCHING_PANEL: TEAMS } = PanelManageIdx;
const ROUTE = 'ProtoQinHuangTreasure.MarchRouteInfo';
const ELEMENTS = Proto.API.ProtoQinHuangTreasure_TreasureGetQinHuangTreasureInfoReq;
/**
 * The march window test gives this march no kind and the same owner as an enemy army, so only the
 * key can tell that it is a cart.
 */
const A_CART = '35,-1,-1,-1,-1,-1,-1';
const ME = 7;
const FOE = 9;
const HERE = cellCentre(30, 60);
/**
 * A view of 1000 by 1000 map pixels with `HERE` in its middle. `ELSEWHERE` has the same size but
 * begins 5000 pixels to the right of `HERE`, so a march at `HERE` is out of view there.
 */
const AROUND = { x: HERE.x - 500, y: HERE.y - 500, width: 1000, height: 1000 };
const ELSEWHERE = { ...AROUND, x: HERE.x + 5000 };
let world: World;

/**
 * `map` is the variant of the map: 0 for the treasure map, 1 for the king war. A `health` of 0
 * makes a defeated team. Fields in `more` are spread last, so they replace the defaults above
 * them. Using a key again updates the march that is already stored.
 */
const putMarch = (key: string, playerUid: number, status: MarchStatus, health = 10_000, map = 0, more = {}) => {
  const record = {
    heroUidStr: key,
    playerUid,
    serverId: playerUid,
    marchingStatus: status,
    bloodVolumeRate: String(health),
    startCoordinateInfo: { X: HERE.x, Y: HERE.y },
    ...more,
  };
  // The record goes through the codec first, so that the store receives a decoded message, as it
  // would from the server, and not the plain literal.
  ResouMapData.setMarchingData([decode(ROUTE, encode(ROUTE, record))], map);
};

beforeAll(async () => {
  // The panels' code has to be loaded before `startPanels` creates the world in which the tests
  // open them.
  await loadPanelCode();
  world = startPanels();
  ManageBasis.CityData = CityData.inst;
  // Makes marches with `playerUid` 7 the player's own; those of `FOE`, with 9, belong to someone
  // else.
  CharData.m_playerUid = ME;
  SysGameConfig.GUIDE_ONGOING = false;
});

it('only a defeated team cannot lie in ambush, whichever window was open before', () => {
  putMarch('1,2', ME, MarchStatus.STATIONED);
  putMarch('3,4', ME, MarchStatus.RETURNS, 0);
  const offersAmbush = (heroUIdsStr: string) => {
    openPanel(BUTTONS, { heroUIdsStr });
    world.advance(50);
    expect(isShown(BUTTONS)).toBe(true);
    // Asks for effective visibility, so a button inside a hidden parent counts as not offered.
    return childAt(viewOf(BUTTONS), 'btn_Ambush').effectivelyVisible;
  };
  // The window is not closed between the three openings. The last one proves that the button,
  // hidden for the defeated team '3,4', comes back for '1,2'.
  expect(['1,2', '3,4', '1,2'].map(offersAmbush)).toEqual([true, false, true]);
});

// The third column is what happens before the orders: nothing, a tap on the map, a tap followed by
// leaving the map, or a click on the named button. The last column has one entry for each of the
// two orders. A tap lets just one order through: 'goes', then 'asks' again.
it.each([
  ['is marching to a free plot', MarchStatus.MOVES, '', ['asks', 'asks']],
  ['is marching, and was tapped before', MarchStatus.MOVES, 'map', ['goes', 'asks']],
  ['is marching, and was tapped before the player left the map', MarchStatus.MOVES, 'home', ['asks', 'asks']],
  ['is marching, and has just been sped up', MarchStatus.MOVES, 'btn_accelerate', ['asks', 'asks']],
  ['is in ambush', MarchStatus.AMBUSHES, '', ['asks', 'asks']],
  ['only stands there', MarchStatus.STATIONED, '', ['goes', 'goes']],
  ['returns home', MarchStatus.RETURNS, '', ['goes', 'goes']],
])('two orders while a team %s either send it or ask for another team', (_what, status, pressed, expected) => {
  putMarch('1,2', ME, status);
  // `MarchingTeamMove` receives only a target, so the team that it moves has to be chosen here.
  ResouMapData.CurrTeamUid = '1,2';
  if (pressed) {
    openPanel(BUTTONS, { heroUIdsStr: '1,2' });
    world.advance(50);
    // Both 'map' and 'home' arrive here: the press at -1, -1 is outside the stage and so hits no
    // window. 'home' then also disables a scene, which has to cancel the effect of that press.
    if (pressed.startsWith('btn')) childAt(viewOf(BUTTONS), pressed).dispatch('click');
    else stage.event('down', [{ stageX: -1, stageY: -1 }]);
    world.advance(1000);
    const leave = vi.spyOn(ResouMapLogic, 'sendExitTreasure').mockReturnValue();
    if (pressed === 'home') new RMapScene().SceneDisable();
    leave.mockRestore();
  }
  // Set only after the scene may have been disabled, so that the orders below find a map in each
  // case.
  field.map = partOf({ MapType: 0 });
  const happened: string[] = [];
  // `push` returns the new length, which is at least 1, so the replaced `showPanel` reports
  // success. Nobody answers the question, which is why a second order can ask again.
  const ask = vi.spyOn(ManageBasis.PanelManage, 'showPanel').mockImplementation(() => !!happened.push('asks'));
  const send = vi.spyOn(ResouMapLogic, 'sendCollectOrHunt').mockImplementation(() => void happened.push('goes'));
  onTestFinished(() => {
    field.map = null;
    ask.mockRestore();
    send.mockRestore();
  });
  for (let i = 0; i < 2; i++) ResouMapLogic.MarchingTeamMove(new TeamMoveData({ aimsX: 5, aimsY: 5, isPrompt: false }));
  expect(happened).toEqual(expected);
});

it('a team that is dragged and released over itself keeps its ambush', () => {
  const { x, y } = cellAt(HERE.x, HERE.y);
  // The team's destination is the cell on which it already stands, as for a team that has arrived.
  const destinationInfo = { destinationCoordinateInfo: { X: x, Y: y } };
  putMarch('1,2', ME, MarchStatus.AMBUSHES, 10_000, 0, { destinationInfo });
  field.map = partOf({ MapType: 0, ShowSeleteIlluminate() {} });
  ResouMapData.CurrTeamUid = '1,2';
  const routes = new RMap_TeamRouteLayer();
  const send = vi.spyOn(ResouMapLogic, 'MarchingTeamMove').mockReturnValue();
  onTestFinished(() => {
    routes.dispose();
    send.mockRestore();
    field.map = null;
  });
  const releaseOver = (point: Point) => {
    // Clears earlier calls, so that the returned number belongs to this release alone.
    send.mockClear();
    // The order matters: this call passes the point under the finger, and the release in the next
    // line takes no arguments, so it depends on what was stored here.
    routes.order.SimulaTionRouteUpData2(true, point, true);
    routes.order.SimulaTionRouteAtk();
    return send.mock.calls.length;
  };
  // A point 90 pixels above the centre of the cell, where the figure's head is. Releasing there
  // must count as releasing over the team itself.
  const head = { x: HERE.x, y: HERE.y - 90 };
  // The first two points give no order, so the ambush stays. The third is the centre of the
  // neighbouring cell and gives exactly one.
  expect([HERE, head, cellCentre(x + 1, y)].map(releaseOver)).toEqual([0, 0, 1]);
});

it('an enemy fades out when he hides, and is invisible for a player who comes later', () => {
  const layer = new RMap_TeamLayer(new ComponentBasis());
  const look = (rect = AROUND, frames = 1) => {
    // The time is the same in each pass, so the fading that the test expects depends on the number
    // of passes and not on the clock.
    for (let i = 0; i < frames; i++) layer.MapTimeUpLoop(1_700_000_000, rect);
    const figures = layer.MarchingTeamArr.get('5,6')?.figures;
    // A figure that was never created, or is not visible, counts as alpha 0.
    return figures?.visible ? figures.alpha : 0;
  };
  putMarch('5,6', FOE, MarchStatus.STATIONED);
  expect(look()).toBe(1);
  putMarch('5,6', FOE, MarchStatus.AMBUSHES);
  // One frame takes about 0.02 from the alpha. At that rate 50 frames are enough to reach 0, so
  // the 60 frames of the next check leave a margin.
  expect(look()).toBeCloseTo(0.98);
  expect(look(AROUND, 60)).toBe(0);
  // Moves the view away and back, like a player who comes later. If the fading began again, the
  // next look would give about 0.98 instead of 0.
  look(ELSEWHERE);
  expect(look()).toBe(0);
  putMarch('5,6', FOE, MarchStatus.STATIONED);
  // Coming out of ambush has no fading: the figure is complete after a single frame.
  expect(look()).toBe(1);
});

it('heroes look in the direction of their march, also after an update', () => {
  const layer = new RMap_TeamLayer(new ComponentBasis());
  // `lastOperTime` is in milliseconds and the loop's time in seconds. Both mean the same moment,
  // so the march is still at the start of its route when its direction is read.
  const way = { marchingSpeed: 10, lastOperTime: 1_700_000_000_000n };
  const marchTo = (x: number) => {
    const route = [HERE, { x, y: HERE.y }].map((place) => ({ X: place.x, Y: place.y }));
    putMarch('21,22', FOE, MarchStatus.MOVES, 10_000, 0, { ...way, marchRouteCoordinateInfos: route });
    layer.MapMarchingUpData('21,22');
    layer.MapTimeUpLoop(1_700_000_000, AROUND);
    // The sign of the horizontal scale is the direction: -1 for a march to the left, 1 for one to
    // the right.
    return Math.sign(layer.MarchingTeamArr.get('21,22')!['people']['HeroSpr'].scale.x);
  };
  // Each direction comes twice in a row. The repetition would reveal an update that mirrors the
  // figure again instead of setting its direction, and the third march checks the turn.
  expect([-400, -400, 400, 400].map((far) => marchTo(HERE.x + far))).toEqual([-1, -1, 1, 1]);
});

it('no soldiers remain of a march that ends in view', () => {
  const crowd = new Crowd();
  putMarch('11,12', FOE, MarchStatus.STATIONED);
  const march = ResouMapData.getMarchingDataByUid('11,12')!;
  // The march needs its view and time, and then the positions of its army, before the crowd can
  // take soldiers from it.
  march.setShowRect(AROUND, 1_700_000_000);
  march.ArmyPosSpin();
  crowd.moveSoldiers([march]);
  // Without this check, the 0 below would also pass if no soldier had ever been added.
  expect(crowd.size).toBeGreaterThan(0);
  // The march is still in `ResouMapData`; its absence from the list is what has to remove the
  // soldiers.
  crowd.moveSoldiers([]);
  expect(crowd.size).toBe(0);
});

it('teams of the King War can be recalled from their rows, except defeated ones', () => {
  const send = vi.spyOn(Requests, 'send').mockReturnValue(true);
  field.map = partOf({ MapType: 1, CurrScreenRect: AROUND, MapMarchingUpData() {}, createMatching() {} });
  // The rows of the window come from this list, while status and health come from the marches
  // stored below. The keys have to match. The creation times 0 and -1 differ, so that the two rows
  // are not tied.
  ResouMapData.HMapMarchInfo.push(
    ...['7,8,0', '9,0'].map((heroUidStr, i) => new HMapMarchData(partOf({ name: '', heroUidStr, createTime: -i }))),
  );
  putMarch('7,8,0', ME, MarchStatus.MOVES, 10_000, 1);
  putMarch('9,0', ME, MarchStatus.RETURNS, 0, 1);
  openPanel(TEAMS);
  world.advance(500);
  // Taps the button in both rows, also in that of the defeated team, where the tap must have no
  // effect.
  for (const row of [0, 1]) {
    const recall = childAt(rowOf(viewOf(TEAMS), 'list', row), 'btn_Less');
    world.tap(recall);
  }
  const RECALL = Proto.API.ProtoFactionKing_FactionKingRecallMarchReq;
  // Other requests go through the same spy, so only those with the recall code are compared.
  const asked = send.mock.calls.filter(([code]) => code === RECALL).map(([, request]) => request);
  expect(asked).toEqual([{ heroUidStr: '7,8,0' }]);
});

it('no flag is shown above a free area, even if its label had one before', () => {
  field.map = partOf({ MapType: 1 });
  onTestFinished(() => {
    field.map = null;
    LegionData.AllLegionSimpleInfo = {};
    ResouMapData.getBirthStatus(1).clear();
  });
  LegionData.AllLegionSimpleInfo = { 5: Object.assign(new LegionBaseInfo(), { nUID: 5, strFlagInfo: '1:1:#ffffff' }) };
  // Area 1001 belongs to legion 5, which has a flag. Area 1002 gets no owner and is therefore
  // free.
  ResouMapData.setBirthArrStatus([{ areaId: 1001, factionUid: 5 }], 1);
  const layer = RMap_ResTeamUILayer.inst;
  const hasFlag = (id: number) => {
    const label = layer.ShowResUI(ResTeamUIType.Birth, id, 1, Object.assign(new ManResClass(), { id }));
    // Hiding the label at once makes it available for the next area, so 1002 can receive the one
    // that has just shown a flag. The returned label can still be read afterwards.
    layer.HideResUI(ResTeamUIType.Birth, id, 1);
    return childAt(label.under2, 'btn_icon').visible;
  };
  expect([1001, 1002, 1001].map(hasFlag)).toEqual([true, false, true]);
});

it('the war of a season starts without the data of a King War on the same map', async () => {
  vi.spyOn(Requests, 'send').mockReturnValue(true);
  Object.assign(ManageBasis.classes, { LegionData });
  // Pictures resolve at once as 1 by 1 placeholders without a resource, so loading the ground
  // picture needs no image decoder.
  world.platform.loadPicture = () => Promise.resolve({ width: 1, height: 1, resource: null });
  const files = ['KingWarMap', 'KNavMeshData', 'Hall'].map((name) => `res/resouMap/${name}.json`);
  files.push('res/bg/resouMap/ground_back.jpg');
  // The scene reads its map data from these files when it is enabled, so the test waits until the
  // loader has called back.
  await new Promise((resolve) => loader.load(files, Callback.of(null, resolve)));
  const enter = () => {
    const scene = new HegemonyScene();
    scene.SceneEnable();
    const areas = [...ResouMapData.AreaInfo.get(1)!.values()].map(({ id }) => id);
    // Gives an owner to the area with the lowest number, which also shows which set of areas the
    // scene has loaded.
    ResouMapData.setBirthArrStatus([{ areaId: Math.min(...areas), factionUid: 1 }], 1);
    scene.SceneDisable();
    return [Math.min(...areas), [...ResouMapData.getBirthStatus(1).keys()]];
  };
  expect(enter()).toEqual([1001, [1001]]);
  Object.assign(CrossServerLogic.inst, { scopeType: 1, fourwartime: 1 });
  // After the switch to the season's war the areas begin at 1101. If the status of the first visit
  // had stayed, the second list would contain 1001 as well.
  expect(enter()).toEqual([1101, [1101]]);
});

it('a player who returns to the field map sees the old elements until the current ones arrive', async () => {
  const send = vi.spyOn(Requests, 'send').mockReturnValue(true);
  Object.assign(ManageBasis, { ResouMapData, GameSocket: { canSend: () => false } });
  Object.assign(ManageBasis.classes, { HeroData });
  const files = ['TiledMapData', 'NavMeshData', 'Hall'].map((name) => `res/resouMap/${name}.json`);
  await new Promise((resolve) => loader.load(files, Callback.of(null, resolve)));
  const cell = { X: 30, Y: 100 };
  const isThere = () => !!ResouMapData.getMapResDataToXY(cell.X, cell.Y, 0);
  const visit = (...resources: number[]) => {
    // Drops the requests of the previous visit, so that the loop below answers only those of this
    // one.
    send.mockClear();
    const scene = new RMapScene();
    scene.SceneEnable();
    MapBasis.MapJumpToCoordinatePoint(cell.X, cell.Y);
    world.advance(500);
    // Read before any reply is handed over, so this is what the player sees while he waits.
    const before = isThere();
    const records = resources.map((resourceId) => ({ elementType: 1, resourceId, destinationCoordinateInfo: cell }));
    for (const [code, , options] of send.mock.calls) {
      if (code !== ELEMENTS) continue;
      // The handler finds out through `Requests.answered` which request a reply belongs to, so
      // this has to be set before the handler is called. The context holds the area that was asked
      // for.
      const { area } = (Requests.answered = options!.context) as { area: Record<string, number> };
      // Only the reply for the area that contains cell 30, 100 has the records; the bounds are
      // inclusive. The other replies are empty.
      const isHere = area.XLeft <= cell.X && cell.X <= area.XRight && area.YLeft <= cell.Y && cell.Y <= area.YRight;
      ResouMapLogic.recvGetQingHuangTreasureInfo({ destinationInfo: isHere ? records : [], factionKingAreaIndex: 0 });
    }
    Requests.answered = undefined;
    // Start areas are elements too, but the replies do not contain them. They must survive when a
    // reply replaces the old elements.
    const areas = [...ResouMapData.getMapResData(0).values()].filter(({ type }) => type === AREA).length;
    scene.SceneDisable();
    return [before, isThere(), areas > 0];
  };
  // The visits run in this order and share the store. The first brings element 1101, the second
  // still has it until an empty reply removes it, and the third finds nothing from the start.
  expect([visit(1101), visit(), visit()]).toEqual([
    [false, true, true],
    [true, false, true],
    [false, false, true],
  ]);
});

it('a player who enters the King War receives earlier notices, even while the ticker is loading', () => {
  const scene = new HegemonyScene();
  scene.SceneEnable();
  const notices = [{ noticeId: 4001, textParams: ['Anna', 'Boris'], noticeTime: 0n }];
  // The world's clock is not advanced after the scene is enabled, so the notice arrives before
  // anything that loads later can be ready.
  GameEventManager.eventMsg(Proto.API.ProtoChat_ChatGetChatPushNoticeInfoReq, { notices });
  scene.SceneDisable();
  expect(ResouMapData.HMapBattleMail).toEqual(notices);
});

it('teams of the King War that never reached the server can be created again after a reconnect', () => {
  // Sets back the values with which the season's war was chosen, as they would otherwise still
  // apply to this scene.
  Object.assign(CrossServerLogic.inst, { scopeType: 0, fourwartime: 0 });
  const scene = new HegemonyScene();
  scene.SceneEnable();
  onTestFinished(() => scene.SceneDisable());
  ResouMapData.setBirthArrStatus([{ areaId: 1001, factionUid: 5 }], 1);
  vi.spyOn(LegionData.inst, 'legionID', 'get').mockReturnValue(5);
  const offer = vi.spyOn(scene, 'createTeam').mockReturnValue();
  const receiveTeams = (...keys: string[]) =>
    recvGetMarchInfo(partOf({ marchInfos: keys.map((heroUidStr) => ({ heroUidStr, name: '', createTime: 0 })) }));
  receiveTeams();
  // Only the first team has a hero; the second is empty. The replies decide later whether the
  // server knows the team.
  expect(scene.createTeamCallback({ 0: { heros: [1] }, 1: { heros: [] } }, {})).toBe(true);
  scene.socketReconnect();
  receiveTeams();
  // The reply after the reconnect has no teams, so the created one was lost and is offered again.
  // After the next reconnect the reply contains '1,0', and the count stays at 1.
  expect(offer).toHaveBeenCalledOnce();
  scene.socketReconnect();
  receiveTeams('1,0');
  expect(offer).toHaveBeenCalledOnce();
});

it('an open march window marks own marches and carts of others, but no foreign army', () => {
  const layer = new RMap_TeamLayer(new ComponentBasis());
  const isMarked = (key: string) => {
    openPanel(PanelManageIdx.RMAP_MATCHING_INFO, { heroUIdsStr: key });
    // The label gets its state in the layer's loop, so some frames have to pass after the window
    // opens.
    for (let i = 0; i < 20; i++) layer.MapTimeUpLoop(1_700_000_000, AROUND);
    return layer.MarchingTeamArr.get(key)!['labels']['view'].getController('c_state').selectedIndex === 1;
  };
  putMarch('31,32', ME, MarchStatus.MOVES);
  putMarch('33,34', FOE, MarchStatus.MOVES);
  putMarch(A_CART, FOE, MarchStatus.MOVES);
  field.map = partOf({ MapType: 0, ShowSeleteIlluminate() {} });
  onTestFinished(() => void (field.map = null));
  expect(['31,32', '33,34', A_CART].map(isMarked)).toEqual([true, false, true]);
});

it('chests on the small map do not cover the names of cities', () => {
  const map = { MapType: 0, contentSize: { width: 32_768, height: 36_864 }, globalToMapLocal: () => HERE };
  field.map = partOf(map);
  const inst = vi.spyOn(MapBasis, 'inst', 'get').mockReturnValue(partOf(map));
  // The same map serves both rounds, so the chests of the first distance are still there when
  // those of the second are added.
  const chests = new Map<number, ManResClass>();
  ResouMapData.SpecialMapResPos.set(4, chests);
  onTestFinished(() => {
    inst.mockRestore();
    field.map = null;
    ResouMapData.SpecialMapResPos.clear();
  });
  // The first distance puts chests where the names of the castles usually are. The second distance puts chests where
  // the names move to avoid the first chests.
  for (const way of [900, -2700]) {
    for (const { pixelPoint } of ResouMapData.getBirthStatus().values()) {
      const { x, y } = cellAt(pixelPoint.x, pixelPoint.y + way);
      chests.set(cellKey(x, y), new ManResClass());
    }
    openPanel(PanelManageIdx.RMAP_SHOW_SMALLMAP);
    world.advance(50);
    const marks = viewOf(PanelManageIdx.RMAP_SHOW_SMALLMAP).children.flatMap((layer) =>
      layer instanceof UiComponent ? (layer.children as UiComponent[]) : [],
    );
    const boxes = marks.filter(({ item }) => item?.name === 'OccupicedBox').map((box) => box.localToStage(0, 0));
    // Marks other than cities give an empty array, which `flatMap` drops, so only the name fields
    // remain.
    const names = marks.flatMap((mark) => (mark.item?.name === 'SmallMapBirthObj' ? childAt(mark, 'text_name') : []));
    const hidden = names.filter((name) => {
      const { x, y } = name.localToStage(name.width / 2, name.height / 2);
      // Compares the centre of the name with the box's origin, both in stage coordinates. A name
      // counts as hidden if they are less than 40 pixels apart across and less than 25 down.
      return boxes.some((box) => Math.abs(box.x - x) < 40 && Math.abs(box.y - y) < 25);
    });
    // The number of names and the presence of boxes are checked too, since an empty window would
    // otherwise pass. The texts of hidden names are listed, so that a failure shows which cities
    // are covered.
    expect([names.length, boxes.length > 0, hidden.map(({ text }) => text)]).toEqual([8, true, []]);
  }
});
