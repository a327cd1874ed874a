import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo, BlockList } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { WebSocketServer } from 'ws';
import { DAY } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import '../../src/generated/proto/writers';
import { encodeReply, type Reply, type Request, type RequestName } from '../../src/proto/Proto';
import { addressOf, isFromHere, proxiesOf } from './addresses';
import { Connection, PLAYS_ELSEWHERE } from './Connection';
import { Faults } from './Faults';
import { Guests } from './Guests';
import { Limits } from './Limits';
import { answerPage, hearOne } from './pages';
import type { Player } from './Player';
import { lastMomentBefore, settleEndedPeriods } from './periods';
import { need, refuse } from './Refusal';
import { letSecondPass } from './seconds';
import { type Season, seasonAt } from './season';
import type { WorldSlices } from './Slices';
import type { Standings } from './Standings';
import { listenError } from './startSettings';
import { steadyClock } from './steadyClock';
import type { Secret } from './passwords';
import { Store, TRY_AGAIN_MS } from './Store';
import { Turns } from './Turns';

export interface ServerOptions {
  /** 0 takes a free one. */
  port?: number;
  host?: string;
  /** Folder of the accounts; without it they end with the server. */
  data?: string;
  /** Payments without money, and the commands of developers. */
  forDevelopers?: boolean;
  /** Ends what no honest player does: floods of requests, of accounts, of guessed passwords. */
  limits?: boolean;
  /** How many lords the world has of its own, beside the players. */
  lords?: number;
  /** New players begin with the tutorial. */
  tutorial?: boolean;
  /** Server seconds at which a new world begins; left out, it is always the same Wednesday, as tests and measurements need it. */
  begins?: number;
  /** Addresses or networks whose word counts for where a player comes from: "127.0.0.1,10.0.0.0/8". */
  proxies?: string;
}

type Login = Request<'ProtoPlayer_PlayerLoginReq'>;

/** A quiet morning, in server seconds. */
export const WEDNESDAY = Date.UTC(2030, 4, 15, 10) / 1000;

/** The longest request is a login of ten thousand letters. */
const MAX_FRAME = 64 * 1024;
/** Lines that may come within a moment: those for whom there is no room try again only after a second. */
const BACKLOG = 4096;
/** Pieces in which one may come. */
const MOST_PIECES = 200;
/** Bytes that all lines together may make the server hold. */
const MOST_HELD = 256 * 1024 * 1024;
const MAX_ACCOUNT = 64;
const isAccount = (name: string) => name.length > 0 && name.length <= MAX_ACCOUNT;
const WRONG_PASSWORD = 4;
const TOO_MANY_TRIES = 1106139;
const MOST_NOTICES = 100;
/** Seconds after which the world goes on while nobody is there to see it. */
const WHILE_ALONE = 10;
/** Milliseconds; timers may run a little ahead of the clock. */
const JUST_BEHIND = 5;

/** The game server for development and tests: the real messages over a real socket, state per account. */
export class GameServer {
  readonly faults = new Faults();
  readonly turns: Turns;
  readonly guests: Guests;
  /** The first day of this world. */
  readonly openedAt: number;
  /** Since when it runs, in server seconds. */
  readonly startedAt: number;

  /** Money buys colour gold, and that buys everything else that is sold. */
  colorGold = false;

  /** The channels whose rules may hold here. Whoever comes from another one plays by those of the first. */
  editions: readonly number[] = [];

  /** When the next day, week or season begins that must be settled before. */
  nextTurn = Infinity;

