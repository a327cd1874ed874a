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
import { withoutOffers } from './withoutOffers';
import { dataFolder } from '../../server/testing/dataFolder';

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
const BUILD = 'ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq';
/** Whoever has it logs in at home, and no mission closes his windows. */
const AT_HOME = 42;

/** Of all that buildings cost: who lacks something gets offers. */
const PLENTY = Object.fromEntries([10002, FOOD, 10004, 10005, 10006].map((id) => [id, 40_000]));

/** A lord who stands in his city, with no offer over what is tapped. */
async function city(account: string, options: GameOptions = {}, prepare: (player: Player) => void = () => {}) {
  const data = dataFolder();
  const store = new Store(data);
  const lord = store.login(account, 'secret', WEDNESDAY)!;
  Object.assign(attributesOf(lord), { [LEVEL]: AT_HOME, ...PLENTY });
  withoutOffers(lord);
  prepare(lord);
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  const game = await Game.open({ account, gamePort: server.port, ...options });
  await arrive(game);
  const player = () => [...server.everyone][0].player!;
  return { server, game, player, land: (id: number) => landsOf(player())[id] };
}

/** The queues of builders and scholars stand behind a hammer. */
async function pressQueue(game: Game, slot: number): Promise<void> {
  const queue = `gro_build_queue/build_item_text${slot}`;
  if (!(await game.inPage('find', queue))) await game.click('gro_build_queue/btn_buildHammer');
  await game.click(queue);
}

async function arrive(game: Game): Promise<void> {
  await game.at('HomeScene');
  await game.gone('SCENE_JUMP_ANIM');
}

test('builders are led to the hall, end its upgrade for nothing, and work faster for gold', async () => {
  const { server, game, player, land } = await city('builder');
  await pressQueue(game, 0);
  await game.click('HOME_MAP/btn_fun2');
  await game.click('BUILD_UPLEVEL_DLG/btn_uplevel');
  await expect.poll(() => land(HALL).end).toBeGreaterThan(0);
  await game.click('BUILD_UPLEVEL_CD_WND/btn_time_free');
  await expect.poll(() => land(HALL)).toMatchObject({ level: 2, end: 0 });

  // One that takes long, found again after a new login.
  const end = Math.floor(server.now) + 3000;
  Object.assign(land(HALL), { end, queue: 1 });
  const gold = countInBag(player(), GOLD);
  await game.page.reload();
  await arrive(game);
  await pressQueue(game, 0);
  await game.click(`BUILD_UPLEVEL_CD_WND/item_${HOURGLASS}/btn_OK1`);
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => [land(HALL).end, countInBag(player(), GOLD)]).toEqual([end - HOURGLASS_SECONDS, gold - 5]);
  await game.click('BUILD_UPLEVEL_CD_WND/btn_time_free');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  await expect.poll(() => land(HALL)).toMatchObject({ level: 3, end: 0 });
  expect(countInBag(player(), GOLD)).toBeLessThan(gold - 5);
  await game.gone('BUILD_UPLEVEL_CD_WND');
});

test('scholars are led to the academy; what they research ends while the player is elsewhere', async () => {
  const { server, game, player } = await city('scholar', { width: 667, height: 375 });
  const research = () => researchOf(player())[CROPS];
  await pressQueue(game, 2);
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
  await arrive(game);
  await expect.poll(async () => (await game.at('build_item_text2/text_des')).text).toBe('Research idle');
});

test('a farm is built on a free plot and harvested; what ends while the line is cut shows afterwards', async () => {
  const { server, game, player, land } = await city('farmer', { allowed: /WebSocket/ }, (lord) => {
    landsOf(lord)[HALL].level = 2;
  });
  const state = `HOME_MAP/NAME_BUILD_STATE_${PLOT}`;
  await game.click(`HOME_MAP/NAME_BUILD_${PLOT}`);
  await game.click(`BUILD_CREATE_LIST_WND/building_${FARM}`);

  // A refusal changes nothing, and the dialog stays of use.
  server.faults.refuse.set(BUILD, 3);
  await game.click('BUILD_UPLEVEL_DLG/btn_uplevel');
  await game.at('COMMON_PROMPT_TEXT');
  expect(land(PLOT)).toBeUndefined();
  server.faults.clear();
  await game.click('BUILD_UPLEVEL_DLG/btn_uplevel');
  await expect.poll(() => land(PLOT)).toMatchObject({ build: FARM, level: 0, queue: 1 });
  // Done by itself within ten seconds, there would be nothing left to end.
  land(PLOT).end += 100;
  await game.click(`${state}/btn_upLevelFree`);
  await expect.poll(() => land(PLOT)).toMatchObject({ level: 1, end: 0 });

  // The builders ask for more to do.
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

test('a double tap on a speed-up uses the one item and no gold', async () => {
  const { game, player, land } = await city('hasty', {}, (lord) => {
    bagOf(lord)[HOURGLASS] = 1;
    Object.assign(landsOf(lord)[HALL], { end: WEDNESDAY + 3000, queue: 1 });
  });
  const { end } = land(HALL);
  const gold = countInBag(player(), GOLD);
  await pressQueue(game, 0);
  await game.finger.tapFast(await game.at(`BUILD_UPLEVEL_CD_WND/item_${HOURGLASS}/btn_OK`), 2);
  await expect.poll(() => land(HALL).end).toBe(end - HOURGLASS_SECONDS);
  await game.page.waitForTimeout(500);
  expect([land(HALL).end, countInBag(player(), GOLD), bagOf(player())[HOURGLASS]]).toEqual([
    end - HOURGLASS_SECONDS,
    gold,
    undefined,
  ]);
});

test('the city gets another look, the tax office levies for nothing, and a foreman goes on building', async () => {
  const { game, player } = await city('mayor', { width: 844, height: 390 }, (lord) => {
    Object.assign(bagOf(lord), { [FOREMAN]: 1, [AUTUMN]: 1 });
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
  await arrive(game);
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

test('the trees in front of a building leave its ground to it', async () => {
  const { game } = await city('forester', { script: 'window.seen = true' });
  // Pictures take taps only once they are there.
  await game.inPage('draw');
  await game.page.waitForTimeout(4000);
  const { x, y } = await game.at(`HOME_MAP/NAME_BUILD_${FIRST_FARM}/ground`);
  await game.finger.tap({ x: x - 60, y });
  await game.at('HOME_MAP/btn_fun2', 10_000);
});
