import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { GameServer } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { Wire } from '../soak/Wire';
import { Game } from './Game';

let server: GameServer;

beforeEach(async () => {
  const own = await startServer();
  server = own;
  // After the pages have gone.
  onTestFinished(() => own.close());
});

const playing = (game: Game) => Promise.any([game.at('WMapScene'), game.at('HomeScene')]);
/** From the chosen server into the game. */
const goIn = async (game: Game) => {
  await expect.poll(async () => (await game.at('LoginMain/text_server_name')).text).toBe('Riverlands');
  await game.click('LoginMain/btn_goin');
  await playing(game);
};
const leave = async (game: Game) => {
  await game.gone('SCENE_JUMP_ANIM');
  await game.inPage('showPanel', 'PLAYER_HEAD', {});
  await game.click('PlayerHead/relogin');
};
const fill = async (game: Game, form: 'LoginMain' | 'Register', account: string) => {
  if (form === 'Register') await game.click('LoginMain/text_register');
  for (const [input, text] of [
    ['text_input_name', account],
    ['text_input_code', 'open sesame'],
  ]) {
    await game.click(`${form}/${input}`);
    await game.page.keyboard.press('Control+A');
    await game.page.keyboard.type(text);
  }
};
/** The browser's own words about a line that cannot be opened. */
const CLOSED = /WebSocket connection/;
const restart = 'Win_MessageBox/butn_ok_ltx';

test('the form says at once what it lacks and finds no account of a mistyped name; who registers one enters with it', async () => {
  let picturesCome = () => {};
  const slowLine = new Promise<void>((resolve) => (picturesCome = resolve));
  const game = await Game.open({
    gamePort: server.port,
    script: 'window.seen = true',
    prepare: (page) => page.route(/Common_atlas/, (route) => slowLine.then(() => route.continue())),
  });
  await game.click('LoginMain/btn_login');
  expect((await game.at('LoginMain/text_next')).text).toContain('enter an account');
  await fill(game, 'LoginMain', 'leandro');
  await game.page.keyboard.press('Enter');
  // The game behind the login is still on its way: the tap counts when it has come.
  await game.click('LoginMain/btn_goin');
  await game.at('LoginMain/text_wait');
  picturesCome();
  // The form is there again, with the reason and what was typed.
  expect((await game.at('LoginMain/text_next')).text).toContain('no account');
  expect(await game.inPage('find', 'Com_FloatText')).toBeNull();
  expect((await game.at('LoginMain/text_input_name')).text).toBe('leandro');

  await fill(game, 'Register', 'leandros');
  await game.click('Register/btn_right');
  await game.click('LoginMain/btn_change');
  await fill(game, 'LoginMain', 'leandros');
  await game.click('LoginMain/btn_login');
  await goIn(game);
});

test('an account that the game makes up is told before it is used, and is there whenever its owner comes back', async () => {
  const game = await Game.open({ gamePort: server.port });
  const make = async () => {
    await game.click('LoginMain/text_register');
    await game.click('Register/btn_left');
    const { text } = await game.at('Win_MessageBox/content');
    return text.match(/\d{8}|[A-Z]{8}/g)!;
  };
  const inForm = async () => [
    (await game.at('LoginMain/text_input_name')).text,
    (await game.at('LoginMain/text_input_code')).text,
  ];
  const made = await make();
  await game.click(restart);
  await goIn(game);
  expect(made.map(({ length }) => length)).toEqual([8, 8]);
  await game.page.reload();
  expect(await inForm()).toEqual(made);
  await game.click('LoginMain/btn_login');
  await goIn(game);
  await leave(game);
  expect(await inForm()).toEqual(made);

  // Somebody else has played meanwhile.
  await fill(game, 'Register', 'sister');
  await game.click('Register/btn_right');
  await game.page.reload();
  expect(await inForm()).toEqual(['sister', '']);
  await game.click('LoginMain/btn_other');
  expect(await inForm()).toEqual(made);

  // A phone discards the page while its owner writes both down elsewhere. His sister need not look for her name.
  const next = await make();
  await game.page.reload();
  expect(await inForm()).toEqual(['sister', '']);
  do await game.click('LoginMain/btn_other');
  while ((await inForm())[0] !== next[0]);
  await game.click('LoginMain/text_input_code');
  await game.page.keyboard.press('Control+A');
  await game.page.keyboard.type(next[1].toLowerCase());
  await game.click('LoginMain/btn_login');
  await goIn(game);
});