  private readonly connections = new Set<Connection>();
  private readonly store: Store;
  private readonly machineTime = steadyClock();
  private readonly clock: { offset: number; opened: number };
  /** Lines with something to tell. */
  private readonly telling = new Set<Connection>();
  private allTold = Promise.resolve();
  private isTelling = false;
  private closed?: Promise<void>;
  private readonly noticed = new Set<string>();
  private nextSecond?: NodeJS.Timeout;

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
    // Such as too many open lines: those who are there play on.
    sockets.on('error', (error) => this.report(error));
    this.store = store;
    // Developers may ask for days at once.
    this.turns = new Turns(limits.enforced && !forDevelopers);
    this.guests = new Guests(limits.enforced);
    pages.on('connection', (line) => {
      this.turns.lineOpened();
      this.guests.add(line, addressOf({ socket: line, headers: {} }, proxies));
      line.on('close', () => this.guests.delete(line));
      if (!forDevelopers) line.prependListener('data', hearOne);
    });
    store.standings.now = () => this.now;
    store.world.isGuarded ||= forDevelopers;
    this.clock = store.world.slice('clock', () => ({
      offset: begins - Date.now() / 1000,
      opened: Math.floor(begins) - 20 * DAY,
    }));
    this.openedAt = this.clock.opened;
    this.startedAt = this.time;
    this.waitForSecond();
    sockets.on('connection', (socket, request) => {
      request.socket.off('data', hearOne);
      if (this.faults.closed) {
        socket.terminate();
        return;
      }
      const address = addressOf(request, proxies);
      this.guests.add(request.socket, address);
      this.connections.add(new Connection(this, socket, request.socket, address));
      if (this.online === 1) this.waitForSecond();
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
    const known = proxiesOf(proxies);
    const store = new Store(data);
    const pages = createServer();
    // Only commands of developers are not for everybody.
    const isWelcome = forDevelopers && host === 'localhost' ? isFromHere : () => true;
    const sockets = new WebSocketServer({
      server: pages,
      maxPayload: MAX_FRAME,
      maxFragments: MOST_PIECES,
      maxBufferedChunks: MOST_PIECES,
      perMessageDeflate: false,
      autoPong: false,
      verifyClient: ({ req }: { req: IncomingMessage }) => isWelcome(req),
    });
    pages.listen(port, host, BACKLOG);
    await new Promise<void>((resolve, reject) => {
      sockets.once('listening', resolve);
      sockets.once('error', reject);
    }).catch((error) => {
      store.close();
      throw listenError(error, port, host);
    });
    const limited = new Limits(limits);
    const server = new GameServer(pages, sockets, forDevelopers, store, limited, lords, tutorial, begins, known);
    pages.on('request', (request, response) => {
      if (isWelcome(request)) answerPage(server, request, response);
      else response.writeHead(403).end();
    });
    settleEndedPeriods(server);
    return server;
  }

  /** The world goes on at each full second. */
  private waitForSecond(): void {
    clearTimeout(this.nextSecond);
    if (!this.isOpen) return;
    const pause = this.online ? 1 : WHILE_ALONE;
    this.nextSecond = setTimeout(
      () => {
        this.waitForSecond();
        if (this.limits.enforced) this.lighten();
        void letSecondPass(this);
      },
      1000 * (pause - (this.time % pause)) + JUST_BEHIND,
    );
  }

  /** Whoever reads nothing of what he asks for makes the server hold it. He comes back by himself if he is there. */
  private lighten(): void {
    const lines = [...this.connections].map((line) => ({ line, held: line.held }));
    let all = lines.reduce((sum, { held }) => sum + held, 0);
    if (all <= MOST_HELD) return;
    for (const { line, held } of lines.sort((a, b) => b.held - a.held)) {
      if (all <= MOST_HELD) break;
      line.dismiss();
      all -= held;
    }
  }

  get isOpen(): boolean {
    return this.pages.listening;
  }

  get port(): number {
    return (this.sockets.address() as AddressInfo).port;
  }

  /** Seconds that the server's clock runs ahead of the machine's; the world keeps them. */
  get clockOffset(): number {
    return this.clock.offset;
  }

  set clockOffset(seconds: number) {
    this.world.slice('clock', () => this.clock).offset = seconds;
    settleEndedPeriods(this);
    this.waitForSecond();
  }

  /** What belongs to nobody alone. */
  get world(): WorldSlices {
    return this.store.world;
  }

  get standings(): Standings {
    return this.store.standings;
  }

  /** Server seconds. No day begins before the last one is settled. */
  get now(): number {
    return Math.min(this.time, lastMomentBefore(this.nextTurn));
  }

  /** What the clock says. */
  get time(): number {
    return this.machineTime() + this.clockOffset;
  }

  /** The season of four servers that goes on or was the last. */
  get season(): Season | null {
    return seasonAt(this);
  }

  get online(): number {
    return this.connections.size;
  }

  /**
   * The newest session of an account counts; the older one is sent away, also when its line mends itself: then `session` is its
   * token. Refuses whoever may not enter. `hashed` is what `hashFor` has answered.
   */
  login(connection: Connection, request: Login, session = '', hashed?: Secret): Player {
    const account = request.passport.trim();
    const { address } = connection;
    const { limits, store } = this;
    need(isAccount(account), WRONG_PASSWORD);
    // Nobody keeps his neighbours from mending their lines.
    const isBack = store.isInSession(account, session);
    need(isBack || (limits.allow('login', address) && this.mayGuess(address, account)), TOO_MANY_TRIES);
    const isNew = !store.accountOf(account);
    // Forms that stood open over an update may say it in the other field.
    const isMistaken = isNew && (request.isKnown || request.otherParam === 'known');
    need(!isNew || isMistaken || limits.allow('newAccount', address), TOO_MANY_TRIES);
    const player = isMistaken ? null : store.login(account, request.password, Math.floor(this.now), hashed);
    if (!player) {
      limits.allow('guess', `${address} ${account}`);
      limits.allow('wrongPassword', address);
      refuse(isMistaken ? Text.NO_SUCH_ACCOUNT : WRONG_PASSWORD);
    }
    need(limits.allow('entry', player.uid), TOO_MANY_TRIES);
    const others = [...this.connections].filter((other) => other !== connection && other.player === player);
    if (session && others.some(({ token }) => token > session)) {
      connection.kick();
      refuse(PLAYS_ELSEWHERE);
    }
    for (const other of others) other.kick();
    return player;
  }

  private mayGuess(address: string, account: string): boolean {
    return this.limits.hasRoom('guess', `${address} ${account}`) && this.limits.hasRoom('wrongPassword', address);
  }

  /** Nothing for those whom `login` refuses anyway, and where time passes faster than a password is hashed. */
  async hashFor(line: Connection, { passport, password }: Login, session: string): Promise<Secret | undefined> {
    const account = passport.trim();
    const { address } = line;
    const { limits, store } = this;
    const isAllowed = () =>
      limits.hasRoom('login', address) &&
      this.mayGuess(address, account) &&
      (!!store.accountOf(account) || limits.hasRoom('newAccount', address));
    const mayTry = () => line.isOpen && isAccount(account) && (isAllowed() || store.isInSession(account, session));
    // Whoever sends thousands at once is refused after some of them, and others need not wait for the rest.
    return limits.enforced && mayTry() ? store.hashFor(account, password, session, address, mayTry) : undefined;
  }

  /**
   * Happens by itself soon after each change. Whoever changes much at once does it in between, but never within a change: what that takes
   * back could stay on the disk. False when it has failed: it is tried again later.
   */
  save(): boolean {
    return this.store.trySave();
  }

  /** Somebody who lives here without being played. */
  addLord(uid: number): Player {
    return this.store.addLord(uid, this.openedAt);
  }

  /** For developers: somebody who has all that a player has. Answers the name of his account. */
  copyPlayer(player: Player): string {
    for (let number = 2; ; number++) {
      const name = `${player.record.account}-${number}`;
      if (!this.store.accountOf(name)) return this.store.copy(player, name).record.account;
    }
  }

  restLords(from: number): boolean {
    return this.store.restLords(from);
  }

  playerByUid(uid: number): Player | null {
    return this.store.byUid(uid);
  }

  /** The lines of those who are there, for news to everybody. */
  get everyone(): Iterable<Connection> {
    return this.connections;
  }

  /** The same news for several of them: it is written once. */
  pushTo<N extends RequestName>(lines: readonly Connection[], name: N, body: Init<Reply<N>>): void {
    if (!lines.length) return;
    const frame = encodeReply(name, body, { timestamp: Math.floor(this.now * 1000) });
    for (const line of lines) line.deliver(frame);
  }

  /** Tells everybody who is there. */
  pushToAll<N extends RequestName>(name: N, body: Init<Reply<N>>): void {
    this.pushTo(
      [...this.connections].filter(({ player }) => player),
      name,
      body,
    );
  }

  /** All that is told at once leaves together. */
  tellSoon(line: Connection): void {
    this.telling.add(line);
    if (this.isTelling) return;
    this.isTelling = true;
    setImmediate(() => (this.allTold = this.sendAll()));
  }

  /** Behind it on the disk is what it tells of: whoever has seen it finds it again. While nothing can be saved, nobody is told anything. */
  private async sendAll(): Promise<void> {
    while (this.telling.size) {
      const letters = [...this.telling].map((line) => line.takeTold());
      this.telling.clear();
      while (this.isOpen && !(await this.store.keep())) await pause(TRY_AGAIN_MS);
      for (const send of letters) send();
    }
    this.isTelling = false;
  }

  cutAll(): void {
    for (const connection of this.connections) connection.cut();
  }

  left(connection: Connection): void {
    this.connections.delete(connection);
    connection.leave();
  }

  /** For whoever develops: each thing is said once, and strangers cannot fill the log. */
  notice(text: string): void {
    if (this.noticed.has(text) || this.noticed.size === MOST_NOTICES) return;
    this.noticed.add(text);
    console.info(`game server: ${text}`);
  }

  /** Nobody fills the disk with it. */
  report(error: unknown): void {
    if (this.limits.allow('report')) console.error('the game server failed at a request', error);
  }

  /** Done when everything is saved, so not while the disk is full. */
  close(): Promise<void> {
    return (this.closed ??= this.end());
  }

  private async end(): Promise<void> {
    clearTimeout(this.nextSecond);
    this.cutAll();
    this.pages.closeAllConnections();
    this.pages.close();
    await new Promise((resolve) => this.sockets.close(resolve));
    // Those who are sent away by this are still written down.
    for (const connection of this.connections) this.left(connection);
    while (!this.store.trySave()) await pause(TRY_AGAIN_MS);
    await this.allTold;
    this.store.close();
  }
}
