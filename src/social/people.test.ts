/*
 * Tests the rankings, the profile of another player and the comparison of two players with real
 * panels but no server. Replies are built by decoding an empty message and setting fields, then go
 * straight to a handler or out as an event. Requests end up in `sent`, and `Requests.answered` is
 * set by hand where a handler needs the context of its request. These stores are shared by the
 * whole suite, so they are emptied before each test.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { UiProgressBar } from '../engine/ui/UiProgressBar';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import type { World } from '../engine/testing/headless';
import '../hero/register';
import { LegionBaseInfo } from '../legion/LegionBaseInfo';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { decode, Proto } from '../proto/Proto';
import {
  childAt,
  isShown,
  loadPanelCode,
  pageOf,
  rowOf,
  startPanels,
  table,
  viewOf,
} from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { OtherPlayerDataLogic } from './OtherPlayerDataLogic';
import './peopleRegister';
import { connection, sent } from '../core/testing/sentRequests';
import { TotalRankShowData } from './TotalRankShowData';

const { API } = Proto;
/**
 * Must differ from the uids of the other players below, such as 21 and 22, because the comparison
 * tells the two sides apart by uid.
 */
const OWN = 7;
let world: World;

/**
 * The order of the values follows the column string of the `Rank` table below. By default
 * `itsname` is 2 and `itspower` is 3. Columns count from 1 and the rank is the first, so "Lord
 * 1:8999" gives the name at position 0 and the power at position 1.
 */
const item = (id: number, level: number, fields: unknown[] = ['Rank:Lord:Power', '', 2, 3]) => [
  id,
  `Ranking ${id}`,
  id,
  level,
  0,
  ...fields,
  Idx.COMMON_PLAYER_INFORMATION,
];

beforeAll(async () => {
  await loadPanelCode();
  // Rows 1 to 6 are the groups, and rows such as 203 are rankings, here the third one of group 2.
  // Ranking 301 needs level 99, which the level of 10 set below doesn't reach, so it serves as the
  // locked one.
  world = startPanels({
    Rank: table(
      'id title ranktype functionLv type param param2 itsname itspower panelid',
      ...[1, 2, 3, 4, 5, 6].map((group) => [group, `Group ${group}`, group, 1, 0, '', '', -1, -1, 0]),
      item(101, 1),
      item(201, 1),
      item(202, 1, ['Rank:Legion:Leader:Share', '', 2, -1]),
      item(203, 1, ['Rank:Legion:Cities:Power', '', 2, 4]),
      item(301, 99),
      item(302, 1),
    ),
    FactionJob: table('id name kick', [1, 'Leader', 1], [2, 'Deputy', 1], [3, 'Captain', 0], [4, 'Member', 0]),
  });
  ManageBasis.GameSocket = connection;
  vi.spyOn(CharData, 'playerUid', 'get').mockReturnValue(OWN);
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(10);
});

// `sent` is an imported array, so it is emptied in place. A cached profile or comparison from an
// earlier test would also change what the next one sees.
beforeEach(() => {
  Requests.clearData();
  sent.length = 0;
  OtherPlayerDataLogic.clearData();
});

/**
 * Decoding zero bytes gives a message with the default value in every field, so a test sets just
 * the fields it cares about. The uid is a bigint, as in the decoded message: rank 5 gets 105n.
 */
const entry = (rank: number, param: string, fields: object = {}) =>
  Object.assign(
    decode('ProtoActivity.TemplateRank', new Uint8Array()),
    { rank, playerUid: BigInt(100 + rank), icon: 1001, param },
    fields,
  );
const answer = (rankType: number, entries: ReturnType<typeof entry>[], own?: ReturnType<typeof entry>) =>
  GameEventManager.event(GameEventType.ACTIVITY_RANK, [
    {
      rankType,
      rank: Object.assign(decode('ProtoActivity.TemplateRanks', new Uint8Array()), { templateRank: entries, own }),
    },
  ]);

// Both `tab` and `idx` count from 1, so tab 2 with idx 3 leads to 203. An unknown group falls back
// to the first ranking of all, and a locked ranking to the next open one of its group: 301 becomes
// 302, even if it was asked for by `idx`.
it.each([
  ['without a wish', {}, 101],
  ['for a ranking', { tab: 2, idx: 3 }, 203],
  ['for a group that there is not', { tab: 7 }, 101],
  ['with the first one locked', { tab: 3 }, 302],
  ['for a locked one', { tab: 3, idx: 1 }, 302],
])('opens the rankings %s', (_how, record, rankType) => {
  openPanel(Idx.TOTAL_RANK, record);
  // Compares the whole list, so a second request, for example for the default ranking before the
  // wanted one, would fail the test.
  expect(sent).toEqual([[API.ProtoActivity_ActivityGetRankReq, { rankType, count: 100, serverId: 0 }]]);
  ManageBasis.PanelManage.hidePanel(Idx.TOTAL_RANK);
});

