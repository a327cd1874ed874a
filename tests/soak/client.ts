import { existsSync, readFileSync } from 'node:fs';
import type { PointData } from 'pixi.js';
import type { GameServer } from '../../server/core/GameServer';
import { ManageBasis } from '../../src/core/ManageBasis';
import { MessageBoxID } from '../../src/core/MessageBoxID';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { SceneType } from '../../src/core/SceneType';
import { stage } from '../../src/engine/Stage';
import { startHeadless } from '../../src/engine/testing/headless';
import { openSocket } from '../../src/engine/testing/openSocket';
import { LoginLogic } from '../../src/net/LoginLogic';
import { MessageBox } from '../../src/ui/widgets/MessageBox';
import { serverList } from '../../tools/hostServices';
import { slip } from '../slip';
import { ALL_HABITS, type Habit, playWith } from '../strangers/server';

const FRAME = 33;
/** That of a small phone: nowhere does a finger slip farther. */
const SMALL_PHONE = '667x375';
const FINGER = 1;
/** Frames that pass in a tap. */
const FEWEST = 2;

const nextRound = () => new Promise<void>((resolve) => setImmediate(resolve));

/**
 * The whole game without a browser, as fast as the machine can: its frames take no time, and the server's clock goes with them.
 * Where several play, each frame waits for what `frameEnds` says.
 */
export async function startClient(
  server: Pick<GameServer, 'port' | 'now' | 'clockOffset'>,
  account: string,
  screen = SMALL_PHONE,
  frameEnds = nextRound,
) {
  const [width, height] = screen.split('x').map(Number);
  const world = startHeadless(width, height);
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
  // HABITS=all, or some of them as "late+twice": the server is not like ours.
  const { HABITS } = process.env;
  if (HABITS) playWith(HABITS === 'all' ? ALL_HABITS : (HABITS.split('+') as Habit[]));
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
  /** Lets time pass, and answers come. */
  async function wait(ms: number): Promise<void> {
    for (let left = ms; left > 0; left -= FRAME) {
      world.frame(FRAME);
      await frameEnds();
    }
    server.clockOffset += platform.time / 1000 - server.now;
  }
  return {
    wait,
    /** Until the player is in the game. On a busy machine his first login may take too long. */
    async enter(): Promise<void> {
      do {
        await wait(100);
        if (MessageBox.IsShowByPopupID(MessageBoxID.COM_GAMESOCKET_ERROR)) {
          ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_MESSAGEBOX);
          LoginLogic.sendLoginMsg();
        }
        // Files and code come in their own time.
        await new Promise((resolve) => setTimeout(resolve, 5));
      } while ((ManageBasis.SceneManage?.CurrSceneID ?? SceneType.LOGIN) === SceneType.LOGIN);
    },
    drag: world.drag,
    /** As a finger does it; a fast one lifts at once. */
    async tap({ x, y }: PointData, random: () => number, isFast = false): Promise<void> {
      const { input, pixel } = stage;
      const way = slip(random);
      const frames = isFast ? FEWEST : Math.round(way.held / FRAME);
      const place = (part: number) => [x + part * way.x * pixel, y + part * way.y * pixel] as const;
      input.pointerDown(FINGER, x, y);
      for (let frame = 1; frame <= frames; frame++) {
        await wait(FRAME);
        input.pointerMove(FINGER, ...place(frame / frames));
      }
      input.pointerUp(FINGER, ...place(1));
    },
    /** Before the server closes: what it tells of a lost line would come when the test is over. */
    leave: () => ManageBasis.GameSocket.disConnect(),
  };
}
