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

  runInTurn(payer: Payer, answer: () => Payer, address = ''): Promise<void> {
    return this.enqueue(isAddress(payer) ? this.logins : this.waiting, payer, answer, address);
  }

  /** Runs a task that no client waits for. All requests go first, except every `MAX_MS_BETWEEN_PUSHES` milliseconds. */
  runLast(payer: Payer, answer: () => Payer, address = ''): Promise<void> {
    return this.enqueue(this.lastTasks, payer, answer, address);
  }

  private enqueue(
    among: { add(one: Waiting): void },
    payer: Payer,
    answer: () => Payer,
    address: string,
  ): Promise<void> {
    return new Promise((done, failed) => {
      const entry = { payer, crowd: `all of ${address}`, answer, done, failed };
      if (!this.enforced) {
        this.serve(entry);
        return;
      }
      among.add(entry);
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

  private async round(): Promise<void> {
    // Node accepts one connection in each round of its event loop. Without these rounds, a client that connects after a
    // crowd would have to wait for all logins of that crowd.
    for (const end = performance.now() + ROUND_MS; this.hasNewConnections && performance.now() < end; await nextRound())
      this.hasNewConnections = false;
    const end = performance.now() + ROUND_MS;
    let next = this.next();
    while (next && performance.now() < end) {
      const start = performance.now();
      const [longest] = this.waiting;
      const [lastTask] = this.lastTasks;
      if (next === lastTask) this.lastTaskAt = start;
      for (const all of [this.waiting, this.logins, this.lastTasks]) all.delete(next);
      this.serve(next);
      // Keep `longestGoesAt` while it is in the future: a short reply must not end the pause that a long one has
      // caused.
      if (next === longest && start >= this.longestGoesAt)
        this.longestGoesAt = start + LONGEST_WAITING_SHARE * (performance.now() - start);
      if (isAddress(next.payer)) {
        this.lastLoginAt = performance.now();
        // The player's next requests are on their way: read them before the next login.
        break;
      }
      // The client may now queue its next request, which then competes with the others.
      await nextTick();
      next = this.next();
    }
    this.isRoundScheduled = false;
    if (next) this.scheduleRound();
    else if (this.waiting.size + this.logins.size + this.lastTasks.size)
      setTimeout(() => this.scheduleRound(), PAUSE_MS);
  }

  private next(): Waiting | undefined {
    const now = performance.now();
    const idleClock = now - this.busyMs;
    const costOf = ({ payer }: Waiting) => this.costOf(payer, idleClock);
    const first = (all: Iterable<Waiting>) => {
      for (const one of all) if (costOf(one) <= MAX_COST_MS) return one;
      return undefined;
    };
    const newcomer = now > this.lastLoginAt + MAX_MS_BETWEEN_LOGINS && first(this.logins);
    if (newcomer) return newcomer;
    // A late task runs even if its player has used too much time: on a server that is never idle, his used time never
    // falls.
    const [late] = this.lastTasks;
    if (late && now > this.lastTaskAt + MAX_MS_BETWEEN_PUSHES) return late;
    const [longest] = this.waiting;
    if (longest && now >= this.longestGoesAt) return longest;
    const tooMuchOf = ({ crowd }: Waiting) => Math.max(0, this.costOf(crowd, idleClock) - MAX_ADDRESS_COST_MS);
    let next: Waiting | undefined;
    let least = Infinity;
    for (const request of this.waiting) {
      const ownCost = costOf(request);
      const cost = ownCost + tooMuchOf(request);
      if (ownCost < MAX_COST_MS && cost < least) [next, least] = [request, cost];
    }
    const guest = first(this.logins);
    if (guest && least >= LOW_COST_MS + tooMuchOf(guest)) return guest;
    return next ?? first(this.lastTasks);
  }

  private serve({ payer, crowd, answer, done, failed }: Waiting): void {
    const start = performance.now();
    let charged = payer;
    try {
      charged = answer();
      done();
    } catch (error) {
      failed(error);
    }
    const end = performance.now();
    this.busyMs += end - start;
    const at = end - this.busyMs;
    for (const one of [charged, crowd]) {
      const cost = Math.min(this.costOf(one, at) + end - start, 2 * MAX_ADDRESS_COST_MS);
      this.costs.delete(one);
      this.costs.set(one, { cost, at });
    }
    // Removes payers whose used time has fallen to zero. Otherwise every address would stay in memory.
    for (const longestGone of this.costs.keys()) if (this.costOf(longestGone, at)) break;
  }

  /**
   * The used time that still counts. `idleClock` is the number of milliseconds in which the server was not answering.
   * Used time falls only while the server is idle, so on a busy server it counts in full.
   */
  private costOf(payer: Payer, idleClock: number): number {
    const used = this.costs.get(payer);
    const cost = used ? used.cost - ((idleClock - used.at) / 1000) * FORGIVEN_MS_PER_SECOND : 0;
    if (cost > 0) return cost;
    if (used) this.costs.delete(payer);
    return 0;
  }
}
