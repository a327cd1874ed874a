import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { GameServer } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { TestConnection } from '../soak/TestConnection';
import { Game } from './Game';

let server: GameServer;

beforeEach(async () => {
  const started = await startServer();
  server = started;
  // `onTestFinished` runs its callbacks in reverse order. The server is registered before the test opens its pages, so
  // it closes after them.
  onTestFinished(() => started.close());
});

const waitForScene = (game: Game) => Promise.any([game.at('WMapScene'), game.at('HomeScene')]);
/** Enters the chosen server from the login form. */
const enterServer = async (game: Game) => {
  await expect.poll(async () => (await game.at('LoginMain/text_server_name')).text).toBe('Riverlands');
  await game.click('LoginMain/btn_goin');
  await waitForScene(game);
};
const logOut = async (game: Game) => {
  await game.gone('SCENE_JUMP_ANIM');
  await game.inPage('showPanel', 'PLAYER_HEAD', {});
  await game.click('PlayerHead/relogin');
};
const fillForm = async (game: Game, form: 'LoginMain' | 'Register', account: string) => {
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
/** The browser prints this error for a connection that cannot be opened. */
const CONNECTION_ERROR = /WebSocket connection/;
const MESSAGE_OK = 'Win_MessageBox/butn_ok_ltx';

test('the login form reports missing input and unknown accounts at once, and a registered account can enter', async () => {
  let releasePictures = () => {};
  const picturesReleased = new Promise<void>((resolve) => (releasePictures = resolve));
  const game = await Game.open({
    gamePort: server.port,
    script: 'window.seen = true',
    prepare: (page) => page.route(/Common_atlas/, (route) => picturesReleased.then(() => route.continue())),
  });
  await game.click('LoginMain/btn_login');
  expect((await game.at('LoginMain/text_next')).text).toContain('enter an account');
  await fillForm(game, 'LoginMain', 'leandro');
  await game.page.keyboard.press('Enter');
  await game.page.locator('[name=username]').waitFor({ state: 'detached' });
  expect(await game.inPage('find', 'LoginMain/text_wait'), 'the first Enter only submits the form').toBeNull();
  // The second one enters the server. The UI packages that are needed for this are still loading, so the game waits for
  // them.
  await game.page.keyboard.press('Enter');
  await game.at('LoginMain/text_wait');
  releasePictures();
  // The login form opens again. It shows why the login was refused, and still contains the typed name.
  expect((await game.at('LoginMain/text_next')).text).toContain('no account');
  expect(await game.inPage('find', 'Com_FloatText')).toBeNull();
  expect((await game.at('LoginMain/text_input_name')).text).toBe('leandro');

  await fillForm(game, 'Register', 'leandros');
  await game.click('Register/btn_right');
  await game.click('LoginMain/btn_change');
  await fillForm(game, 'LoginMain', 'leandros');
  await game.click('LoginMain/btn_login');
  // While the list of servers covers the page, Enter does nothing. Otherwise it would disable the button for a moment.
  await game.click('LoginMain/btn_detail');
  await game.at('ServerList');
  await game.page.keyboard.press('Enter');
  expect((await game.at('LoginMain/btn_goin')).enabled).toBe(true);
  await game.click('ServerList/btn_close');
  await enterServer(game);
});

test('the game shows the name and password of a generated account before using it, and offers the account again later', async () => {
  const game = await Game.open({ gamePort: server.port });
  const createGuest = async () => {
    await game.click('LoginMain/text_register');
    await game.click('Register/btn_left');
    const { text } = await game.at('Win_MessageBox/content');
    return text.match(/\d{8}|[A-Z]{8}/g)!;
  };
  const formValues = async () => [
    (await game.at('LoginMain/text_input_name')).text,
    (await game.at('LoginMain/text_input_code')).text,
  ];
  const guest = await createGuest();
  await game.click(MESSAGE_OK);
  await enterServer(game);
  expect(guest.map(({ length }) => length)).toEqual([8, 8]);
  await game.page.reload();
  expect(await formValues()).toEqual(guest);
  await game.click('LoginMain/btn_login');
  await enterServer(game);
  await logOut(game);
  expect(await formValues()).toEqual(guest);

  // Another player registers on the same device.
  await fillForm(game, 'Register', 'sister');
  await game.click('Register/btn_right');
  await game.page.reload();
  expect(await formValues()).toEqual(['sister', '']);
  await game.click('LoginMain/btn_other');
  expect(await formValues()).toEqual(guest);

  // The page is discarded while the player writes down name and password, before he confirms the account. The form
  // still has the last account that was used.
  const secondGuest = await createGuest();
  await game.page.reload();
  expect(await formValues()).toEqual(['sister', '']);
  do await game.click('LoginMain/btn_other');
  while ((await formValues())[0] !== secondGuest[0]);
  await game.click('LoginMain/text_input_code');
  await game.page.keyboard.press('Control+A');
  await game.page.keyboard.type(secondGuest[1].toLowerCase());
  await game.click('LoginMain/btn_login');
  await enterServer(game);
});

test('a player returned to the login keeps his password in the form, but one who logs out must type it again', async () => {
  const game = await Game.open({ gamePort: server.port });
  await fillForm(game, 'Register', 'livia');
  await game.click('Register/btn_right');
  await enterServer(game);
  // Refusal 96: the session has expired.
  server.faults.refuse.set('ProtoPlayer_PlayerHeartbeatReq', 96);
  expect((await game.at('LoginMain/text_input_code')).text).toBe('open sesame');
  server.faults.clear();
  await game.click('LoginMain/btn_login');
  await enterServer(game);
  await logOut(game);
  expect((await game.at('LoginMain/text_input_name')).text).toBe('livia');
  expect((await game.at('LoginMain/text_input_code')).text).not.toBe('open sesame');
});

test('password managers find name and password in one form, save them and fill them in; Tab moves between the fields', async () => {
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
  // The login form behind this window has text fields too. The Tab key must not move into them.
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
  // This Enter only confirms a word in an input method, such as one for Chinese. So it must not submit the form.
  await page.evaluate(() => {
    const enter = new KeyboardEvent('keydown', { key: 'Enter', keyCode: 229, bubbles: true });
    document.activeElement!.dispatchEvent(enter);
  });
  expect((await game.at('Register/text_next')).text).toBe('');
  // Phones treat every word as such an unconfirmed word, also the last one. So the Enter of their "Go" key must submit
  // the form anyway.
  await page.keyboard.press('Enter');
  await game.click('LoginMain/btn_change');
  const savedLogin = { username: 'fabio', 'current-password': 'kept' };
  await page.locator('[name=current-password]').waitFor({ state: 'attached' });
  // Scripts, such as those of password managers, find the text fields by their labels. A name that is filled in later
  // replaces the first one.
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
  }, savedLogin);
  await game.click('LoginMain/btn_login');
  expect(await page.evaluate('offered')).toEqual([
    'username,fabia,new-password,chosen',
    'username,fabio,current-password,kept',
  ]);
  // After the login no form is left that a password manager could fill in.
  await expect.poll(() => page.locator('form').count()).toBe(0);
});