test('whoever is sent back to the login need not type his own password again, but who leaves must', async () => {
  const game = await Game.open({ gamePort: server.port });
  await fill(game, 'Register', 'livia');
  await game.click('Register/btn_right');
  await goIn(game);
  // The session is over.
  server.faults.refuse.set('ProtoPlayer_PlayerHeartbeatReq', 96);
  expect((await game.at('LoginMain/text_input_code')).text).toBe('open sesame');
  server.faults.clear();
  await game.click('LoginMain/btn_login');
  await goIn(game);
  await leave(game);
  expect((await game.at('LoginMain/text_input_name')).text).toBe('livia');
  expect((await game.at('LoginMain/text_input_code')).text).not.toBe('open sesame');
});

test('the browser finds name and password in one form, offers to keep them and fills them in; Tab leads from one to the other', async () => {
  const game = await Game.open({ gamePort: server.port });
  const { page } = game;
  await page.evaluate(() => {
    const offered: string[] = [];
    Object.assign(window, { offered });
    document.addEventListener('submit', ({ target }) =>
      offered.push([...new FormData(target as HTMLFormElement).entries()].join()),
    );
  });
  await game.click('LoginMain/text_register');
  // The first field of the page lies below the window.
  await page.keyboard.press('Tab');
  await page.keyboard.type('unseen');
  expect((await game.at('LoginMain/text_input_name')).text).toBe('');
  await game.click('Register/text_input_name');
  await page.keyboard.type('fabi');
  await page.keyboard.press('Tab');
  await page.keyboard.type('chosen');
  await page.keyboard.press('Shift+Tab');
  const keyboard = await page.context().newCDPSession(page);
  await keyboard.send('Input.imeSetComposition', { text: 'a', selectionStart: 1, selectionEnd: 1 });
  // It only ends a composition.
  await page.evaluate(() => {
    const enter = new KeyboardEvent('keydown', { key: 'Enter', keyCode: 229, bubbles: true });
    document.activeElement!.dispatchEvent(enter);
  });
  expect((await game.at('Register/text_next')).text).toBe('');
  // Phones compose every word, also the one before "Go".
  await page.keyboard.press('Enter');
  await game.click('LoginMain/btn_change');
  const filled = { username: 'fabio', 'current-password': 'kept' };
  await page.locator('[name=current-password]').waitFor({ state: 'attached' });
  // Scripts find the fields by their labels. A second login replaces the account of the first one.
  await page.getByLabel('Your account').fill('fabia');
  await page.getByLabel('Your password').fill('chosen');
  await page.getByLabel('Your account').fill('fabian');
  expect((await game.at('LoginMain/text_input_name')).text).toBe('fabian');
  await page.evaluate((kept) => {
    for (const [name, text] of Object.entries(kept)) {
      const field = document.querySelector<HTMLInputElement>(`[name=${name}]`)!;
      field.value = text;
      field.dispatchEvent(new Event('input'));
    }
  }, filled);
  await game.click('LoginMain/btn_login');
  expect(await page.evaluate('offered')).toEqual([
    'username,fabia,new-password,chosen',
    'username,fabio,current-password,kept',
  ]);
  // Nothing is left to be filled in.
  await expect.poll(() => page.locator('form').count()).toBe(0);
});

