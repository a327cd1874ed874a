import { WebSocket } from 'ws';
import { attributesOf, POWER } from '../../server/player/attributes';
import { cityById } from '../../server/cities/cities';
import { beginWar } from '../../server/cities/cityWars';
import type { GameServer } from '../../server/core/GameServer';
import { decode } from '../../src/proto/codec';
import { encodeRequest, Proto } from '../../src/proto/Proto';
import { Side } from '../../src/worldmap/cityRules';
import { withGame } from './openGame';
import { logInAs } from '../../server/testing/logInAs';

const CITY = 1;
/** Enough for three full battle lines and a hundred waiting groups. */
const GROUPS_PER_SIDE = 115;
const IDLE_GROUPS = 30;
const WATCHERS = 100;
const WATCHED_MS = 8000;
const FRAMES = 120;

/** Starts a city war in which both sides send more groups than the battle lines can hold. */
function startWar(server: GameServer): void {
  const city = cityById(server, CITY)!;
  const player = logInAs(server, 'marshal');
  attributesOf(player)[POWER] = 1e4;
  city.garrison = 0;
  for (const side of [Side.ATTACK, Side.DEFENCE])
    for (let i = 0; i < GROUPS_PER_SIDE; i++) city.troops.push({ player: player.uid, group: 0, side, power: 1e4 });
  beginWar(server, city, 0);
}

/** A connection that records when it receives each duel of the war. */
class Watcher {
  readonly steps = new Map<string, number>();
  private constructor(readonly socket: WebSocket) {}

  static async enter(port: number, name: string): Promise<Watcher> {
    const socket = new WebSocket(`ws://127.0.0.1:${port}`);
    const watcher = new Watcher(socket);
    await new Promise((resolve) => socket.once('open', resolve));
    const login = { passport: name, password: 'x' };
    socket.send(encodeRequest('ProtoPlayer_PlayerLoginReq', login, { sequence: 1, token: '' }));
    await new Promise<void>((resolve) => {
      socket.on('message', (data: Buffer) => {
        const { header, response } = decode('Proto.Message', data);
        if (header!.code === Proto.API.ProtoCityWar_CityWarBroadBattleShowReq)
          watcher.steps.set(String(response!.body!.value), performance.now());
        if (header!.code !== Proto.API.ProtoPlayer_PlayerLoginReq) return;
        const { token } = decode('ProtoPlayer.PlayerLoginResp', response!.body!.value);
        socket.send(encodeRequest('ProtoCityWar_CityWarEnterReq', { cityId: CITY }, { sequence: 2, token }));
        resolve();
      });
    });
    return watcher;
  }
}

async function connectWatchers(port: number): Promise<Watcher[]> {
  const watchers: Watcher[] = [];
  for (let i = 0; i < WATCHERS; i++) watchers.push(await Watcher.enter(port, `watcher${i}`));
  return watchers;
}

async function measureSpread(watchers: Watcher[]): Promise<string> {
  for (const { steps } of watchers) steps.clear();
  await new Promise((resolve) => setTimeout(resolve, WATCHED_MS));
  const delays: number[] = [];
  // Only duels that all watchers have received are compared: the last ones may still be on their way to some watchers.
  for (const step of watchers[0].steps.keys()) {
    const times = watchers.flatMap(({ steps }) => steps.get(step) ?? []);
    if (times.length === WATCHERS) delays.push(Math.max(...times) - Math.min(...times));
  }
  for (const { socket } of watchers) socket.terminate();
  return `${WATCHERS} watchers get each of ${delays.length} steps within ${Math.max(...delays).toFixed(1)} ms of each other`;
}

export const run = (): Promise<string[]> =>
  withGame(async ({ call, server }) => {
    startWar(server);
    // The battle lines fill while the watchers log in.
    const [{ drawn, waiting }, watchers] = await Promise.all([
      call<{ drawn: number; waiting: number }>('war', 'open', CITY, IDLE_GROUPS),
      connectWatchers(server.port),
    ]);
    const script = await call<number>('frames', 'undrawn', FRAMES);
    return [
      `a war with ${drawn} groups on its lines, ${IDLE_GROUPS} idle ones and ${waiting} waiting takes ${script.toFixed(2)} ms of script a frame besides the renderer`,
      await measureSpread(watchers),
    ];
  });
