import { setImmediate as nextRound } from 'node:timers/promises';
import { AddressQueue } from './AddressQueue';

/** Milliseconds of server time that a player may use at once. */
const MAX_COST_MS = 1000;
/** Milliseconds of used time that are forgiven for each second in which the server is idle. */
const FORGIVEN_MS_PER_SECOND = 100;
/** Milliseconds of server time. Requests of players who have used less than that are answered before new logins. */
const LOW_COST_MS = 200;
/**
 * Milliseconds that all clients of one address may use together, such as a school whose players return at once. Beyond
 * that, clients of other addresses go first.
 */
const MAX_ADDRESS_COST_MS = 5000;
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
 * Of each 15 milliseconds of server time, one goes to the request that has waited longest. Otherwise the most active
 * players would wait until all others pause.
 */
const LONGEST_WAITING_SHARE = 15;
/** Milliseconds for which the server answers requests before it reads new messages. */
const ROUND_MS = 15;
/** Milliseconds until requests of players who have used too much time are looked at again. */
const PAUSE_MS = 50;

/** The uid of a player, or the address of a client that is not logged in. */
type Payer = string | number;
interface Waiting {
  payer: Payer;
  /** Key in `costs` for the server time that all clients of this address use together. */
  crowd: Payer;
  /**
   * Answers the request. Returns the payer who is charged for the time, since a login turns an address into a player.
   */
  answer: () => Payer;
  done: () => void;
  failed: (error: unknown) => void;
}

const isAddress = (payer: Payer) => typeof payer === 'string';
const nextTick = () => new Promise<void>((resolve) => process.nextTick(resolve));

/**
 * Decides which request is answered next: that of the player who has used the least server time. A player who uses too
 * much has to wait. After a restart all players return at once; each sends a hundred requests and gives up if the
 * replies take too long. Therefore they are let in one after the other.
 */
export class Turns {
  private readonly waiting = new Set<Waiting>();
  private readonly logins = new AddressQueue<Waiting>();
  private readonly lastTasks = new Set<Waiting>();
  /**
   * `cost`: milliseconds of server time that the payer has used. `at`: value of `idleClock` when `cost` was computed,
   * see `costOf`. The payer who was served last is at the end of the map.
   */
  private readonly costs = new Map<Payer, { cost: number; at: number }>();
  private isRoundScheduled = false;
  private hasNewConnections = false;
  private lastLoginAt = -Infinity;
  private lastTaskAt = -Infinity;
  /** When the request that has waited longest may go first again. */
  private longestGoesAt = -Infinity;
  /** Milliseconds spent on replies since the start. */
  private busyMs = 0;

  constructor(private readonly enforced: boolean) {}

  /** Answers a request, or a login if `payer` is an address, when its turn has come. */
  runInTurn(payer: Payer, answer: () => Payer, address = ''): Promise<void> {
    return this.enqueue(isAddress(payer) ? this.logins : this.waiting, payer, answer, address);
  }

  /** Runs a task that no client waits for. All requests go first, except every `MAX_MS_BETWEEN_PUSHES` milliseconds. */
  runLast(payer: Payer, answer: () => Payer, address = ''): Promise<void> {
    return this.enqueue(this.lastTasks, payer, answer, address);
  }

