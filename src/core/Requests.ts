import { report } from '../engine/report';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import type { Init } from '../proto/codec';
import type { API } from '../generated/proto/api';
import type { Request, RequestName } from '../proto/Proto';
import { GameEventManager } from './GameEventManager';
import { GameEventType } from './GameEventType';
import { ManageBasis } from './ManageBasis';

export type Code = (typeof API)[RequestName];
type NameOf = { [N in RequestName as (typeof API)[N]]: N };
export type Body<C extends Code> = Init<Request<NameOf[C]>>;

interface Entry {
  code: number;
  sequence: number;
  /** Of requests that are not sent again while one is open. */
  key: string | null;
  context: unknown;
  question: Question | null;
  sentAt: number;
  /** Its answer has come after all. */
  isAnswered?: boolean;
}

/** Asks for some of what the player has. */
export type Question = () => unknown;

interface Options {
  /** Kept beside the request; `answered` while its answer is handled. */
  context?: unknown;
  /** Not sent while one of this code (and key) is open. Everything that spends, claims, draws or changes uses it. */
  once?: boolean | string | number;
  /** Free at first: the next one may cost gold, and takes a moment longer to be meant. */
  freeAtFirst?: boolean;
  /** What the player sees while it is due: 0 nothing, 1 the circle, 2 a wait that blocks. */
  wait?: 0 | 1 | 2;
  guide?: number;
}

/** In place of an error number: no answer has come, and nobody knows what has become of the request. */
export const NO_ANSWER = -1;

/** A line that is silent for so long has been given up by then. */
const LOST_AFTER = 16_000;
/** The window that tells of a refusal opens sooner: it must not put the question again. */
const AGAIN_AFTER = 1000;
const AT_ONCE_WITH_OTHERS = 20_000;
/** Not at once: the server's day may turn a moment later. */
const LOOKS_EVERY = 1000;
/** Refusals that only say that there is nothing. */
const NOTHING_THERE = [0, 3112];

/** The one memory of what was asked of the server. The session files what it sends and reports what comes. */
export class Requests {
  /** While an answer is handled: the context of its request. Nothing for a push. */
  static answered: unknown;

  private static open: Entry[] = [];
  private static next: Pick<Entry, 'key' | 'context'> | null = null;
  /** Whose answers have not come in time. Those of requests that have changed something come again on the next line. */
  private static missed: Entry[] = [];
  private static whenCaughtUp: (() => void)[] = [];
  private static question: Question | null = null;
  private static waiting: (() => void)[] | null = null;
  /** Questions of `ask`, with the time when their answer failed. */
  private static readonly unanswered = new Map<Question, number>();
  /** This server says which request it answers. Others answer those of a kind in their order, and tell nothing again on a new line. */
  static areNamed = false;
  /** When ticks last asked, by code and key. */
  static readonly _askedAt = new Map<string, number>();

  /** False when it was not sent: one is open already, or there is no connection. */
  static send<C extends Code>(code: C, body?: Body<C> | null, options: Options = {}): boolean {
    const key = options.once === undefined || options.once === false ? null : keyOf(options.once);
    if (key !== null) {
      stage.input.ignoreDoubleTap(options.freeAtFirst);
      if (Requests.isOpen(code, options.once)) return false;
    }
    if (Requests.waiting) {
      Requests.waiting.push(() => Requests.send(code, body, options));
      return true;
    }
    Requests.next = { key, context: options.context };
    try {
      return ManageBasis.GameSocket.sendMsg(code, body ?? null, options.wait ?? 0, options.guide ?? null) === true;
    } finally {
      Requests.next = null;
    }
  }

  /** Milliseconds after which this client asks what others want to know as well, so that not all of them come at once. */
  static spreadDelay(): number {
    return AT_ONCE_WITH_OTHERS * (0.05 + 0.95 * Math.random());
  }

  /** What is sent meanwhile goes out a little later, and as soon as a window is open: who looks at it should not see yesterday's. */
  static spread(ask: () => void): void {
    const waiting: (() => void)[] = [];
    Requests.waiting = waiting;
    try {
      ask();
    } finally {
      Requests.waiting = null;
    }
    const latest = timer.now + Requests.spreadDelay();
    const sendAll = () => {
      if (timer.now < latest && !ManageBasis.PanelManage.IsNoMainUIShow()) return;
      if (!ManageBasis.GameSocket.isAlive()) return;
      timer.clear(Requests, sendAll);
      for (const send of waiting) send();
    };
    timer.loop(LOOKS_EVERY, Requests, sendAll);
  }

