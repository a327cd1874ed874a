import { randomBytes } from 'node:crypto';
import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';
import { steadyNow } from '../../src/engine/platform/steadyNow';
import { decode, type MessageName } from '../../src/proto/codec';
import { encodeReply, type RequestName, requestName, requestType } from '../../src/proto/Proto';
import { repliesToRepeat, dropReplies, keepReply } from './answersAgain';
import { allOrNothing, afterSuccess } from './atOnce';
import { Context, type Push } from './Context';
import type { GameServer } from './GameServer';
import { answerRequest, runBeforeHandlers, sendAfterAnswer, sendAtLogin, runOfflineHandlers } from './handlers';
import { lettersIn, maxLetters } from './lengths';
import { settleBeforeRequest } from './periods';
import type { Secret } from './passwords';
import type { Player } from './Player';
import { need, Refusal } from './Refusal';
import { keepSession } from './sessions';

const LOGIN: RequestName = 'ProtoPlayer_PlayerLoginReq';
const SESSION_OVER_TEXT = 96;
export const PLAYS_ELSEWHERE_TEXT = 1106147;
const UNREADABLE_TEXT = 3;
/**
 * Most bytes of requests and replies that one connection may keep in the server's memory. A client that requests all
 * its data at once needs a quarter of that.
 */
const MAX_BUFFERED_BYTES = 1024 * 1024;
/** Most bytes of a connection's waiting requests. These bytes also count towards `MAX_BUFFERED_BYTES`. */
const MAX_REQUEST_BYTES = 128 * 1024;
/** Bytes of memory that a waiting request takes beside its content. */
const BYTES_PER_REQUEST = 200;
/** Bytes that count as one more request towards the request limit, so that a long request counts as several. */
const USUAL_REQUEST_BYTES = 4096;

const TOKEN = /^[0-9a-f]{36}$/;

let nextId = 1;

/** Creates the token of a session. Tokens begin with the time, so a newer one is greater, also after a restart. */
const newToken = () => steadyNow().toString(16).padStart(12, '0') + randomBytes(12).toString('hex');

/** The connection of one client. No message on it, however malformed, may stop the server. */
export class Connection {
  player: Player | null = null;
  token = '';
  private readonly id = nextId++;
  /** Requests that wait for their reply. The first one is being answered. */
  private readonly waitingRequests: Buffer[] = [];
  private requestBytes = 0;
  /** Bytes that the socket had read when the last message was complete. */
  private bytesHandled = 0;
  private answering = Promise.resolve();
  /**
   * True after a login at which earlier replies were sent again, until the client's next request shows that it has
   * received them.
   */
  private hasRepeatedReplies = false;
  /**
   * Whether changes that no request of this client has caused must still be pushed to it. After its login a client
   * sends a hundred requests, so these changes are pushed once, after the last reply.
   */
  private mustPushChanges = false;
  private isPushQueued = false;
  /** Functions that send the waiting messages. Messages wait until the state that they report is saved. */
  private readonly outbox: (() => void)[] = [];
  /** Bytes of the messages in `outbox`. */
  private outboxBytes = 0;

  constructor(
    private readonly server: GameServer,
    private readonly socket: WebSocket,
    private readonly netSocket: Socket,
    readonly address: string,
  ) {
    socket.on('message', (data: Buffer, isBinary) => {
      if (this.countMessage(data.length) && isBinary) this.queueRequest(data);
    });
    // The `pong` is queued behind all earlier messages: a client that receives it has received those too.
    socket.on('ping', (data) => {
      if (this.countMessage()) this.enqueue(() => socket.pong(data));
    });
    socket.on('pong', () => this.countMessage());
    socket.on('error', () => socket.terminate());
    // Requests that a player sent before the connection closed are still carried out. Without a login they are dropped.
    socket.on('close', () => {
      if (!this.player) this.dropWaitingRequests();
      void this.answering.then(() => this.server.removeConnection(this));
    });
  }

  /**
   * Counts a message towards the request limit. Closes the connection of a client that sends more than the game's own
   * client ever does.
   */
  private countMessage(length = 0): boolean {
    this.bytesHandled = this.netSocket.bytesRead;
    if (!this.isOpen) return false;
    const isAllowed = this.server.limits.allow('request', this.id, 1 + length / USUAL_REQUEST_BYTES);
    if (!isAllowed) this.closeForAbuse();
    return isAllowed;
  }

  private queueRequest(data: Buffer): void {
    const bytes = data.length + BYTES_PER_REQUEST;
    if (this.server.limits.enforced && this.requestBytes + bytes > MAX_REQUEST_BYTES) {
      this.closeForAbuse();
      return;
    }
    this.requestBytes += bytes;
    // A copy: the original is part of a buffer with other messages, which would stay in memory.
    this.waitingRequests.push(Buffer.from(data));
    if (this.waitingRequests.length === 1) this.answering = this.answerAll();
  }

