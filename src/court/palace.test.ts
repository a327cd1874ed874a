/*
 * Drives the court's logic without a server: the tests hand replies straight to the receiving
 * functions, then read the state, prompts or events that follow. `prompt` and `Requests.send` are
 * replaced by recorders, and the settings are a small table written here. Two clocks are set by
 * hand, `seconds` behind `TimeUtil` and `player.time`. The singletons, the recorders and `seconds`
 * are reset before each test, but `player.time` is not, so a test that moves it must put it back.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { readFileSync } from 'node:fs';
import { GameConfig } from '../core/GameConfig';
import { DAY } from '../core/day';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { startHeadless, type World } from '../engine/testing/headless';
import { decode } from '../proto/Proto';
import { BaseMinisterPowerClass } from './BaseMinisterPowerClass';
import { BaseTreasureClass } from './BaseTreasureClass';
import { offerFavour } from './favours';
import { MinisterLogic } from './MinisterLogic';
import { PalaceData } from './PalaceData';
import { PalaceLogic } from './PalaceLogic';
import { Bubbles } from './palace/Bubbles';
import type { Place } from './palace/hall';
import { attributesOfPost, totalText } from './palace/powerAttributes';
import '../player/testing/player';
import { isShowRedDot_Minister } from './palaceDots';
import { partOf } from '../core/testing/partOf';

/**
 * Vitest moves `vi.mock` above the imports, so the arrays that its factories use must be created
 * with `vi.hoisted`.
 */
const { prompts, sent } = vi.hoisted(() => ({ prompts: [] as unknown[][], sent: [] as unknown[] }));
vi.mock('../core/prompt', () => ({ prompt: (...text: unknown[]) => prompts.push(text) }));
vi.mock('../core/Requests', () => ({ Requests: { send: (_code: number, body: unknown) => sent.push(body) } }));

const OWN = 7;
const APPOINTED = 601499;
const VACANT = 601504;
const KING = 1;
const CHANCELLOR = 2;
const MARSHAL = 3;
/**
 * In seconds, and a whole number of days. With `serverZone` 0 it is midnight, so the tests can add
 * hours to it.
 */
const TODAY = 20_000 * DAY;
const table = (name: string) => JSON.parse(readFileSync(`content/tables/${name}.json`, 'utf8'));
/**
 * `2,6,6` lets two people in a row speak for 6 seconds, with a pause of 6 more. `One|Two` are the
 * tips for those who have written nothing.
 */
const config = {
  key: ['id', 'data'],
  data: [
    [506007, '5'],
    [506014, '10'],
    [802013, '3600'],
    [915057, '600'],
    [915061, '1800'],
    [930031, 'One|Two'],
    [930032, '2,6,6'],
  ],
};
const player = { playerUid: OWN, time: TODAY };
let seconds = TODAY;
let world: World;

beforeAll(() => {
  world = startHeadless();
  GameConfig.serverZone = 0;
  TemplateReader.useTables({
    GameConfig: config,
    ...Object.fromEntries(
      ['Minister', 'MinistePower', 'HeadFrame', 'Item', 'CityOfficerLevel'].map((name) => [name, table(name)]),
    ),
  });
  Object.assign(ManageBasis, {
    CharData: player,
    classes: { LegionData: { AllLegionSimpleInfo: {}, getServerKingUID: () => 0 } },
  });
  vi.spyOn(TimeUtil, 'curStimeStamp', 'get').mockImplementation(() => seconds);
  vi.spyOn(TimeUtil, 'curTimeStamp', 'get').mockImplementation(() => seconds);
});

beforeEach(() => {
  prompts.length = sent.length = 0;
  seconds = TODAY;
  MinisterLogic.inst.clearData();
  PalaceData.inst.clearData();
});

const empty = new Uint8Array();
const info = (id: number, uid: number) =>
  Object.assign(decode('ProtoMinister.MinisterInfo', empty), { id, playerUid: BigInt(uid) });
/** Sends the client the holders of the posts, as uid by post. */
const receiveHolders = (holders: Record<number, number>) =>
  MinisterLogic.recvGetInfo({
    ministers: Object.fromEntries(Object.entries(holders).map(([id, uid]) => [id, info(Number(id), uid)])),
  });

