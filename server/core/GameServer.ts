import { createServer, type IncomingMessage, type Server } from 'node:http';
import { type AddressInfo, BlockList, type Socket } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import type { WebSocket, WebSocketServer } from 'ws';
import { DAY } from '../../src/core/day';
import type { Init } from '../../src/proto/codec';
import '../../src/generated/proto/writers';
import { encodeReply, type Reply, type RequestName } from '../../src/proto/Proto';
import { addressOf, isFromThisMachine } from './addresses';
import { Connection, PLAYS_ELSEWHERE_TEXT } from './Connection';
import { Faults } from './Faults';
import { Guests } from './Guests';
import { Limits } from './Limits';
import { type Login, Logins } from './Logins';
import { answerPage, eraseLaterRequests } from './pages';
import type { Player } from './Player';
import { settleEndedPeriods } from './periods';
import { listen, socketServerOn } from './port';
import { lastMomentBefore } from './periodEnds';
import { refuse } from './Refusal';
import { runSecondInTurns } from './seconds';
import { type Season, seasonAt } from './season';
import type { WorldSlices } from './WorldSlices';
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
  /** Number of computer players, as in the setting `LORDS`. */
  lords?: number;
  /** Whether new players begin with the tutorial. */
  tutorial?: boolean;
  /**
   * Server seconds at which a new world begins. The default is always the same Wednesday, so that tests and
   * measurements can be repeated.
   */
  begins?: number;
  /** Proxies whose `X-Forwarded-For` header is trusted. */
  proxies?: BlockList;
}

/** Default start of a world, in server seconds: Wednesday, 15 May 2030, 10:00 UTC. */
export const WEDNESDAY = Date.UTC(2030, 4, 15, 10) / 1000;

/** Bytes that all connections together may keep in the server's memory. */
const MAX_BUFFERED_BYTES = 256 * 1024 * 1024;
/** Age of a new world in seconds. The calendar of activities depends on a world's age. */
const AGE_OF_NEW_WORLD = 20 * DAY;
const MAX_NOTICES = 100;
/** Seconds between two steps of the world (`scheduleStep`) while no client is connected. */
const SECONDS_BETWEEN_STEPS_WHILE_EMPTY = 10;
/** Milliseconds added to each timer, since a timer may fire slightly before the full second. */
const TIMER_MARGIN_MS = 5;

/**
 * The game server for development and tests. Speaks the real protocol over a WebSocket and keeps the state of each
 * account.
 *
 * `start` opens the world and the port. Each game client gets a `Connection`, which answers its requests. What happens
 * without a request runs in steps, one each second (`scheduleStep`). Messages to clients wait until the world has been
 * saved (`sendQueued`). `close` saves the world once more and ends the server.
 */
export class GameServer {
  readonly forDevelopers: boolean;
  /** Number of computer players, as in the setting `LORDS`. */
  readonly computerPlayers: number;
  /** Whether new players begin with the tutorial. */
  readonly tutorial: boolean;
  /** Whether players pay money only for colour gold, a currency that buys all other products. */
  colorGold = false;
  /**
   * Ids of the distribution channels (platforms through which the game is offered) whose rules apply on this server.
   * Players from all other channels play by the rules of the first one in this list.
   */
  editions: readonly number[] = [];

  readonly limits: Limits;
  readonly turns: Turns;
  readonly guests: Guests;
  readonly logins: Logins;
  readonly faults = new Faults();
  private readonly proxies: BlockList;
  private readonly connections = new Set<Connection>();
  private readonly loggedNotices = new Set<string>();

  // Time

  /** When the world opened, in server seconds. */
  readonly openedAt: number;
  /** When this process started, in server seconds. */
  readonly startedAt: number;
  /** Server seconds at which the next period ends, such as a day, a week or a season. */
  nextPeriodEnd = Infinity;
  private readonly machineTime = steadyClock();
  private readonly clock: { offset: number; opened: number };
  private stepTimer?: NodeJS.Timeout;

  // Sending

  /** Connections with messages that are not sent yet. */
  private readonly connectionsToSend = new Set<Connection>();
  /** Whether `sendQueued` is running or scheduled. */
  private isSending = false;
  /** Resolves when the last `sendQueued` has sent all messages. */
  private allSent = Promise.resolve();
  /** Set by `close`. Resolves when everything is saved. */
  private closed?: Promise<void>;