  private async answerAll(): Promise<void> {
    while (this.waitingRequests.length) {
      await this.receive(this.waitingRequests[0]).catch((error) => this.server.report(error));
      this.requestBytes -= this.waitingRequests.shift()!.length + BYTES_PER_REQUEST;
    }
  }

  /** Bytes that the connection keeps in the server's memory, with those of a request that is still arriving. */
  get bufferedBytes(): number {
    return (
      this.netSocket.bytesRead - this.bytesHandled + this.requestBytes + this.outboxBytes + this.socket.bufferedAmount
    );
  }

  get isOpen(): boolean {
    return this.socket.readyState === this.socket.OPEN;
  }

  /** Sends the client a message that it did not request. */
  push(name: RequestName, body: unknown): void {
    this.send(name, body, undefined, 1);
  }

  /** Ends the session, since another login of the same account replaces it. */
  kick(): void {
    this.push('ProtoPlayer_PlayerKickReq', { errorId: PLAYS_ELSEWHERE_TEXT });
    this.endSession();
    // The client must receive the reason before the connection closes: otherwise it would reconnect.
    this.enqueue(() => setTimeout(() => this.socket.close(), 50));
  }

  /** Runs the offline handlers of the connection's player, at most once. */
  endSession(): void {
    const { player } = this;
    this.player = null;
    if (player) runOfflineHandlers(new Context(this.server, player));
  }

  cut(): void {
    this.socket.terminate();
  }

  /**
   * Closes the connection of a client that requests more than the game's own client ever does. Its waiting requests are
   * dropped, since they would occupy the server for minutes.
   */
  closeForAbuse(): void {
    this.dropWaitingRequests();
    this.cut();
  }

  /** Drops all waiting requests except the one that is being answered. */
  private dropWaitingRequests(): void {
    for (const { length } of this.waitingRequests.splice(1)) this.requestBytes -= length + BYTES_PER_REQUEST;
  }

  private async receive(data: Buffer): Promise<void> {
    const answer = await this.read(data);
    if (!this.server.isOpen) return;
    const { turns } = this.server;
    const act = () => {
      answer?.();
      return this.payer;
    };
    await turns.runInTurn(this.payer, act, this.address);
    if (!this.mustPushChanges || this.isPushQueued || this.waitingRequests.length > 1) return;
    this.isPushQueued = true;
    const pushNow = () => {
      this.isPushQueued = false;
      this.pushChanges();
      return this.payer;
    };
    turns.runLast(this.payer, pushNow, this.address).catch((error) => this.server.report(error));
  }

  /** Decodes a message. Returns the function that answers it, or undefined if it gets no reply. */
  private async read(data: Buffer): Promise<(() => void) | undefined> {
    let frame;
    try {
      frame = decode('Proto.Message', data);
    } catch {
      return;
    }
    const name = requestName(frame.header?.code ?? 0);
    const sequence = frame.header?.sequence ?? 0;
    if (!name) {
      this.server.notice(`ignored a request with the unknown code ${frame.header?.code}`);
      return;
    }
    const { faults } = this.server;
    if (faults.delay) await new Promise((resolve) => setTimeout(resolve, faults.delay));
    if (faults.drop.has(name)) return;
    if (faults.cut.has(name)) {
      this.cut();
      return;
    }
    if (faults.junk.has(name)) {
      this.socket.send(randomBytes(40));
      return;
    }
    const refused = faults.refuse.get(name);
    if (refused !== undefined) {
      this.send(name, undefined, sequence, refused);
      return;
    }
    const value = frame.request?.value ?? new Uint8Array();
    // If hashing in the background fails, `login` hashes the password again and reports the error.
    const hashed = name === LOGIN ? await this.hashFor(value, frame.header!.session).catch(() => undefined) : undefined;
    return () => this.answer(name, value, sequence, frame.header, hashed);
  }

  private async hashFor(value: Uint8Array, session: string): Promise<Secret | undefined> {
    const request = decode(requestType(LOGIN) as 'ProtoPlayer.PlayerLoginReq', value);
    need(lettersIn(request) <= maxLetters(LOGIN));
    return this.server.hashFor(this, request, session);
  }

  /**
   * The payer is charged for the server time of requests: the player's uid, or the client's address before the login.
   */
  private get payer(): number | string {
    return this.player?.uid ?? this.address;
  }