it('shows the result of an appointment, even if other posts change first', () => {
  receiveHolders({ [KING]: OWN, [CHANCELLOR]: 8 });
  MinisterLogic.sendSetInfo(CHANCELLOR, 9);
  receiveHolders({ [KING]: OWN, [CHANCELLOR]: 8, [MARSHAL]: 10 });
  expect(prompts).toEqual([]);
  MinisterLogic.recvSetInfo({ ministerInfo: [info(CHANCELLOR, 9)] });
  expect(prompts.splice(0)).toEqual([[APPOINTED]]);

  MinisterLogic.sendSetInfo(CHANCELLOR, 0);
  MinisterLogic.recvSetInfo({ ministerInfo: [info(CHANCELLOR, 0)] });
  expect(prompts.splice(0)).toEqual([[VACANT]]);

  // This reply arrives 5 seconds after the request, too late for a prompt.
  MinisterLogic.sendSetInfo(CHANCELLOR, 9);
  seconds += 5;
  MinisterLogic.recvSetInfo({ ministerInfo: [info(CHANCELLOR, 9)] });
  expect(prompts).toEqual([]);
});

it("announces new holders of posts, except those at login and the player's own appointments", () => {
  const { inst } = MinisterLogic;
  receiveHolders({ [KING]: 8, [CHANCELLOR]: 9 });
  expect(inst.m_aryUpdateID).toEqual([]);
  receiveHolders({ [KING]: 8, [CHANCELLOR]: 10 });
  expect(inst.m_aryUpdateID).toEqual([CHANCELLOR]);
  // The player's own appointment makes 11 known as marshal before the next holders arrive, so they
  // bring nothing new. `CHANCELLOR`, still listed from the step before, must be gone as well.
  MinisterLogic.recvSetInfo({ ministerInfo: [info(MARSHAL, 11)] });
  receiveHolders({ [KING]: 8, [MARSHAL]: 11 });
  expect(inst.m_aryUpdateID).toEqual([]);
  expect([inst.isKing(), inst.isPower(MARSHAL)]).toEqual([false, false]);
});

it('reminds the king of a vacant post each morning until he has opened the list of posts', () => {
  receiveHolders({ [KING]: OWN });
  const look = (at: number) => GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_PALACE_MINISTER_VIEW_TIME, at);
  const four = TODAY + 4 * 3600;
  const five = TODAY + 5 * 3600;
  seconds = four;
  expect(isShowRedDot_Minister()).toBe(true);
  look(four);
  expect(isShowRedDot_Minister()).toBe(false);
  // Seen at 04:00, the reminder is due again at 05:00 on the same date, so its day does not begin
  // at midnight.
  seconds = five;
  expect(isShowRedDot_Minister()).toBe(true);
});

it("includes the holder's bonuses when the holder of a post raises his power for it", () => {
  receiveHolders({ [CHANCELLOR]: OWN });
  const levels = { [CHANCELLOR]: 201, [MARSHAL]: 301 };
  PalaceData.inst.MinisterPowerInfo = Object.assign(new BaseMinisterPowerClass(), {
    mapMyPower: levels,
    mapMinisterPower: levels,
    mapOtherPower: levels,
  });
  // 0 steps gives the gains at the present level, 1 step those at the next. The player holds only
  // `CHANCELLOR`, so the marshal's values come without a holder's bonus.
  const gains = (post: number) => [0, 1].map((steps) => [...attributesOfPost(post, steps).values()].map(totalText));
  expect([gains(CHANCELLOR), gains(MARSHAL)]).toEqual([
    [
      ['+400', '+3'],
      ['+800', '+6'],
    ],
    [['+35'], ['+65']],
  ]);
});

it('merges the records of the officers, and accepts a reply that is not valid JSON', () => {
  const gift = (type: number, infos: string, times = 0) =>
    PalaceLogic.recveCityPosKingGift({ type, infos, respectTimes: BigInt(times), graceTimes: BigInt(times) });
  const grace = () => PalaceData.inst.GraceData;
  gift(0, '{"8":{"playerUid":8,"gt":1}}', 3);
  gift(4, '{"9":{"playerUid":9,"gt":0}}');
  // The message of type 4 (`CHANGE`) adds officer 9 and keeps officer 8, and its count of 0 does
  // not overwrite the 3. Player 10 has no record, which gives the same answer as a `gt` of 0.
  expect([grace().respectTimes, grace().isGrace(8), grace().isGrace(9), grace().isGrace(10)]).toEqual([
    3,
    false,
    true,
    true,
  ]);
  gift(2, '{"9":{"playerUid":9,"gt":1,"posLv":102}}', 4);
  expect(prompts).toEqual([[1106057, 'Senior Scribe']]);
  expect([grace().respectTimes, grace().graceTimes]).toEqual([3, 4]);
  gift(0, 'not an object');
  expect(grace().mapGraceData).toEqual({});
});

