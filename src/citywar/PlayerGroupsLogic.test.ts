import { beforeEach, expect, test, vi } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Proto } from '../proto/Proto';
import type { MessageBoxData } from '../ui/widgets/MessageBoxData';
import { CityWarLogic } from './CityWarLogic';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';

const { API } = Proto;
const sent: unknown[][] = [];
const boxes: MessageBoxData[] = [];
const changed = vi.fn();
const wire = (uid: number, more: object = {}) => ({
  uid,
  heroStr: '-1',
  name: 'Vanguard',
  state: 0,
  secstate: 0,
  param: '',
  battleUid: 0,
  hpStr: '',
  createts: 0,
  changeTime: 0,
  back: 0,
  showPhantomBodyInfo: '',
  hpRateStr: '',
  ...more,
});

beforeEach(() => {
  sent.length = boxes.length = 0;
  changed.mockClear();
  TemplateReader.useTables({});
  Object.assign(ManageBasis, {
    GameSocket: { sendMsg: (code: number, body: unknown) => (Requests._sent(code, sent.push([code, body])), true) },
    PanelManage: {
      getPanelUIParam: () => ({}),
      showPanel: (id: number, record: MessageBoxData) => id === PanelManageIdx.COMMON_MESSAGEBOX && boxes.push(record),
      IsPanelShow: () => false,
    },
  });
  Requests.clearData();
  PlayerGroupsData.clearData();
  GameEventManager.offAllCaller(changed);
  GameEventManager.on(GameEventType.PLAYERGROUPS_UPDATE, changed, changed);
});

test('a group is asked for once, without signs that would part its record, and kept when the server has it', () => {
  PlayerGroupsLogic.sendGroupsAddGroupReq(0, 'Van,guard', [101, -1, 102, -1, -1, -1]);
  PlayerGroupsLogic.sendGroupsAddGroupReq(0, 'Van,guard', [101, -1, 102, -1, -1, -1]);
  expect(sent).toEqual([
    [API.ProtoGroups_GroupsAddGroupReq, { groupUid: 0, name: 'Vanguard', heroStr: '101,-1,102,-1,-1,-1' }],
  ]);
  PlayerGroupsLogic.recvGroupsAddGroupReq({ playerGroups: wire(4) });
  const group = PlayerGroupsData.inst.getGroupsByUID(4);
  PlayerGroupsLogic.recvGroupsUpdateGroupsReq({ playerGroups: { 4: wire(4, { secstate: HeroCityWarState.RMAP }) } });
  expect([group?.strName, group?.nStateSecond, changed.mock.calls.length]).toEqual([
    'Vanguard',
    HeroCityWarState.RMAP,
    2,
  ]);
});

test('groups are dismissed after a question, from within the war in which they fight', () => {
  const enter = vi.spyOn(CityWarLogic, 'cityWarEnter');
  PlayerGroupsData.inst.put(wire(4, { state: HeroState.CITY_WAR, param: '7,0,1' }));
  PlayerGroupsData.inst.put(wire(5));
  PlayerGroupsLogic.sendGroupsDismissGroupsReq('4,5', 7);
  expect([boxes[0].popupID, sent]).toEqual([MessageBoxID.GROUPS_DISMISS, []]);
  boxes[0].okHandler?.run();
  expect([enter.mock.calls, sent]).toEqual([[[7]], [[API.ProtoGroups_GroupsDismissGroupsReq, { uids: [4, 5] }]]]);
  PlayerGroupsLogic.recvGroupsDismissGroupsReq({ uids: [4] });
  expect(PlayerGroupsData.inst.getGroupsArray().map(({ nUID }) => nUID)).toEqual([5]);
});
