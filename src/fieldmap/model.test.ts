/*
 * Checks the rules of the field map data without a server or a real map. Records pass through the
 * codec, then go to `ResouMapData` or to the receiving methods of `ResouMapLogic`, and the tests
 * read the stored result. These objects are shared, so `beforeEach` clears them and installs the
 * tables, a fake map and a fixed clock. Delayed results only arrive when a test moves `timer` by
 * hand. `sent`, `shown` and `events` collect requests, redrawn marches and events.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { readFileSync } from 'node:fs';
import { provide } from '../core/features';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { catchRequests, sent } from '../core/testing/sentRequests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import { decode, encode } from '../proto/codec';
import { Proto } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { arrowsAlong } from './marches/arrows';
import { cellAt, cellCentre, cellKey, neighbours } from './grid';
import { ManResClass } from './elements/ManResClass';
import { MarchingClass } from './marches/MarchingClass';
import { MarchStatus } from './rules';
import { plotsLostWith } from './plots/connectedPlots';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';
import { factionScore } from './scores';
import type { TiledResInt } from './shownMap';
import { segmentLengths } from './marches/ways';

/**
 * In seconds. The times in server records are in milliseconds, so the tests multiply by 1000
 * there.
 */
const NOW = 1_000_000;
const ROUTE = 'ProtoQinHuangTreasure.MarchRouteInfo';
const ME = 7;
const events = vi.fn();
/**
 * The path is relative to the working directory, so the tests must run from the directory that
 * contains `content`.
 */
const table = (name: string) => JSON.parse(readFileSync(`content/tables/${name}.json`, 'utf8'));
const shown: string[] = [];
/**
 * Has just the members that these tests need. The cast hides this from the type checker, so code
 * that calls another method of the map fails here at run time.
 */
const map = {
  MapType: 0,
  CurrScreenRect: { x: 0, y: 0, width: 40, height: 40 },
  MapResUpData: () => {},
  ShowSeleteIlluminate: () => {},
  MapMarchingUpData: (key: string) => shown.push(key),
  createMatching: () => {},
} as unknown as TiledResInt;

/**
 * By default the march belongs to player 9 of server 2, while the player is 7 on server 1. It is
 * therefore a foreign march unless `more` says otherwise.
 */
const record = (key: string, more: object = {}) =>
  decode(ROUTE, encode(ROUTE, { heroUidStr: key, playerUid: 9, serverId: 2, bloodVolumeRate: '10000', ...more }));
const standing = (key: string, x: number, y: number, status = MarchStatus.COLLECTS) =>
  record(key, { marchingStatus: status, destinationInfo: { destinationCoordinateInfo: { X: x, Y: y } } });
/**
 * This shape serves both as the target of a march and as an update of a cell.
 */
const element = (x: number, y: number, more: object = {}) => ({
  destinationCoordinateInfo: { X: x, Y: y },
  ...more,
});

beforeEach(() => {
  TemplateReader.useTables(
    Object.fromEntries(
      ['GameConfig', 'Language', 'HlMapArea', 'HlMapElement', 'HlMapResArea', 'Item'].map((name) => [
        name,
        table(name),
      ]),
    ),
  );
  CharData.m_playerUid = ME;
  // The clock stands still even while `timer` advances. Delays are therefore always counted from
  // `NOW`, also for battles that are added later in a test.
  vi.spyOn(CharData, 'time', 'get').mockReturnValue(NOW);
  vi.spyOn(CrossServerLogic.inst, 'getOwnServiceID').mockReturnValue(1);
  Object.assign(ManageBasis, {
    ResouMapLogic,
    SceneManage: { CurrSceneID: 0 },
    PanelManage: { IsPanelShow: () => true, getPanelById: () => null, getPanelUIParam: () => null },
  });
  provide({ ResouMapLogic });
  ResouMapData.clearData();
  ResouMapLogic.clearData();
  Object.assign(ResouMapData, { TiledResInt: map, EnteredTheMap: true });
  ResouMapData.inst.initArea();
  ResouMapData.setPeaceStartAreaInfo({
    peaceStartInfo: [
      { areaId: 3001, serverId: 1 },
      { areaId: 3002, serverId: 2 },
    ],
  });
  vi.spyOn(SysGameConfig, 'getFrameLag').mockReturnValue(0);
  catchRequests();
  // The collected calls are emptied last, so that nothing from the setup itself counts in a test.
  sent.length = 0;
  shown.length = 0;
  events.mockClear();
});

