/*
 * Checks that windows and pages cope with news that arrives while the player is using them. The
 * tests share one headless world: `open` and `press` act for the player, while `change` or a
 * direct call to a `recv` method acts for the server. Requests are caught in `sent`, where a test
 * reads what would have gone out. Simulated time is moved by hand with `world.advance`, which lets
 * panels open and redraw.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { catchRequests, sent } from '../core/testing/sentRequests';
import type { World } from '../engine/testing/headless';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiInput } from '../engine/ui/UiInput';
import type { UiList } from '../engine/ui/UiList';
import type { UiSlider } from '../engine/ui/UiSlider';
import '../player/testing/player';
import { decode } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { childAt, isShown, loadPanelCode, pageOf, startPanels, viewOf } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import type { CityCellData } from '../worldmap/CityCellData';
import { CityData } from '../worldmap/CityData';
import '../worldmap/register';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { LegionMember } from './LegionMember';
import { LegionSkill } from './LegionSkill';
import './register';
import { rally } from './territory/cityActions';
import { partOf } from '../core/testing/partOf';

/**
 * Decoding zero bytes yields a message with its fields at their defaults, so a test names just the
 * fields that matter to it.
 */
const EMPTY = new Uint8Array();
/** What a row in the list of legions shows, as numbers for its UI controller "status". */
const OWN = 3;
const OTHER = 4;
const FULL = 5;
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
  Object.assign(ManageBasis, { CityData: CityData.inst, CrossServerLogic: CrossServerLogic.inst });
});

beforeEach(() => {
  // Emptied in place, because `sent` is an imported binding and `catchRequests` runs once for all
  // tests.
  sent.length = 0;
  // Puts the player back into legion 7, also after the test in which he is dismissed.
  Object.assign(LegionData.inst, { m_nID: 7, m_strNotice: 'Old', m_strFlagInfo: '1100:1:#f1d7cf' });
});

const open = (panel: P) => {
  openPanel(panel);
  world.advance(500);
};
const press = (panel: P, button: string) => {
  childAt<UiButton>(viewOf(panel), button).event('click');
  world.advance(500);
};
/** Simulates a change by another officer. */
const change = (fields: Partial<LegionData>) => {
  Object.assign(LegionData.inst, fields);
  GameEventManager.event(GameEventType.LEGION_UPDATE);
  world.advance(100);
};

it("shows another officer's new notice in the editor, and asks before replacing one that the player has not read", () => {
  const input = () => childAt<UiInput>(viewOf(P.LEGION_INTERIOR_NOTICE), 'text_title/title');
  open(P.LEGION_INTERIOR_NOTICE);
  change({ m_strNotice: 'News' });
  expect(input().text).toBe('News');
  press(P.LEGION_INTERIOR_NOTICE, 'btn_ok');
  // The text equals the current notice, so confirming closes the editor without a request.
  expect([isShown(P.LEGION_INTERIOR_NOTICE), sent]).toEqual([false, []]);

  open(P.LEGION_INTERIOR_NOTICE);
  input().text = 'Mine';
  // Now the player has typed, so his draft must survive the update.
  change({ m_strNotice: 'More news' });
  expect(input().text).toBe('Mine');
  press(P.LEGION_INTERIOR_NOTICE, 'btn_ok');
  expect([isShown(P.COMMON_MESSAGEBOX), sent]).toEqual([true, []]);
  // The world is shared, so windows left open would carry over into the next test.
  ManageBasis.PanelManage.hidePanel(P.COMMON_MESSAGEBOX);
  ManageBasis.PanelManage.hidePanel(P.LEGION_INTERIOR_NOTICE);
});

it('keeps the sign chosen by another officer when the player changes the background of the flag', () => {
  const [, cloth] = LegionData.getFlagID();
  open(P.LEGION_INTERIOR_FLAG);
  childAt<UiSlider>(viewOf(P.LEGION_INTERIOR_FLAG), 'com_BgColor').value = 2;
  change({ m_strFlagInfo: '1100:5:#f1d7cf' });
  press(P.LEGION_INTERIOR_FLAG, 'btn_sure');
  // The request combines both edits: the player's background with sign 5, rather than the sign 1
  // that was there when the editor opened.
  expect(sent.map(([, body]) => body)).toEqual([{ iconStr: `${cloth}:5:#f1d7cf` }]);
  open(P.LEGION_INTERIOR_FLAG);
  press(P.LEGION_INTERIOR_FLAG, 'btn_sure');
  // Still the one request from before, since a flag confirmed unchanged is not sent.
  expect(sent).toHaveLength(1);
});

