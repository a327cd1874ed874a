/*
 * Checks which request `recall` and `withdraw` send for a group, and whether the player is asked
 * first. The tests change the state of one shared group, call the function, then read two
 * recorders: `messages` for prompts and questions, `sent` for requests. A question also leaves its
 * record in `box`, and running its `okHandler` plays the player's consent.
 */
import { beforeEach, expect, it } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Proto } from '../proto/Proto';
import type { MessageBoxData } from '../ui/widgets/MessageBoxData';
import { AutoState } from './AutoState';
import { recall, withdraw } from './callBack';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { connection, sent } from '../core/testing/sentRequests';
import { HeroId } from '../core/testing/ids';
import { partOf } from '../core/testing/partOf';

const { API } = Proto;
const HERO = HeroId.LEANDROS;
const GROUP_FIGHTS = '503044';
const CALL_BACK_FROM_WAR = '503050';
const CALL_BACK_FROM_FIELD = '503051';
const CALL_BACK_FROM_ORDERS = '503048';
const IN_KING_WAR = '503040';
const GROUP_HAS_MOVED = '503052';
const CALL_BACK_FROM_FIGHT = '503156';
/** Each text is its own id, so that the tests can recognise it. */
const TEXTS = [
  GROUP_FIGHTS,
  CALL_BACK_FROM_WAR,
  CALL_BACK_FROM_FIELD,
  CALL_BACK_FROM_ORDERS,
  IN_KING_WAR,
  GROUP_HAS_MOVED,
  CALL_BACK_FROM_FIGHT,
];
const { CITY_WAR, RMAP, CAMP, DYNASTY, CITY_AUTO, NORMAL } = HeroState;
const messages: string[] = [];
let box: MessageBoxData | null;
let group: PlayerGroupsItemData;

beforeEach(() => {
  // `sent` is imported together with `connection`, so it has to be emptied in place; it cannot be
  // replaced by a new array here.
  sent.length = messages.length = 0;
  box = null;
  TemplateReader.useTables({
    Language: {
      key: ['id', 'name'],
      data: TEXTS.map((text) => [Number(text), text]),
    },
  });
  Object.assign(ManageBasis, {
    GameSocket: connection,
    PanelManage: {
      getPanelUIParam: () => ({}),
      IsPanelShow: () => false,
      // Only a question is kept in `box`. After a plain prompt it stays null, which is how the
      // tests tell the two apart.
      showPanel: (id: number, record: MessageBoxData & { des: string }) => {
        if (id === PanelManageIdx.COMMON_PROMPT_TEXT) messages.push(record.des);
        else messages.push((box = record).content);
      },
    },
    CharData: { RMapStatus: true },
  });
  Requests.clearData();
  PlayerGroupsData.clearData();
  // The group must be registered, because the code looks it up again after the consent: `recall`
  // by hero, `withdraw` by uid.
  group = PlayerGroupsData.inst.put(partOf({ uid: 4, heroStr: '', param: '', hpStr: '', showPhantomBodyInfo: '' }));
  group.aryValidHeroID = [HERO];
});

// The order of the checks matters in some rows: a fighting group is refused even during an
// automatic dispatch. A request of null means that nothing is sent, before or after an answer.
it.each<[HeroState, HeroCityWarState, AutoState, message: string, sent: number | null]>([
  [CAMP, 0, 0, '', API.ProtoFaction_FactionBarracksDeleteReq],
  [CITY_WAR, 0, 0, '', API.ProtoCityWar_CityWarRetreatSingleGroupReq],
  [CITY_WAR, HeroCityWarState.COMBAT, 0, GROUP_FIGHTS, null],
  [CITY_WAR, HeroCityWarState.COMBAT, AutoState.CITY, GROUP_FIGHTS, null],
  [CITY_WAR, HeroCityWarState.DEAD, 0, CALL_BACK_FROM_WAR, API.ProtoGroups_GroupsSetBackReq],
  [DYNASTY, 0, 0, IN_KING_WAR, null],
  [RMAP, 0, 0, CALL_BACK_FROM_FIELD, API.ProtoQinHuangTreasure_TreasureRecallMarchReq],
  [RMAP, 0, AutoState.RMAP, CALL_BACK_FROM_ORDERS, API.ProtoGroups_GroupsRecallQHMarchReq],
  [RMAP, 0, AutoState.CITY, CALL_BACK_FROM_ORDERS, API.ProtoGroups_GroupsCancelAutoGroupsReq],
  [CITY_AUTO, 0, AutoState.CITY, CALL_BACK_FROM_ORDERS, API.ProtoGroups_GroupsCancelAutoGroupsReq],
])(
  'recalls a group with state %i, second state %i and automatic dispatch %i',
  (nState, nStateSecond, autoState, text, request) => {
    Object.assign(group, { nState, nStateSecond });
    group.autoInfo.autoState = autoState;
    recall(group, HERO);
    // While a question is open, nothing may have been sent yet. Without one, the request must
    // already be there.
    expect([messages, sent.map(([code]) => code)]).toEqual([text ? [text] : [], box || !request ? [] : [request]]);
    box?.okHandler?.run();
    expect(sent.map(([code]) => code)).toEqual(request ? [request] : []);
  },
);

it('sends nothing if the group has come home before the player answers', () => {
  group.nState = RMAP;
  recall(group, HERO);
  // The question remembered the state RMAP, so the changed state makes the second check fail and a
  // prompt replaces the request.
  group.nState = NORMAL;
  box?.okHandler?.run();
  expect([messages, sent]).toEqual([[CALL_BACK_FROM_FIELD, GROUP_HAS_MOVED], []]);
});

it.each([
  ['at once while it waits', HeroCityWarState.NORMAL, []],
  ['after a question while it fights', HeroCityWarState.COMBAT, [CALL_BACK_FROM_FIGHT]],
])('withdraws a group from its war %s', (_how, nStateSecond, question) => {
  Object.assign(group, { nState: CITY_WAR, nStateSecond, nBattleUID: 70 });
  withdraw(group);
  expect([messages, sent.length]).toEqual([question, question.length ? 0 : 1]);
  box?.okHandler?.run();
  // Both cases end with the same single request. It carries the battle uid 70, not the group's own
  // uid 4.
  expect(sent).toEqual([[API.ProtoCityWar_CityWarRetreatSingleGroupReq, { groupUid: 70 }]]);
});