  /** Adds a task to a queue. The promise resolves when the task is done. Without limits it is done at once. */
  private enqueue(
    queue: { add(entry: Waiting): void },
    payer: Payer,
    answer: () => Payer,
    address: string,
  ): Promise<void> {
    return new Promise((done, failed) => {
      // The time also counts for all clients of the address together.
      const entry = { payer, crowd: `all of ${address}`, answer, done, failed };
      if (!this.enforced) {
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

  /** Called for each new connection. The next round then accepts all further connections that are waiting. */
  connectionOpened(): void {
    this.hasNewConnections = true;
  }

  /** Answers waiting requests for some milliseconds. Then the server reads new messages before the next round. */
  private async round(): Promise<void> {
    if (this.hasNewConnections) await this.acceptConnections();
    const end = performance.now() + ROUND_MS;
    let next = this.next();
    while (next && performance.now() < end) {
      this.serveNext(next);
      const isLogin = isAddress(next.payer);
      // The player's next requests are on their way: read them before the next login.
      if (isLogin) break;
      // The client may now queue its next request, which then competes with the others.
      await nextTick();
      next = this.next();
    }
    this.isRoundScheduled = false;
    const isAnyWaiting = this.waiting.size + this.logins.size + this.lastTasks.size > 0;
    if (next) this.scheduleRound();
    // All players who wait have used too much time.
    else if (isAnyWaiting) setTimeout(() => this.scheduleRound(), PAUSE_MS);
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

  /** Answers the request that `next` has chosen, and notes the times by which `next` chooses the following ones. */
  private serveNext(next: Waiting): void {
    const start = performance.now();
    const [longestWaiting] = this.waiting;
    // `lastTasks`: tasks that no client waits for, such as pushes.
    const [firstTask] = this.lastTasks;
    if (next === firstTask) this.lastTaskAt = start;
    for (const queue of [this.waiting, this.logins, this.lastTasks]) queue.delete(next);
    this.serve(next);
    const end = performance.now();
    // The longer this request took, the longer others go first. Keep `longestGoesAt` while it is in the future: a short
    // reply must not end the pause that a long one has caused.
    if (next === longestWaiting && start >= this.longestGoesAt)
      this.longestGoesAt = start + LONGEST_WAITING_SHARE * (end - start);
    if (isAddress(next.payer)) this.lastLoginAt = end;
  }

  /** The first entry of a queue whose player, or address, has not used too much server time. */
  private firstAllowed(queue: Iterable<Waiting>, idleClock: number): Waiting | undefined {
    for (const entry of queue) if (this.costOf(entry.payer, idleClock) <= MAX_COST_MS) return entry;
    return undefined;
  }

  /** A login, a push or the request that has waited longest, if it has waited too long. */
  private overdue(now: number, idleClock: number): Waiting | undefined {
    const isLoginLate = now > this.lastLoginAt + MAX_MS_BETWEEN_LOGINS;
    const lateLogin = isLoginLate && this.firstAllowed(this.logins, idleClock);
    if (lateLogin) return lateLogin;
    // A late task runs even if its player has used too much time: on a server that is never idle, his used time never
    // falls.
    const isTaskLate = now > this.lastTaskAt + MAX_MS_BETWEEN_PUSHES;
    const [firstTask] = this.lastTasks;
    if (firstTask && isTaskLate) return firstTask;
    // The request that has waited longest gets a small share of the server time, whatever its player has used.
    const [longestWaiting] = this.waiting;
    return now >= this.longestGoesAt ? longestWaiting : undefined;
  }

  /**
   * Chooses what is done next: first what has waited too long, then the request of the player who has used the least
   * server time. Undefined if all must pause.
   */
  private next(): Waiting | undefined {
    const now = performance.now();
    // Counts only the time in which the server was idle: in that time, the used time of all players falls.
    const idleClock = now - this.busyMs;
    const overdue = this.overdue(now, idleClock);
    if (overdue) return overdue;
    const { request, cost } = this.cheapestRequest(idleClock);
    const login = this.firstAllowed(this.logins, idleClock);
    // A login counts like the request of a player who has used `LOW_COST_MS`: requests that cost less go first.
    if (login && cost >= LOW_COST_MS + this.crowdCostOf(login, idleClock)) return login;
    return request ?? this.firstAllowed(this.lastTasks, idleClock);
  }

  /** The request of the player who has used the least server time; none if all have used too much. */
  private cheapestRequest(idleClock: number): { request?: Waiting; cost: number } {
    let cheapest: Waiting | undefined;
    let leastCost = Infinity;
    for (const request of this.waiting) {
      const ownCost = this.costOf(request.payer, idleClock);
      // If all clients of an address together have used too much, their requests come later, but are still answered. A
      // player who has used too much himself must wait.
      const cost = ownCost + this.crowdCostOf(request, idleClock);
      if (ownCost < MAX_COST_MS && cost < leastCost) [cheapest, leastCost] = [request, cost];
    }
    return { request: cheapest, cost: leastCost };
  }

  /** Milliseconds by which all clients of the same address together have used too much time. */
  private crowdCostOf({ crowd }: Waiting, idleClock: number): number {
    return Math.max(0, this.costOf(crowd, idleClock) - MAX_ADDRESS_COST_MS);
  }

  /** Adds server time to what a player, or all clients of an address, have used. */
  private charge(debtor: Payer, usedMs: number, idleClock: number): void {
    const cost = Math.min(this.costOf(debtor, idleClock) + usedMs, 2 * MAX_ADDRESS_COST_MS);
    // Deleting the entry first moves it to the end of the map.
    this.costs.delete(debtor);
    this.costs.set(debtor, { cost, at: idleClock });
  }

  /** Answers a request, and charges the player and his address for the server time. */
  private serve({ payer, crowd, answer, done, failed }: Waiting): void {
    const start = performance.now();
    /** A login turns an address into a player, who is then charged. */
    let charged = payer;
    try {
      charged = answer();
      done();
    } catch (error) {
      failed(error);
    }
    const end = performance.now();
    const usedMs = end - start;
    this.busyMs += usedMs;
    // Used time is forgiven only while the server is idle, so this clock stops while the server is busy.
    const idleClock = end - this.busyMs;
    this.charge(charged, usedMs, idleClock);
    this.charge(crowd, usedMs, idleClock);
    // `costOf` removes payers whose used time has fallen to zero. Otherwise every address would stay in memory. The
    // payers who were served longest ago come first.
    for (const debtor of this.costs.keys()) if (this.costOf(debtor, idleClock) > 0) break;
  }

  /**
   * The used time that still counts. `idleClock` is the number of milliseconds in which the server was not answering.
   * Used time falls only while the server is idle, so on a busy server it counts in full.
   */
  private costOf(payer: Payer, idleClock: number): number {
    const used = this.costs.get(payer);
    if (!used) return 0;
    const idleSeconds = (idleClock - used.at) / 1000;
    const cost = used.cost - idleSeconds * FORGIVEN_MS_PER_SECOND;
    if (cost > 0) return cost;
    this.costs.delete(payer);
    return 0;
  }
}