  private answer(
    name: RequestName,
    value: Uint8Array,
    sequence: number,
    header: { token: string; guide: number; session: string } | undefined,
    hashed?: Secret,
  ): void {
    // Ignores a login whose connection has closed: the player may already play on another connection, and this late
    // login would end that session.
    if (name === LOGIN && !this.isOpen) return;
    let request: never;
    try {
      request = decode(requestType(name) as MessageName, value) as never;
      need(lettersIn(request) <= maxLetters(name));
    } catch {
      this.send(name, undefined, sequence, UNREADABLE_TEXT);
      return;
    }
    settleBeforeRequest(this.server);
    let context: Context;
    try {
      context = new Context(this.server, this.playerFor(name, request, header, hashed), header?.guide);
    } catch (error) {
      this.refuse(name, sequence, error);
      return;
    }
    if (this.hasRepeatedReplies && name !== LOGIN) {
      dropReplies(this.token);
      this.hasRepeatedReplies = false;
    }
    let ownChanges: Push[] | null = null;
    try {
      runBeforeHandlers(name, context, request);
      allOrNothing(
        () => answerRequest(name, request, context),
        (reply, hasChanged) => {
          if (name !== LOGIN && hasChanged) ownChanges = [...context.before, { name, body: reply }];
          this.pushAll(context.before);
          this.send(name, name === LOGIN ? { ...reply, token: this.token } : reply, sequence, 1);
        },
      );
    } catch (error) {
      this.pushAll(context.before);
      this.refuse(name, sequence, error);
      return;
    }
    // `player` is set only after the login reply: until then the client has no token, so it could not send requests in
    // response to a push.
    const isArriving = !this.player;
    if (name === LOGIN) this.player = context.player;
    // Changes caused by this request are pushed with its reply. All other changes can wait until the client's last
    // waiting request is answered.
    this.mustPushChanges = !ownChanges && name !== LOGIN && !context.guideStep;
    if (!this.mustPushChanges) sendAfterAnswer(context);
    if (ownChanges)
      keepReply(this.token, sequence, this.server.now, [...ownChanges, ...context.before, ...context.after]);
    // Leaves out the pushes in `context.before` after a login, because the client then requests all data itself.
    if (name !== LOGIN) this.pushAll(context.before);
    this.pushAll(context.after);
    if (name === LOGIN) {
      const isMended = header?.session === this.token;
      // Repeats replies that may have been lost with the old connection. `sendAtLogin` pushes what has changed since.
      if (isArriving && isMended) {
        for (const frame of repliesToRepeat(this.token, this.server.now)) this.sendEncoded(frame);
        this.hasRepeatedReplies = true;
      }
      const news = new Context(this.server, context.player);
      sendAtLogin(news, isArriving, isMended);
      this.pushAll([...news.before, ...news.after]);
    }
  }

  private pushChanges(): void {
    if (!this.mustPushChanges || !this.player) return;
    this.mustPushChanges = false;
    const news = new Context(this.server, this.player);
    sendAfterAnswer(news);
    this.pushAll([...news.before, ...news.after]);
  }

  /** Returns the player who sent a request. Refuses every request but the login if the client is not logged in. */
  private playerFor(
    name: RequestName,
    request: never,
    header: { token: string; session: string } | undefined,
    hashed?: Secret,
  ): Player {
    if (name === LOGIN) {
      // Only a new connection can continue the session of a lost one.
      const session = !this.player && TOKEN.test(header?.session ?? '') ? header!.session : '';
      return this.startSession(this.server.login(this, request, session, hashed), session);
    }
    need(this.player && header?.token === this.token, SESSION_OVER_TEXT);
    return this.player;
  }

  private startSession(player: Player, session: string): Player {
    // A repeated login on the same connection keeps its token, since the client may have sent further requests with it.
    if (this.player !== player) {
      this.endSession();
      this.server.guests.delete(this.netSocket);
      this.token = session || newToken();
      keepSession(player, this.token);
    }
    return player;
  }

  private refuse(name: RequestName, sequence: number, error: unknown): void {
    if (error instanceof Refusal) {
      this.send(name, undefined, sequence, error.errno);
    } else {
      this.server.report(error);
      this.send(name, undefined, sequence, 500, error instanceof Error ? error.message : String(error));
    }
  }

  private pushAll(pushes: Push[]): void {
    for (const { name, body } of pushes.splice(0)) this.push(name, body);
  }

  private send(
    name: RequestName,
    body: unknown,
    answered: number | undefined,
    errno: number,
    exception?: string,
  ): void {
    const timestamp = Math.floor(this.server.now * 1000);
    const session = name === LOGIN ? this.token : undefined;
    this.sendEncoded(encodeReply(name, body as never, { answered, errno, exception, timestamp, session }));
  }

  /** Queues a message that is already encoded. */
  sendEncoded(frame: Uint8Array): void {
    afterSuccess(() => {
      if (this.server.limits.enforced && this.bufferedBytes > MAX_BUFFERED_BYTES) this.cut();
      else if (this.isOpen) {
        this.outboxBytes += frame.length;
        this.enqueue(() => this.socket.send(frame));
      }
    });
  }

  private enqueue(send: () => void): void {
    this.outbox.push(send);
    this.server.sendSoon(this);
  }

  /** Empties the queue of waiting messages. Returns the function that sends them. */
  takeOutbox(): () => void {
    const all = this.outbox.splice(0);
    this.outboxBytes = 0;
    return () => {
      if (!this.isOpen) return;
      this.netSocket.cork();
      for (const send of all) send();
      this.netSocket.uncork();
    };
  }
}