it('each pixel belongs to one cell, and neighbours share an edge', () => {
  for (const [x, y] of [
    [0, 0],
    [0, 1],
    [87, 363],
    [127, 575],
    [64, 288],
  ]) {
    const centre = cellCentre(x, y);
    expect(cellAt(centre.x, centre.y)).toEqual({ x, y });
    // Cells are diamonds that reach 128 pixels to the side and 64 up or down. This point is close
    // to the right corner but still inside: 100/128 + 10/64 is about 0.94, which is less than 1.
    expect(cellAt(centre.x + 100, centre.y + 10)).toEqual({ x, y });
    for (const next of neighbours(x, y)) {
      const other = cellCentre(next.x, next.y);
      expect([Math.abs(other.x - centre.x), Math.abs(other.y - centre.y)]).toEqual([128, 64]);
    }
  }
  // Rows are shifted against each other by half a cell. For the even row 8, the neighbours in the
  // rows 7 and 9 have the columns 4 and 5.
  expect(neighbours(5, 8)).toEqual([
    { x: 4, y: 9 },
    { x: 5, y: 9 },
    { x: 4, y: 7 },
    { x: 5, y: 7 },
  ]);
});

it('the position of a march follows from its route, its speed and the time', () => {
  const march = new MarchingClass();
  march.init(
    record('a', {
      marchingStatus: MarchStatus.MOVES,
      marchRouteCoordinateInfos: [
        { X: 0, Y: 0 },
        { X: 100, Y: 0 },
        { X: 100, Y: 50 },
      ],
      marchingSpeed: 10,
      lastOperTime: NOW * 1000,
    }),
  );
  const at = (seconds: number) => {
    march.getMarchingCurrPos(NOW + seconds);
    return march.CurrPos;
  };
  // After 12 seconds the march has come 120 pixels: 100 to the corner and 20 down. After 99
  // seconds it waits at the end of the route. The last call goes back in time, so the search along
  // the route must start again. The positions are compared after the last call, so each call must
  // leave a new point in `CurrPos`.
  expect([at(3), at(12), at(99), at(1)]).toEqual([
    { x: 30, y: 0 },
    { x: 100, y: 20 },
    { x: 100, y: 50 },
    { x: 10, y: 0 },
  ]);
  march.status = MarchStatus.STATIONED;
  // A march that stands does not follow its route, whatever the time is.
  expect(at(3)).toEqual(march.startPoint);
});

it('a march keeps its owner when an update contains only its new state', () => {
  const hero = { uid: 3, id: 1001 };
  const owner = { playerUid: ME, playerName: 'Anna', factionUid: 4, heroSimpleInfoMap: { 0: hero }, holyGrailId: 5 };
  const march = new MarchingClass().init(record('a', { ...owner, bloodVolumeRate: '5000' }));
  const news = { heroUidStr: 'a', marchingStatus: MarchStatus.COLLECTS, startCoordinateInfo: { X: 8, Y: 9 } };
  // Encoded without `record`, which would add an owner and so make this a complete record.
  march.init(decode(ROUTE, encode(ROUTE, news)));
  const known = { playerID: ME, playerName: 'Anna', serverId: 2, heroSInfo: [hero], HpPer: 50, holyGrailId: 5 };
  expect(march).toMatchObject({ ...known, status: MarchStatus.COLLECTS, CurrPos: { x: 8, y: 9 } });
  // A record that names the owner is complete: fields that it lacks are reset.
  march.init(record('a', { playerUid: ME }));
  expect(march).toMatchObject({ factionUid: 0, holyGrailId: 0 });
});

