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
import { partOf } from '../core/testing/partOf';

const { API } = Proto;
const HERO = 1001;
const { CITY_WAR, RMAP, CAMP, DYNASTY, CITY_AUTO, NORMAL } = HeroState;
const told: string[] = [];
let box: MessageBoxData | null;
let group: PlayerGroupsItemData;

beforeEach(() => {
  sent.length = told.length = 0;
  box = null;
  TemplateReader.useTables({
    Language: {
      key: ['id', 'name'],
      data: [503040, 503044, 503048, 503050, 503051, 503052, 503156].map((id) => [id, `${id}`]),
    },
  });
  Object.assign(ManageBasis, {
    GameSocket: connection,
    PanelManage: {
      getPanelUIParam: () => ({}),
      IsPanelShow: () => false,
      showPanel: (id: number, record: MessageBoxData & { des: string }) => {
        if (id === PanelManageIdx.COMMON_PROMPT_TEXT) told.push(record.des);
        else told.push((box = record).content);
      },
    },
    CharData: { RMapStatus: true },
  });
  Requests.clearData();
  PlayerGroupsData.clearData();
  group = PlayerGroupsData.inst.put(partOf({ uid: 4, heroStr: '', param: '', hpStr: '', showPhantomBodyInfo: '' }));
  group.aryValidHeroID = [HERO];
});

it.each<[HeroState, HeroCityWarState, AutoState, told: string, sent: number | null]>([
  [CAMP, 0, 0, '', API.ProtoFaction_FactionBarracksDeleteReq],
  [CITY_WAR, 0, 0, '', API.ProtoCityWar_CityWarRetreatSingleGroupReq],
  [CITY_WAR, HeroCityWarState.COMBAT, 0, '503044', null],
  [CITY_WAR, HeroCityWarState.COMBAT, AutoState.CITY, '503044', null],
  [CITY_WAR, HeroCityWarState.DEAD, 0, '503050', API.ProtoGroups_GroupsSetBackReq],
  [DYNASTY, 0, 0, '503040', null],
  [RMAP, 0, 0, '503051', API.ProtoQinHuangTreasure_TreasureRecallMarchReq],
  [RMAP, 0, AutoState.RMAP, '503048', API.ProtoGroups_GroupsRecallQHMarchReq],
  [RMAP, 0, AutoState.CITY, '503048', API.ProtoGroups_GroupsCancelAutoGroupsReq],
  [CITY_AUTO, 0, AutoState.CITY, '503048', API.ProtoGroups_GroupsCancelAutoGroupsReq],
])(
  'recalls a group with state %i, second state %i and automatic dispatch %i',
  (nState, nStateSecond, autoState, text, request) => {
    Object.assign(group, { nState, nStateSecond });
    group.autoInfo.autoState = autoState;
    recall(group, HERO);
    expect([told, sent.map(([code]) => code)]).toEqual([text ? [text] : [], box || !request ? [] : [request]]);
    box?.okHandler?.run();
    expect(sent.map(([code]) => code)).toEqual(request ? [request] : []);
  },
);

it('sends nothing if the group has come home before the player answers', () => {
  group.nState = RMAP;
  recall(group, HERO);
  group.nState = NORMAL;
  box?.okHandler?.run();
  expect([told, sent]).toEqual([['503051', '503052'], []]);
});

it.each([
  ['at once while it waits', HeroCityWarState.NORMAL, []],
  ['after a question while it fights', HeroCityWarState.COMBAT, ['503156']],
])('withdraws a group from its war %s', (_how, nStateSecond, question) => {
  Object.assign(group, { nState: CITY_WAR, nStateSecond, nBattleUID: 70 });
  withdraw(group);
  expect([told, sent.length]).toEqual([question, question.length ? 0 : 1]);
  box?.okHandler?.run();
  expect(sent).toEqual([[API.ProtoCityWar_CityWarRetreatSingleGroupReq, { groupUid: 70 }]]);
});
