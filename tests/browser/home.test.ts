import { REFUSED } from '../../src/proto/errorNumbers';
import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, FOOD, GOLD, LEVEL } from '../../server/player/attributes';
import { landsOf, researchOf } from '../../server/home/city';
import { skinsOf } from '../../server/home/skins';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import type { Player } from '../../server/core/Player';
import { bagOf, countInBag } from '../../server/player/rewards';
import { Store } from '../../server/core/Store';
import { Game, type GameOptions } from './Game';
import { dataFolder } from '../../server/testing/dataFolder';
import { whileRefused } from './whileRefused';

const HALL = 1;
const ACADEMY = 2;
const TAX_OFFICE = 4;
const HOURGLASS = 30118;
const HOURGLASS_SECONDS = 300;
const FOREMAN = 30140;
const AUTUMN = 30151;
const CROPS = 10101;
const PLOT = 24;
const FARM = 14;
const FIRST_FARM = 23;
/**
 * Players of this level log in to their own city. At some other levels, missions could close the windows that the test
 * opens.
 */
const LEVEL_WITHOUT_MISSIONS = 42;

/** Enough of all resources that buildings cost. If one were missing, windows with offers would open. */
const ENOUGH_RESOURCES = Object.fromEntries([10002, FOOD, 10004, 10005, 10006].map((id) => [id, 40_000]));

/** Logs in a player who starts in his own city. */
async function startInCity(account: string, options: GameOptions = {}, prepare: (player: Player) => void = () => {}) {
  const data = dataFolder();
  const store = new Store(data);
  const savedPlayer = store.login(account, 'secret', WEDNESDAY)!;
  Object.assign(attributesOf(savedPlayer), { [LEVEL]: LEVEL_WITHOUT_MISSIONS, ...ENOUGH_RESOURCES });
  prepare(savedPlayer);
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  const game = await Game.open({ account, gamePort: server.port, ...options });
  await waitForCity(game);
  const player = () => [...server.everyone][0].player!;
  return { server, game, player, land: (id: number) => landsOf(player())[id] };
}

/** Taps a queue of builders or scholars. The queues may be folded up behind a hammer button. */
async function tapQueue(game: Game, slot: number): Promise<void> {
  const queue = `gro_build_queue/build_item_text${slot}`;
  if (!(await game.inPage('find', queue))) await game.click('gro_build_queue/btn_buildHammer');
  await game.click(queue);
}

async function waitForCity(game: Game): Promise<void> {
  await game.at('HomeScene');
  await game.gone('SCENE_JUMP_ANIM');
}

test('builders lead to the hall; its upgrade ends early for free, by hourglass or for gold', async () => {
  const { server, game, player, land } = await startInCity('builder');
  await tapQueue(game, 0);
  await game.click('HOME_MAP/btn_fun2');
  await game.click('BUILD_UPLEVEL_DLG/btn_uplevel');
  await expect.poll(() => land(HALL).end).toBeGreaterThan(0);
  await game.click('BUILD_UPLEVEL_CD_WND/btn_time_free');
  await expect.poll(() => land(HALL)).toMatchObject({ level: 2, end: 0 });

  // Start a long upgrade, which must still run after the page has been reloaded.
  const end = Math.floor(server.now) + 3000;
  Object.assign(land(HALL), { end, queue: 1 });
  const gold = countInBag(player(), GOLD);
  await game.page.reload();
  await waitForCity(game);
  await tapQueue(game, 0);
  await game.click(`BUILD_UPLEVEL_CD_WND/item_${HOURGLASS}/btn_OK1`);
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => [land(HALL).end, countInBag(player(), GOLD)]).toEqual([end - HOURGLASS_SECONDS, gold - 5]);
  await game.click('BUILD_UPLEVEL_CD_WND/btn_time_free');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => land(HALL)).toMatchObject({ level: 3, end: 0 });
  expect(countInBag(player(), GOLD)).toBeLessThan(gold - 5);
  await game.gone('BUILD_UPLEVEL_CD_WND');
});

test('scholars lead to the academy; research ends while the player is on the world map', async () => {
  const { server, game, player } = await startInCity('scholar', { width: 667, height: 375 });
  const research = () => researchOf(player())[CROPS];
  await tapQueue(game, 2);
  await game.click('HOME_MAP/btn_fun10');
  await game.click(`TECH_DLG/tech_${CROPS}`);
  await game.click('TECH_UPLEVEL_WND/btn_ok');
  await expect.poll(research).toMatchObject({ level: 0, queue: 1 });
  await game.click('TECH_UPLEVEL_WND/btn_close');
  await game.click('TECH_DLG/btn_close');
  await game.click('gro_menu_down/ChangeScene');
  await game.click('gro_menu_down/btn_rightmovecz');
  await game.arrive();
  server.clockOffset += research().end - server.now;
  await expect.poll(research).toMatchObject({ level: 1, end: 0 });
  await game.click('gro_menu_down/ChangeScene');
  await game.click('gro_menu_down/btn_rightmovenc');
  await waitForCity(game);
  await expect.poll(async () => (await game.at('build_item_text2/text_des')).text).toBe('Research idle');
});

