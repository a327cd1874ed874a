import { WebSocket } from 'ws';
import { decode } from '../../src/proto/codec';
import { encodeRequest, requestName, type RequestName } from '../../src/proto/Proto';

const LOGIN = 'ProtoPlayer_PlayerLoginReq';
const HEARTBEAT = 'ProtoPlayer_PlayerHeartbeatReq';
/** Milliseconds in which a client asks for all that a login makes it ask. */
const SETTLED = 20_000;
/** Milliseconds after which a client gives its line up, as `GameSocket` does. */
const PATIENCE = 15_000;
/** Seconds. */
const LONGEST = 120;

/** In which all of them were when the server ended. */
export const SESSION = '0'.repeat(36);

/** Milliseconds after its login, and what a client asks then. */
type Asked = [after: number, name: RequestName, body: object | null];

/** What a real client asks when its line was cut and is mended. */
async function askedOnReturn(level: number): Promise<Asked[]> {
  const { startServer } = await import('../../server/main');
  const { richPlayer } = await import('../soak/richPlayer');
  const { startClient } = await import('../soak/client');
  const { ManageBasis } = await import('../../src/core/ManageBasis');
  const { timer } = await import('../../src/engine/Timers');
  const server = await startServer();
  richPlayer(server, 'someone', level);
  const client = await startClient(server, 'someone');
  await client.enter();
  await client.wait(SETTLED);
  const asked: Asked[] = [];
  const { GameSocket } = ManageBasis;
  const { sendMsg } = GameSocket;
  let came = 0;
  GameSocket.sendMsg = (code, body, ...rest) => {
    const name = requestName(code)!;
    if (name === LOGIN) came = timer.now;
    if (name !== HEARTBEAT) asked.push([timer.now - came, name, body ?? null]);
    return sendMsg.call(GameSocket, code, body, ...rest);
  };
  server.cutAll();
  await client.wait(SETTLED);
  client.leave();
  await server.close();
  return asked.slice(asked.findIndex(([, name]) => name === LOGIN));
}

/** A player whose line has died with the server: his client asks for everything anew, and begins again when an answer takes too long. */
class Returning {
  /** Seconds until he was in, and until he knew all; 0 before. */
  isIn = 0;
  knowsAll = 0;
  lines = 0;
  private readonly began = performance.now();
  /** When it was asked, by number. */
  private readonly open = new Map<number, number>();
  private readonly timers: NodeJS.Timeout[] = [];
  private socket!: WebSocket;
  private token = '';
  private sequence = 0;
  private left = 0;

  constructor(
    private readonly port: number,
    private readonly account: object,
    private readonly asked: readonly Asked[],
  ) {
    this.connect();
  }

  leave(): void {
    this.timers.splice(0).forEach(clearTimeout);
    this.socket.removeAllListeners('close').terminate();
  }

  private connect(): void {
    this.lines++;
    this.isIn = 0;
    this.left = this.asked.length;
    this.open.clear();
    this.socket = new WebSocket(`ws://127.0.0.1:${this.port}`);
    this.socket.on('open', () => this.ask(LOGIN, { ...this.asked[0][2], ...this.account }));
    this.socket.on('message', (data: Buffer) => this.receive(data));
    this.socket.on('error', () => {});
    this.socket.on('close', () => this.beginAgain());
    this.timers.push(setInterval(() => this.look(), 1000));
  }

  private beginAgain(): void {
    this.leave();
    this.connect();
  }

  private look(): void {
    const late = performance.now() - PATIENCE;
    if ([...this.open.values()].some((at) => at < late)) this.beginAgain();
  }

  private ask(name: RequestName, body: object | null): void {
    const sequence = ++this.sequence;
    this.open.set(sequence, performance.now());
    this.socket.send(encodeRequest(name, body as never, { sequence, token: this.token, session: SESSION }));
  }

  private receive(data: Buffer): void {
    const { header, response } = decode('Proto.Message', data);
    if (!this.open.delete(header!.answered)) return;
    const seconds = (performance.now() - this.began) / 1000;
    if (requestName(header!.code) === LOGIN) {
      this.isIn = seconds;
      this.token = decode('ProtoPlayer.PlayerLoginResp', response!.body!.value).token;
      for (const [after, name, body] of this.asked.slice(1))
        this.timers.push(setTimeout(() => this.ask(name, body), after));
    }
    if (!--this.left) this.knowsAll = seconds;
  }
}

/** All of them come at once, as after a restart; answers how many are in, and when. */
export async function comeBack(port: number, accounts: readonly object[], level: number): Promise<string> {
  const { log, info, debug, warn, error } = console;
  const quiet = () => {};
  Object.assign(console, { log: quiet, info: quiet, debug: quiet, warn: quiet, error: quiet });
  const asked = await askedOnReturn(level);
  Object.assign(console, { log, info, debug, warn, error });
  const all = accounts.map((account) => new Returning(port, account, asked));
  for (let second = 0; second < LONGEST && !all.every(({ knowsAll }) => knowsAll); second++)
    await new Promise((resolve) => setTimeout(resolve, 1000));
  for (const one of all) one.leave();
  const times = (of: 'isIn' | 'knowsAll') => all.flatMap((one) => one[of] || []).sort((a, b) => a - b);
  const inGame = times('isIn');
  const [half, last, end] = [inGame[inGame.length >> 1], inGame.at(-1), times('knowsAll').at(-1)];
  const lines = all.reduce((sum, one) => sum + one.lines, 0);
  return [
    `${inGame.length} of ${all.length} players are in when all come at once: half of them after ${half?.toFixed(1)} s, the last after ${last?.toFixed(1)} s`,
    `${times('knowsAll').length} have all of the ${asked.length} answers that a client asks for, the last after ${end?.toFixed(1)} s; ${lines - all.length} lines were given up`,
  ].join('\n  ');
}