  /** Opens the world and the port. Throws a `StartError` with advice if the folder or the port cannot be used. */
  static async start(options: ServerOptions): Promise<GameServer> {
    const { port = 0, host = '127.0.0.1', data: folder, forDevelopers } = options;
    const store = new Store(folder);
    const pages = createServer();
    // Otherwise any website that a developer visits could call the server's commands.
    const isOnlyForThisMachine = forDevelopers && host === 'localhost';
    const isWelcome = isOnlyForThisMachine ? isFromThisMachine : () => true;
    const sockets = socketServerOn(pages, isWelcome);
    await listen(pages, sockets, port, host).catch((error) => {
      store.close();
      throw listenError(error, port, host);
    });
    const server = new GameServer(pages, sockets, store, options);
    // Browsers can open pages on the same port.
    pages.on('request', (request, response) => {
      if (isWelcome(request)) answerPage(server, request, response);
      else response.writeHead(403).end();
    });
    settleEndedPeriods(server);
    return server;
  }

  /** Called by `start` when the server's port is open. */
  private constructor(
    private readonly pages: Server,
    private readonly sockets: WebSocketServer,
    private readonly store: Store,
    {
      forDevelopers = false,
      limits: areLimitsEnforced = false,
      lords = 0,
      tutorial = false,
      begins = WEDNESDAY,
      proxies = new BlockList(),
    }: ServerOptions,
  ) {
    this.forDevelopers = forDevelopers;
    this.computerPlayers = lords;
    this.tutorial = tutorial;
    this.proxies = proxies;

    // An error such as too many open connections must not end the server for the players who are online.
    sockets.on('error', (error) => this.report(error));
    this.limits = new Limits(areLimitsEnforced);
    // A server for developers does not limit the time of a player's requests: a developer's request may simulate whole
    // days.
    this.turns = new Turns(areLimitsEnforced && !forDevelopers);
    this.guests = new Guests(areLimitsEnforced);
    this.logins = new Logins(this.limits, store, () => this.now);

    pages.on('connection', (socket) => this.addGuest(socket));
    store.standings.now = () => this.now;
    // Developers get an error when code changes a slice in a way that would not be saved.
    store.world.isGuarded ||= forDevelopers;
    this.clock = store.world.slice('clock', () => ({
      offset: begins - Date.now() / 1000,
      opened: Math.floor(begins) - AGE_OF_NEW_WORLD,
    }));
    this.openedAt = this.clock.opened;
    this.startedAt = this.time;

    this.scheduleStep();
    sockets.on('connection', (socket, request) => this.addConnection(socket, request));
  }

  get isOpen(): boolean {
    return this.pages.listening;
  }

  get port(): number {
    return (this.sockets.address() as AddressInfo).port;
  }

  // Connections

  /** Called for each new TCP connection, before it is known whether a game client or a browser has opened it. */
  private addGuest(socket: Socket): void {
    this.turns.connectionOpened();
    this.guests.add(socket, addressOf({ socket, headers: {} }, this.proxies));
    socket.on('close', () => this.guests.delete(socket));
    if (!this.forDevelopers) socket.prependListener('data', eraseLaterRequests);
  }

  /** Called when a game client has opened its WebSocket. */
  private addConnection(socket: WebSocket, request: IncomingMessage): void {
    // Browsers may send only one request at a time, but all messages of a game client must arrive.
    request.socket.off('data', eraseLaterRequests);
    if (this.faults.closed) {
      socket.terminate();
      return;
    }
    const address = addressOf(request, this.proxies);
    // The client is a guest until its login. An address may have only a limited number of guests.
    this.guests.add(request.socket, address);
    this.connections.add(new Connection(this, socket, request.socket, address));
    // Steps are more frequent while a client is connected.
    const isFirst = this.online === 1;
    if (isFirst) this.scheduleStep();
  }

  removeConnection(connection: Connection): void {
    this.connections.delete(connection);
    connection.endSession();
  }

  cutAll(): void {
    for (const connection of this.connections) connection.cut();
  }

  get online(): number {
    return this.connections.size;
  }

  /** All open connections. Their `player` is null until the login. */
  get everyone(): Iterable<Connection> {
    return this.connections;
  }

  // Each second

