/*
 * Drives the mission pages of the legion from server reply to drawn view, without a server.
 * Replies decoded from zero bytes supply default fields, tests override those that matter, and
 * `LegionLogic` receives them as it would real ones. A page built afterwards is then read through
 * its child views. Panels must be started before a page is made, and data received before
 * `onDisplay`.
 */
import { expect, it, vi } from 'vitest';
import '../../citywar/register';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { catchRequests } from '../../core/testing/sentRequests';
import type { UiObject } from '../../engine/ui/UiObject';
import { root } from '../../engine/ui/UiRoot';
import { HeroData } from '../../hero/heroes/HeroData';
import { HeroDataClass } from '../../hero/heroes/HeroDataClass';
import '../../hero/register';
import '../../player/testing/player';
import { decode } from '../../proto/Proto';
import { PanelManage } from '../../ui/framework/PanelManage';
import { childAt, loadPanelCode, pageOf, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import '../register';
import { LegionMission_PersonItem } from '../LegionMission_Person';
import { wishesOf } from '../personMissions';
import { LegionMissionDaily } from './LegionMissionDaily';
import { LegionMissionPerson } from './LegionMissionPerson';

/**
 * Equals `WishPage.MET` in the mission rules, the page "c_state" shows once the selected heroes
 * meet a wish.
 */
const WISH_MET = 3;

it('"Auto" selects as many heroes as the mission needs, including those that fulfil its wishes', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  Object.assign(ManageBasis, { TweenEffect: { playNum: () => [] } });
  const tap = (button: UiObject) => {
    world.tap(button);
    world.advance(1000, 50);
  };
  // Listed last, she gets the lowest strength: 900 - 5 = 895. Choosing by strength alone would
  // take 1001 (900) and 1002 (899) and leave her out.
  const heroine = 1003;
  [1001, 1002, 1004, 1005, 1008, heroine].forEach((id, place) => {
    const { sex, job } = TemplateReader.getTemplateById(TemplateReader.HERO, id)!;
    HeroData.getHero()[id] = Object.assign(new HeroDataClass(), { id, uid: id, sex, job, strength: 900 - place });
  });
  LegionData.inst.m_nID = 1;
  LegionLogic.recvGetPersonMissionInfo({
    ...decode('ProtoFaction.FactionGetPersonMissionInfoResp', new Uint8Array()),
    missions: [{ id: 3, heroStr: '', finishTime: 0, param: '' }],
  });
  // The page needs a place under the root because this test taps through the world. The first tap
  // opens the hero window, and "OK" carries its selection back to the task, whose title is
  // compared without its bracketed markup.
  const page = new LegionMissionPerson();
  root.addChildAt(page, 0);
  page.onDisplay();
  world.advance(50);
  const task = childAt(page.view, 'com_task');
  tap(rowOf(task, 'lis_hero', 0));
  tap(childAt(viewOf(Idx.HERO_TEAM_WND), 'btn_auto'));
  tap(childAt(viewOf(Idx.HERO_TEAM_WND), 'btn_ok'));
  expect(childAt(task, 'text_title2').text.replace(/\[.*?\]/g, '')).toBe('Heroes: 2/2');
  expect(pageOf(rowOf(task, 'lis_question', 0), 'c_state')).toBe(WISH_MET);
});

it('shows the level that unlocks city wars on a mission, and does not open the city before', () => {
  startPanels({}, { lv: 11 });
  const now = ManageBasis.CharData.time;
  const mission = {
    ...decode('ProtoFaction.MissionInfo', new Uint8Array()),
    uid: 1,
    type: 1,
    reward: '',
    cityIds: ['1_0'],
  };
  // A settlement time above 0 makes the mission count as open. With 0 it would be drawn as the
  // announced next one.
  LegionLogic.recvGetFactionMission({
    factionMissions: [{ ...mission, settlementTime: now + 900, refreshTime: now + 900 }],
    thisRoundPrestige: 0,
  });
  // This page is not attached to the root, so the click is dispatched on the button itself. The
  // spy starts after drawing and records only what the click opens; a second window would fail the
  // match.
  const page = new LegionMissionDaily();
  page.onDisplay();
  const go = childAt(rowOf(rowOf(page.view, 'lst_item', 0), 'lis_task_item', 0), 'btn_jump');
  expect(go.text).toBe('From Lv. 12');
  const shows = vi.spyOn(PanelManage.inst, 'showPanel').mockReturnValue(true);
  go.dispatch('click');
  expect(shows.mock.calls).toMatchObject([
    [Idx.COMMON_ITEM_ACCESSPOPUP, { memo: 'Reach level 12 to unlock City wars.' }, null, false, false],
  ]);
});

// Without values, the placeholders stand for progress and target, 0 and 1. A value such as "30"
// takes the first number and moves these two to 2 and 3.
it.each([
  ['', '{s1} of {s2}', '0 of 1'],
  ['', 'of {2} only {c1}', 'of 1 only 0'],
  ['30', 'Lv. {s1}: {s2}/{s3}', 'Lv. 30: 0/1'],
])('with the values "%s", the wish "%s" is shown as "%s"', (param, desc, read) => {
  // Replacing the getter with a copy changes the wording for this mission alone and leaves the
  // shared table row as it is.
  startPanels();
  const mission = new LegionMission_PersonItem({ id: 3, heroStr: '', finishTime: 0, param });
  vi.spyOn(mission, 'row', 'get').mockReturnValue({ ...mission.row, desc });
  expect(wishesOf(mission)[0].text).toBe(read);
});
