import { expect, it } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import { isShown, loadPanelCode, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { ActivityInfo } from '../ActivityInfo';
import { activities } from '../heldActivities';
import '../register';
import { ActivityHolidayGameLogic as Game, CardState, IN_TIME } from './ActivityHolidayGameLogic';

const PAIRS = 46;
const PANEL = PanelManageIdx.ACTIVITY_HOLIDAY_GAME_CARD;

it('lets whoever is finding pairs finish when the festival ends', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  const plan = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_PLAN, PAIRS)!;
  const define = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, plan.define)!;
  activities.set(
    PAIRS,
    Object.assign(new ActivityInfo(), {
      activityId: PAIRS,
      status: 1,
      temActivityPlan: plan,
      temActivityDefine: define,
      mapOtherInfo: { tempId: 1, every: 0, perfect: 0, refTime: 1 },
    }),
  );
  openPanel(PANEL, { tab: PAIRS });
  const { cards } = Game.HolidayCardGameInfo!;
  const find = (pairOf: number) => {
    for (const { pos } of cards.filter(({ heroId }) => heroId === pairOf)) {
      rowOf(viewOf(PANEL), 'lst_card', pos - 1).dispatch('click');
      world.advance(3000);
    }
  };
  const [last, ...others] = new Set(cards.map(({ heroId }) => heroId));
  for (const hero of others) find(hero);
  expect(cards.filter(({ status }) => status !== CardState.GONE)).toHaveLength(2);
  activities.delete(PAIRS);
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId: PAIRS }]);
  world.advance(100);
  expect(isShown(PANEL)).toBe(true);
  find(last);
  expect(sent.at(-1)?.[1]).toEqual({ activityId: PAIRS, awardId: IN_TIME });
  expect(isShown(PANEL)).toBe(false);
});