test('a farm is built on a free plot and harvested; what ends while disconnected appears after the reconnect', async () => {
  const { server, game, player, land } = await startInCity('farmer', { allowed: /WebSocket/ }, (savedPlayer) => {
    landsOf(savedPlayer)[HALL].level = 2;
  });
  const state = `HOME_MAP/NAME_BUILD_STATE_${PLOT}`;
  await game.click(`HOME_MAP/NAME_BUILD_${PLOT}`);
  await game.click(`BUILD_CREATE_LIST_WND/building_${FARM}`);

  // The server refuses the first request to build. The window must still be usable afterwards.
  const build = () => game.click('BUILD_UPLEVEL_DLG/btn_uplevel');
  await whileRefused(server, 'ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', REFUSED, build);
  await game.at('COMMON_PROMPT_TEXT');
  expect(land(PLOT)).toBeUndefined();
  await build();
  await expect.poll(() => land(PLOT)).toMatchObject({ build: FARM, level: 0, queue: 1 });
  // The building would finish by itself within ten seconds, before the test taps the free button.
  land(PLOT).end += 100;
  await game.click(`${state}/btn_upLevelFree`);
  await expect.poll(() => land(PLOT)).toMatchObject({ level: 1, end: 0 });

  // When the farm is finished, the game shows the buttons of the next building that the idle builders can upgrade.
  await game.click('HOME_MAP/btn_fun2');
  await game.click('BUILD_UPLEVEL_DLG/btn_uplevel');
  await game.click('BUILD_UPLEVEL_CD_WND/btn_close');
  await game.at(`HOME_MAP/NAME_BUILD_STATE_${ACADEMY}/comUplevelBar`);
  server.faults.closed = true;
  server.cutAll();
  const now = Math.floor(server.now);
  land(ACADEMY).end = now - 1;
  land(PLOT).harvested = now - 1000;
  server.faults.closed = false;
  await game.gone(`HOME_MAP/NAME_BUILD_STATE_${ACADEMY}/comUplevelBar`);
  expect(land(ACADEMY)).toMatchObject({ level: 2, end: 0 });
  const food = countInBag(player(), FOOD);
  await game.click(`${state}/bar_harvest`);
  await expect.poll(() => countInBag(player(), FOOD)).toBeGreaterThan(food);
  await game.gone(`${state}/bar_harvest`);
});

test('a double tap on a speed-up uses the only item and no gold', async () => {
  const { game, player, land } = await startInCity('hasty', {}, (savedPlayer) => {
    bagOf(savedPlayer)[HOURGLASS] = 1;
    Object.assign(landsOf(savedPlayer)[HALL], { end: WEDNESDAY + 3000, queue: 1 });
  });
  const { end } = land(HALL);
  const gold = countInBag(player(), GOLD);
  await tapQueue(game, 0);
  await game.finger.tapFast(await game.ready(`BUILD_UPLEVEL_CD_WND/item_${HOURGLASS}/btn_OK`), 2);
  await expect.poll(() => land(HALL).end).toBe(end - HOURGLASS_SECONDS);
  await game.page.waitForTimeout(500);
  expect([land(HALL).end, countInBag(player(), GOLD), bagOf(player())[HOURGLASS]]).toEqual([
    end - HOURGLASS_SECONDS,
    gold,
    undefined,
  ]);
});

test('the city changes its appearance, the tax office collects for free, and a foreman continues to build', async () => {
  const { game, player } = await startInCity('mayor', { width: 844, height: 390 }, (savedPlayer) => {
    Object.assign(bagOf(savedPlayer), { [FOREMAN]: 1, [AUTUMN]: 1 });
  });
  await game.click(`HOME_MAP/NAME_BUILD_${HALL}`);
  await game.click('HOME_MAP/btn_fun10');
  await game.click(`CHANGE_SKIN_DLG/skin_${AUTUMN}`);
  await game.click('CHANGE_SKIN_DLG/btn_skin');
  await expect.poll(() => skinsOf(player()).active).toContain(AUTUMN);
  await game.click('CHANGE_SKIN_DLG/btn_skin');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => skinsOf(player()).worn).toBe(AUTUMN);
  await game.gone('CHANGE_SKIN_DLG');
  await waitForCity(game);
  await game.at(`HOME_MAP/NAME_BUILD_${HALL}`);

  await game.page.mouse.move(300, 150);
  await game.page.mouse.down();
  await game.page.mouse.move(600, 150, { steps: 5 });
  await game.page.mouse.up();
  await game.click(`HOME_MAP/NAME_BUILD_${TAX_OFFICE}`);
  await game.click('HOME_MAP/btn_fun10');
  const food = countInBag(player(), FOOD);
  await game.click('TAXES_DLG/com_item_0/btn_ok');
  await expect.poll(() => countInBag(player(), FOOD)).toBeGreaterThan(food);
  await game.click('TAXES_DLG/btn_close');

  await game.click('gro_build_queue/btn_result');
  await game.click('BUILD_AUTO_CREATE_RESULT/btn_items');
  await game.click(`BUILD_AUTO_CREATE_RESULT/item_${FOREMAN}`);
  await expect.poll(() => Object.values(landsOf(player())).some(({ end }) => end)).toBe(true);
  await game.click('BUILD_AUTO_CREATE_RESULT/btn_close');
});

test('trees in front of a building do not take its taps', async () => {
  const { game } = await startInCity('forester', { script: 'window.seen = true' });
  // Pictures react to taps only after they have loaded.
  await game.inPage('draw');
  await game.page.waitForTimeout(4000);
  const { x, y } = await game.at(`HOME_MAP/NAME_BUILD_${FIRST_FARM}/ground`);
  await game.finger.tap({ x: x - 60, y });
  await game.at('HOME_MAP/btn_fun2', 10_000);
});
