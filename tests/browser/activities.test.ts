import { expect, onTestFinished, test } from 'vitest';
import { startedByHand } from '../../server/core/byHand';
import { startServer } from '../../server/main';
import { Game } from './Game';

const MARKET = 22;
const STAR_HUNT = 29;

test('an activity begins while the player is online, and an exchange shows the received items', async () => {
  const server = await startServer();
  startedByHand(server)[STAR_HUNT] = server.now + 120;
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'trader', gamePort: server.port });
  await game.at('MAIN_INTERFACE');
  await game.gone('SCENE_JUMP_ANIM');
  const evaluate = (question: string) => game.page.evaluate(question);
  const hunt = `ActivityLogic.inst.getDataByPlanID(${STAR_HUNT})`;
  const state = () => evaluate(`[${hunt}.status, ActivityLogic.inst.isStart(${hunt}.activityId)]`);

  expect(await state()).toEqual([0, false]);
  server.clockOffset += 130;
  await expect.poll(state).toEqual([1, true]);

  await evaluate(`sendExchangeReq(ActivityLogic.inst.getDataByPlanID(${MARKET}).activityId, 3, 2)`);
  await game.at('COMMON_OBTAIN_DIALOG');
  expect(await evaluate(`ActivityLogic.inst.getDataByPlanID(${MARKET}).mapItem.get(3).leftNum`)).toBe(0);
});
