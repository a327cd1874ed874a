import { randomBytes } from 'node:crypto';
import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';
import { steadyNow } from '../../src/engine/platform/steadyNow';
import { encodeReply, type Request, type RequestName } from '../../src/proto/Proto';
import { repliesToRepeat, dropReplies, keepReply } from './answersAgain';
import { allOrNothing, afterSuccess } from './atOnce';
import { Context, type Push } from './Context';
import type { GameServer } from './GameServer';
import { answerRequest, runBeforeHandlers, addFollowingChanges, sendAtLogin, runOfflineHandlers } from './handlers';
import { settleBeforeRequest } from './periods';
import type { Secret } from './passwords';
import type { Player } from './Player';
import { decodeFrame, decodeRequest, type ReceivedRequest } from './receivedRequests';
import { need, Refusal } from './Refusal';
import { keepSession } from './sessions';
import { REFUSED, SERVER_FAILED, SESSION_OVER } from '../../src/proto/errorNumbers';

const LOGIN = 'ProtoPlayer_PlayerLoginReq';
export const PLAYS_ELSEWHERE_TEXT = 1106147;
/** Milliseconds that a client has to receive the reason before its connection is closed. */
const MS_TO_READ_REASON = 50;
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

/**
 * The connection of one client. No message on it, however malformed, may stop the server.
 *
 * The course of a request:
 *
 * 1. `queueRequest` keeps it until all earlier requests of this client are answered.
 * 2. `answerInTurn` decodes its header and waits for the player's turn.
 * 3. `answer` finds the player, or logs him in. `carryOut` lets the feature's handler change his state, and sends the
 *    reply.
 * 4. `completeRequest` sends what else has changed, `completeLogin` what a client needs after its login.
 *
 * All messages to the client wait in the outbox until the server has saved the world. Then the server calls
 * `takeOutbox` and sends them.
 */
export class Connection {
  /** The player who is logged in on this connection; null before the login and after the end of the session. */
  player: Player | null = null;
  /** Token of the session. The client sends it with each request. */
  token = '';
  private readonly id = nextId++;

  /** Requests that wait for their reply. The first one is being answered. */
  private readonly waitingRequests: Buffer[] = [];
  private requestBytes = 0;
  /** Bytes that the socket had read when the last message was complete. */
  private bytesHandled = 0;
  /** Resolves when all waiting requests are answered. */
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
  private isPushPostponed = false;
  /** Set by `queuePostponedPush` until that push has its turn. */
  private isPushQueued = false;

  /** Functions that send the waiting messages. Messages wait until the state that they report is saved. */
  private readonly outbox: (() => void)[] = [];
  /** Bytes of the messages in `outbox`. */
  private outboxBytes = 0;

  /** Begins to receive the client's messages. `netSocket` is the TCP connection that the WebSocket uses. */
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

  get isOpen(): boolean {
    return this.socket.readyState === this.socket.OPEN;
  }

  // Receiving requests

  /**
   * Counts a message towards the request limit. Returns false, and closes the connection, if the client sends more than
   * the game's own client ever does.
   */
  private countMessage(length = 0): boolean {
    this.bytesHandled = this.netSocket.bytesRead;
    if (!this.isOpen) return false;
    const isAllowed = this.server.limits.allow('request', this.id, 1 + length / USUAL_REQUEST_BYTES);
    if (!isAllowed) this.closeForAbuse();
    return isAllowed;
  }

  /** Adds a request to the waiting ones. A client's requests are answered one after the other. */
  private queueRequest(data: Buffer): void {
    const bytes = data.length + BYTES_PER_REQUEST;
    const isTooMuch = this.requestBytes + bytes > MAX_REQUEST_BYTES;
    if (this.server.limits.enforced && isTooMuch) {
      this.closeForAbuse();
      return;
    }
    this.requestBytes += bytes;
    // A copy: the original is part of a buffer with other messages, which would stay in memory.
    this.waitingRequests.push(Buffer.from(data));
    const isOnlyRequest = this.waitingRequests.length === 1;
    // Otherwise `answerAll` is already running.
    if (isOnlyRequest) this.answering = this.answerAll();
  }

