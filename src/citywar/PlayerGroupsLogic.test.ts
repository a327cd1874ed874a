import { beforeEach, expect, test, vi } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { Proto } from '../proto/Proto';
import type { MessageBoxData } from '../ui/widgets/MessageBoxData';
import { AutoState } from './AutoState';
import { CityWarLogic } from './CityWarLogic';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsAutoInfo } from './PlayerGroupsAutoInfo';
import { PlayerGroupsData } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';
import '../player/testing/player';
import { Side } from '../worldmap/cityRules';
import { connection, sent } from '../core/testing/sentRequests';
import { ItemId } from '../core/testing/ids';

const { API } = Proto;
const boxes: MessageBoxData[] = [];
const changed = vi.fn();
const prompts: string[] = [];
const shown = new Set<number>();
/**
 * Keeps its time from test to test. That does no harm: `clearData` sets `AutoPromptShowTime` to 0,
 * far more than 2 seconds back, so the first prompt of a test appears at once.
 */
const clock = { time: 1000, RMapStatus: true };
/**
 * A group at home whose only position is empty, so `init` looks up no hero. Without a `groupSet`
 * in `more`, an update leaves the automatic orders of a stored group as they are.
 */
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
  sent.length = boxes.length = prompts.length = 0;
  shown.clear();
  changed.mockClear();
  TemplateReader.useTables({
    GameConfig: { key: ['id', 'data'], data: [[1007006, '600']] },
    City: { key: ['id', 'name'], data: [[7, 'Amberhold']] },
    Language: {
      key: ['id', 'name'],
      data: [
        [109011, 'fights'],
        [109012, 'fights again'],
        [109041, '{s1} attacks {s2}'],
        [109066, 'ended'],
        [109095, 'refused'],
      ],
    },
  });
  Object.assign(ManageBasis, {
    GameSocket: connection,
    PanelManage: {
      getPanelUIParam: () => ({}),
      // Opening a panel does not add it to `shown`; a test that needs an open window adds the id
      // itself.
      showPanel: (id: number, record: MessageBoxData & { des: string }) => {
        if (id === PanelManageIdx.COMMON_MESSAGEBOX) boxes.push(record);
        if (id === PanelManageIdx.COMMON_PROMPT_TEXT) prompts.push(record.des);
      },
      hidePanel: (id: number) => shown.delete(id),
      IsPanelShow: (id: number) => shown.has(id),
    },
    CharData: clock,
  });
  Object.assign(ManageBasis.classes, { CityWarLogic });
  Requests.clearData();
  PlayerGroupsData.clearData();
  PlayerGroupsLogic.clearData();
  // `changed` outlives the single test. Without this, it would be registered once more before each
  // one, and its calls could not be counted.
  GameEventManager.offAllCaller(changed);
  GameEventManager.on(GameEventType.PLAYERGROUPS_UPDATE, changed, changed);
});

test('sends a new group once, with separators removed from its name, and keeps it when the server confirms', () => {
  PlayerGroupsLogic.sendGroupsAddGroupReq(0, 'Van,guard', [101, -1, 102, -1, -1, -1]);
  PlayerGroupsLogic.sendGroupsAddGroupReq(0, 'Van,guard', [101, -1, 102, -1, -1, -1]);
  expect(sent).toEqual([
    [API.ProtoGroups_GroupsAddGroupReq, { groupUid: 0, name: 'Vanguard', heroStr: '101,-1,102,-1,-1,-1' }],
  ]);
  PlayerGroupsLogic.recvGroupsAddGroupReq({ playerGroups: wire(4) });
  // Taken before the update arrives, so the expectation below also proves that the update changes
  // the stored object instead of replacing it.
  const group = PlayerGroupsData.inst.getGroupsByUID(4);
  PlayerGroupsLogic.recvGroupsUpdateGroupsReq({ playerGroups: { 4: wire(4, { secstate: HeroCityWarState.RMAP }) } });
  expect([group?.strName, group?.nStateSecond, changed.mock.calls.length]).toEqual([
    'Vanguard',
    HeroCityWarState.RMAP,
    2,
  ]);
});

test('dismisses groups after a question, and first enters the war in which they fight', () => {
  const enter = vi.spyOn(CityWarLogic, 'cityWarEnter').mockReturnValue();
  PlayerGroupsData.inst.put(wire(4, { state: HeroState.CITY_WAR, param: '7,0,1' }));
  PlayerGroupsData.inst.put(wire(5));
  PlayerGroupsLogic.sendGroupsDismissGroupsReq('4,5', 7);
  expect([boxes[0].popupID, sent]).toEqual([MessageBoxID.GROUPS_DISMISS, []]);
  // Runs the same method again with `confirm` false. Group 4 has the param "7,0,1", which gives
  // city 7, so that war is entered; group 5 is at home and does not matter for this.
  boxes[0].okHandler?.run();
  expect([enter.mock.calls, sent]).toEqual([[[7]], [[API.ProtoGroups_GroupsDismissGroupsReq, { uids: [4, 5] }]]]);
  PlayerGroupsLogic.recvGroupsDismissGroupsReq({ uids: [4] });
  expect(PlayerGroupsData.inst.getGroupsArray().map(({ nUID }) => nUID)).toEqual([5]);
});

const auto = (autoState: AutoState) => ({ groupSet: { num: 5, maxnum: 5, autoState } });

