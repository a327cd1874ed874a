import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo, BlockList } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { WebSocketServer } from 'ws';
import { DAY } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import '../../src/generated/proto/writers';
import { encodeReply, type Reply, type Request, type RequestName } from '../../src/proto/Proto';
import { addressOf, isFromThisMachine, proxiesOf } from './addresses';
import { Connection, PLAYS_ELSEWHERE_TEXT } from './Connection';
import { Faults } from './Faults';
import { Guests } from './Guests';
import { Limits } from './Limits';
import { answerPage, keepFirstRequest } from './pages';
import type { Player } from './Player';
import { lastMomentBefore, settleEndedPeriods } from './periods';
import { need, refuse } from './Refusal';
import { runSecondInTurns } from './seconds';
import { type Season, seasonAt } from './season';
import type { WorldSlices } from './Slices';
import type { Standings } from './Standings';
import { listenError } from './startSettings';
import { steadyClock } from './steadyClock';
import type { Secret } from './passwords';
import { Store, RETRY_AFTER_MS } from './Store';
import { Turns } from './Turns';

export interface ServerOptions {
  /** Port of the server; 0 lets the system choose a free one. */
  port?: number;
  host?: string;
  /** Folder of the database. Without it the world is kept in memory only. */
  data?: string;
  /** Allows test payments without money, and the commands of developers. */
  forDevelopers?: boolean;
  /** Limits requests, new accounts, wrong passwords and memory. No honest player reaches these limits. */
  limits?: boolean;
  /** Number of computer players. */
  lords?: number;
  /** Whether new players begin with the tutorial. */
  tutorial?: boolean;
  /**
   * Server seconds at which a new world begins. The default is always the same Wednesday, so that tests and
   * measurements can be repeated.
   */
  begins?: number;
  /** Addresses and networks of proxies whose `X-Forwarded-For` header is trusted: "127.0.0.1,10.0.0.0/8". */
  proxies?: string;
}

type Login = Request<'ProtoPlayer_PlayerLoginReq'>;

/** Default start of a world, in server seconds: Wednesday, 15 May 2030, 10:00 UTC. */
export const WEDNESDAY = Date.UTC(2030, 4, 15, 10) / 1000;

/** Most bytes of one message from a client. The longest legitimate one is a login with 10,000 letters. */
const MAX_MESSAGE_BYTES = 64 * 1024;
/**
 * Connections that may wait to be accepted. If more clients connect, their next attempt follows only after a second.
 */
const MAX_WAITING_CONNECTIONS = 4096;
/** Most fragments in which one WebSocket message may arrive. */
const MAX_FRAGMENTS = 200;
/** Bytes that all connections together may keep in the server's memory. */
const MAX_BUFFERED_BYTES = 256 * 1024 * 1024;
const MAX_ACCOUNT_LETTERS = 64;
const isAccount = (name: string) => name.length > 0 && name.length <= MAX_ACCOUNT_LETTERS;
const WRONG_PASSWORD_TEXT = 4;
const TOO_MANY_TRIES_TEXT = 1106139;
const MAX_NOTICES = 100;
/** Seconds between two updates of the world (`runSecondInTurns`) while no client is connected. */
const SECONDS_BETWEEN_STEPS_WHILE_EMPTY = 10;
/** Milliseconds added to each timer, since a timer may fire slightly before the full second. */
const TIMER_MARGIN_MS = 5;

/**
 * The game server for development and tests. Speaks the real protocol over a WebSocket and keeps the state of each
 * account.
 */
export class GameServer {
  readonly faults = new Faults();
  readonly turns: Turns;
  readonly guests: Guests;
  /** When the world opened, in server seconds. */
  readonly openedAt: number;
  /** When this process started, in server seconds. */
  readonly startedAt: number;

  /** Whether players pay money only for colour gold, a currency that buys all other products. */
  colorGold = false;

  /**
   * Ids of the distribution channels (platforms through which the game is offered) whose rules apply on this server.
   * Players from all other channels play by the rules of the first one in this list.
   */
  editions: readonly number[] = [];

  /** Server seconds at which the next period ends, such as a day, a week or a season. */
  nextPeriodEnd = Infinity;