  private async answerAll(): Promise<void> {
    while (this.waitingRequests.length) {
      await this.answerInTurn(this.waitingRequests[0]).catch((error) => this.server.report(error));
      this.requestBytes -= this.waitingRequests.shift()!.length + BYTES_PER_REQUEST;
    }
  }

  /** Answers a message when it is this player's turn. Other players who have used less server time go first. */
  private async answerInTurn(message: Buffer): Promise<void> {
    const received = decodeFrame(this.server, message);
    // A damaged message gets no reply, and neither does a request at which a test causes a fault.
    const isAnswered = !!received && !(await this.causeFault(received));
    const hashed = isAnswered && received.name === LOGIN ? await this.hashPassword(received) : undefined;
    if (!this.server.isOpen) return;

    const task = this.withPayer(() => {
      if (isAnswered) this.answer(received, hashed);
    });
    await this.server.turns.runInTurn(this.payer, task, this.address);

    const [_answered, nextRequest] = this.waitingRequests;
    // A single push after the last reply is enough for all requests.
    if (!nextRequest) this.queuePostponedPush();
  }

  /** Causes the delay and the fault that a test has switched on for a request. Returns false if there is no fault. */
  private async causeFault({ name, header }: ReceivedRequest): Promise<boolean> {
    const { delay, drop, cut, junk, refuse } = this.server.faults;
    if (delay) await new Promise((resolve) => setTimeout(resolve, delay));
    if (drop.has(name)) return true;
    if (cut.has(name)) {
      this.cut();
      return true;
    }
    if (junk.has(name)) {
      this.socket.send(randomBytes(40));
      return true;
    }
    const errno = refuse.get(name);
    if (errno === undefined) return false;
    this.send(name, undefined, { answered: header.sequence, errno });
    return true;
  }

  /**
   * Hashes the password of a login. That takes long, so it is done in the background, before the login has its turn. If
   * it fails, `logIn` hashes the password again and reports the error.
   */
  private async hashPassword(received: ReceivedRequest): Promise<Secret | undefined> {
    try {
      const login = decodeRequest(received) as Request<typeof LOGIN>;
      return await this.server.logins.hashFor(this, login, received.header.session);
    } catch {
      return undefined;
    }
  }

  /**
   * The payer is charged for the server time of requests: the player's uid, or the client's address before the login.
   */
  private get payer(): number | string {
    return this.player?.uid ?? this.address;
  }

  /**
   * Makes a task return who is charged for its server time. After a login that is the player, who was not known before.
   */
  private withPayer(task: () => void): () => number | string {
    return () => {
      task();
      return this.payer;
    };
  }

  // Answering a request

  /** Answers a request, or refuses it. `hashed` is the hashed password of a login. */
  private answer(received: ReceivedRequest, hashed?: Secret): void {
    const { name, header } = received;
    const isLogin = name === LOGIN;
    // Ignores a login whose connection has closed: the player may already play on another connection, and this late
    // login would end that session.
    if (isLogin && !this.isOpen) return;

    let request: object;
    try {
      request = decodeRequest(received);
    } catch {
      this.send(name, undefined, { answered: header.sequence, errno: REFUSED });
      return;
    }

    // If a day has just ended, the request counts for the new one.
    settleBeforeRequest(this.server);
    let context: Context;
    try {
      const player = isLogin ? this.logIn(request, header.session, hashed) : this.needPlayer(header.token);
      context = new Context(this.server, player, header.guide);
    } catch (error) {
      this.refuse(name, header.sequence, error);
      return;
    }

    // The client has received the replies that were sent again at its login.
    if (!isLogin && this.hasRepeatedReplies) {
      dropReplies(this.token);
      this.hasRepeatedReplies = false;
    }

    const changes = this.carryOut(name, request, context, header.sequence);
    if (!changes) return;
    if (isLogin) this.completeLogin(context, header.session);
    else this.completeRequest(context, header.sequence, changes);
  }

  /** Returns the player who is logged in on this connection. Refuses a request that does not belong to his session. */
  private needPlayer(token: string): Player {
    need(this.player && token === this.token, SESSION_OVER);
    return this.player;
  }