  /** Schedules the next step of the world: every full second, or every ten seconds while no client is connected. */
  private scheduleStep(): void {
    clearTimeout(this.stepTimer);
    if (!this.isOpen) return;
    const interval = this.online ? 1 : SECONDS_BETWEEN_STEPS_WHILE_EMPTY;
    const secondsLeft = interval - (this.time % interval);
    const runStep = () => {
      this.scheduleStep();
      if (this.limits.enforced) this.freeMemory();
      void runSecondInTurns(this);
    };
    this.stepTimer = setTimeout(runStep, 1000 * secondsLeft + TIMER_MARGIN_MS);
  }

  /**
   * Closes the connections that keep the most memory when all together exceed the limit. A client that never reads its
   * replies makes the server keep them; a real client reconnects by itself.
   */
  private freeMemory(): void {
    const usage = [...this.connections].map((connection) => ({ connection, bytes: connection.bufferedBytes }));
    let totalBytes = usage.reduce((sum, { bytes }) => sum + bytes, 0);
    if (totalBytes <= MAX_BUFFERED_BYTES) return;
    const largestFirst = usage.sort((a, b) => b.bytes - a.bytes);
    for (const { connection, bytes } of largestFirst) {
      if (totalBytes <= MAX_BUFFERED_BYTES) break;
      connection.closeForAbuse();
      totalBytes -= bytes;
    }
  }

  // The clock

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

  /** Seconds by which the server's clock is ahead of the machine's. Saved with the world. */
  get clockOffset(): number {
    return this.clock.offset;
  }

  set clockOffset(seconds: number) {
    this.world.slice('clock', () => this.clock).offset = seconds;
    settleEndedPeriods(this);
    this.scheduleStep();
  }

  /**
   * The current season, in which this server competes with three others; between two seasons the last one. Null before
   * the first season.
   */
  get season(): Season | null {
    return seasonAt(this);
  }

  // The saved state, and the players

  /** Saved state that belongs to no single player, such as legions and cities. */
  get world(): WorldSlices {
    return this.store.world;
  }

  get standings(): Standings {
    return this.store.standings;
  }

  /**
   * Saves all changes; this also happens automatically soon after each change. Long work calls it between its steps,
   * but never within a change: if that is rolled back, its first part could stay on the disk. Returns false when saving
   * fails; it is then repeated later.
   */
  save(): boolean {
    return this.store.trySave();
  }

  /**
   * Logs a player in and ends his sessions on other connections. `session` is the one that a reconnecting client
   * continues. If the player has a newer one, he has moved to another client, and this client is refused. `hashed` is
   * the result of `logins.hashFor`. Throws a refusal if the login is not allowed.
   */
  login(connection: Connection, request: Login, session = '', hashed?: Secret): Player {
    const player = this.logins.enter(connection.address, request, session, hashed);
    const others = [...this.connections].filter((other) => other !== connection && other.player === player);
    // Newer tokens are greater.
    const hasNewerSession = session && others.some(({ token }) => token > session);
    if (hasNewerSession) {
      connection.kick();
      refuse(PLAYS_ELSEWHERE_TEXT);
    }
    for (const other of others) other.kick();
    return player;
  }

  playerByUid(uid: number): Player | null {
    return this.store.byUid(uid);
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

  // Messages to clients

  /** Pushes a message to several connections. The message is encoded only once. */
  pushTo<N extends RequestName>(connections: readonly Connection[], name: N, body: Init<Reply<N>>): void {
    if (!connections.length) return;
    const frame = encodeReply(name, body, { timestamp: Math.floor(this.now * 1000) });
    for (const connection of connections) connection.sendEncoded(frame);
  }

  /** Pushes a message to all players who are online. */
  pushToAll<N extends RequestName>(name: N, body: Init<Reply<N>>): void {
    const loggedIn = [...this.connections].filter(({ player }) => player);
    this.pushTo(loggedIn, name, body);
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
    // While the world is being saved, further messages may be queued.
    while (this.connectionsToSend.size) {
      const sendFunctions = [...this.connectionsToSend].map((connection) => connection.takeOutbox());
      this.connectionsToSend.clear();
      // Repeats a save that fails. When the server is being closed, `shutDown` does that.
      while (this.isOpen && !(await this.store.saveToDisk())) await pause(RETRY_AFTER_MS);
      for (const send of sendFunctions) send();
    }
    this.isSending = false;
  }

  // The log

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

  // The end

  /** Stops the server. The promise resolves when everything is saved, so not while the disk is full. */
  close(): Promise<void> {
    return (this.closed ??= this.shutDown());
  }

  /** Closes all connections, then saves and closes the world. */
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