  private readonly connections = new Set<Connection>();
  private readonly store: Store;
  private readonly machineTime = steadyClock();
  private readonly clock: { offset: number; opened: number };
  /** Connections with messages that are not sent yet. */
  private readonly connectionsToSend = new Set<Connection>();
  private allSent = Promise.resolve();
  private isSending = false;
  private closed?: Promise<void>;
  private readonly loggedNotices = new Set<string>();
  private stepTimer?: NodeJS.Timeout;

  private constructor(
    private readonly pages: Server,
    private readonly sockets: WebSocketServer,
    readonly forDevelopers: boolean,
    store: Store,
    readonly limits: Limits,
    readonly lords: number,
    readonly tutorial: boolean,
    begins: number,
    proxies: BlockList,
  ) {
    // An error such as too many open connections must not end the server for the players who are online.
    sockets.on('error', (error) => this.report(error));
    this.store = store;
    // A server for developers does not limit the time of a player's requests: a developer's request may simulate whole
    // days.
    this.turns = new Turns(limits.enforced && !forDevelopers);
    this.guests = new Guests(limits.enforced);
    pages.on('connection', (line) => {
      this.turns.connectionOpened();
      this.guests.add(line, addressOf({ socket: line, headers: {} }, proxies));
      line.on('close', () => this.guests.delete(line));
      if (!forDevelopers) line.prependListener('data', keepFirstRequest);
    });
    store.standings.now = () => this.now;
    store.world.isGuarded ||= forDevelopers;
    this.clock = store.world.slice('clock', () => ({
      offset: begins - Date.now() / 1000,
      opened: Math.floor(begins) - 20 * DAY,
    }));
    this.openedAt = this.clock.opened;
    this.startedAt = this.time;
    this.scheduleStep();
    sockets.on('connection', (socket, request) => {
      request.socket.off('data', keepFirstRequest);
      if (this.faults.closed) {
        socket.terminate();
        return;
      }
      const address = addressOf(request, proxies);
      this.guests.add(request.socket, address);
      this.connections.add(new Connection(this, socket, request.socket, address));
      if (this.online === 1) this.scheduleStep();
    });
  }

  static async start({
    port = 0,
    host = '127.0.0.1',
    data,
    forDevelopers = false,
    limits = false,
    lords = 0,
    tutorial = false,
    begins = WEDNESDAY,
    proxies = '',
  }: ServerOptions): Promise<GameServer> {
    const trustedProxies = proxiesOf(proxies);
    const store = new Store(data);
    const pages = createServer();
    // A server for developers accepts only pages of this machine: any website could call its commands otherwise.
    const isWelcome = forDevelopers && host === 'localhost' ? isFromThisMachine : () => true;
    const sockets = new WebSocketServer({
      server: pages,
      maxPayload: MAX_MESSAGE_BYTES,
      maxFragments: MAX_FRAGMENTS,
      maxBufferedChunks: MAX_FRAGMENTS,
      perMessageDeflate: false,
      autoPong: false,
      verifyClient: ({ req }: { req: IncomingMessage }) => isWelcome(req),
    });
    pages.listen(port, host, MAX_WAITING_CONNECTIONS);
    await new Promise<void>((resolve, reject) => {
      sockets.once('listening', resolve);
      sockets.once('error', reject);
    }).catch((error) => {
      store.close();
      throw listenError(error, port, host);
    });
    const requestLimits = new Limits(limits);
    const server = new GameServer(
      pages,
      sockets,
      forDevelopers,
      store,
      requestLimits,
      lords,
      tutorial,
      begins,
      trustedProxies,
    );
    pages.on('request', (request, response) => {
      if (isWelcome(request)) answerPage(server, request, response);
      else response.writeHead(403).end();
    });
    settleEndedPeriods(server);
    return server;
  }

  /** Schedules the next update of the world: every full second, or every ten seconds while no client is connected. */
  private scheduleStep(): void {
    clearTimeout(this.stepTimer);
    if (!this.isOpen) return;
    const pause = this.online ? 1 : SECONDS_BETWEEN_STEPS_WHILE_EMPTY;
    this.stepTimer = setTimeout(
      () => {
        this.scheduleStep();
        if (this.limits.enforced) this.freeMemory();
        void runSecondInTurns(this);
      },
      1000 * (pause - (this.time % pause)) + TIMER_MARGIN_MS,
    );
  }