  /**
   * Lets the handler of a request change the player's state, and sends the reply with the pushes before it. Returns the
   * messages about changes: these, or none if nothing has changed. Returns undefined if the request is refused.
   */
  private carryOut(name: RequestName, request: object, context: Context, sequence: number): Push[] | undefined {
    let changes: Push[] = [];
    // Called only if the handler succeeds.
    const sendReply = (reply: object, hasChanged: boolean) => {
      if (hasChanged) changes = [...context.pushesBeforeReply, { name, body: reply }];
      this.pushAll(context.pushesBeforeReply);
      // After a login, the client needs the token for its next requests.
      const body = name === LOGIN ? { ...reply, token: this.token } : reply;
      this.send(name, body, { answered: sequence });
    };
    try {
      runBeforeHandlers(name, context, request);
      allOrNothing(() => answerRequest(name, request, context), sendReply);
      return changes;
    } catch (error) {
      // Changes of `onRequest` handlers stay even if the request is refused, so the client must receive them.
      this.pushAll(context.pushesBeforeReply);
      this.refuse(name, sequence, error);
      return undefined;
    }
  }

  /** Sends the reply to a request that was refused, or at which the server has failed. */
  private refuse(name: RequestName, sequence: number, error: unknown): void {
    if (error instanceof Refusal) {
      this.send(name, undefined, { answered: sequence, errno: error.errno });
    } else {
      this.server.report(error);
      // The text of an unexpected error can contain internals of the server, such as paths of files.
      const errorText = error instanceof Error ? error.message : String(error);
      const exception = this.server.forDevelopers ? errorText : undefined;
      this.send(name, undefined, { answered: sequence, errno: SERVER_FAILED, exception });
    }
  }

  /**
   * Sends what else has changed after the reply to a request. `changes` are the messages that `carryOut` has sent. If
   * the request has changed nothing, `queuePostponedPush` sends the rest after the client's last waiting request.
   */
  private completeRequest(context: Context, sequence: number, changes: Push[]): void {
    const hasChanged = changes.length > 0;
    // A finished step of the tutorial is saved by `addFollowingChanges`, so that must not wait.
    this.isPushPostponed = !hasChanged && !context.guideStep;
    if (!this.isPushPostponed) addFollowingChanges(context);
    // If the connection is lost, the client receives these messages again at its next login.
    if (hasChanged) keepReply(this.token, sequence, this.server.now, [...changes, ...context.pushes]);
    this.pushAll(context.pushes);
  }

  /** Pushes the postponed changes, if there are any, when no player waits for a reply. */
  private queuePostponedPush(): void {
    if (!this.isPushPostponed || this.isPushQueued) return;
    this.isPushQueued = true;
    // The player is charged for the server time of the push.
    const push = this.withPayer(() => {
      this.isPushQueued = false;
      // A request may have arrived meanwhile, and its reply may have brought the changes.
      if (!this.isPushPostponed || !this.player) return;
      this.isPushPostponed = false;
      this.pushNews(this.player, addFollowingChanges);
    });
    this.server.turns.runLast(this.payer, push, this.address).catch((error) => this.server.report(error));
  }

  // Beginning and ending a session

  /** Begins a session, or continues the one with the token `lostSession` after its connection was lost. */
  private logIn(request: object, lostSession: string, hashed?: Secret): Player {
    const previousPlayer = this.player;
    const canContinueSession = !previousPlayer && TOKEN.test(lostSession);
    const sessionToContinue = canContinueSession ? lostSession : '';
    const player = this.server.login(this, request as Request<typeof LOGIN>, sessionToContinue, hashed);
    // A repeated login on the same connection keeps its token, since the client may have sent further requests with it.
    const isRepeated = player === previousPlayer;
    if (isRepeated) return player;
    // Ends the session of another player who was logged in on this connection.
    this.endSession();
    // Only clients that have not logged in are guests.
    this.server.guests.delete(this.netSocket);
    this.token = sessionToContinue || newToken();
    keepSession(player, this.token);
    return player;
  }