it('shows the same ranking again after a duel', () => {
  const record = new TotalRankShowData();
  openPanel(Idx.TOTAL_RANK, record);
  // Row 1 is the second group, whose first ranking is 201. The same record is passed again below
  // with `isSceneBack` set, and the panel must then ask for 201 instead of starting at 101.
  childAt(rowOf(viewOf(Idx.TOTAL_RANK), 'lst_tab', 1), 'btn_select').dispatch('click');
  ManageBasis.PanelManage.hidePanel(Idx.TOTAL_RANK);
  record.isSceneBack = true;
  ManageBasis.PanelManage.showPanel(Idx.TOTAL_RANK, record);
  expect(sent.at(-1)).toEqual([API.ProtoActivity_ActivityGetRankReq, { rankType: 201, count: 100, serverId: 0 }]);
  ManageBasis.PanelManage.hidePanel(Idx.TOTAL_RANK);
});

it('shows only the requested ranking', () => {
  openPanel(Idx.TOTAL_RANK, { tab: 1 });
  const view = viewOf(Idx.TOTAL_RANK);
  answer(
    101,
    [1, 2, 3, 4, 5].map((rank) => entry(rank, `Lord ${rank}:${9000 - rank}`)),
    entry(5, 'Lord 5:8995'),
  );
  // An answer for a ranking that isn't open. If the panel took it, the empty list would wipe the
  // name checked next.
  answer(999, []);
  expect(childAt(view, 'rank1/textname').text).toBe('Lord 1');
  // The first three places have cards of their own, so the list starts at rank 4 and its row 1 is
  // rank 5.
  const last = rowOf(view, 'lst_rank', 1);
  expect([
    childAt(last, 'text_1').text,
    childAt(last, 'text_player').text,
    childAt(last, 'text_power').text,
    pageOf(view, 'cState'),
    pageOf(view, 'cRank'),
  ]).toEqual(['5', 'Lord 5', '8995', 1, 0]);
  // Now there is no own entry and no second place, so both controllers must change their page and
  // the second card must switch to its empty state.
  answer(101, [entry(1, 'Lord 1:10')]);
  expect([pageOf(view, 'cState'), pageOf(view, 'cRank'), pageOf(childAt(view, 'rank2'), 'c_State')]).toEqual([0, 1, 1]);
  ManageBasis.PanelManage.hidePanel(Idx.TOTAL_RANK);
});

it('counts the cities of legions itself, and shows shares in percent', () => {
  // These counts replace the ones in the reply: Bears go from 1 to 9 and Foxes from 3 to 4. Legion
  // 21 isn't listed and keeps its 8. The new order is 9, 8, 4, so the own legion, the Wolves,
  // drops from rank 1 to 2.
  vi.spyOn(LegionLogic, 'getLegionCityInfo').mockReturnValue([
    { legionID: 22, value: 9 },
    { legionID: 23, value: 4 },
  ] as never);
  openPanel(Idx.TOTAL_RANK, { tab: 2, idx: 3 });
  const view = viewOf(Idx.TOTAL_RANK);
  const legions = [
    entry(1, 'Wolves:8:500', { addData: '21' }),
    entry(2, 'Bears:1:400', { addData: '22' }),
    entry(3, 'Foxes:3:300', { addData: '23' }),
  ];
  answer(203, legions, entry(1, 'Wolves:8:500', { addData: '21' }));
  expect([1, 2, 3].map((place) => childAt(view, `rank${place}/textname`).text)).toEqual(['Bears', 'Wolves', 'Foxes']);
  expect(childAt(view, 'com_personal/text_1').text).toBe('2');
  openPanel(Idx.TOTAL_RANK, { tab: 2, idx: 2 });
  // The share is the third value, so it lands in "text3": 0.1234 times 100, with one decimal, is
  // 12.3.
  answer(202, [entry(1, 'Wolves:Kenji:0.1234')]);
  expect(childAt(view, 'rank1/text3').text).toBe('12.3%');
  ManageBasis.PanelManage.hidePanel(Idx.TOTAL_RANK);
});

/**
 * Delivers a profile as if it answered a request for `uid`. The uid comes from the context in
 * `Requests.answered`, so that must be set before the handler runs.
 */
