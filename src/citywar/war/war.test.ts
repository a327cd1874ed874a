import { beforeEach, expect, it, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { decode } from '../../proto/Proto';
import { CharData } from '../../player/CharData';
import { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityState, Side, WarType } from '../../worldmap/cityRules';
import { CityWarLogic } from '../CityWarLogic';
import { CityWarData } from './CityWarData';
import { CityWarGroupData } from './CityWarGroupData';
import { crusadePhase, isCrusadeRefused } from './crusadeWar';
import { GroupLineData } from './GroupLineData';
import { sideRefusal } from './joining';
import { inOrder, nextGridOf, tired } from './lineRules';
import { ownUsesLeft } from './skillUses';
import '../../player/testing/player';

const stands = (atGrid: number, party: number, more = {}) => ({
  atLine: 0,
  atGrid,
  nextGrid: 0,
  party,
  type: 1,
  ...more,
});
const groupText = (uid: number, party: number, hp = 50) =>
  `${uid},1001:1001:100:12000,Guard,5000,${hp},1,3,0,${party},1,7,0,0,2030`;

let war: CityWarData;
beforeEach(() => {
  war = CityWarLogic.cityWarData = new CityWarData();
  ManageBasis.PanelManage = { getPanelById: () => null } as never;
});

it.each([
  ['an attacker goes on', stands(1, 0), [], 2],
  ['the last grids are the ends', stands(9, 0), [], 9],
  ['a defender comes towards him', stands(8, 1), [], 7],
  ['guards stand still', stands(8, 1, { type: 0 }), [], 8],
  ['somebody wants that grid', stands(4, 0), [stands(6, 1, { nextGrid: 5 })], 4],
  ['somebody on the way elsewhere leaves it', stands(4, 0), [stands(6, 1)], 5],
  ['those on his own grid do not count', stands(3, 0), [stands(3, 0, { nextGrid: 4 })], 4],
])('%s', (_what, group, others, grid) => {
  expect(nextGridOf(group, [group, ...others])).toBe(grid);
});

it('lets the front of the side go first that won last', () => {
  const groups = [stands(3, 0), stands(9, 1), stands(5, 0), stands(7, 1)];
  const order = (attackersFirst: boolean) => inOrder(groups, attackersFirst).map(({ atGrid }) => atGrid);
  expect([order(true), order(false)]).toEqual([
    [5, 3, 7, 9],
    [7, 9, 5, 3],
  ]);
});

it('tires groups more and more, but never wholly', () => {
  expect([2030, 2050, 2075, 2095, 2099].map(tired)).toEqual([2034, 2056, 2083, 2099, 2099]);
});

it('reads who waits for a line, and forgets the own ones after a retreat', () => {
  const line = Object.assign(new GroupLineData(), { data: '4,55_1003:1003:1,56_1004' });
  expect([line.num, line.icon, line.myGroup.length]).toEqual([4, '1003', 2]);
  expect(Object.assign(new GroupLineData(), { data: '4,bad,56_1004:x' })).toMatchObject({ icon: '', num: 4 });
  war.retreat(1);
  war.addWaitLine(1, 0, 5, '1007:1');
  expect(war.atkLines.map(({ myGroup }) => myGroup.length)).toEqual([1, 0, 0]);
});

it('sums what the skills of a legion add, also for those who come after it', () => {
  war.cityTech = { 7: { prop: 'atk_500_10,def_300_0,atk_200_5' } } as never;
  war.addGroup(CityWarGroupData.of(groupText(1, 0)));
  expect(war.getGroup(1)?.prop.atk).toEqual({ percentageValue: 700, fixedValue: 15 });
});

it('offers a player his own skills once in a war, and never those of his legion', () => {
  const data = [
    [101, 0],
    [301, 1],
    [302, 1],
  ];
  TemplateReader.useTables({ CBuff: { key: ['id', 'FactionSkill'], data } });
  war.cityTech = { [LegionData.inst.legionID]: { selfUseInfo: { [CharData.playerUid]: '301' } } } as never;
  expect([302, 301, 101].map(ownUsesLeft)).toEqual([1, 0, 0]);
});

it('follows a duel: hits, kills, fatigue, and who falls', () => {
  const enters = (text: string) => CityWarLogic.broadGroupAddResp({ groupInfo: text });
  war.batEndTime = 99;
  enters(groupText(1, 0));
  enters(groupText(2, 1));
  expect([war.batEndTime, war.getGroup(1)]).toMatchObject([-1, { resScale: 1.2, atkeff: '', icon: 1001 }]);
  const show = (battleIds: string, atkHp: bigint, defHp: bigint) =>
    CityWarLogic.broadBattleShowResp(
      Object.assign(decode('ProtoCityWar.CityWarBroadBattleShowResp', new Uint8Array()), {
        battleIds,
        atkHp,
        defHp,
        kills: 3,
        // No grids of a line.
        positionInfo: '1210,1330',
      }),
    );
  show('1', 0n, 0n);
  show('1,8', 0n, 0n);
  expect(war.getGroup(1)!.hp).toBe(50);
  show('1,2', 20n, 0n);
  expect(war.getGroup(1)).toMatchObject({ hp: 20, kills: 3, cz: 2034, state: 1, atGrid: 3 });
  CityWarLogic.broadBattleResultResp({ winGroupUid: 1, loseGroupUid: 2, rewardStr: '' });
  expect([war.groupDataArr.map(({ uId }) => uId), war.getGroup(1)!.state, war.lineFirstAtkArr[1]]).toEqual([
    ['1'],
    0,
    0,
  ]);
  expect(CityWarGroupData.of(groupText(3, 1)).party).toBe(1);
  // Told twice, beaten once; and whose adversary just leaves goes on.
  enters(groupText(3, 1));
  enters(groupText(3, 1));
  show('1,3', 20n, 0n);
  CityWarLogic.broadRemoveGroupResp({ groupUid: 3 });
  expect(war.groupDataArr.map(({ uId, state }) => [uId, state])).toEqual([['1', 0]]);
});

it('learns of one legion after the other what it has used', () => {
  const tells = (legion: number, prop: string) =>
    CityWarLogic.recvPushCityTech({ cityId: war.cityId, cityTech: { [legion]: { prop } }, playerUid: 0 } as never);
  tells(7, 'atk_500_0');
  tells(8, 'atk_100_0');
  tells(8, 'atk_300_0');
  expect([7, 8].map((legion) => war.getCityTechProp(legion, 'atk').percentageValue)).toEqual([500, 300]);
});

it.each([
  ['who has no legion reads so before he chooses a team', {}, [601147, 601147], 0],
  ['the own city is defended', { m_nLegionID: 7 }, [503151, null]],
  ['a quiet city is attacked', {}, [null, 503038]],
  ['a city rests after its war', { m_nState: 1 }, [503154, 503038]],
  ['on large cities war is declared', { m_temCity: { cityType: 3 } as never }, [503155, 503038]],
  ['against the land everybody helps', { m_nWarType: WarType.NPC }, [null, null]],
  ['who attacks does not defend', { m_nState: 3, m_nWarType: WarType.LEGION, m_strAtkName: '7' }, [null, 501058]],
  [
    'others leave a war to its legions',
    { m_nState: 3, m_nWarType: WarType.LEGION, m_strAtkName: '8' },
    [503152, 503152],
  ],
])('%s', (_what, fields, refusals, legion = 7) => {
  LegionData.inst.m_nID = legion;
  const city = Object.assign(new CityCellData(), { m_nLegionID: 9, ...fields });
  expect([Side.ATTACK, Side.DEFENCE].map((side) => sideRefusal(side, city))).toEqual(refusals);
});

it('follows what becomes of the city while it is looked at, and keeps the kind of a war that is over', () => {
  const city = new CityCellData();
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(city);
  vi.spyOn(LegionData, 'getLegionSimpleInfo').mockReturnValue({ strName: 'Wolves' } as never);
  CityWarLogic.receiveLogin();
  const becomes = (fields: Partial<CityCellData>) => {
    Object.assign(city, fields);
    GameEventManager.event(GameEventType.CITY_UPDATE, [war.cityId]);
    return [war.warType, war.timeLeft, war.atkName];
  };
  war.cityId = 5;
  const declared = { m_nState: CityState.DECLARED, m_nWarType: 1, m_strAtkName: '2', m_nStateParam: 900 };
  expect(becomes(declared)).toEqual([1, 900, 'Wolves']);
  const marches = { m_nState: CityState.PEACE, m_nWarType: 2, m_strAtkName: 'Rebels', m_nAtkRemain: 700 };
  expect(becomes(marches)).toEqual([2, 700, 'Rebels']);
  expect(becomes({ m_nState: CityState.FOUGHT_FOR, m_nAtkRemain: 0 })).toEqual([2, 700, 'Rebels']);
  expect(becomes({ m_nState: CityState.PEACE, m_nWarType: 0, m_strAtkName: '' })).toEqual([2, 700, 'Rebels']);
  // Nobody has come yet to a war that was declared; then somebody has.
  const fights = { m_nState: CityState.FOUGHT_FOR, m_nWarType: 1, m_strAtkName: '2' };
  becomes({ ...fights, m_nStateParam: 1500 });
  becomes({ ...fights, m_nStateParam: 0 });
  war.atkLeft = 1;
  becomes({ ...fights, m_nStateParam: 1600 });
  expect(war.batEndTime).toBe(1500);
  CityWarLogic.clearData();
});

it('counts down to the crusades of a city one after the other, and names whose they are', () => {
  const HOUR = 3600;
  const legions: Record<number, string> = { 2: 'Wolves', 3: 'Bears' };
  vi.spyOn(LegionData, 'getLegionSimpleInfo').mockImplementation((id) => ({ strName: legions[id] }) as never);
  vi.spyOn(LegionData, 'getTFBattleEndTime').mockImplementation((start) => start + HOUR);
  const city = new CityCellData();
  city.m_mapTFInfo = new Map([10, 11, 20, 21].map((hour) => [hour * HOUR, hour < 20 ? 2 : 3]));
  const at = (hour: number, state = CityState.PEACE) => {
    ManageBasis.CharData = { time: hour * HOUR } as never;
    city.m_nState = state;
    const { goal, legion } = crusadePhase(city, hour * HOUR);
    return [goal / HOUR, legion];
  };
  expect([at(9), at(10.5), at(10.5, CityState.FOUGHT_FOR), at(11.5)]).toEqual([
    [10, 'Wolves'],
    [11, 'Wolves'],
    [11, 'Wolves'],
    [20, 'Bears'],
  ]);
});

it('sends whoever would attack a freed city to its reward first, once', () => {
  const city = new CityCellData();
  const told: string[] = [];
  TemplateReader.useTables({ Language: { key: ['id', 'name'], data: [601841, 601861].map((id) => [id, `${id}`]) } });
  ManageBasis.PanelManage = {
    getPanelUIParam: () => ({}),
    showPanel: (_id: number, { des }: { des: string }) => told.push(des),
  } as never;
  vi.spyOn(LegionData, 'getNextTF').mockReturnValue(null);
  const reward = vi.spyOn(LegionData, 'getTfAwardState');
  for (const state of [1, 2] as const) {
    reward.mockReturnValue(state);
    expect(isCrusadeRefused(7, city, Side.ATTACK, Side.NONE)).toBe(true);
  }
  expect(told).toEqual(['601841', '601861']);
});