  /** Sends a client the state that it needs after the reply to its login. `session`: the session that it continues. */
  private completeLogin(context: Context, session: string): void {
    // The client has logged in again on the same connection, so it has missed no messages.
    const isRepeatedLogin = !!this.player;
    // The client has lost its connection, and continues the session on this one.
    const hasReconnected = session === this.token;
    // `player` is set only after the login reply: until then the client has no token, so it could not send requests in
    // response to a push.
    this.player = context.player;
    this.isPushPostponed = false;
    addFollowingChanges(context);
    // Leaves out the other pushes, because the client requests all data itself after a login.
    this.pushAll(context.pushesAfterReply);
    if (hasReconnected && !isRepeatedLogin) {
      // The client's old connection may have lost these replies.
      for (const frame of repliesToRepeat(this.token, this.server.now)) this.sendEncoded(frame);
      this.hasRepeatedReplies = true;
    }
    this.pushNews(context.player, (news) => sendAtLogin(news, { isArriving: !isRepeatedLogin, hasReconnected }));
  }

  /** Runs the offline handlers of the connection's player, at most once. */
  endSession(): void {
    const { player } = this;
    this.player = null;
    if (player) runOfflineHandlers(new Context(this.server, player));
  }

  /** Ends the session, since another login of the same account replaces it. */
  kick(): void {
    this.push('ProtoPlayer_PlayerKickReq', { errorId: PLAYS_ELSEWHERE_TEXT });
    this.endSession();
    // The client must receive the reason before the connection closes: otherwise it would reconnect.
    this.enqueue(() => setTimeout(() => this.socket.close(), MS_TO_READ_REASON));
  }

  // Sending messages

  /** Sends the client a message that it did not request. */
  push(name: RequestName, body: unknown): void {
    this.send(name, body);
  }

  /** Sends the client all messages that `addNews` adds to a new context. */
  private pushNews(player: Player, addNews: (news: Context) => void): void {
    const news = new Context(this.server, player);
    addNews(news);
    this.pushAll(news.pushes);
  }

  /** Sends these messages and removes them from the list. */
  private pushAll(pushes: Push[]): void {
    for (const { name, body } of pushes.splice(0)) this.push(name, body);
  }

  /** Sends a message. `answered` is the number of the request to which it replies, and `errno` why that was refused. */
  private send(
    name: RequestName,
    body: unknown,
    reply: { answered?: number; errno?: number; exception?: string } = {},
  ): void {
    const timestamp = Math.floor(this.server.now * 1000);
    const session = name === LOGIN ? this.token : undefined;
    this.sendEncoded(encodeReply(name, body as never, { ...reply, timestamp, session }));
  }

  /** Queues a message that is already encoded. */
  sendEncoded(frame: Uint8Array): void {
    // If the change that the message reports is rolled back, the message is not sent.
    afterSuccess(() => {
      // A client that does not read its messages must not fill the server's memory.
      const isFull = this.server.limits.enforced && this.bufferedBytes > MAX_BUFFERED_BYTES;
      if (isFull) this.cut();
      else if (this.isOpen) {
        this.outboxBytes += frame.length;
        this.enqueue(() => this.socket.send(frame));
      }
    });
  }

  /** Adds a function that sends a message to the outbox. The server calls `takeOutbox` soon. */
  private enqueue(send: () => void): void {
    this.outbox.push(send);
    this.server.sendSoon(this);
  }

  /** Empties the outbox. Returns the function that sends its messages, when the world has been saved. */
  takeOutbox(): () => void {
    const messages = this.outbox.splice(0);
    this.outboxBytes = 0;
    return () => {
      if (!this.isOpen) return;
      // Corking sends all messages in as few packets as possible.
      this.netSocket.cork();
      for (const send of messages) send();
      this.netSocket.uncork();
    };
  }

  // Memory, and closing the connection

  /** Bytes that the connection keeps in the server's memory, with those of a request that is still arriving. */
  get bufferedBytes(): number {
    const arrivingBytes = this.netSocket.bytesRead - this.bytesHandled;
    return arrivingBytes + this.requestBytes + this.outboxBytes + this.socket.bufferedAmount;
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

  cut(): void {
    this.socket.terminate();
  }
}
