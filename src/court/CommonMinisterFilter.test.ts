/*
 * Drives the windows for filling posts in the legion and at court through a headless world: a test
 * puts members or ministers into the shared data, opens a window, fires an event or taps a button,
 * and looks at what is shown or recorded in `sent`. Requests are recorded and never answered, so a
 * test plays the server's part itself by calling a receiver or raising an event. The world, the
 * data singletons and `sent` last from one test to the next, so each test sets the fields it
 * depends on.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { catchRequests, sent } from '../core/testing/sentRequests';
import type { World } from '../engine/testing/headless';
import type { UiList } from '../engine/ui/UiList';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { LegionMemberData } from '../legion/LegionMemberData';
import '../legion/register';
import { Job } from '../legion/postRules';
import { CharData } from '../player/CharData';
import { decode, Proto } from '../proto/Proto';
import { PanelManage } from '../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, rowOf, startPanels, viewOf } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { MinisterLogic } from './MinisterLogic';
import { CommonMinister } from './palace/CommonMinister';
import { partOf } from '../core/testing/partOf';
import './register';

/**
 * Decoding zero bytes gives a message with default values, enough to construct a member; `member`
 * then sets the fields that matter here.
 */
const message = decode('ProtoFaction.FactionMemberMessage', new Uint8Array());
const member = (uid: number) => Object.assign(new LegionMemberData(message), { m_nUID: uid, m_nJob: Job.MEMBER });
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  // Without `oneOpen`, `Requests.isOpen` keeps its real code, so a test that needs an open request
  // has to mock it.
  catchRequests();
});

it('hands a legion over only after a confirmation, and stays open until the post has changed', () => {
  Object.assign(LegionData.inst, { m_nOwnJob: Job.LEADER, m_aryMember: [member(8)] });
  const press = (button: Parameters<typeof world.tap>[0]) => {
    world.tap(button);
    world.advance(500);
  };
  openPanel(P.COMMON_MINISTER_FILTER, { changeJob: Job.LEADER, changeUid: 7 });
  world.advance(500);
  // The member joins after the window has opened, so the count of 2 below shows that the event
  // refreshes the list.
  LegionData.inst.m_aryMember.push(member(9));
  GameEventManager.event(GameEventType.LEGION_MEMBER);
  expect(childAt<UiList>(viewOf(P.COMMON_MINISTER_FILTER), 'lis_player').numItems).toBe(2);
  press(childAt(rowOf(viewOf(P.COMMON_MINISTER_FILTER), 'lis_player', 0), 'btn_set'));
  // Takes the first box in the map, so no older question may still be in it.
  const [question] = PanelManage.inst.getPanelById(P.COMMON_MESSAGEBOX)!.BoxShowMap.values();
  expect(sent).toEqual([]);
  press(question.com.getChild('butn_ok_ltx'));
  expect(sent).toEqual([[expect.any(Number), expect.objectContaining({ playerUid: 8, jobTitle: Job.LEADER })]]);
  expect(isShown(P.COMMON_MINISTER_FILTER)).toBe(true);
  // Stands in for the server's reply. The window was still shown after the request, so it is this
  // change of post that closes it.
  LegionLogic.recvChangeJob({ playerUid: 8n, jobTitle: Job.LEADER, jobType: 0, jobSite: 1 });
  expect(isShown(P.COMMON_MINISTER_FILTER)).toBe(false);
});

it('opens for a legion post after a long list of candidates for the court', () => {
  const lords = decode('ProtoActivity.TemplateRanks', new Uint8Array());
  // Thirty candidates against a single legion member: the second opening must cope with a much
  // shorter list than the first one left behind.
  lords.templateRank = Array.from({ length: 30 }, () => decode('ProtoActivity.TemplateRank', new Uint8Array()));
  Object.assign(LegionData.inst, { m_nOwnJob: Job.LEADER, m_aryMember: [member(8)] });
  openPanel(P.COMMON_MINISTER_FILTER, { ministerID: 2 });
  world.advance(500);
  GameEventManager.event(GameEventType.ACTIVITY_RANK_MINISTER, [{ rank: lords }]);
  PanelManage.inst.hidePanel(P.COMMON_MINISTER_FILTER);
  openPanel(P.COMMON_MINISTER_FILTER, { changeJob: Job.DEPUTY, changeUid: 0, changeJobSite: 1 });
  expect(isShown(P.COMMON_MINISTER_FILTER)).toBe(true);
});

it('closes when the post gets another holder while the window is open', () => {
  const newest = member(9);
  Object.assign(LegionData.inst, { m_nOwnJob: Job.LEADER, m_aryMember: [member(8), newest] });
  openPanel(P.COMMON_MINISTER_FILTER, { changeJob: Job.DEPUTY, changeUid: 0, changeJobSite: 1 });
  world.advance(500);
  // The steps run in order on the same member. As captain at site 1 he leaves the deputy's post
  // free and the window stays; as deputy at site 1 he holds the very post being filled, and it
  // closes.
  const isOpen = [Job.CAPTAIN, Job.DEPUTY].map((m_nJob) => {
    Object.assign(newest, { m_nJob, m_nJobSite: 1 });
    GameEventManager.event(GameEventType.LEGION_MEMBER);
    return isShown(P.COMMON_MINISTER_FILTER);
  });
  expect(isOpen).toEqual([true, false]);
});

