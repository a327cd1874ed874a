import { setImmediate as nextRound } from 'node:timers/promises';
import { AddressQueue } from './AddressQueue';
import { type Payer, UsedTimes } from './UsedTimes';

/** Milliseconds of server time that a player may use at once. */
const MAX_USED_MS = 1000;
/** Milliseconds of server time. Requests of players who have used less than that are answered before new logins. */
const LITTLE_USED_MS = 200;
/**
 * Milliseconds that all clients of one address may use together, such as a school whose players return at once. Beyond
 * that, clients of other addresses go first.
 */
const MAX_USED_MS_OF_ADDRESS = 5000;
/**
 * If no login was answered for this many milliseconds, a waiting login is answered before all requests. Otherwise a few
 * players who send requests without a pause would keep everybody else out.
 */
const MAX_MS_BETWEEN_LOGINS = 400;
/**
 * If no task of `runLast`, such as a push of changes, has run for this many milliseconds, the next one runs before all
 * requests. Otherwise players who send requests without a pause would delay all pushes.
 */
const MAX_MS_BETWEEN_PUSHES = 100;
/**
 * The request that has waited longest goes first now and then: otherwise the most active players would wait until all
 * others pause. If its reply takes one millisecond, the next one may go first after this many milliseconds.
 */
const PAUSE_FACTOR = 15;
/** Milliseconds for which the server answers requests before it reads new messages. */
const ROUND_MS = 15;
/** Milliseconds until requests of players who have used too much time are looked at again. */
const PAUSE_MS = 50;

/** A task, such as the reply to a request. Returns the payer, since a login turns an address into a player. */
type Task = () => Payer;

/** A task in one of the queues. */
interface Entry {
  payer: Payer;
  /** A second payer: all clients of the same address together. */
  addressGroup: Payer;
  task: Task;
  done: () => void;
  failed: (error: unknown) => void;
}

const isAddress = (payer: Payer) => typeof payer === 'string';
/** Before a login, the server knows only the client's address. */
const isLogin = ({ payer }: Entry) => isAddress(payer);
const nextTick = () => new Promise<void>((resolve) => process.nextTick(resolve));

/**
 * Decides which request is answered next: that of the player who has used the least server time. A player who uses too
 * much has to wait. After a restart all players return at once; each sends a hundred requests and gives up if the
 * replies take too long. Therefore they are let in one after the other.
 *
 * Requests, logins and pushes wait in queues. While there are any, one `round` follows the other: it runs what
 * `chooseNext` returns, for some milliseconds.
 */
export class Turns {
  /** Requests of players. The one that has waited longest comes first. */
  private readonly requests = new Set<Entry>();
  private readonly logins = new AddressQueue<Entry>();
  /** Tasks that no client waits for, such as pushes of changes. */
  private readonly pushes = new Set<Entry>();
  private readonly usedTimes = new UsedTimes(2 * MAX_USED_MS_OF_ADDRESS);

  // State of the rounds

  /** Set by `scheduleRound`, cleared at the end of the round. */
  private isRoundScheduled = false;
  /** Set by `connectionOpened`, cleared by `acceptConnections`. */
  private hasNewConnections = false;

  // What `serveNext` notes for the next choice, as values of `performance.now`

  private lastLoginAt = -Infinity;
  private lastPushAt = -Infinity;
  /** When the request that has waited longest may go first again. */
  private longestMayGoAt = -Infinity;

  /** `isEnforced`: false if each task runs at once, as in development and in measurements. */
  constructor(private readonly isEnforced: boolean) {}

  /** Answers a request, or a login if `payer` is an address, when its turn has come. */
  runInTurn(payer: Payer, task: Task, address = ''): Promise<void> {
    return this.enqueue(isAddress(payer) ? this.logins : this.requests, payer, task, address);
  }

  /** Runs a task that no client waits for. All requests go first, except every `MAX_MS_BETWEEN_PUSHES` milliseconds. */
  runLast(payer: Payer, task: Task, address = ''): Promise<void> {
    return this.enqueue(this.pushes, payer, task, address);
  }

  /**
   * Adds a task to a queue. Its server time is charged to `payer`, and to all clients of his `address` together. The
   * promise resolves when the task is done.
   */
  private enqueue(queue: { add(entry: Entry): void }, payer: Payer, task: Task, address: string): Promise<void> {
    return new Promise((done, failed) => {
      const entry = { payer, addressGroup: `all of ${address}`, task, done, failed };
      if (!this.isEnforced) {
        this.serve(entry);
        return;
      }
      queue.add(entry);
      this.scheduleRound();
    });
  }

  private scheduleRound(): void {
    if (this.isRoundScheduled) return;
    this.isRoundScheduled = true;
    setImmediate(() => void this.round());
  }

  /** Answers waiting requests for some milliseconds. Then the server reads new messages before the next round. */
  private async round(): Promise<void> {
    if (this.hasNewConnections) await this.acceptConnections();
    const end = performance.now() + ROUND_MS;
    // Undefined if no request is waiting, or if all players who wait must pause.
    let next = this.chooseNext();
    while (next && performance.now() < end) {
      this.serveNext(next);
      // The player's next requests are on their way: read them before the next login.
      if (isLogin(next)) break;
      // The client may now queue its next request, which then competes with the others.
      await nextTick();
      next = this.chooseNext();
    }
    this.isRoundScheduled = false;
    if (next) {
      this.scheduleRound();
      return;
    }
    // Players who are still waiting have used too much server time, and must pause.
    const isAnyWaiting = this.requests.size + this.logins.size + this.pushes.size > 0;
    if (isAnyWaiting) setTimeout(() => this.scheduleRound(), PAUSE_MS);
  }