test('a suggested name gives way to what is typed, and what is composed is judged when it is done', async () => {
  const game = await Game.enter({ account: 'Mara', gamePort: server.port, width: 667, height: 375 });
  const { page } = game;
  await game.inPage('showPanel', 'GUIDE_INPUT_NAME', {});
  const inGame = async () => (await game.at('GuideInputName/text_input')).text;
  const inPage = () => page.evaluate(() => (document.activeElement as HTMLInputElement).value);
  await game.at('GuideInputName/text_input');
  await page.keyboard.type('Mara bert');
  expect([await inGame(), await inPage()]).toEqual(['Marabert', 'Marabert']);
  const keyboard = await page.context().newCDPSession(page);
  const compose = (text: string) =>
    keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await page.keyboard.press('Home');
  await compose('zhao yun');
  expect(await inPage()).toBe('zhao yunMarabert');
  await keyboard.send('Input.insertText', { text: '赵 云' });
  expect([await inGame(), await inPage()]).toEqual(['赵云Marabert', '赵云Marabert']);
  // Where he writes there is room for four more.
  await page.keyboard.insertText('😀😀😀😀😀');
  expect([await inGame(), await inPage()]).toEqual(['赵云😀😀😀😀Marabert', '赵云😀😀😀😀Marabert']);
});

test('a cut line is mended without leaving the scene', async () => {
  const game = await Game.open({ account: 'cut', gamePort: server.port, allowed: CLOSED });
  await playing(game);
  const login = vi.spyOn(server, 'login');
  server.faults.closed = true;
  server.cutAll();
  await game.at('Com_Onloading');
  expect(await game.inPage('find', 'Win_MessageBox')).toBeNull();
  // Slower than the game tries again.
  server.faults.delay = 6000;
  server.faults.closed = false;
  await game.gone('Com_Onloading');
  server.faults.clear();
  expect(login).toHaveBeenCalledOnce();
  expect(server.online).toBe(1);
  expect(await game.inPage('find', 'LoginScene')).toBeNull();
});

test('a second login of the account sends the first one away, with the reason', async () => {
  const first = await Game.open({ account: 'twice', gamePort: server.port });
  await playing(first);
  const second = await Game.open({ account: 'twice', gamePort: server.port });
  await playing(second);
  await first.at(restart);
  expect(server.online).toBe(1);
});

test('a device whose line is mended sends nobody away who has come since, and its owner can take over', async () => {
  const game = await Game.open({ account: 'forgotten', gamePort: server.port, allowed: CLOSED });
  await playing(game);
  server.faults.closed = true;
  server.cutAll();
  await game.at('Com_Onloading');
  server.faults.closed = false;
  const elsewhere = await Wire.login(server, 'forgotten');
  expect((await game.at('Win_MessageBox/content')).text).toContain('elsewhere');
  expect(elsewhere.isCut).toBe(false);
  await Promise.all([game.page.waitForEvent('load'), game.click(restart)]);
  await playing(game);
  await elsewhere.end();
});

test('a refused login says why and stays at the login', async () => {
  server.faults.refuse.set('ProtoPlayer_PlayerLoginReq', 5);
  const game = await Game.open({ account: 'refused', gamePort: server.port });
  expect((await game.at('Com_FloatText/title')).text).toContain('maintenance');
  expect(await game.inPage('find', 'LoginScene')).not.toBeNull();
});

test('a line that is cut while the first scene opens starts the game again', async () => {
  // The answers that the scene waits for never come.
  server.faults.drop.add('ProtoPlayer_PlayerGetActivateBuildingSkinsReq');
  const dropped = vi.spyOn(server.faults.drop, 'has');
  const game = await Game.open({ account: 'halfway', gamePort: server.port, allowed: CLOSED });
  await expect.poll(() => dropped.mock.calls.flat()).toContain('ProtoPlayer_PlayerGetActivateBuildingSkinsReq');
  server.cutAll();
  server.faults.clear();
  await Promise.all([game.page.waitForEvent('load'), game.click(restart)]);
  await playing(game);
});