test('a newcomer can start by keyboard alone, and scripts can click fields and buttons by their names', async () => {
  const game = await Game.open({ gamePort: server.port });
  const { page } = game;
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const pressByKey = async (name: string) => {
    await button(name).waitFor();
    while (!(await button(name).evaluate((element) => element === document.activeElement)))
      await page.keyboard.press('Tab');
    await page.keyboard.press('Enter');
  };
  for (const name of ['New account', 'Make one for me', 'Confirm', 'Enter']) await pressByKey(name);
  await waitForScene(game);
  expect(await page.locator('button').count()).toBe(0);
  await logOut(game);
  await button('New account').click();
  await page.getByLabel('Choose a name').click();
  await page.keyboard.type('robot');
  await page.getByLabel('Choose a password').click();
  await page.keyboard.type('open sesame');
  await button('Register').click();
  await button('Enter').click();
  await waitForScene(game);
  expect([...server.everyone].map(({ player }) => player!.record.account)).toEqual(['robot']);
});

test('typing replaces the suggested name, and composed characters are checked when the composition ends', async () => {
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
  // Four more characters fit into the field.
  await page.keyboard.insertText('😀😀😀😀😀');
  expect([await inGame(), await inPage()]).toEqual(['赵云😀😀😀😀Marabert', '赵云😀😀😀😀Marabert']);
});

test('a lost connection is restored without leaving the scene', async () => {
  const game = await Game.open({ account: 'cut', gamePort: server.port, allowed: CONNECTION_ERROR });
  await waitForScene(game);
  const login = vi.spyOn(server, 'login');
  server.faults.closed = true;
  server.cutAll();
  await game.at('Com_Onloading');
  expect(await game.inPage('find', 'Win_MessageBox')).toBeNull();
  // The reply takes longer than the client's pause between two attempts to reconnect. The client must still log in
  // only once.
  server.faults.delay = 6000;
  server.faults.closed = false;
  await game.gone('Com_Onloading');
  server.faults.clear();
  expect(login).toHaveBeenCalledOnce();
  expect(server.online).toBe(1);
  expect(await game.inPage('find', 'LoginScene')).toBeNull();
});

test('a second login of the same account disconnects the first with the reason', async () => {
  const first = await Game.open({ account: 'twice', gamePort: server.port });
  await waitForScene(first);
  const second = await Game.open({ account: 'twice', gamePort: server.port });
  await waitForScene(second);
  await first.at(MESSAGE_OK);
  expect(server.online).toBe(1);
});

test('a device that reconnects does not disconnect a later login, and its player can take the account back', async () => {
  const game = await Game.open({ account: 'forgotten', gamePort: server.port, allowed: CONNECTION_ERROR });
  await waitForScene(game);
  server.faults.closed = true;
  server.cutAll();
  await game.at('Com_Onloading');
  server.faults.closed = false;
  const otherDevice = await TestConnection.login(server, 'forgotten');
  expect((await game.at('Win_MessageBox/content')).text).toContain('elsewhere');
  expect(otherDevice.isClosed).toBe(false);
  await Promise.all([game.page.waitForEvent('load'), game.click(MESSAGE_OK)]);
  await waitForScene(game);
  await otherDevice.waitUntilClosed();
});

test('a refused login shows the reason and stays at the login', async () => {
  server.faults.refuse.set('ProtoPlayer_PlayerLoginReq', 5);
  const game = await Game.open({ account: 'refused', gamePort: server.port });
  expect((await game.at('Com_FloatText/title')).text).toContain('maintenance');
  expect(await game.inPage('find', 'LoginScene')).not.toBeNull();
});

test('a connection lost while the first scene opens restarts the game', async () => {
  // The first scene waits for a reply that never arrives.
  server.faults.drop.add('ProtoPlayer_PlayerGetActivateBuildingSkinsReq');
  const dropped = vi.spyOn(server.faults.drop, 'has');
  const game = await Game.open({ account: 'halfway', gamePort: server.port, allowed: CONNECTION_ERROR });
  await expect.poll(() => dropped.mock.calls.flat()).toContain('ProtoPlayer_PlayerGetActivateBuildingSkinsReq');
  server.cutAll();
  server.faults.clear();
  await Promise.all([game.page.waitForEvent('load'), game.click(MESSAGE_OK)]);
  await waitForScene(game);
});
