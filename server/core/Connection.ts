import { randomBytes } from 'node:crypto';
import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';
import { steadyNow } from '../../src/engine/platform/steadyNow';
import { decode, type MessageName } from '../../src/proto/codec';
import { encodeReply, type RequestName, requestName, requestType } from '../../src/proto/Proto';
import { answersAgain, forgetAnswers, keepAnswer } from './answersAgain';
import { allOrNothing, afterSuccess } from './atOnce';
import { Context, type Push } from './Context';
import type { GameServer } from './GameServer';
import { answerRequest, runBeforeHandlers, sendAfterAnswer, sendAtLogin, runOfflineHandlers } from './handlers';
import { lengthOf, mostText } from './lengths';
import { keepTime } from './periods';
import type { Secret } from './passwords';
import type { Player } from './Player';
import { need, Refusal } from './Refusal';
import { keepSession } from './sessions';

const LOGIN: RequestName = 'ProtoPlayer_PlayerLoginReq';
const SESSION_OVER = 96;
export const PLAYS_ELSEWHERE = 1106147;
const UNREADABLE = 3;
/** Bytes that a line may make the server hold. A page that asks for everything at once is told a quarter of that. */
const MOST_HELD = 1024 * 1024;
/** Of these, bytes of requests; each takes some more than its own. */
const MOST_WAITING = 128 * 1024;
const A_REQUEST = 200;
/** A longer request counts as several. */
const USUAL_LENGTH = 4096;

const TOKEN = /^[0-9a-f]{36}$/;

let nextId = 1;

/** Later ones are greater, also after a restart. */
const newToken = () => steadyNow().toString(16).padStart(12, '0') + randomBytes(12).toString('hex');

/** One client's line. Whatever arrives on it, the server goes on. */
export class Connection {
  player: Player | null = null;
  token = '';
  private readonly id = nextId++;
  /** Requests that wait for their answer. */
  private readonly asked: Buffer[] = [];
  private askedBytes = 0;
  /** Bytes of its line until the end of the last request. */
  private heard = 0;
  private answering = Promise.resolve();
  /** Its login has told earlier answers again, and they are not yet known to have come. */
  private hasToldAgain = false;
  /** Whoever comes asks a hundred things at once: what has changed otherwise is told when all are answered. */
  private owesNews = false;
  private areNewsInLine = false;
  /** What is told waits until it is sure; so many bytes. */
  private readonly told: (() => void)[] = [];
  private untold = 0;

  constructor(
    private readonly server: GameServer,
    private readonly socket: WebSocket,
    private readonly line: Socket,
    readonly address: string,
  ) {
    socket.on('message', (data: Buffer, isBinary) => {
      if (this.mayAsk(data.length) && isBinary) this.hear(data);
    });
    // Whoever hears the answer has heard everything before it.
    socket.on('ping', (data) => {
      if (this.mayAsk()) this.tell(() => socket.pong(data));
    });
    socket.on('pong', () => this.mayAsk());
    socket.on('error', () => socket.terminate());
    // What he asked for before he went is still done, if he was in.
    socket.on('close', () => {
      if (!this.player) this.forget();
      void this.answering.then(() => this.server.left(this));
    });
  }

  /** Whoever sends more than any page is cut. */
  private mayAsk(length = 0): boolean {
    this.heard = this.line.bytesRead;
    if (!this.isOpen) return false;
    const isAllowed = this.server.limits.allow('request', this.id, 1 + length / USUAL_LENGTH);
    if (!isAllowed) this.dismiss();
    return isAllowed;
  }

  private hear(data: Buffer): void {
    const bytes = data.length + A_REQUEST;
    if (this.server.limits.enforced && this.askedBytes + bytes > MOST_WAITING) {
      this.dismiss();
      return;
    }
    this.askedBytes += bytes;
    // A copy: it would hold all that came together with it.
    this.asked.push(Buffer.from(data));
    if (this.asked.length === 1) this.answering = this.answerAll();
  }

  private async answerAll(): Promise<void> {
    while (this.asked.length) {
      await this.receive(this.asked[0]).catch((error) => this.server.report(error));
      this.askedBytes -= this.asked.shift()!.length + A_REQUEST;
    }
  }

  /** Bytes that the server holds for it, with those of a request that is still coming. */
  get held(): number {
    return this.line.bytesRead - this.heard + this.askedBytes + this.untold + this.socket.bufferedAmount;
  }

  get isOpen(): boolean {
    return this.socket.readyState === this.socket.OPEN;
  }

  /** Tells the client something that it did not ask for. */
  push(name: RequestName, body: unknown): void {
    this.send(name, body, undefined, 1);
  }

  /** Another login of the same account takes over. */
  kick(): void {
    this.push('ProtoPlayer_PlayerKickReq', { errorId: PLAYS_ELSEWHERE });
    this.leave();
    // Not before he has been told why, or his client would come back.
    this.tell(() => setTimeout(() => this.socket.close(), 50));
  }

  /** Whoever played on this line has gone; that is told once. */
  leave(): void {
    const { player } = this;
    this.player = null;
    if (player) runOfflineHandlers(new Context(this.server, player));
  }

  cut(): void {
    this.socket.terminate();
  }

  /** Cuts whoever asks for more than any page does, and does none of it: the server would hold it for minutes. */
  dismiss(): void {
    this.forget();
    this.cut();
  }

  /** All but the request that is being answered. */
  private forget(): void {
    for (const { length } of this.asked.splice(1)) this.askedBytes -= length + A_REQUEST;
  }

