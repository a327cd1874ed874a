import { report } from '../engine/report';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import type { Init } from '../proto/codec';
import type { API } from '../generated/proto/api';
import type { Request, RequestName } from '../proto/Proto';
import { GameEventManager } from './GameEventManager';
import { GameEventType } from './GameEventType';
import { ManageBasis } from './ManageBasis';
import { SEAT_CHANGED, SUCCESS } from '../proto/errorNumbers';

export type Code = (typeof API)[RequestName];
type NameOf = { [N in RequestName as (typeof API)[N]]: N };
export type Body<C extends Code> = Init<Request<NameOf[C]>>;

/** A request that was sent and has no reply yet. */
interface Entry {
  code: number;
  sequence: number;
  /** The key of a request that was sent with `once`, otherwise null. */
  key: string | null;
  context: unknown;
  dataRequest: DataRequest | null;
  sentAt: number;
  /** Whether the reply has arrived after the request had been given up. */
  isAnswered?: boolean;
}

/** What the player sees until the reply to a request arrives. */
export enum Wait {
  NOTHING,
  CIRCLE,
  /** All input is blocked. The circle appears only if the reply is late. */
  BLOCKED_INPUT,
}

/** A function that requests data from the server. */
export type DataRequest = () => unknown;

interface Options {
  /** Any value of the caller. `Requests.answered` has this value while the reply to the request is handled. */
  context?: unknown;
  /**
   * Sends nothing while a request with this code (and key) is unanswered. Set for all requests that spend, claim or
   * change something, so that a repeated tap does not do so twice.
   */
  once?: boolean | string | number;
  /** The first request is free but the next may cost gold, so repeated taps are ignored for longer. */
  freeAtFirst?: boolean;
  wait?: Wait;
  guide?: number;
}

/** Error number of a request that got no reply. The server may or may not have carried out the request. */
export const NO_ANSWER = -1;

/** Milliseconds without a reply after which a request is given up. A silent connection has been closed by then. */
const GIVE_UP_AFTER_MS = 16_000;
/**
 * Milliseconds after a failure in which `askAgain` does not repeat the request. `askAgain` runs whenever a panel opens,
 * so the window that reports the failure would otherwise cause a repetition at once.
 */
const REPEAT_AFTER_MS = 1000;
/** Longest delay of `spreadDelay`, in milliseconds. */
const SPREAD_MS = 20_000;
/**
 * Milliseconds between two checks whether the requests delayed by `spread` can be sent. The first check waits too: the
 * requests are sent because a new day begins, which may happen a moment later on the server.
 */
const CHECK_EVERY_MS = 1000;
/**
 * Error numbers which only mean that the server has no data. `askAgain` does not repeat a request with such a reply.
 */
const NO_DATA_ERRORS = [0, SEAT_CHANGED];

/** Milliseconds between two checks for requests that must be given up. */
const CHECK_FOR_LATE_EVERY_MS = 1000;

/** Keeps track of all requests and their replies. The session reports what it sends and receives. */
export class Requests {
  /** While a reply is handled: the `context` of its request. Undefined for a push. */
  static answered: unknown;

  private static openRequests: Entry[] = [];
  /** While `send` passes a request to the session: what `_sent` stores with it. */
  private static beingSent: Pick<Entry, 'key' | 'context'> | null = null;
  /**
   * Requests that got no reply in time. The server repeats the replies after a reconnect if the requests have changed
   * something.
   */
  private static missedRequests: Entry[] = [];
  private static whenCaughtUp: (() => void)[] = [];
  private static currentDataRequest: DataRequest | null = null;
  /** While `spread` collects requests: functions that send them later. */
  private static delayedRequests: (() => void)[] | null = null;
  /** Functions passed to `ask` whose request has failed, with the time of the failure. */
  private static readonly failedDataRequests = new Map<DataRequest, number>();
  /**
   * Whether the server's replies contain the number of their request. Servers without these numbers answer requests of
   * one code in order, and do not send missed replies again after a reconnect.
   */
  static repliesHaveNumbers = false;
  /** Time of the last request by code and key. Used by `askWhenDue`. */
  static readonly _askedAt = new Map<string, number>();

  /**
   * Sends a request to the server, or stores it while `spread` collects requests. Returns false if the request is not
   * sent: there is no connection, or it has the option `once` and an equal request is still unanswered.
   */
  static send<C extends Code>(code: C, body?: Body<C> | null, options: Options = {}): boolean {
    const { once = false, freeAtFirst: mayCostGoldNext } = options;
    const mustNotRepeat = once !== false;
    // The reply may arrive between the two taps of a double tap. The second tap must not buy the same again, least of
    // all if only the first time was free.
    if (mustNotRepeat) stage.input.ignoreDoubleTap(mayCostGoldNext);
    const isUnanswered = mustNotRepeat && Requests.isOpen(code, once);
    if (isUnanswered) return false;
    if (Requests.delayedRequests) {
      Requests.delayedRequests.push(() => Requests.send(code, body, options));
      return true;
    }
    return Requests.sendNow(code, body ?? null, options);
  }

