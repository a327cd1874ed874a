import { beforeAll, expect, it } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { catchRequests, sent } from '../core/testing/sentRequests';
import type { World } from '../engine/testing/headless';
import type { UiList } from '../engine/ui/UiList';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { LegionMemberData } from '../legion/LegionMemberData';
import '../legion/register';
import { Job } from '../legion/rules';
import { decode } from '../proto/Proto';
import { PanelManage } from '../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, rowOf, startPanels, viewOf } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import './register';

const message = decode('ProtoFaction.FactionMemberMessage', new Uint8Array());
const member = (uid: number) => Object.assign(new LegionMemberData(message), { m_nUID: uid, m_nJob: Job.MEMBER });
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
});

it('a legion is handed over only after a question, and the window waits for that', () => {
  Object.assign(LegionData.inst, { m_nOwnJob: Job.LEADER, m_aryMember: [member(8)] });
  const press = (button: Parameters<typeof world.tap>[0]) => {
    world.tap(button);
    world.advance(500);
  };
  openPanel(P.COMMON_MINISTER_FILTER, { changeJob: Job.LEADER, changeUid: 7 });
  world.advance(500);
  // Somebody has joined.
  LegionData.inst.m_aryMember.push(member(9));
  GameEventManager.event(GameEventType.LEGION_MEMBER);
  expect(childAt<UiList>(viewOf(P.COMMON_MINISTER_FILTER), 'lis_player').numItems).toBe(2);
  press(childAt(rowOf(viewOf(P.COMMON_MINISTER_FILTER), 'lis_player', 0), 'btn_set'));
  const [question] = PanelManage.inst.getPanelById(P.COMMON_MESSAGEBOX)!.BoxShowMap.values();
  expect(sent).toEqual([]);
  press(question.com.getChild('butn_ok_ltx'));
  expect(sent).toEqual([[expect.any(Number), expect.objectContaining({ playerUid: 8, jobTitle: Job.LEADER })]]);
  expect(isShown(P.COMMON_MINISTER_FILTER)).toBe(true);
  LegionLogic.recvChangeJob({ playerUid: 8n, jobTitle: Job.LEADER, jobType: 0, jobSite: 1 });
  expect(isShown(P.COMMON_MINISTER_FILTER)).toBe(false);
});

it('nobody loses a seat that he was given while others were looked at', () => {
  const newest = member(9);
  Object.assign(LegionData.inst, { m_nOwnJob: Job.LEADER, m_aryMember: [member(8), newest] });
  openPanel(P.COMMON_MINISTER_FILTER, { changeJob: Job.DEPUTY, changeUid: 0, changeJobSite: 1 });
  world.advance(500);
  const isOpen = [Job.CAPTAIN, Job.DEPUTY].map((m_nJob) => {
    Object.assign(newest, { m_nJob, m_nJobSite: 1 });
    GameEventManager.event(GameEventType.LEGION_MEMBER);
    return isShown(P.COMMON_MINISTER_FILTER);
  });
  expect(isOpen).toEqual([true, false]);
});