  /**
   * Chooses what is done next. Undefined if all must pause. The order is:
   *
   * 1. a login, then a push, if the last one was served too long ago
   * 2. the request that has waited longest, if its turn has come again (`longestMayGoAt`)
   * 3. the request of the player who has used the least server time, or a login if he has used more than a little
   * 4. a push
   */
  private chooseNext(): Entry | undefined {
    const now = performance.now();
    this.usedTimes.update(now);

    const isLoginLate = now > this.lastLoginAt + MAX_MS_BETWEEN_LOGINS;
    const firstLogin = this.firstAllowed(this.logins);
    if (firstLogin && isLoginLate) return firstLogin;
    // A late push is sent even if its player has used too much server time: on a server that is never idle, his used
    // time never falls.
    const isPushLate = now > this.lastPushAt + MAX_MS_BETWEEN_PUSHES;
    const [firstPush] = this.pushes;
    if (firstPush && isPushLate) return firstPush;
    // Whatever its player has used, this request gets a small part of the server time.
    const [longestWaiting] = this.requests;
    if (longestWaiting && now >= this.longestMayGoAt) return longestWaiting;

    const { request, usedMs } = this.cheapestRequest();
    // A login has its turn like a request of a player who has used this much server time. The more the clients of its
    // address have used, the longer it waits.
    const isLoginFirst = firstLogin && LITTLE_USED_MS + this.excessMsOf(firstLogin) <= usedMs;
    if (isLoginFirst) return firstLogin;
    return request ?? this.firstAllowed(this.pushes);
  }

  /**
   * The request of the player who has used the least server time; none if all have used too much. If the clients of one
   * address have used too much together, their requests come later, but are still answered.
   */
  private cheapestRequest(): { request?: Entry; usedMs: number } {
    let cheapest: Entry | undefined;
    let leastMs = Infinity;
    for (const request of this.requests) {
      const usedByPlayer = this.usedTimes.of(request.payer);
      const mustWait = usedByPlayer >= MAX_USED_MS;
      if (mustWait) continue;
      const usedMs = usedByPlayer + this.excessMsOf(request);
      if (usedMs < leastMs) [cheapest, leastMs] = [request, usedMs];
    }
    return { request: cheapest, usedMs: leastMs };
  }

  /** Milliseconds by which all clients of the same address together have used too much time. */
  private excessMsOf({ addressGroup }: Entry): number {
    return Math.max(0, this.usedTimes.of(addressGroup) - MAX_USED_MS_OF_ADDRESS);
  }

  /** The first entry of a queue whose player, or address, has not used too much server time. */
  private firstAllowed(queue: Iterable<Entry>): Entry | undefined {
    for (const entry of queue) if (this.usedTimes.of(entry.payer) <= MAX_USED_MS) return entry;
    return undefined;
  }

  /**
   * Runs the task that `chooseNext` has returned. Notes when the last push and the last login were served, because
   * after a while the next one goes before all requests.
   */
  private serveNext(next: Entry): void {
    const start = performance.now();
    const [longestWaiting] = this.requests;
    const [firstPush] = this.pushes;
    const hasWaitedLongest = next === longestWaiting;
    const isPush = next === firstPush;
    if (isPush) this.lastPushAt = start;
    for (const queue of [this.requests, this.logins, this.pushes]) queue.delete(next);
    this.serve(next);
    const end = performance.now();
    if (isLogin(next)) this.lastLoginAt = end;

    // The longer this reply took, the later the request that waits longest may go first again. This request may have
    // gone first for another reason, while a pause lasts: then the pause stays as it is.
    const isPaused = start < this.longestMayGoAt;
    const replyMs = end - start;
    if (hasWaitedLongest && !isPaused) this.longestMayGoAt = start + PAUSE_FACTOR * replyMs;
  }

  /** Runs a task, and charges the player and all clients of his address for the server time. */
  private serve({ payer, addressGroup, task, done, failed }: Entry): void {
    const start = performance.now();
    let finalPayer = payer;
    try {
      // A login turns an address into a player, who is then charged.
      finalPayer = task();
      done();
    } catch (error) {
      failed(error);
    }
    const end = performance.now();
    this.usedTimes.charge([finalPayer, addressGroup], end - start, end);
  }

  /** Called for each new connection. The next round then accepts all further connections that are waiting. */
  connectionOpened(): void {
    this.hasNewConnections = true;
  }

  /**
   * Accepts the connections that are waiting. Node accepts one in each round of its event loop. Without these rounds, a
   * client that connects after a crowd would have to wait for all logins of that crowd.
   */
  private async acceptConnections(): Promise<void> {
    const end = performance.now() + ROUND_MS;
    while (this.hasNewConnections && performance.now() < end) {
      this.hasNewConnections = false;
      // Sets `hasNewConnections` again if there is another connection.
      await nextRound();
    }
  }
}