test('shows prompts of automatic dispatches one after the other, and a last one when no group is left in them', () => {
  shown.add(PanelManageIdx.FORCE_MAIN);
  for (const uid of [4, 5]) PlayerGroupsData.inst.put(wire(uid, auto(AutoState.CITY)));
  const update = (...groups: ReturnType<typeof wire>[]) =>
    PlayerGroupsLogic.recvGroupsUpdateGroupsReq({
      playerGroups: Object.fromEntries(groups.map((group) => [group.uid, group])),
    });
  const attacks = { state: HeroState.CITY_WAR, param: '7,0,1', ...auto(AutoState.CITY) };
  update(wire(4, attacks), wire(5, { ...attacks, name: 'Rear' }));
  // Groups are stored one by one. At group 4 the dispatch still has two members; at group 5 only
  // one is left, so "ended" is queued once.
  update(wire(4, auto(AutoState.NORMAL)), wire(5, auto(AutoState.NORMAL)));
  const after = (seconds: number) => {
    // The clock must move before the timer: `ShowAutoPrompt` reads the time when it fires, and
    // with the old time it would only wait again.
    clock.time += seconds;
    timer._update(1000 * seconds);
    return prompts.length;
  };
  // The first prompt appears at once, the others 2 and 4 seconds later. The second update restarts
  // the wait but does not shorten it.
  expect([prompts.length, after(1), after(1), after(2), after(2)]).toEqual([1, 1, 2, 3, 3]);
  expect(prompts).toEqual(['Vanguard attacks Amberhold', 'Vanguard attacks Amberhold', 'ended']);
});

test('a player who watches a war gets one prompt when his groups fight; revived groups come first', () => {
  PlayerGroupsData.inst.put(wire(4, { secstate: HeroCityWarState.DEAD }));
  PlayerGroupsData.inst.put(wire(5));
  const fight = () =>
    PlayerGroupsLogic.recvGroupsUpdateGroupsReq({
      playerGroups: {
        4: wire(4, { secstate: HeroCityWarState.COMBAT }),
        5: wire(5, { secstate: HeroCityWarState.COMBAT }),
      },
    });
  shown.add(PanelManageIdx.CITY_WAR_DLG);
  fight();
  // By now both groups are stored as fighting, so the same message brings no second prompt.
  fight();
  expect(prompts).toEqual(['fights again']);
});

test('announces a group only at its first fight, until it is sent again or changes sides', () => {
  PlayerGroupsData.inst.put(wire(4, { param: '7,0,1' }));
  shown.add(PanelManageIdx.CITY_WAR_DLG);
  const { NORMAL, COMBAT } = HeroCityWarState;
  const fight = (side: Side, ...states: HeroCityWarState[]) =>
    states.map((secstate) => {
      const group = wire(4, { secstate, param: `7,0,${side}` });
      PlayerGroupsLogic.recvGroupsUpdateGroupsReq({ playerGroups: { 4: group } });
      return prompts.length;
    });
  // A single NORMAL between two fights leaves `secondBefore` at COMBAT, so the next fight is
  // silent. Two in a row move NORMAL into `secondBefore` as well, and the sixth update is
  // announced.
  expect(fight(Side.ATTACK, COMBAT, NORMAL, COMBAT, NORMAL, NORMAL, COMBAT)).toEqual([1, 1, 1, 1, 1, 2]);
  // The group was last seen in combat, so one NORMAL would not be enough on the same side. The new
  // side resets `secondBefore`, and the fight counts as a first one.
  expect(fight(Side.DEFENCE, NORMAL, COMBAT, NORMAL, COMBAT), 'after it has taken the city').toEqual([2, 3, 3, 3]);
});

test('a refused dispatch leaves its window open; after a claim the red dot stays away for a while', () => {
  const failed = vi.fn();
  GameEventManager.on(GameEventType.FORCE_AUTO_FAILURE, failed, failed);
  shown.add(PanelManageIdx.FORCE_AUTO_CITY);
  const settings = Object.assign(PlayerGroupsAutoInfo.create(), { autoNum: 60, autoState: AutoState.CITY });
  settings.autoCityInfo.cityIds = [7];
  // Returns `settings` to the pool, so the object must not be read after this call.
  PlayerGroupsLogic.sendAutoCitySetReq([4], settings);
  expect(sent).toEqual([
    [
      API.ProtoGroups_GroupsAutoCitySetReq,
      {
        groupUids: [4],
        delGroupUids: [],
        groupSet: {
          num: 60,
          maxnum: 60,
          autoState: AutoState.CITY,
          citySet: { fireSet: 1, havePlayerSet: 1, playerMinSet: 1, cityIds: [7] },
        },
      },
    ],
  ]);
  // Any result but 1 is a refusal.
  PlayerGroupsLogic.recvAutoCitySetResp({ groupUids: [], result: 0 });
  expect([prompts, shown.has(PanelManageIdx.FORCE_AUTO_CITY), failed.mock.calls.length]).toEqual([
    ['refused'],
    true,
    1,
  ]);
  GameEventManager.offAllCaller(failed);

  PlayerGroupsData.AutoCWRewardArr = [`3:${ItemId.SILVER}:5`];
  const claimed = vi.fn();
  GameEventManager.onMsg(API.ProtoGroups_GroupsReceiveAutoGroupAwardReq, claimed, claimed);
  PlayerGroupsLogic.recvReceiveAutoGroupAwardResp({ type: AutoState.CITY, rewards: '' });
  // The pause is 600 seconds and the update comes one second later, at 601,000 ms. Up to here only
  // the claim itself has been reported.
  timer._update(600_000);
  expect([PlayerGroupsData.AutoCWRewardArr, claimed.mock.calls.length]).toEqual([[], 1]);
  timer._update(1000);
  expect(claimed.mock.calls.length).toBe(2);
  GameEventManager.offAllCaller(claimed);
});
