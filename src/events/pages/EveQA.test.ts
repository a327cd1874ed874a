/*
 * Checks which ranking the button of the quiz page requests. One quiz is put among the held
 * activities, its status is changed between clicks, and the codes of the requests that were sent
 * are compared in order.
 */
import { expect, it, vi } from 'vitest';
import { ActivityInfo, STATUS_RUNNING, STATUS_WAITING } from '../../activity/ActivityInfo';
import { ActivityQALogic } from '../../activity/quiz/ActivityQALogic';
import { activities } from '../../activity/heldActivities';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { FunctionManage } from '../../core/FunctionManage';
import { TemplateReader } from '../../core/TemplateReader';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import { Proto } from '../../proto/Proto';
import { CharData } from '../../player/CharData';
import { startPanels } from '../../ui/framework/testing/panels';
import '../register';
import { EveQA } from './EveQA';

const { ProtoQuest_QuestRankReq: NOW, ProtoActivity_ActivityGetRankLogReq: LAST } = Proto.API;

it('shows the last ranking until the next quiz begins', () => {
  startPanels();
  catchRequests();
  vi.spyOn(FunctionManage.inst, 'IsOpenEx').mockReturnValue(true);
  const define = TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_DEFINE).find(
    ({ type }) => type === ActivityDefineType.QA,
  )!;
  // The plan is found through the id of the definition, the same way in which the page finds the
  // id for the last ranking.
  const quiz = Object.assign(new ActivityInfo(), {
    activityId: 1,
    temActivityDefine: define,
    temActivityPlan: TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_PLAN).find(
      (plan) => plan.define === define.id,
    ),
    startTime: CharData.time + 60,
    endTime: CharData.time + 240,
  });
  activities.set(1, quiz);
  const page = new EveQA();
  page.onDisplay();
  // The page looks the quiz up at each click, so changing this object is enough; the clock and the
  // start time stay as they are.
  for (const status of [STATUS_WAITING, STATUS_RUNNING]) {
    Object.assign(quiz, { status });
    page.view.getChild('btn_rank').dispatch('click');
  }
  // The click must set the flag again by itself, or the request could be skipped.
  ActivityQALogic.rankChanged = false;
  page.view.getChild('btn_rank').dispatch('click');
  // The waiting quiz gives LAST, the running one NOW, and the click after the reset NOW again.
  expect(sent.map(([code]) => code)).toEqual([LAST, NOW, NOW]);
});
