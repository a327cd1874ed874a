import { existsSync, readFileSync } from 'node:fs';
import type { GameServer } from '../../server/core/GameServer';
import { ManageBasis } from '../../src/core/ManageBasis';
import { startHeadless } from '../../src/engine/testing/headless';
import { openSocket } from '../../src/engine/testing/openSocket';
import { serverList } from '../../tools/hostServices';

const FRAME = 33;

/** The whole game without a browser, as fast as the machine can: its frames take no time, and the server's clock goes with them. */
export async function startClient(server: GameServer, account: string) {
  const world = startHeadless();
  const { platform } = world;
  platform.time = server.now * 1000;
  Object.assign(platform, {
    openSocket,
    files: (url: string) => {
      const file = `build/${url.split('?')[0]}`;
      return existsSync(file) ? readFileSync(file) : null;
    },
    // Nobody looks at them.
    loadPicture: () => Promise.resolve({ width: 256, height: 256, resource: null }),
  });
  Object.assign(globalThis, {
    RERazo: {},
    isQfWebGame: true,
    serverList: serverList(server.port, '127.0.0.1'),
    serverListReaday: 1,
    notice: [],
    autoSid: 1,
    getUidAndtoken: () => `${account}||secret||0||0`,
    testPayment: () => {},
  });
  const { Main } = await import('../../src/app/Main');
  new Main();
  return {
    click: world.click,
    drag: world.drag,
    /** Before the server closes: what it tells of a lost line would come when the test is over. */
    leave: () => ManageBasis.GameSocket.disConnect(),
    /** Lets time pass, and answers come. */
    async wait(ms: number): Promise<void> {
      for (let left = ms; left > 0; left -= FRAME) {
        world.frame(FRAME);
        await new Promise((resolve) => setImmediate(resolve));
      }
      server.clockOffset += platform.time / 1000 - server.now;
    },
  };
}