  /**
   * Closes the connections that keep the most memory when all together exceed the limit. A client that never reads its
   * replies makes the server keep them; a real client reconnects by itself.
   */
  private freeMemory(): void {
    const sizes = [...this.connections].map((line) => ({ line, held: line.bufferedBytes }));
    let all = sizes.reduce((sum, { held }) => sum + held, 0);
    if (all <= MAX_BUFFERED_BYTES) return;
    for (const { line, held } of sizes.sort((a, b) => b.held - a.held)) {
      if (all <= MAX_BUFFERED_BYTES) break;
      line.closeForAbuse();
      all -= held;
    }
  }

  get isOpen(): boolean {
    return this.pages.listening;
  }

  get port(): number {
    return (this.sockets.address() as AddressInfo).port;
  }

  /** Seconds by which the server's clock is ahead of the machine's. Saved with the world. */
  get clockOffset(): number {
    return this.clock.offset;
  }

  set clockOffset(seconds: number) {
    this.world.slice('clock', () => this.clock).offset = seconds;
    settleEndedPeriods(this);
    this.scheduleStep();
  }

  /** Saved state that belongs to no single player, such as legions and cities. */
  get world(): WorldSlices {
    return this.store.world;
  }

  get standings(): Standings {
    return this.store.standings;
  }

  /**
   * Server seconds. This clock stops just before the end of a period, such as a day, until the results of the period
   * are computed.
   */
  get now(): number {
    return Math.min(this.time, lastMomentBefore(this.nextPeriodEnd));
  }

  /** Server seconds on a clock that, unlike `now`, does not stop at the end of a period. */
  get time(): number {
    return this.machineTime() + this.clockOffset;
  }

  /**
   * The current season, in which this server competes with three others; between two seasons the last one. Null before
   * the first season.
   */
  get season(): Season | null {
    return seasonAt(this);
  }

  get online(): number {
    return this.connections.size;
  }

  /**
   * Logs a player in and ends older sessions of the same account. A client that reconnects passes its token as
   * `session`; if the account has a newer session, that one stays. Throws a refusal if the login is not allowed.
   * `hashed` is the result of `hashFor`.
   */
  login(connection: Connection, request: Login, session = '', hashed?: Secret): Player {
    const account = request.passport.trim();
    const { address } = connection;
    const { limits, store } = this;
    need(isAccount(account), WRONG_PASSWORD_TEXT);
    // A client that reconnects is not limited: otherwise other clients of its address could keep it out.
    const isBack = store.isInSession(account, session);
    need(isBack || (limits.allow('login', address) && this.mayTryPassword(address, account)), TOO_MANY_TRIES_TEXT);
    const isNew = !store.accountOf(account);
    // The login form for existing accounts sets `isKnown`. Clients that were loaded before an update of the game set
    // `otherParam` instead.
    const isMistaken = isNew && (request.isKnown || request.otherParam === 'known');
    need(!isNew || isMistaken || limits.allow('newAccount', address), TOO_MANY_TRIES_TEXT);
    const player = isMistaken ? null : store.login(account, request.password, Math.floor(this.now), hashed);
    if (!player) {
      limits.allow('guess', `${address} ${account}`);
      limits.allow('wrongPassword', address);
      refuse(isMistaken ? Text.NO_SUCH_ACCOUNT : WRONG_PASSWORD_TEXT);
    }
    need(limits.allow('entry', player.uid), TOO_MANY_TRIES_TEXT);
    const others = [...this.connections].filter((other) => other !== connection && other.player === player);
    if (session && others.some(({ token }) => token > session)) {
      connection.kick();
      refuse(PLAYS_ELSEWHERE_TEXT);
    }
    for (const other of others) other.kick();
    return player;
  }

  private mayTryPassword(address: string, account: string): boolean {
    return this.limits.hasRoom('guess', `${address} ${account}`) && this.limits.hasRoom('wrongPassword', address);
  }

  /**
   * Hashes the password before `login`, while other requests are answered. Returns undefined if `login` will refuse
   * anyway, or if limits are switched off: tests then move the clock faster than a password is hashed.
   */
  async hashFor(connection: Connection, { passport, password }: Login, session: string): Promise<Secret | undefined> {
    const account = passport.trim();
    const { address } = connection;
    const { limits, store } = this;
    const isAllowed = () =>
      limits.hasRoom('login', address) &&
      this.mayTryPassword(address, account) &&
      (!!store.accountOf(account) || limits.hasRoom('newAccount', address));
    const mayTry = () =>
      connection.isOpen && isAccount(account) && (isAllowed() || store.isInSession(account, session));
    // `mayTry` is checked again before hashing: of thousands of logins sent at once only the first are hashed, and
    // other players need not wait for the rest.
    return limits.enforced && mayTry() ? store.hashFor(account, password, session, address, mayTry) : undefined;
  }

