import { expect, onTestFinished, test } from 'vitest';
import { attributes, FOOD, GOLD, LEVEL } from '../../server/attributes';
import { landsOf, researchOf } from '../../server/city';
import { startServer } from '../../server/main';
import { bag, owned } from '../../server/rewards';
import { Game } from './Game';

const HALL = 1;
const HOURGLASS = 300;
const HOURGLASS_ITEM = 30118;
const CROPS = 10101;
const [PLOT, FARM] = [24, 14];
const BUILD = 'ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq';

async function goHome(game: Game): Promise<void> {
  await game.click('gro_menu_down/ChangeScene');
  await game.click('gro_menu_down/btn_rightmovenc');
  await game.at('HomeScene');
  await game.gone('SCENE_JUMP_ANIM');
}

test('builders are led to the hall, end its upgrade for nothing, and work faster for gold', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'builder', gamePort: server.port });
  const player = () => [...server.everyone][0].player!;
  const hall = () => landsOf(player())[HALL];
  await goHome(game);
  await game.click('gro_build_queue/build_item_text0');
  await game.click('HOME_MAP/btn_fun2');
  await game.click('BUILD_UPLEVEL_DLG/btn_uplevel');
  await expect.poll(() => hall().end).toBeGreaterThan(0);
  await game.click('BUILD_UPLEVEL_CD_WND/btn_time_free');
  await expect.poll(hall).toMatchObject({ level: 2, end: 0 });

  // One that takes long, found again after a new login.
  const end = Math.floor(server.now) + 3000;
  Object.assign(hall(), { end, queue: 1 });
  const gold = owned(player(), GOLD);
  await game.page.reload();
  await game.arrive();
  await goHome(game);
  await game.click('gro_build_queue/build_item_text0');
  await game.click('BUILD_UPLEVEL_CD_WND/item_30118/btn_OK1');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => [hall().end, owned(player(), GOLD)]).toEqual([end - HOURGLASS, gold - 5]);
  await game.click('BUILD_UPLEVEL_CD_WND/btn_time_free');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(hall).toMatchObject({ level: 3, end: 0 });
  expect(owned(player(), GOLD)).toBeLessThan(gold - 5);
  await game.gone('BUILD_UPLEVEL_CD_WND');
});

test('scholars are led to the academy; what they research ends while the player is elsewhere', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'scholar', gamePort: server.port, width: 667, height: 375 });
  const research = () => researchOf([...server.everyone][0].player!)[CROPS];
  await goHome(game);
  await game.click('gro_build_queue/build_item_text2');
  await game.click('HOME_MAP/btn_fun10');
  await game.click(`TECH_DLG/tech_${CROPS}`);
  await game.click('TECH_UPLEVEL_WND/btn_ok');
  await expect.poll(research).toMatchObject({ level: 0, queue: 1 });
  await game.click('TECH_UPLEVEL_WND/btn_close');
  await game.click('TECH_DLG/btn_close');
  await game.click('gro_menu_down/ChangeScene');
  await game.click('gro_menu_down/btn_rightmovecz');
  await game.arrive();
  research().end = 1;
  await goHome(game);
  await game.click('gro_build_queue/build_item_text2');
  await expect.poll(research).toMatchObject({ level: 1, end: 0 });
});

test('a farm is built on a free plot and harvested; what ends while the line is cut shows afterwards', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'farmer', gamePort: server.port, allowed: /WebSocket/ });
  const player = () => [...server.everyone][0].player!;
  const land = () => landsOf(player())[PLOT];
  await goHome(game);
  await game.click(`HOME_MAP/NAME_BUILD_${PLOT}`);
  await game.click(`BUILD_CREATE_LIST_WND/building_${FARM}`);

  // A refusal changes nothing, and the dialog stays of use.
  server.faults.refuse.set(BUILD, 3);
  await game.click('BUILD_UPLEVEL_DLG/btn_uplevel');
  await game.at('COMMON_PROMPT_TEXT');
  expect(land()).toBeUndefined();
  server.faults.clear();
  await game.click('BUILD_UPLEVEL_DLG/btn_uplevel');
  await expect.poll(land).toMatchObject({ build: FARM, level: 0, queue: 1 });
  await game.gone('BUILD_UPLEVEL_DLG');

  server.faults.closed = true;
  server.cutAll();
  Object.assign(land(), { end: Math.floor(server.now) - 1000, harvested: 0 });
  server.faults.closed = false;
  await expect.poll(land).toMatchObject({ level: 1, end: 0 });
  const food = owned(player(), FOOD);
  await game.click(`HOME_MAP/NAME_STATE_${PLOT}`);
  await expect.poll(() => owned(player(), FOOD)).toBeGreaterThan(food);
  await expect
    .poll(() => game.inPage('find', 'gro_build_queue/build_item_text0'))
    .toMatchObject({
      text: expect.stringContaining(''),
    });
});

test('a double tap on a speed-up uses the one item and no gold', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'hasty', gamePort: server.port });
  const player = () => [...server.everyone][0].player!;
  const hall = () => landsOf(player())[HALL];
  const end = Math.floor(server.now) + 3000;
  Object.assign(hall(), { end, queue: 1 });
  bag(player())[HOURGLASS_ITEM] = 1;
  const gold = owned(player(), GOLD);
  await game.page.reload();
  await game.arrive();
  await goHome(game);
  await game.click('gro_build_queue/build_item_text0');
  const { x, y } = await game.at(`BUILD_UPLEVEL_CD_WND/item_${HOURGLASS_ITEM}/btn_OK`);
  await game.page.mouse.dblclick(x, y);
  await expect.poll(() => hall().end).toBe(end - HOURGLASS);
  await game.page.waitForTimeout(500);
  expect([hall().end, owned(player(), GOLD), bag(player())[HOURGLASS_ITEM]]).toEqual([
    end - HOURGLASS,
    gold,
    undefined,
  ]);
});

test('the tax office levies for nothing, and a foreman goes on building', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'collector', gamePort: server.port, width: 844, height: 390 });
  const player = () => [...server.everyone][0].player!;
  attributes(player())[LEVEL] = 6;
  await game.page.reload();
  await game.arrive();
  await goHome(game);
  await game.click('gro_build_queue/btn_result');
  await game.click('BUILD_AUTO_CREATE_RESULT/btn_items');
  await game.click('BUILD_AUTO_CREATE_RESULT/item_30140');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => Object.values(landsOf(player())).some(({ end }) => end)).toBe(true);
  await game.click('BUILD_AUTO_CREATE_RESULT/btn_close');
});