it('a march that is sent on from a monster no longer targets it', () => {
  const march = new MarchingClass();
  const to = (target: object) =>
    march.init(record('a', { marchingStatus: MarchStatus.MOVES, destinationInfo: element(5, 5, target) }));
  // The same march is initialised twice. The second record has a destination without an element,
  // so the target of the first must not survive.
  expect(to({ resourceId: 2001, elementType: 2 }).getAimsAtkType()).toBe(1);
  expect(to({}).getAimsAtkType()).toBe(0);
});

it('arrows keep their distance around a corner', () => {
  const way = [
    { x: 0, y: 0 },
    { x: 100, y: 0 },
    { x: 100, y: 50 },
  ];
  const { points: places, texts } = arrowsAlong(way, segmentLengths(way), 20);
  // The arrows are 20 pixels apart along the whole way. The last one before the corner is at 98,
  // so the next is at 118, which is 18 pixels into the second segment. Another one at 158 would be
  // beyond the end at 150.
  expect(places[1].map(({ y }) => Math.round(y))).toEqual([18, 38]);
  expect(places[0].map(({ x }) => Math.round(x))).toEqual([18, 38, 58, 78, 98]);
  // The text holds x, y and the angle in radians. A quarter turn points down.
  expect(texts[1][0]).toBe('100|18|1.5708');
});

it('the health of monsters is the mean of all members, and never 0 while they live', () => {
  // Each member has a number and its health in ten-thousandths, so 5000 and 10,000 give a mean of
  // 75 percent. Commas and semicolons both separate members. The smallest health, 1, must stay
  // 0.01 and not be rounded to 0. The text `-1` counts as full health.
  for (const [text, health] of [
    ['1,5000', 50],
    ['1,5000,2,10000', 75],
    ['1,4000;2,10000', 70],
    ['1,1', 0.01],
    ['-1', 100],
  ] as const) {
    const monster = new ManResClass();
    monster.init({ wildMonsterHP: text }, 0);
    expect(monster.monsterHPPer, text).toBeCloseTo(health);
  }
});

it('elements: partial updates, removals, battles that are still being shown, permanent start areas', () => {
  const at = () => ResouMapData.getMapResDataToXY(5, 5, 0);
  ResouMapData.setResouMapData([element(5, 5, { resourceId: 1101, elementType: 1, remainderResource: 50 })]);
  // This update has neither the type nor the remaining amount. Both are kept, because it names the
  // same resource.
  ResouMapData.setResouMapData([element(5, 5, { resourceId: 1101, dropItem: 'x' })]);
  expect(at()).toMatchObject({ remainder: 50, dropItem: 'x', type: 1 });
  // The type -1 removes an element, but the battle ends 4 seconds from now. Until then the element
  // stays and is marked as under attack.
  ResouMapData.setResouMapData([element(5, 5, { elementType: -1, battleTime: (NOW + 4) * 1000 })]);
  expect(at()!.IsAtk).toBe(true);
  // A new element appears before the battle is over, so the result of the battle is ignored.
  ResouMapData.setResouMapData([element(5, 5, { resourceId: 2001, elementType: 2 })]);
  timer._update(5000);
  // The amount of 50 belonged to the previous element, so the new one must not inherit it.
  expect(at()).toMatchObject({ id: 2001, remainder: 0 });
  // An update that names nothing but the cell empties it at once.
  ResouMapData.setResouMapData([element(5, 5)]);
  expect(at()).toBeNull();
  // The results of two battles on one cell are applied one after the other.
  const news = [{ resourceId: 2001, elementType: 2 }, { wildMonsterHPRate: 5000 }];
  news.forEach((told, i) =>
    ResouMapData.setResouMapData([element(5, 5, { ...told, battleTime: (NOW + 2 + i) * 1000 })]),
  );
  // Both battles, after 2 and 3 seconds, end within this single step. The health of the second
  // result needs the monster that the first one has created.
  timer._update(4000);
  expect(at()).toMatchObject({ id: 2001, monsterHPPer: 50 });
  // The later battle removes the monster and is over first.
  const late = [{ wildMonsterHPRate: 4000 }, { elementType: -1 }];
  late.forEach((told, i) =>
    ResouMapData.setResouMapData([element(5, 5, { ...told, battleTime: (NOW + 3 - i) * 1000 })]),
  );
  // The removal is due after 2 seconds and the health after 3, although they were received in the
  // opposite order. The second step must not bring the monster back.
  timer._update(2500);
  timer._update(2500);
  expect(at()).toBeNull();
  ResouMapData.setResouMapData([element(24, 96, { elementType: -1 })]);
  ResouMapData.ResouMapClearData(0);
  expect(ResouMapData.getMapResDataToXY(24, 96, 0)).toMatchObject({ id: 3001, showId: 5 });
});

