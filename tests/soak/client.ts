import { existsSync, readFileSync } from 'node:fs';
import type { PointData } from 'pixi.js';
import type { GameServer } from '../../server/core/GameServer';
import { ManageBasis } from '../../src/core/ManageBasis';
import { MessageBoxID } from '../../src/core/MessageBoxID';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { SceneType } from '../../src/core/SceneType';
import { stage } from '../../src/engine/Stage';
import { report } from '../../src/engine/report';
import { startHeadless } from '../../src/engine/testing/headless';
import { openSocket } from '../../src/engine/testing/openSocket';
import { LoginLogic } from '../../src/net/LoginLogic';
import { MessageBox } from '../../src/ui/widgets/MessageBox';
import { serverList } from '../../tools/hostServices';
import { slip } from '../slip';
import { ALL_HABITS, type Habit, playWith } from '../strangers/server';

const FRAME_MS = 33;
/** The screen of a small phone, on which a finger slips farthest. */
const SMALL_PHONE = '667x375';
const FINGER = 1;
/** Number of frames between pressing and lifting the finger in the fastest tap. */
const FEWEST_FRAMES = 2;

/** Milliseconds of real time. On a busy machine a login takes half a minute. */
const LONGEST_LOGIN_MS = 240_000;

const nextRound = () => new Promise<void>((resolve) => setImmediate(resolve));

/**
 * Starts the whole game without a browser. The game runs as fast as the machine allows, since frames take no real time,
 * and the clock of the server follows. If several clients play together, each frame waits for `frameEnds`.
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
    // Nothing is drawn, so every picture is replaced by an empty one of 256 x 256 pixels.
    loadPicture: (url: string) => {
      if (!existsSync(`build/${url.split('?')[0]}`)) report(`there is no picture ${url}`);
      return Promise.resolve({ width: 256, height: 256, resource: null });
    },
  });
  // The environment variable HABITS makes the server behave like servers of other operators, as described in
  // tests/strangers/server.ts. "all" means all habits, "late+twice" only these two.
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
  /** Runs frames for this game time and lets answers arrive. */
  async function wait(ms: number): Promise<void> {
    for (let left = ms; left > 0; left -= FRAME_MS) {
      world.frame(FRAME_MS);
      await frameEnds();
    }
    server.clockOffset += platform.time / 1000 - server.now;
  }
  return {
    wait,
    /** Waits until the player is in the game. On a busy machine the first login may time out and is repeated. */
    async enter(): Promise<void> {
      const end = Date.now() + LONGEST_LOGIN_MS;
      do {
        if (Date.now() > end) throw new Error('the player could not log in; the reason may be printed above');
        await wait(100);
        if (MessageBox.IsShowByPopupID(MessageBoxID.COM_GAMESOCKET_ERROR)) {
          ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_MESSAGEBOX);
          LoginLogic.sendLoginMsg();
        }
        // Files and code load in real time, not in game time.
        await new Promise((resolve) => setTimeout(resolve, 5));
      } while ((ManageBasis.SceneManage?.CurrSceneID ?? SceneType.LOGIN) === SceneType.LOGIN);
    },
    drag: world.drag,
    /** Taps like a finger, which slips and needs some time. A fast tap ends as soon as possible. */
    async tap({ x, y }: PointData, random: () => number, isFast = false): Promise<void> {
      const { input, pixel } = stage;
      const way = slip(random);
      const frames = isFast ? FEWEST_FRAMES : Math.round(way.held / FRAME_MS);
      const place = (part: number) => [x + part * way.x * pixel, y + part * way.y * pixel] as const;
      input.pointerDown(FINGER, x, y);
      for (let frame = 1; frame <= frames; frame++) {
        await wait(FRAME_MS);
        input.pointerMove(FINGER, ...place(frame / frames));
      }
      input.pointerUp(FINGER, ...place(1));
    },
    /**
     * Disconnects. Call this before the server closes: otherwise the client reports a lost connection after the test
     * has ended.
     */
    leave: () => ManageBasis.GameSocket.disConnect(),
  };
}
