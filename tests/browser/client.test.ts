import { beforeEach, expect, onTestFinished, test } from 'vitest';
import type { GameServer } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import type { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { REFUSED } from '../../src/proto/errorNumbers';
import { Game } from './Game';

let server: GameServer;

beforeEach(async () => {
  const started = await startServer();
  server = started;
  // `onTestFinished` runs its callbacks in reverse order. The server is registered before the test opens its pages, so
  // it closes after them.
  onTestFinished(() => started.close());
});

const MESSAGE_OK = 'Win_MessageBox/butn_ok_ltx';
/** Opens a panel by its id, as features do. */
const showPanel = (game: Game, panel: keyof typeof PanelManageIdx, record = {}) =>
  game.inPage('showPanel', panel, record);
const waitForMap = async (game: Game) => {
  await game.at('WMapScene');
  await game.gone('SCENE_JUMP_ANIM');
};

test('the host page installs newer files first, and the game starts with them', async () => {
  const game = await Game.open({
    gamePort: server.port,
    script: `
      resURL = 'archives/'; resVer = [3, 1, 2]; applied = [];
      updateByZip = (url, progress, end) => { applied.push(/\\d+/.exec(url)[0]); progress('downloading', 1, 2, 3.7); setTimeout(() => end('/store/' + applied.at(-1) + '.zip'), 20); };`,
  });
  await game.at('LoginScene');
  expect(await game.page.evaluate('applied')).toEqual(['1', '2', '3']);
});

test.each(['**/data/template.zip*', '**/Common.fui*'])(
  'without %s the game shows an error, and starts again when that is tapped',
  async (file) => {
    const game = await Game.open({
      gamePort: server.port,
      allowed: /404|Failed to load|does not load/,
      prepare: (page) => page.route(file, (route) => route.fulfill({ status: 404 })),
    });
    await game.at('start_failure');
    await game.page.unroute(file);
    await Promise.all([game.page.waitForEvent('load'), game.click('start_failure')]);
    await game.at('LoginScene');
  },
);

test('on a phone held upright the game is turned by 90 degrees, with its buttons and fields', async () => {
  const script = 'matchMedia = (query) => ({ matches: query === "(pointer: coarse)" })';
  const game = await Game.open({ gamePort: server.port, width: 390, height: 844, script });
  await game.click('LoginMain/text_register');
  await game.click('Register/text_input_name');
  await game.page.keyboard.type('Upright');
  expect(await game.inPage('find', 'Register/text_input_name')).toMatchObject({ text: 'Upright' });
});

test("a text field stays visible above the phone's keyboard, also when the phone is turned", async () => {
  const script = 'matchMedia = (query) => ({ matches: query === "(pointer: coarse)" })';
  const game = await Game.open({ gamePort: server.port, width: 667, height: 375, script });
  const { page } = game;
  const picture = async () => {
    const { x, y, width, height } = (await page.locator('canvas').boundingBox())!;
    return [x, y, width, height];
  };
  /**
   * Tag name of the page element at the place where the game shows the text field: "INPUT" while the field is visible.
   * Undefined if the place is outside of the page.
   */
  const isSeen = async () => {
    const { x, y } = await game.at('LoginMain/text_input_code');
    return page.evaluate(([x, y]) => document.elementFromPoint(x, y)?.tagName, [x, y]);
  };
  await game.click('LoginMain/text_input_code');
  for (const [width, height, whole] of [
    [667, 185, 375],
    [375, 367, 667],
    [667, 185, 375],
  ]) {
    await page.setViewportSize({ width, height });
    await expect.poll(async () => (await picture()).slice(2)).toEqual([width, whole]);
    await expect.poll(isSeen).toBe('INPUT');
  }
  await page.keyboard.type('secret');
  await page.mouse.click(5, 5);
  await page.setViewportSize({ width: 667, height: 375 });
  await expect.poll(picture).toEqual([0, 0, 667, 375]);
  expect(await game.at('LoginMain/text_input_code')).toMatchObject({ text: 'secret' });
  // No text field has the focus now. So the smaller window cannot be caused by an on-screen keyboard, and the picture
  // must become smaller too.
  await page.setViewportSize({ width: 667, height: 300 });
  await expect.poll(picture).toEqual([0, 0, 667, 300]);
});

test('a refused request does not stop the login; panels open, cover each other and close', async () => {
  server.faults.refuse.set('ProtoPlayer_PlayerGetActivateBuildingSkinsReq', REFUSED);
  const game = await Game.open({ account: 'windows', gamePort: server.port });
  await waitForMap(game);
  await showPanel(game, 'COMMON_MESSAGEBOX', { content: 'First?' });
  await game.at(MESSAGE_OK);
  await game.page.setViewportSize({ width: 900, height: 600 });
  await game.click(MESSAGE_OK);
  await game.gone(MESSAGE_OK);
  await showPanel(game, 'COMMON_DESCRIPTIONWINDOW', { content: 'Help' });
  await game.ready('COMMON_DESCRIPTIONWINDOW');
  await game.finger.tap({ x: 5, y: 5 });
  await game.gone('COMMON_DESCRIPTIONWINDOW');
  await showPanel(game, 'CHAT_WND');
  await game.click('CHAT_WND/text_input');
  await game.page.keyboard.type('Hello');
  await game.page.mouse.click(890, 300);
  expect(await game.at('CHAT_WND/text_input'), 'a tap beside ends the writing').toMatchObject({ text: 'Hello' });
  const tapBeside = async () => {
    await game.page.mouse.click(890, 300);
    return game.inPage('find', 'CHAT_WND');
  };
  await expect.poll(tapBeside).toBeNull();
});

test('a package that cannot be loaded is reported once, and the next panel opens', async () => {
  const game = await Game.open({ account: 'broken', gamePort: server.port, allowed: /404|Failed to load/ });
  await waitForMap(game);
  await game.page.route(/\/Item(_atlas|\.fui)/, (route) => route.fulfill({ status: 404 }));
  await showPanel(game, 'COMMON_ITEM_ACCESSPOPUP', { itemID: 10003 });
  await game.click(MESSAGE_OK);
  await game.gone(MESSAGE_OK);
  await showPanel(game, 'COMMON_DESCRIPTIONWINDOW', { content: 'Help' });
  await game.at('COMMON_DESCRIPTIONWINDOW');
  expect(await game.inPage('find', 'COMMON_ONLOADING')).toBeNull();
});

test('a window whose code does not load reports that, and opens once the connection is better', async () => {
  const game = await Game.open({
    account: 'stalled',
    gamePort: server.port,
    allowed: /does not load/,
    // Makes the game's timers run ten times as fast, so that it soon gives up a request without a reply.
    script: 'const { setInterval: every } = window; window.setInterval = (look, ms) => every(look, ms / 10)',
  });
  await waitForMap(game);
  await game.page.route(/\.js$/, () => {});
  await showPanel(game, 'SHOP_DLG', {});
  await game.click(MESSAGE_OK);
  await game.page.unroute(/\.js$/);
  await showPanel(game, 'SHOP_DLG', {});
  await game.at('SHOP_DLG');
});