it('the winner of a cell keeps it when the loser leaves, and a full list removes the marches that it lacks', () => {
  ResouMapData.setMarchingData([standing('loser', 5, 5), standing('other', 9, 9)]);
  // The winner comes first in the list. When the loser is processed after him, his departure must
  // not clear the cell that already belongs to the winner.
  ResouMapData.setMarchingData([standing('winner', 5, 5), record('loser', { marchingStatus: MarchStatus.RETURNS })]);
  expect(ResouMapData.getMarchingStation2(5, 5)?.heroUIdsStr).toBe('winner');
  GameEventManager.on(GameEventType.RMAP_COLL_MARCHING_UPDATE, events, events);
  // With these flags the list counts as complete. The march `other` is missing in it, so it is
  // removed, its cell 9:9 is announced and the map is told to redraw it.
  ResouMapData.setMarchingData([standing('winner', 5, 5)], 0, true, true);
  GameEventManager.offAllCaller(events);
  expect([...ResouMapData.getMarchingData().keys()]).toEqual(['winner']);
  expect(events).toHaveBeenCalledWith(9, 9);
  expect(shown).toContain('other');
  // A march in ambush must not be found by its cell, as that would reveal it.
  ResouMapData.setMarchingData([standing('hidden', 7, 7, MarchStatus.AMBUSHES)]);
  expect(ResouMapData.getMarchingStation2(7, 7)).toBeNull();
});

it('a gathering team is marked when an enemy marches to its cell', () => {
  // `standing` has no parameter for the owner, so its decoded record is spread and encoded again
  // with the player's uid and server.
  const mine = decode(ROUTE, encode(ROUTE, { ...standing('mine', 60, 300), playerUid: ME, serverId: 1 }));
  const comes = decode(ROUTE, encode(ROUTE, { ...standing('enemy', 60, 300, MarchStatus.MOVES) }));
  ResouMapData.setMarchingData([mine, comes]);
  expect(ResouMapData.getMarchingDataByUid('mine')!.isBeAtk).toBe(true);
  // The same march now comes from the player's own server. It is no enemy any more, so the mark
  // must disappear.
  ResouMapData.setMarchingData([decode(ROUTE, encode(ROUTE, { ...comes, serverId: 1 }))]);
  expect(ResouMapData.getMarchingDataByUid('mine')!.isBeAtk).toBe(false);
});

it('pushes about marches wait for the full list, also when its request is refused', () => {
  const news = (key: string) => ({ marchRouteInfos: [standing(key, 5, 5)], factionKingAreaIndex: 0 });
  const known = () => [...ResouMapData.getMarchingData().keys()];
  ResouMapLogic.sendGetAllMarchRouteInfo();
  ResouMapLogic.recvReturnMarchRouteStatus(news('late'));
  expect(known()).toEqual([]);
  ResouMapLogic.recvGetAllMarchRouteInfo({ marchRouteInfos: [standing('old', 6, 6)] });
  // The push that was held back is applied after the list, which is why `late` comes second.
  expect(known()).toEqual(['old', 'late']);
  ResouMapLogic.receiveLogin();
  ResouMapLogic.sendGetAllMarchRouteInfo();
  ResouMapLogic.recvReturnMarchRouteStatus(news('later'));
  const { ProtoQinHuangTreasure_TreasureGetAllMarchRouteInfoReq: code } = Proto.API;
  // Without a reply the pushes would wait forever, so the failure of the request must release them
  // too.
  GameEventManager.event(GameEventType.REQUEST_FAILED, [code, 3, undefined]);
  expect(known()).toContain('later');
});