  /** Passes a request to the session, which calls `_sent` if the request has left. */
  private static sendNow<C extends Code>(code: C, body: Body<C> | null, options: Options): boolean {
    const { once = false, context, wait = Wait.NOTHING, guide = null } = options;
    Requests.beingSent = { key: once === false ? null : keyOf(once), context };
    try {
      return ManageBasis.GameSocket.sendMsg(code, body, wait, guide) === true;
    } finally {
      Requests.beingSent = null;
    }
  }

  /** A random delay in milliseconds for requests that all clients would otherwise send at the same moment. */
  static spreadDelay(): number {
    return SPREAD_MS * (0.05 + 0.95 * Math.random());
  }

  /**
   * Calls `ask`, but delays the requests that it sends by a random time, so that not all clients send them at once.
   */
  static spread(ask: () => void): void {
    const requests: (() => void)[] = [];
    Requests.delayedRequests = requests;
    try {
      ask();
    } finally {
      Requests.delayedRequests = null;
    }
    const latestTime = timer.now + Requests.spreadDelay();
    const sendWhenDue = () => {
      // An open window must not show old data, so its requests do not wait.
      const isWindowOpen = ManageBasis.PanelManage.IsNoMainUIShow();
      const areDue = isWindowOpen || timer.now >= latestTime;
      if (!areDue || !ManageBasis.GameSocket.isAlive()) return;
      timer.clear(Requests, sendWhenDue);
      for (const send of requests) send();
    };
    timer.loop(CHECK_EVERY_MS, Requests, sendWhenDue);
  }

  /** Calls `dataRequest`, which sends a request for data. If the request fails, `askAgain` calls `dataRequest` again. */
  static ask(dataRequest: DataRequest): void {
    Requests.currentDataRequest = dataRequest;
    try {
      dataRequest();
    } finally {
      Requests.currentDataRequest = null;
    }
  }

  /**
   * Repeats the requests of `ask` that have failed. Called when a window opens, because the window may need their data.
   */
  static askAgain(): void {
    for (const [dataRequest, failedAt] of [...Requests.failedDataRequests]) {
      if (timer.now - failedAt < REPEAT_AFTER_MS) continue;
      Requests.failedDataRequests.delete(dataRequest);
      Requests.ask(dataRequest);
    }
  }

  /** Whether any request is unanswered. */
  static get isWaiting(): boolean {
    return Requests.openRequests.length > 0;
  }

  /** Whether a request with this code is unanswered. `key`: counts only requests that were sent with this `once`. */
  static isOpen(code: number, key?: boolean | string | number): boolean {
    const wantedKey = key === undefined || key === true ? null : keyOf(key);
    return Requests.openRequests.some(
      (entry) => entry.code === code && (wantedKey === null || entry.key === wantedKey),
    );
  }

  /** Called by the session when it has sent a message, also one that did not come from `send`. */
  static _sent(code: number, sequence: number): void {
    const { key, context } = Requests.beingSent ?? { key: null, context: undefined };
    const dataRequest = Requests.currentDataRequest;
    Requests.openRequests.push({ code, sequence, key, context, dataRequest, sentAt: timer.now });
    if (!timer.isPending(Requests, Requests.dropLate)) timer.loop(CHECK_FOR_LATE_EVERY_MS, Requests, Requests.dropLate);
  }

  /**
   * Called by the session when a message has arrived. `sequence` is the number of the answered request, 0 for a push.
   * `deliver` passes the message to its feature, or shows the server's refusal to the player.
   */
  static _received(code: number, sequence: number, errno: number, deliver: () => void): void {
    const request = Requests.take(code, sequence);
    if (errno === SUCCESS) {
      Requests.deliverWithContext(request, deliver);
      return;
    }
    // `askAgain` repeats a failed request for data later, but not if the server has no such data.
    const hasServerNoData = NO_DATA_ERRORS.includes(errno);
    if (request?.dataRequest && !hasServerNoData) Requests.failedDataRequests.set(request.dataRequest, timer.now);
    deliver();
    GameEventManager.event(GameEventType.REQUEST_FAILED, [code, errno, request?.context]);
  }

