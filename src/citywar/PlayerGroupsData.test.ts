import { beforeEach, expect, test, vi } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { HeroData } from '../hero/HeroData';
import { HeroDataClass } from '../hero/HeroDataClass';
import { CharData } from '../player/CharData';
import { AutoState } from './AutoState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';

const open = new Set<number>();
const wire = (uid: number, heroStr: string, more: object = {}) => ({
  uid, heroStr, name: '', state: 0, secstate: 0, param: '', battleUid: 0, hpStr: '', createts: 0, changeTime: 0, back: 0, showPhantomBodyInfo: '', hpRateStr: '10000', ...more,
});
const { inst } = PlayerGroupsData;

beforeEach(() => {
  TemplateReader.useTables({ GameConfig: { key: ['id', 'data'], data: [[105052, '1001:101']] } });
  Object.assign(ManageBasis, { FunctionManage: { IsOpen: (id: number) => open.has(id) }, CharData });
  open.clear();
  for (const id of [1, 2, 3]) HeroData.getHero()[id] = Object.assign(new HeroDataClass(), { id, uid: 100 + id, strength: id });
  PlayerGroupsData.clearData();
  SysGameConfig.GUIDE_GROUP_FAKE_DATA = 0;
});

test('a group knows its heroes by place, its wounds and where it stands; state 6 is home again', () => {
  const group = inst.put(wire(7, '101,102,-1,0,103,-1', { state: 6, hpStr: '102,2500', param: '4,1,2', showPhantomBodyInfo: '5,6,7' }));
  expect(group.aryValidHeroID).toEqual([1, 2, 3]);
  expect([group.nState, inst.getHeroState(2)]).toEqual([HeroState.NORMAL, HeroState.NORMAL]);
  expect([101, 102].map((uid) => group.getHeroHp(uid))).toEqual([100, 25]);
  expect([group.RMapHeroUIDS, group.getDefenseCityId(), group.phantomHeroUID, group.phantomShowArmyID]).toEqual(['101,102,-1,0,103,-1,0', 0, 0, 101]);
  inst.put(wire(7, '101', { state: HeroState.CITY_WAR, param: '4,1,2' }));
  expect(inst.getDefenseCityIdMap()).toEqual(new Set([4]));
});

test('of two groups with one hero the older one has him; the tutorial hides groups or shows its own', () => {
  inst.put(wire(9, '101,-1'));
  inst.put(wire(3, '101,-1'));
  expect(inst.getGroups(1)?.nUID).toBe(3);
  SysGameConfig.GUIDE_GROUP_FAKE_DATA = 2;
  expect(inst.getGroupsByUID(3)).toBeNull();
  expect(inst.getGroupsArray()[0].aryValidHeroID).toEqual([3, 2, 1]);
  expect(inst.getAutoGroupsArr(AutoState.NORMAL)).toHaveLength(2);
});

test('slots of cities count one by one, those of the map as far as they reach', () => {
  vi.spyOn(CharData, 'checkComRwdSign').mockImplementation((key) => key === 'autoGroupUnLock_1');
  open.add(100711).add(100722);
  expect([AutoState.CITY, AutoState.RMAP].map((state) => inst.getAutoMaxNum(state))).toEqual([2, 0]);
});