  /** A question whose answer does not come is put again by `askAgain`. */
  static ask(question: Question): void {
    Requests.question = question;
    try {
      question();
    } finally {
      Requests.question = null;
    }
  }

  /** A window opens, and may lack what was not answered. */
  static askAgain(): void {
    for (const [question, failedAt] of [...Requests.unanswered]) {
      if (timer.now - failedAt < AGAIN_AFTER) continue;
      Requests.unanswered.delete(question);
      Requests.ask(question);
    }
  }

  /** Something that was asked is still to be answered. */
  static get isWaiting(): boolean {
    return Requests.open.length > 0;
  }

  static isOpen(code: number, key?: boolean | string | number): boolean {
    const wanted = key === undefined || key === true ? null : keyOf(key);
    return Requests.open.some((entry) => entry.code === code && (wanted === null || entry.key === wanted));
  }

  /** The session has sent a frame. */
  static _sent(code: number, sequence: number): void {
    const own = Requests.next ?? { key: null, context: undefined };
    Requests.open.push({ code, sequence, ...own, question: Requests.question, sentAt: timer.now });
    if (!timer.isPending(Requests, Requests.dropLate)) timer.loop(1000, Requests, Requests.dropLate);
  }

  /** A message of this code has come, with the number of the request that it answers: a push has none. `deliver` hands it to its feature. */
  static _received(code: number, sequence: number, errno: number, deliver: () => void): void {
    const entry = Requests.take(code, sequence);
    if (errno === 1) {
      const before = Requests.answered;
      Requests.answered = entry?.context;
      try {
        deliver();
      } finally {
        Requests.answered = before;
      }
    } else {
      if (entry?.question && !NOTHING_THERE.includes(errno)) Requests.unanswered.set(entry.question, timer.now);
      deliver();
      GameEventManager.event(GameEventType.REQUEST_FAILED, [code, errno, entry?.context]);
    }
  }

  /** The connection has ended: nothing that is open will be answered. The next login asks everything anew. */
  static _lost(): void {
    const lost = Requests.open;
    Requests.missed = Requests.missed.filter(({ isAnswered }) => !isAnswered);
    Requests.open = [];
    Requests.unanswered.clear();
    for (const entry of lost) Requests.fail(entry);
  }

  /** Whether an answer from before the line was cut, or what came with it, is still to be shown. */
  static _isMissed(sequence: number): boolean {
    return Requests.missed.some((entry) => entry.sequence === sequence);
  }

  /**
   * Runs when all has come that was missed while the line was cut, or at once: only then is it known what the server has done. A request
   * that is still without an answer never arrived.
   */
  static afterMissed(act: () => void): void {
    if (ManageBasis.GameSocket.isCaughtUp) act();
    else Requests.whenCaughtUp.push(act);
  }

  /** The server has answered on a new line; before that it has told again what was missed on the last one. */
  static _caughtUp(): void {
    Requests.missed = [];
    for (const act of Requests.whenCaughtUp.splice(0)) {
      try {
        act();
      } catch (error) {
        // The message that has just come must not suffer from it.
        report('what waited for the line fails', error);
      }
    }
  }

  static clearData(): void {
    Requests.open = [];
    Requests.missed = [];
    Requests.whenCaughtUp = [];
    Requests.unanswered.clear();
    Requests._askedAt.clear();
    Requests.areNamed = false;
    timer.clearAll(Requests);
  }

  private static take(code: number, sequence: number): Entry | undefined {
    if (sequence > 0) Requests.areNamed = true;
    const index = Requests.open.findIndex(
      (entry) => entry.code === code && (sequence > 0 ? entry.sequence === sequence : !Requests.areNamed),
    );
    if (index >= 0) return Requests.open.splice(index, 1)[0];
    const missed = Requests.missed.find((entry) => entry.code === code && entry.sequence === sequence);
    if (missed) missed.isAnswered = true;
    return missed;
  }

  private static dropLate(): void {
    const late = Requests.open.filter((entry) => timer.now - entry.sentAt >= LOST_AFTER);
    Requests.open = Requests.open.filter((entry) => !late.includes(entry));
    for (const entry of late) {
      if (entry.question) Requests.unanswered.set(entry.question, timer.now);
      Requests.fail(entry);
    }
    if (!Requests.open.length) timer.clear(Requests, Requests.dropLate);
  }

  private static fail(entry: Entry): void {
    // The next login puts all questions anew.
    if (!entry.question) Requests.missed.push(entry);
    GameEventManager.event(GameEventType.REQUEST_FAILED, [entry.code, NO_ANSWER, entry.context]);
  }
}

function keyOf(once: boolean | string | number): string {
  return once === true ? '' : String(once);
}
