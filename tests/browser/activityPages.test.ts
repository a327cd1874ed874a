import { expect, onTestFinished, test } from 'vitest';
import { attributes, GOLD, LEVEL } from '../../server/attributes';
import { startServer } from '../../server/main';
import { DAY } from '../../src/core/day';
import { Game } from './Game';

const SIGN_IN = 7;
const REWARDS = 'COMMON_OBTAIN_DIALOG';
const MISSED = 'tab_1413';

test('a player signs in, gets back for gold what he has missed, and takes what he has reached', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'courtier', gamePort: server.port });
  const player = [...server.everyone][0].player!;
  const calls = () =>
    game.page.evaluate(`ActivityLogic.isShowRedDot(ActivityLogic.inst.getDataByPlanID(${SIGN_IN}).activityId)`);
  /** The first press shows all that still appears. */
  const confirm = async () => {
    await game.at(REWARDS);
    while (await game.inPage('find', REWARDS)) await game.click(`${REWARDS}/btn_confirm`, 2000).catch(() => {});
  };

  await game.click('gro_menu_up/welfare');
  await expect.poll(calls).toBe(true);
  await game.click('WELFARE/day_1');
  await confirm();
  await expect.poll(calls).toBe(false);
  await game.click('WELFARE/btn_close');

  attributes(player)[LEVEL] = 5;
  server.clockOffset += DAY;
  await game.page.reload();
  await game.arrive();
  const { player: back } = [...server.everyone].at(-1)!;
  const gold = attributes(back!)[GOLD];
  await game.click('gro_menu_up/welfare');
  await game.click(`WELFARE/${MISSED}`);
  await game.click('WELFARE/missed_30200/btn_all');
  await confirm();
  expect(attributes(back!)[GOLD]).toBeLessThan(gold);
  await game.click('WELFARE/btn_close');

  await game.click('gro_menu_up/activity');
  await game.click('ACTIVITY/row_1/btn_ok');
  await confirm();
});
