/*
 * Plays two logins in one client against a real server: the first meets a closed server, the
 * second replaces the account while the game runs. The steps share one server and one client, and
 * each step waits for a visible state before the next begins. The player ids of both logins are
 * compared at the end.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import type { GameServer } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { startClient } from '../../tests/soak/client';
import { targetsIn } from '../../tests/soak/targetsIn';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { SceneType } from '../core/SceneType';
import { root } from '../engine/ui/UiRoot';

const CLOSED = 4;
const OPEN = 1;

let server: GameServer;
let client: Awaited<ReturnType<typeof startClient>>;

beforeAll(async () => {
  for (const level of ['debug', 'info', 'log', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
  hostPage.getSdkStatus = () => 1;
  server = await startServer();
  client = await startClient(server, 'anna');
  // Vitest runs the returned function after the tests; the client leaves before its server closes.
  return () => {
    client.leave();
    return server.close();
  };
});

async function until(seen: () => unknown): Promise<void> {
  while (!seen()) {
    await client.wait(100);
    // Files and replies need real time to arrive; `client.wait` advances only the game's time.
    await new Promise((resolve) => setTimeout(resolve, 1));
  }
}
/**
 * If several targets share the name, the last one in the list is used.
 */
const find = (name: string) => targetsIn(root).findLast(({ object }) => object.name === name);
async function press(name: string): Promise<void> {
  await until(() => find(name));
  // Waits half a second before the tap, as a player would who has to notice the button first.
  await client.wait(500);
  await client.tap(find(name)!, () => 0);
}
const inGame = () => ManageBasis.SceneManage?.CurrSceneID !== SceneType.LOGIN && ManageBasis.CharData?.playerUid;

it('an automatic login waits for a server under maintenance, and later uses the account that the channel names', async () => {
  const [entry] = hostPage.serverList;
  entry.status = CLOSED;
  // The button appears while the server is still closed, and only then is the server opened.
  await until(() => find('btn_goin'));
  entry.status = OPEN;
  await press('btn_goin');
  await until(inGame);
  const anna = ManageBasis.CharData.playerUid;

  const berta = 'berta||secret||0||0';
  // The page names the new account before `loginSuccess` reports it, so both sources agree.
  Object.assign(hostPage, { autoSid: 0, getUidAndtoken: () => berta });
  ManageBasis.SdkProcess.loginSuccess(berta);
  // Without this wait, the last `until(inGame)` could be satisfied by the first account's session.
  await until(() => !inGame());
  await press('btn_change');
  await press('btn_start');
  await press('btn_goin');
  await until(inGame);
  expect(ManageBasis.CharData.playerUid).not.toBe(anna);
});