it('closes after a refusal if the post has got another holder meanwhile', () => {
  const newest = member(9);
  Object.assign(LegionData.inst, { m_nOwnJob: Job.LEADER, m_aryMember: [member(8), newest] });
  openPanel(P.COMMON_MINISTER_FILTER, { changeJob: Job.DEPUTY, changeUid: 0, changeJobSite: 1 });
  world.advance(500);
  Object.assign(newest, { m_nJob: Job.DEPUTY, m_nJobSite: 1 });
  // Pretends that a request is under way while the member event arrives, which keeps the window
  // open although the post is taken. The mock is removed before the refusal, so that the window
  // then sees no open request.
  const isOpen = vi.spyOn(Requests, 'isOpen').mockReturnValue(true);
  GameEventManager.event(GameEventType.LEGION_MEMBER);
  isOpen.mockRestore();
  expect(isShown(P.COMMON_MINISTER_FILTER)).toBe(true);
  GameEventManager.event(GameEventType.REQUEST_FAILED, [Proto.API.ProtoFaction_FactionChangeJobReq, 601442, undefined]);
  expect(isShown(P.COMMON_MINISTER_FILTER)).toBe(false);
});

it('keeps the rows in their places while members join and leave', () => {
  const strong = Object.assign(member(10), { m_nLevel: 50 });
  Object.assign(LegionData.inst, { m_nOwnJob: Job.LEADER, m_aryMember: [member(7), member(8)] });
  openPanel(P.COMMON_MINISTER_FILTER, { changeJob: Job.CAPTAIN, changeUid: 0, changeJobSite: 1 });
  world.advance(500);
  // Member 7 leaves and member 10 joins, placed first in the array and with the higher level, so
  // sorting afresh would move the rows.
  LegionData.inst.m_aryMember = [strong, member(8)];
  GameEventManager.event(GameEventType.LEGION_MEMBER);
  const rows = [0, 1, 2].map((at) => rowOf(viewOf(P.COMMON_MINISTER_FILTER), 'lis_player', at));
  expect(rows.map(({ name }) => name)).toEqual(['member_7', 'member_8', 'member_10']);
  // The member who left keeps his row but loses its button; the newcomer is added at the end.
  expect(rows.map((row) => childAt(row, 'btn_set').effectivelyVisible)).toEqual([false, true, true]);
});

it('no longer offers a seat that has got a holder meanwhile', () => {
  const newest = member(9);
  Object.assign(LegionData.inst, { m_nID: 5, m_nJobGetType: 1, m_aryMember: [newest] });
  ManageBasis.CrossServerLogic = partOf({ isCrossService: () => false });
  const seat = { selectJobTitle: Job.CAPTAIN, selectJobType: 0, selectJobSite: 1 };
  openPanel(P.LEGION_MEMBER_JOBINFO, { ...seat, fame: 1, isChangeJob: true });
  world.advance(500);
  // Looks the button up again on each call, so the second check sees the window as it is after the
  // event.
  const isOffered = () => childAt(viewOf(P.LEGION_MEMBER_JOBINFO), 'btn_choose').effectivelyVisible;
  expect(isOffered()).toBe(true);
  Object.assign(newest, { m_nJob: Job.CAPTAIN, m_nJobSite: 1 });
  GameEventManager.event(GameEventType.LEGION_MEMBER);
  expect(isOffered()).toBe(false);
});

it('does not dismiss the new holder of a post that has changed since the question opened', () => {
  const HERALD = 5;
  const [king, herald] = [1, HERALD].map((id) => MinisterLogic.inst.getMinisterDataByMinisterID(id)!);
  king.playerUID = 7;
  // The king's post and the player's own uid are both 7, which makes the player the king.
  vi.spyOn(CharData, 'playerUid', 'get').mockReturnValue(7);
  // Asks about holder 8, puts `successor` into the post while the question is open, and then
  // confirms.
  const confirm = (successor: number) => {
    herald.playerUID = 8;
    CommonMinister.onClickSet(HERALD, 8, 'Carl');
    world.advance(500);
    herald.playerUID = successor;
    const [question] = PanelManage.inst.getPanelById(P.COMMON_MESSAGEBOX)!.BoxShowMap.values();
    world.tap(question.com.getChild('butn_ok_ltx'));
    world.advance(500);
  };
  // Empties the shared array in place, because the request from the first test is still in it.
  sent.length = 0;
  confirm(9);
  expect(sent).toEqual([]);
  // With the holder unchanged, the same steps do send a request, with uid 0 for the post. This
  // shows that the empty list above comes from the changed holder and not from a tap that missed.
  confirm(8);
  expect(sent).toEqual([[expect.any(Number), { id: HERALD, playerUid: 0n }]]);
});