  private async receive(data: Buffer): Promise<void> {
    const answer = await this.read(data);
    if (!this.server.isOpen) return;
    const { turns } = this.server;
    const act = () => {
      answer?.();
      return this.payer;
    };
    await turns.take(this.payer, act, this.address);
    if (!this.owesNews || this.areNewsInLine || this.asked.length > 1) return;
    this.areNewsInLine = true;
    const tell = () => {
      this.areNewsInLine = false;
      this.tellNews();
      return this.payer;
    };
    turns.takeLast(this.payer, tell, this.address).catch((error) => this.server.report(error));
  }

  /** How a request is to be answered, if at all. */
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
      this.server.notice(`a request with the unknown code ${frame.header?.code} is left without an answer`);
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
    // When that fails, the login does it again and says why.
    const hashed = name === LOGIN ? await this.hashFor(value, frame.header!.session).catch(() => undefined) : undefined;
    return () => this.answer(name, value, sequence, frame.header, hashed);
  }

  private async hashFor(value: Uint8Array, session: string): Promise<Secret | undefined> {
    const request = decode(requestType(LOGIN) as 'ProtoPlayer.PlayerLoginReq', value);
    need(lengthOf(request) <= mostText(LOGIN));
    return this.server.hashFor(this, request, session);
  }

  /** Whose time it takes to answer. */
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
    // Nobody comes on a line that has ended: he may play on another by now.
    if (name === LOGIN && !this.isOpen) return;
    let request: never;
    try {
      request = decode(requestType(name) as MessageName, value) as never;
      need(lengthOf(request) <= mostText(name));
    } catch {
      this.send(name, undefined, sequence, UNREADABLE);
      return;
    }
    keepTime(this.server);
    let context: Context;
    try {
      context = new Context(this.server, this.admit(name, request, header, hashed), header?.guide);
    } catch (error) {
      this.refuse(name, sequence, error);
      return;
    }
    if (this.hasToldAgain && name !== LOGIN) {
      forgetAnswers(this.token);
      this.hasToldAgain = false;
    }
    let told: Push[] | null = null;
    try {
      runBeforeHandlers(name, context, request);
      allOrNothing(
        () => answerRequest(name, request, context),
        (reply, hasChanged) => {
          if (name !== LOGIN && hasChanged) told = [...context.before, { name, body: reply }];
          this.pushAll(context.before);
          this.send(name, name === LOGIN ? { ...reply, token: this.token } : reply, sequence, 1);
        },
      );
    } catch (error) {
      this.pushAll(context.before);
      this.refuse(name, sequence, error);
      return;
    }
    // Before it has its token, a client could not ask about any news.
    const hasCome = !this.player;
    if (name === LOGIN) this.player = context.player;
    // What he has changed himself is told with the answer.
    this.owesNews = !told && name !== LOGIN && !context.guideStep;
    if (!this.owesNews) sendAfterAnswer(context);
    if (told) keepAnswer(this.token, sequence, this.server.now, [...told, ...context.before, ...context.after]);
    // A client that has just come asks for all of that anyway.
    if (name !== LOGIN) this.pushAll(context.before);
    this.pushAll(context.after);
    if (name === LOGIN) {
      const isMended = header?.session === this.token;
      // What has changed since follows with the news.
      if (hasCome && isMended) {
        for (const frame of answersAgain(this.token, this.server.now)) this.deliver(frame);
        this.hasToldAgain = true;
      }
      const news = new Context(this.server, context.player);
      sendAtLogin(news, hasCome, isMended);
      this.pushAll([...news.before, ...news.after]);
    }
  }

  private tellNews(): void {
    if (!this.owesNews || !this.player) return;
    this.owesNews = false;
    const news = new Context(this.server, this.player);
    sendAfterAnswer(news);
    this.pushAll([...news.before, ...news.after]);
  }

  /** Only who is logged in may ask for anything else. */
  private admit(
    name: RequestName,
    request: never,
    header: { token: string; session: string } | undefined,
    hashed?: Secret,
  ): Player {
    if (name === LOGIN) {
      // Only a new line mends one that was cut.
      const session = !this.player && TOKEN.test(header?.session ?? '') ? header!.session : '';
      return this.enter(this.server.login(this, request, session, hashed), session);
    }
    need(this.player && header?.token === this.token, SESSION_OVER);
    return this.player;
  }

  private enter(player: Player, session: string): Player {
    // Whoever logs in anew on the same line has not gone, and may have asked for more meanwhile.
    if (this.player !== player) {
      this.leave();
      this.server.guests.delete(this.line);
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
    this.deliver(encodeReply(name, body as never, { answered, errno, exception, timestamp, session }));
  }

  /** Sends what is written already. */
  deliver(frame: Uint8Array): void {
    afterSuccess(() => {
      if (this.server.limits.enforced && this.held > MOST_HELD) this.cut();
      else if (this.isOpen) {
        this.untold += frame.length;
        this.tell(() => this.socket.send(frame));
      }
    });
  }

  private tell(send: () => void): void {
    this.told.push(send);
    this.server.tellSoon(this);
  }

  /** All that was told so far; the answer sends it. */
  takeTold(): () => void {
    const all = this.told.splice(0);
    this.untold = 0;
    return () => {
      if (!this.isOpen) return;
      this.line.cork();
      for (const send of all) send();
      this.line.uncork();
    };
  }
}