it('the boss is announced when he appears, not when he was there before', () => {
  const entrance = vi.fn();
  GameEventManager.on(GameEventType.RMAP_BOSS_APPEARS_ANI, null, entrance);
  // `beforeEach` does not remove listeners, so this one would otherwise still be called in later
  // tests.
  onTestFinished(() => GameEventManager.off(GameEventType.RMAP_BOSS_APPEARS_ANI, null, entrance));
  const beast = { marchRouteInfos: [standing('-2', 5, 5)], factionKingAreaIndex: 0 };
  // The full list tells what was there before, so it does not announce the boss. The push after it
  // brings nothing new either.
  ResouMapLogic.recvGetAllMarchRouteInfo(beast);
  ResouMapLogic.recvReturnMarchRouteStatus(beast);
  expect(entrance).not.toHaveBeenCalled();
  ResouMapLogic.recvReturnMarchRouteStatus({ ...beast, marchRouteInfos: [standing('-2', 5, 5, MarchStatus.GONE)] });
  // The first push after he was gone announces him. The second finds him already there and must
  // stay silent.
  for (let i = 0; i < 2; i++) ResouMapLogic.recvReturnMarchRouteStatus(beast);
  expect(entrance).toHaveBeenCalledOnce();
});

it('requests each block of the map once, until the map is refreshed', () => {
  const ask = () => ResouMapLogic.sendGetQingHuangTreasureInfo({ x: 110, y: 560, width: 17, height: 16 });
  ask();
  // Taking the requests out of `sent` also empties it, so the next check sees only what the second
  // call sends.
  const first = sent.splice(0).map(([, body]) => (body as { screenCoordinate: object }).screenCoordinate);
  // Blocks are 20 columns wide and start at multiples of 20, so a view from column 110 to 127
  // touches two of them. The second is cut off at 128 instead of reaching 139.
  expect(first).toEqual([
    { XLeft: 100, YLeft: 560, XRight: 119, YRight: 576 },
    { XLeft: 120, YLeft: 560, XRight: 128, YRight: 576 },
  ]);
  ask();
  expect(sent).toEqual([]);
  ResouMapLogic.sendRefreshAreaQinHuangTreasureMap(0);
  // Drops whatever the refresh itself has sent, so that just the two blocks are counted.
  sent.length = 0;
  ask();
  expect(sent).toHaveLength(2);
});

it('elements of the tutorial are still there after the map was refreshed', () => {
  SysGameConfig.GUIDE_ONGOING = true;
  onTestFinished(() => void (SysGameConfig.GUIDE_ONGOING = false));
  ResouMapData.GuideIdx = 0;
  ResouMapLogic.sendRefreshAreaQinHuangTreasureMap();
  const { x, y, element } = ResouMapData.lessonOf('monster')!;
  expect(ResouMapData.getMapResDataToXY(x, y)?.id).toBe(element);
});

it('no server loses its plots for a moment when the plots of all servers are received again', () => {
  const counts: number[] = [];
  // Reads the number of plots of server 2 at the moment of each event. A 0 would mean that
  // listeners were called between the clearing and the storing of the plots.
  GameEventManager.on(GameEventType.RMAP_OCCUPIED_UPDATA, counts, () =>
    counts.push(ResouMapData.getServiceOccupiedNum(2)),
  );
  onTestFinished(() => {
    GameEventManager.offAllCaller(counts);
    ResouMapData.OccupySpaceInfoMap.clear();
  });
  const treasureOccupySpaceInfo = [1, 2].map((serverId) => ({
    serverId,
    forceTime: 0n,
    forceValue: 0,
    occupySpaceInfoMap: { 10: { x: [1] } },
    occupyTemporaryCoordinateInfoMap: {},
  }));
  for (const _visit of [1, 2]) {
    // The flag makes the next reply replace the stored plots. It is set before each reply, because
    // the second visit is the one that has old plots to lose.
    ResouMapLogic.IsClearOccupySpaceInfoMap = true;
    ResouMapLogic.recvGetTreasureOccupySpaceInfo({ treasureOccupySpaceInfo });
  }
  expect(counts).toEqual([1, 1, 1, 1]);
});