  /**
   * Saves all changes; this also happens automatically soon after each change. Long work calls it between its steps,
   * but never within a change: if that is rolled back, its first part could stay on the disk. Returns false when saving
   * fails; it is then repeated later.
   */
  save(): boolean {
    return this.store.trySave();
  }

  /** Creates a computer player, or returns the existing one. */
  addComputerPlayer(uid: number): Player {
    return this.store.addComputerPlayer(uid, this.openedAt);
  }

  /** For developers: copies a player with everything he has to a new account. Returns the name of that account. */
  copyPlayer(player: Player): string {
    for (let number = 2; ; number++) {
      const name = `${player.record.account}-${number}`;
      if (!this.store.accountOf(name)) return this.store.copy(player, name).record.account;
    }
  }

  retireComputerPlayers(from: number): boolean {
    return this.store.retireComputerPlayers(from);
  }

  playerByUid(uid: number): Player | null {
    return this.store.byUid(uid);
  }

  /** All open connections. Their `player` is null until the login. */
  get everyone(): Iterable<Connection> {
    return this.connections;
  }

  /** Pushes a message to several connections. The message is encoded only once. */
  pushTo<N extends RequestName>(connections: readonly Connection[], name: N, body: Init<Reply<N>>): void {
    if (!connections.length) return;
    const frame = encodeReply(name, body, { timestamp: Math.floor(this.now * 1000) });
    for (const line of connections) line.sendEncoded(frame);
  }

  /** Pushes a message to all players who are online. */
  pushToAll<N extends RequestName>(name: N, body: Init<Reply<N>>): void {
    this.pushTo(
      [...this.connections].filter(({ player }) => player),
      name,
      body,
    );
  }

  /** Schedules the sending of a connection's messages. All messages queued until then are sent together. */
  sendSoon(connection: Connection): void {
    this.connectionsToSend.add(connection);
    if (this.isSending) return;
    this.isSending = true;
    setImmediate(() => (this.allSent = this.sendQueued()));
  }

  /**
   * Saves the world before it sends messages: a crash must not lose anything that a client has seen. While the world
   * cannot be saved, nothing is sent.
   */
  private async sendQueued(): Promise<void> {
    while (this.connectionsToSend.size) {
      const senders = [...this.connectionsToSend].map((line) => line.takeOutbox());
      this.connectionsToSend.clear();
      while (this.isOpen && !(await this.store.saveToDisk())) await pause(RETRY_AFTER_MS);
      for (const send of senders) send();
    }
    this.isSending = false;
  }

  cutAll(): void {
    for (const connection of this.connections) connection.cut();
  }

  removeConnection(connection: Connection): void {
    this.connections.delete(connection);
    connection.endSession();
  }

  /**
   * Logs a hint for developers. Each text is logged once, and the number of texts is limited, so that clients cannot
   * fill the log.
   */
  notice(text: string): void {
    if (this.loggedNotices.has(text) || this.loggedNotices.size === MAX_NOTICES) return;
    this.loggedNotices.add(text);
    console.info(`game server: ${text}`);
  }

  /** Logs an error. The number of logged errors is limited, so that clients cannot fill the disk. */
  report(error: unknown): void {
    if (this.limits.allow('report')) console.error('the game server failed at a request', error);
  }

  /** Stops the server. The promise resolves when everything is saved, so not while the disk is full. */
  close(): Promise<void> {
    return (this.closed ??= this.shutDown());
  }

  private async shutDown(): Promise<void> {
    clearTimeout(this.stepTimer);
    this.cutAll();
    this.pages.closeAllConnections();
    this.pages.close();
    await new Promise((resolve) => this.sockets.close(resolve));
    // The offline handlers of these players still change saved state, so they run before the last save.
    for (const connection of this.connections) this.removeConnection(connection);
    while (!this.store.trySave()) await pause(RETRY_AFTER_MS);
    await this.allSent;
    this.store.close();
  }
}