function profileOf(uid: number, fields: object): void {
  Requests.answered = { uid, heroDefId: 0 };
  OtherPlayerDataLogic.recvOtherPlayerInfo(
    Object.assign(decode('ProtoPlayer.PlayerOtherPlayerInfoResp', new Uint8Array()), fields),
  );
}

it('never shows or uses the profile of another player', () => {
  // The profile of player 21 is already stored when the window for 22 opens. Until the right reply
  // arrives, the name must stay empty and the mail button disabled.
  profileOf(21, { name: 'Wulf', lv: 12 });
  openPanel(Idx.COMMON_PLAYER_INFORMATION, { uid: 22 });
  world.advance(50);
  const view = viewOf(Idx.COMMON_PLAYER_INFORMATION);
  const mail = childAt(view, 'email_send') as { enabled: boolean };
  expect([sent[0], childAt(view, 'txt_name').text, mail.enabled]).toEqual([
    [API.ProtoPlayer_PlayerOtherPlayerInfoReq, { uid: 22 }],
    '',
    false,
  ]);
  profileOf(22, { name: 'Anneke', lv: 9, factionJob: -1 });
  expect([
    childAt(view, 'txt_name').text,
    childAt(view, 'playerinfo0').text,
    childAt(view, 'playerinfo3').text,
    mail.enabled,
  ]).toEqual(['Anneke', '--', '--', true]);
  expect(openPanel(Idx.COMMON_PLAYER_INFORMATION, { uid: 0 })).toBe(false);
});

// Two conditions matter: the own job must have `kick` 1 in `FactionJob`, and a player must lead
// the legion. Jobs 1 and 2 may dismiss, job 3 may not.
it.each([
  ['a deputy under a player', 2, false, true],
  ['a deputy under a computer player', 2, true, false],
  ['a captain', 3, false, false],
])('offers to dismiss a member of the own legion: %s', (_who, job, isLedByLord, isOffered) => {
  const legion = 5;
  Object.assign(LegionData.inst, { m_nID: legion, m_nOwnJob: job });
  LegionData.AllLegionSimpleInfo = { [legion]: Object.assign(new LegionBaseInfo(), { isLedByLord }) };
  profileOf(22, { factionId: legion, factionJob: 4 });
  expect(OtherPlayerDataLogic.inst.isShowOutBtn()).toBe(isOffered);
  LegionData.clearData();
});

it('compares two players only if both records have arrived', () => {
  const info = (playerUid: number, fields: object = {}) =>
    Object.assign(decode('ProtoPlayer.PlayerCompareInfo', new Uint8Array()), {
      playerUid: BigInt(playerUid),
      ...fields,
    });
  // Only the own record is in this reply, so nothing may be stored or opened.
  OtherPlayerDataLogic.recvPlayerCompare({ playerInfos: [info(OWN)] });
  expect([OtherPlayerDataLogic.CompareData, isShown(Idx.PLAYER_CPMPARE)]).toEqual([[], false]);
  Requests.answered = 12;
  // The other player comes first here, which shows that the sides are assigned by uid and not by
  // order.
  OtherPlayerDataLogic.recvPlayerCompare({
    playerInfos: [info(22, { power: 3000n, heroMaxNum: 8 }), info(OWN, { power: 1000n, heroMaxNum: 5 })],
  });
  // The maximum for power equals the sum, 1000 + 3000, while the one for heroes equals the larger
  // number, 8.
  expect(OtherPlayerDataLogic.CompareData.slice(0, 2)).toMatchObject([
    { own: 1000, other: 3000, barMaximum: 4000 },
    { own: 5, other: 8, barMaximum: 8 },
  ]);
  // The page is 2 while the own power is lower, 1000 against 3000, and becomes 0 once it is
  // higher, 4000 against 3000.
  const power = rowOf(viewOf(Idx.PLAYER_CPMPARE), 'lst_prop', 0);
  expect([pageOf(power, 'c_lolor'), childAt<UiProgressBar>(power, 'bar_R').value]).toEqual([2, 3000]);
  // Updates the open comparison. A closed window must not open again.
  Requests.answered = undefined;
  const renewed = { playerInfos: [info(22, { power: 3000n }), info(OWN, { power: 4000n })] };
  OtherPlayerDataLogic.recvPlayerCompare(renewed);
  expect(pageOf(power, 'c_lolor')).toBe(0);
  ManageBasis.PanelManage.hidePanel(Idx.PLAYER_CPMPARE);
  OtherPlayerDataLogic.recvPlayerCompare(renewed);
  expect(isShown(Idx.PLAYER_CPMPARE)).toBe(false);
});