it('forgets rolling dice when the flag editor is closed', () => {
  const { m_strFlagInfo } = LegionData.inst;
  open(P.LEGION_INTERIOR_FLAG);
  childAt<UiButton>(viewOf(P.LEGION_INTERIOR_FLAG), 'btn_dice').event('click');
  ManageBasis.PanelManage.hidePanel(P.LEGION_INTERIOR_FLAG);
  open(P.LEGION_INTERIOR_FLAG);
  expect(childAt(viewOf(P.LEGION_INTERIOR_FLAG), 'btn_sure').touchable).toBe(true);
  // Leaves time for a roll that is still running to end; its result would then show up below as a
  // changed flag or a request.
  world.advance(2000);
  press(P.LEGION_INTERIOR_FLAG, 'btn_sure');
  expect([LegionData.inst.m_strFlagInfo, sent]).toEqual([m_strFlagInfo, []]);
});

it('keeps the rows in their places when a legion is dissolved, and lets a dismissed player apply', () => {
  const receive = (...uids: number[]) =>
    LegionLogic.recvGetAllLegionInfo({
      factionSimpleInfoMap: Object.fromEntries(
        uids.map((uid) => [uid, decode('ProtoFaction.FactionSimpleInfo', EMPTY)]),
      ),
    });
  receive(7, 8);
  openPanel(P.LEGION_LIST_WND, { isOnlySee: true });
  world.advance(500);
  // The ninth legion is new and not yet in the public data.
  const factions = [7, 8, 9].map((factionUid) => ({ ...decode('ProtoFaction.FactionListInfo', EMPTY), factionUid }));
  LegionLogic.recvGetLegionList({ factions });
  const rows = () => {
    world.advance(100);
    const list = childAt<UiList>(viewOf(P.LEGION_LIST_WND), 'list_content');
    return list.children.map((row) => [row.name, pageOf(row as UiComponent, 'status')]);
  };
  expect(rows()).toEqual([
    ['legion_7', OWN],
    ['legion_8', OTHER],
    ['legion_9', OTHER],
  ]);
  // The player is missing from this empty list, which counts as his removal, so legion 7 stops
  // being his own.
  LegionLogic.recvGetMember(partOf({ members: [] }));
  // Legion 7 is gone from the public data now, yet its row must keep its place instead of letting
  // the others move up.
  receive(8);
  // The first row is that of the NPC legion.
  expect(rows().slice(1)).toEqual([
    ['legion_7', OTHER],
    ['legion_8', FULL],
    ['legion_9', FULL],
  ]);
});

it('does not cancel a call that another officer made a moment before the tap', () => {
  const city = { m_nCityID: 3, isFire: () => true } as CityCellData;
  LegionLogic.recvFire({ fireTimes: LegionData.inst.m_nJihuoValue + 1, cityId: 3, playerUid: 0n });
  world.advance(300);
  rally(city, () => {});
  // Only 300 ms after the news, the tap must be ignored, as the player may have meant to make the
  // call himself.
  expect(sent).toEqual([]);
  world.advance(2000);
  rally(city, () => {});
  // After 2300 ms in all, the same tap counts as deliberate, and `fireOrNot` 0 cancels the call.
  expect(sent.map(([, body]) => body)).toEqual([{ cityId: 3, fireOrNot: 0 }]);
});

it('keeps the rows of applicants in their places after one has been answered', () => {
  const apply = (...uids: number[]) => {
    const applys = uids.map((uid) => ({
      ...decode('ProtoFaction.FactionApplyMessage', EMPTY),
      playerUid: BigInt(uid),
      playerLv: 100 - uid,
    }));
    LegionLogic.recvGetApplyList({ applys, limitLv: 0, limitPower: 0n, approve: 1 });
    world.advance(100);
  };
  apply(1, 2);
  const page = new LegionMember();
  page.onDisplay();
  const rows = () =>
    (page.view.getChild('LegionApplyList').getChild('lst_content').children as UiOf<'Legion/applicant_row'>[]).map(
      (row) => [row.name, row.getChild('btn_ok').enabled],
    );
  world.advance(100);
  // Applicant 1 has been answered and 0 is new. With level 100 - 0 = 100, applicant 0 outranks
  // applicant 2 at 98 and would come first in a fresh sort. He must be added at the end instead,
  // while row 1 stays with its button disabled.
  apply(2, 0);
  expect(rows()).toEqual([
    ['applicant_1', false],
    ['applicant_2', true],
    ['applicant_0', true],
  ]);
  page.onHide();
});

it('keeps the skills in their places when another officer locks one', () => {
  const receive = (skillId: number, skillState: number) =>
    LegionLogic.recvSetSkillState({
      infos: [{ ...decode('ProtoFaction.FactionSkillInfo', EMPTY), skillId, skillLv: 1, skillState }],
    });
  for (const id of [1, 2, 3]) receive(id, 1);
  const page = new LegionSkill();
  page.onDisplay();
  const rows = () => page.view.getChild('list_content').children.map(({ name }) => name);
  const before = rows();
  receive(1, 0);
  // The length check keeps the comparison from passing on two empty lists.
  expect([before.length > 2, rows()]).toEqual([true, before]);
  page.onHide();
});