it('plots are counted, expire, and are lost with the plot that connects them', () => {
  // `rows` maps a row to numbers whose bits stand for columns. `temporary` maps a cell to the time
  // in milliseconds at which its plot expires.
  const plots = (rows: Record<number, number[]>, temporary: Record<string, number> = {}) => ({
    serverId: 1,
    forceTime: 0n,
    occupySpaceInfoMap: Object.fromEntries(Object.entries(rows).map(([y, x]) => [y, { x }])),
    occupyTemporaryCoordinateInfoMap: Object.fromEntries(
      Object.entries(temporary).map(([at, end]) => [at, BigInt(end)]),
    ),
  });
  // Four plots count: two for the bits of 5, one for bit 31, and one that expires exactly now. The
  // plot whose time ended a millisecond ago does not. Bit 31 is the sign bit in JavaScript's bit
  // operations, so a count or test that expects positive results would miss it.
  ResouMapData.setOccupySpaceInfo([plots({ 10: [0, 5], 11: [2 ** 31] }, { '3_4': NOW * 1000, '3_5': NOW * 1000 - 1 })]);
  expect(ResouMapData.getServiceOccupiedNum(1)).toBe(4);
  expect(ResouMapData.isShowOccupy(ResouMapData.OccupySpaceInfoMap.get(1), 31, 11)).toBe(true);
  ResouMapData.OccupySpaceInfoMap.clear();
  ResouMapData.OccupyTemporarySpaceInfoMap.clear();
  // A chain of plots that leads up from the start area at 24:96.
  const bit = 2 ** 24;
  ResouMapData.setOccupySpaceInfo([plots({ 93: [bit], 92: [bit], 91: [bit] })]);
  // Row 90 touches the plot in row 91. Row 88 touches only the rows 87 and 89, where the server
  // has nothing.
  expect(ResouMapData.IsCanOccupiedByXY(24, 90)).toBe(true);
  expect(ResouMapData.IsCanOccupiedByXY(24, 88)).toBe(false);
  // The player can give up only the plots that he has taken himself.
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  ResouMapData.setPlayerPlots([plots({ 92: [bit], 80: [bit] })]);
  // Row 93 belongs to the server but was not taken by the player. Row 80 is in his list, but the
  // server does not hold it.
  expect([93, 92, 80].map((y) => ResouMapData.mayGiveUp(24, y))).toEqual([false, true, false]);
  // The plot itself and the one in row 91, which is connected to the start area only through it.
  // Row 93 remains.
  expect(plotsLostWith([{ x: 24, y: 92 }])).toBe(2);
  ResouMapData.giveUpOccupy({ serverId: 1, coordinateInfo: [{ X: 24, Y: 92 }] });
  expect(ResouMapData.getServiceOccupiedNum(1)).toBe(1);
  expect(ResouMapData.getMapResData(0).get(cellKey(24, 94))?.type).toBe(3);
});

it('sides without points stay in the ranking when the scores are requested again', () => {
  const score = { playerUid: BigInt(ME), factionUid: 4, groupId: 1, ownScore: 400 } as never;
  map.MapType = 1;
  onTestFinished(() => void (map.MapType = 0));
  ResouMapData.TiledResInt = map;
  // Creates the three sides in the order 3, 2, 4. Only side 4 gets a score later, and the sides
  // with equal points are expected in this order.
  for (const side of [3, 2, 4]) factionScore(side).groupId = 1;
  const ranking = () => ResouMapData.getFactionScoreInfoArr().map(({ factionUid, ownScore }) => [factionUid, ownScore]);
  // The second round checks that a new request does not drop the sides that the reply leaves out.
  for (let i = 0; i < 2; i++) {
    ResouMapLogic.sendScoreInfo();
    ResouMapData.setScoreInfo({ playerScoreInfo: [score] });
    expect(ranking()).toEqual([
      [4, 400],
      [3, 0],
      [2, 0],
    ]);
  }
});