it.each([
  ['a minister without a record', 8, {}, 0, 'asked'],
  ['an officer who was favoured today', 8, { 8: { playerUid: 8, gt: 1 } }, 1, 1106056],
  ['an officer when no favours are left today', 8, {}, 5, 105697],
  ['an officer who has left his post', 9, { 9: { playerUid: 9 } }, 0, 1106097],
  ['a player who never had a post', 9, {}, 0, 1106108],
])('reply to a favour for %s', (_who, uid, records, granted, answer) => {
  // 8 holds a post and 9 does not, so for 9 only the record decides between the last two answers.
  receiveHolders({ [KING]: OWN, [CHANCELLOR]: 8 });
  Object.assign(PalaceData.inst.GraceData, { mapGraceData: records, graceTimes: granted });
  const ask = vi.fn(() => true);
  ManageBasis.PanelManage = { getPanelUIParam: () => ({}), showPanel: ask } as never;
  offerFavour(uid);
  expect(ask.mock.calls.length ? 'asked' : prompts[0][0]).toBe(answer);
});

it.each([
  ['never opened', 0, 99, 0],
  ['missed by the king', 0, 100, 3],
  ['announced', 1000, 1599, 1],
  ['open', 1000, 1600, 2],
  ['over', 1000, 3400, 3],
])("knows a king's treasure that is %s", (_name, opened, now, stage) => {
  // In seconds, a treasure opened at 1000 is announced until 1000 + 600 = 1600 and over from 1600
  // + 1800 = 3400. One that was never opened counts as missed from `LimitTime`, here 100.
  const treasure = new BaseTreasureClass(1);
  treasure.LimitTime = 100;
  treasure.setOpenTime(1000 * opened);
  treasure.setArea('1,5,1,5');
  expect(treasure.stage(now)).toBe(stage);
  treasure.setArea('');
  // Without an area an opened treasure is over, even at 1599, when it would otherwise still be
  // announced.
  if (opened) expect(treasure.stage(now)).toBe(3);
});

it("reports the end of a king's treasure exactly when it is over", () => {
  const treasure = { treasureType: 1, treasureAreaStr: '1,5,1,5', treasureOpenTime: BigInt(1000 * TODAY) };
  const info = Object.assign(decode('ProtoFactionKingTreasure.BaseTreasureInfo', empty), treasure);
  const listener = vi.fn();
  GameEventManager.on(GameEventType.PALACE_TREASURE_DELETE, listener, listener);
  const end = TODAY + 600 + 1800;
  player.time = end - 1;
  PalaceData.inst.setBaseFactionKingTreasureInfo({ treasureInfo: [info] });
  const callCounts = [end - 0.02, end].map((time) => {
    // The timers get 1.1 seconds each time, while the player's clock shows 0.02 seconds before the
    // end and then the end itself. A check that rounded the time would report too early.
    player.time = time;
    world.advance(1100);
    return listener.mock.calls.length;
  });
  player.time = TODAY;
  expect(callCounts).toEqual([0, 1]);
});

it('gives players with a message to the king a double chance to speak in the hall', () => {
  PalaceData.inst.GraceData.mapGraceData = partOf({ 9: { playerUid: 9, text: 'Hail!' } });
  const vacant = { playerUid: 0, isNpc: true } as Place;
  const rows = [[], [], [...[8, 9].map((playerUid) => ({ playerUid }) as Place), vacant], [vacant]];
  // The candidates in row 2 are the places [0, 1, 1], as 9 has written. With 0.5 the first pick is
  // index ceil(0.5 × 2) = 1, so place 1 says its message. Place 0 remains and gets tip ceil(0.5 ×
  // 1) = 1, `Two`. The texts end at 100 + 0.5 + 6 = 106.5, so they are gone at 107.
  const bubbles = new Bubbles(() => 0.5);
  bubbles.update(rows, 100);
  expect([0, 1].map((at) => bubbles.textOf(2, at, 101))).toEqual(['Two', 'Hail!']);
  expect(bubbles.textOf(2, 1, 107)).toBe('');
  expect(bubbles.textOf(3, 0, 101), 'a vacant post').toBe('');
});