  /** Handles a reply or push. Meanwhile `Requests.answered` is the context of the answered request. */
  private static deliverWithContext(request: Entry | undefined, deliver: () => void): void {
    // A handler may cause another message to be handled before it has finished.
    const outerContext = Requests.answered;
    Requests.answered = request?.context;
    try {
      deliver();
    } finally {
      Requests.answered = outerContext;
    }
  }

  /** Called when the connection is lost: open requests will get no reply. The next login requests all data again. */
  static _lost(): void {
    const lost = Requests.openRequests;
    Requests.missedRequests = Requests.missedRequests.filter(({ isAnswered }) => !isAnswered);
    Requests.openRequests = [];
    Requests.failedDataRequests.clear();
    for (const entry of lost) Requests.fail(entry);
  }

  /**
   * Whether the connection was lost before this request got its reply. The server sends missed replies again after the
   * reconnect. Such a reply, and pushes with the request's number, must still be handled.
   */
  static _isMissed(sequence: number): boolean {
    return Requests.missedRequests.some((entry) => entry.sequence === sequence);
  }

  /**
   * Runs `act` when the server has repeated everything that was missed while disconnected, or at once if nothing was
   * missed. Only then is it certain which requests have reached the server.
   */
  static afterMissed(act: () => void): void {
    if (ManageBasis.GameSocket.isCaughtUp) act();
    else Requests.whenCaughtUp.push(act);
  }

  /** Called by the session after a reconnect, when the server has repeated all missed messages. */
  static _caughtUp(): void {
    Requests.missedRequests = [];
    for (const act of Requests.whenCaughtUp.splice(0)) {
      try {
        act();
      } catch (error) {
        // An error here must not stop the handling of the current message.
        report('a function passed to Requests.afterMissed failed', error);
      }
    }
  }

  /** Forgets all requests when the player returns to the login scene. */
  static clearData(): void {
    Requests.openRequests = [];
    Requests.missedRequests = [];
    Requests.whenCaughtUp = [];
    Requests.failedDataRequests.clear();
    Requests._askedAt.clear();
    Requests.repliesHaveNumbers = false;
    timer.clearAll(Requests);
  }

  /**
   * Finds the request that a message answers, and removes it from the open requests. Returns undefined if the message
   * answers none. `sequence` is the number of the answered request, or 0 if the message has no number.
   */
  private static take(code: number, sequence: number): Entry | undefined {
    const hasNumber = sequence > 0;
    if (hasNumber) return Requests.takeNumbered(code, sequence);
    // If the server numbers its replies, a message without a number is no reply.
    if (Requests.repliesHaveNumbers) return undefined;
    // A server that does not number its replies answers requests of one code in order.
    return Requests.takeFirstOpen((request) => request.code === code);
  }

  private static takeNumbered(code: number, sequence: number): Entry | undefined {
    Requests.repliesHaveNumbers = true;
    const isAnswered = (request: Entry) => request.code === code && request.sequence === sequence;
    return Requests.takeFirstOpen(isAnswered) ?? Requests.findMissed(isAnswered);
  }

  private static takeFirstOpen(isAnswered: (entry: Entry) => boolean): Entry | undefined {
    const index = Requests.openRequests.findIndex(isAnswered);
    return index >= 0 ? Requests.openRequests.splice(index, 1)[0] : undefined;
  }

  /** After a reconnection, the server repeats replies that the client has missed. */
  private static findMissed(isAnswered: (entry: Entry) => boolean): Entry | undefined {
    const missedRequest = Requests.missedRequests.find(isAnswered);
    if (missedRequest) missedRequest.isAnswered = true;
    return missedRequest;
  }

  /** Gives up the requests that have waited too long for a reply. Runs every second while requests are unanswered. */
  private static dropLate(): void {
    const lateRequests = Requests.openRequests.filter((entry) => timer.now - entry.sentAt >= GIVE_UP_AFTER_MS);
    Requests.openRequests = Requests.openRequests.filter((entry) => !lateRequests.includes(entry));
    for (const request of lateRequests) {
      if (request.dataRequest) Requests.failedDataRequests.set(request.dataRequest, timer.now);
      Requests.fail(request);
    }
    if (!Requests.openRequests.length) timer.clear(Requests, Requests.dropLate);
  }

  /** Reports that a request got no reply. */
  private static fail(entry: Entry): void {
    // A late reply to a request of `ask` is not needed, because the next login requests all data again.
    if (!entry.dataRequest) Requests.missedRequests.push(entry);
    GameEventManager.event(GameEventType.REQUEST_FAILED, [entry.code, NO_ANSWER, entry.context]);
  }
}

function keyOf(once: boolean | string | number): string {
  return once === true ? '' : String(once);
}
