import { WebSocket } from 'ws';
import { decode } from '../../src/proto/codec';
import { encodeRequest, requestName, type RequestName } from '../../src/proto/Proto';

const LOGIN = 'ProtoPlayer_PlayerLoginReq';
const HEARTBEAT = 'ProtoPlayer_PlayerHeartbeatReq';
/** Time in which a client sends all requests that follow a login. */
const REQUESTS_AFTER_LOGIN_MS = 20_000;
/** Time after which a client closes a silent connection, as `GameSocket` does. */
const CLIENT_TIMEOUT_MS = 15_000;
const LONGEST_TEST_SECONDS = 120;

/** Id of the session that all players had when the server stopped. */
export const SESSION = '0'.repeat(36);

/** A request of the client, with the milliseconds since the login. */
type TimedRequest = [after: number, name: RequestName, body: object | null];

/** The requests that a real client sends after it has reconnected. */
async function requestsAfterReconnect(level: number): Promise<TimedRequest[]> {
  const { startServer } = await import('../../server/main');
  const { richPlayer } = await import('../soak/richPlayer');
  const { startClient } = await import('../soak/client');
  const { ManageBasis } = await import('../../src/core/ManageBasis');
  const { timer } = await import('../../src/engine/Timers');
  const server = await startServer();
  richPlayer(server, 'someone', level);
  const client = await startClient(server, 'someone');
  await client.enter();
  await client.wait(REQUESTS_AFTER_LOGIN_MS);
  const asked: TimedRequest[] = [];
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
  await client.wait(REQUESTS_AFTER_LOGIN_MS);
  client.leave();
  await server.close();
  return asked.slice(asked.findIndex(([, name]) => name === LOGIN));
}

/**
 * A player who has lost the connection because the server stopped. The client repeats all requests, and reconnects if
 * a reply takes too long.
 */
class ReturningPlayer {
  /** Seconds until the player has logged in again, and until all answers have arrived. 0 until then. */
  loggedInAfter = 0;
  completeAfter = 0;
  connections = 0;
  private readonly began = performance.now();
  /** The time at which each unanswered request was sent, by its sequence number. */
  private readonly pending = new Map<number, number>();
  private readonly timers: NodeJS.Timeout[] = [];
  private socket!: WebSocket;
  private token = '';
  private sequence = 0;
  private unanswered = 0;

  constructor(
    private readonly port: number,
    private readonly account: object,
    private readonly asked: readonly TimedRequest[],
  ) {
    this.connect();
  }

  leave(): void {
    this.timers.splice(0).forEach(clearTimeout);
    this.socket.removeAllListeners('close').terminate();
  }

  private connect(): void {
    this.connections++;
    this.loggedInAfter = 0;
    this.unanswered = this.asked.length;
    this.pending.clear();
    this.socket = new WebSocket(`ws://127.0.0.1:${this.port}`);
    this.socket.on('open', () => this.send(LOGIN, { ...this.asked[0][2], ...this.account }));
    this.socket.on('message', (data: Buffer) => this.receive(data));
    this.socket.on('error', () => {});
    this.socket.on('close', () => this.reconnect());
    this.timers.push(setInterval(() => this.checkTimeouts(), 1000));
  }

  private reconnect(): void {
    this.leave();
    this.connect();
  }

  private checkTimeouts(): void {
    const late = performance.now() - CLIENT_TIMEOUT_MS;
    if ([...this.pending.values()].some((at) => at < late)) this.reconnect();
  }

  private send(name: RequestName, body: object | null): void {
    const sequence = ++this.sequence;
    this.pending.set(sequence, performance.now());
    this.socket.send(encodeRequest(name, body as never, { sequence, token: this.token, session: SESSION }));
  }

  private receive(data: Buffer): void {
    const { header, response } = decode('Proto.Message', data);
    if (!this.pending.delete(header!.answered)) return;
    const seconds = (performance.now() - this.began) / 1000;
    if (requestName(header!.code) === LOGIN) {
      this.loggedInAfter = seconds;
      this.token = decode('ProtoPlayer.PlayerLoginResp', response!.body!.value).token;
      for (const [after, name, body] of this.asked.slice(1))
        this.timers.push(setTimeout(() => this.send(name, body), after));
    }
    if (!--this.unanswered) this.completeAfter = seconds;
  }
}

/** Reconnects all players at once, as after a restart of the server. Reports how many can log in, and when. */
export async function reconnectAll(port: number, accounts: readonly object[], level: number): Promise<string> {
  const { log, info, debug, warn, error } = console;
  const quiet = () => {};
  Object.assign(console, { log: quiet, info: quiet, debug: quiet, warn: quiet, error: quiet });
  const asked = await requestsAfterReconnect(level);
  Object.assign(console, { log, info, debug, warn, error });
  const all = accounts.map((account) => new ReturningPlayer(port, account, asked));
  for (let second = 0; second < LONGEST_TEST_SECONDS && !all.every(({ completeAfter: knowsAll }) => knowsAll); second++)
    await new Promise((resolve) => setTimeout(resolve, 1000));
  for (const one of all) one.leave();
  const times = (of: 'loggedInAfter' | 'completeAfter') => all.flatMap((one) => one[of] || []).sort((a, b) => a - b);
  const inGame = times('loggedInAfter');
  const [half, last, end] = [inGame[inGame.length >> 1], inGame.at(-1), times('completeAfter').at(-1)];
  const lines = all.reduce((sum, one) => sum + one.connections, 0);
  return [
    `${inGame.length} of ${all.length} players can log in when all reconnect at once: half of them after ${half?.toFixed(1)} s, the last after ${last?.toFixed(1)} s`,
    `${times('completeAfter').length} have received all of the ${asked.length} answers that a client asks for, the last after ${end?.toFixed(1)} s; ${lines - all.length} connections were given up`,
  ].join('\n  ');
}
