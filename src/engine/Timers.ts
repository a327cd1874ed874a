import type { BoundArgs, Fn } from './Callback';
import { report } from './report';

interface Timer {
  owner: object | null;
  method: Fn;
  args: unknown[];
  /** Whether `period` and `due` count frames instead of milliseconds. */
  countsFrames: boolean;
  /** Time between two runs, in the unit that `countsFrames` selects; 0 for an entry that runs once. */
  period: number;
  due: number;
}

interface LaterCall {
  owner: object | null;
  method: Fn;
  args: unknown[];
}

/**
 * Calls methods later. Owner and method identify a timer: starting it again replaces the pending one, unless `replace`
 * is false.
 * A delay of 0 calls the method at once. A loop runs at most once a frame and skips missed periods.
 */
export class Timers {
  scale = 1;
  now = 0;
  frame = 0;

  private readonly entries = new Set<Timer>();
  private readonly byOwner = new Map<object | null, Map<Fn, Timer[]>>();
  private laterCalls: LaterCall[] = [];
  private paused = false;

  /** Calls the method after `delay` milliseconds; at once for 0. `replace`: ends earlier timers of this method. */
  once<Method extends Fn>(
    delay: number,
    owner: object | null,
    method: Method,
    args: BoundArgs<Method> = [],
    replace = true,
  ): void {
    if (replace) this.removeTimers(owner, method);
    if (delay > 0) this.add({ owner, method, args, countsFrames: false, period: 0, due: this.now + delay });
    else this.call(owner, method, args);
  }

  /** Calls the method every `period` milliseconds until it is cleared. `replace`: ends earlier timers of this method. */
  loop<Method extends Fn>(
    period: number,
    owner: object | null,
    method: Method,
    args: BoundArgs<Method> = [],
    replace = true,
  ): void {
    if (replace) this.removeTimers(owner, method);
    const every = Math.max(period || 0, 1);
    this.add({ owner, method, args, countsFrames: false, period: every, due: this.now + every });
  }

  /** Calls the method after this number of frames. `replace`: ends earlier timers of this method. */
  frameOnce<Method extends Fn>(
    frames: number,
    owner: object | null,
    method: Method,
    args: BoundArgs<Method> = [],
    replace = true,
  ): void {
    if (replace) this.removeTimers(owner, method);
    const due = this.frame + Math.max(frames || 0, 1);
    this.add({ owner, method, args, countsFrames: true, period: 0, due });
  }

  /** Calls the method again and again after this number of frames. `replace`: ends earlier timers of this method. */
  frameLoop<Method extends Fn>(
    frames: number,
    owner: object | null,
    method: Method,
    args: BoundArgs<Method> = [],
    replace = true,
  ): void {
    if (replace) this.removeTimers(owner, method);
    const every = Math.max(frames || 0, 1);
    this.add({ owner, method, args, countsFrames: true, period: every, due: this.frame + every });
  }

  /** Calls the method at the end of this frame: only once if requested repeatedly, with the arguments of the first request. */
  callLater<Method extends Fn>(owner: object | null, method: Method, args: BoundArgs<Method> = []): void {
    if (!this.laterCalls.some((entry) => entry.owner === owner && entry.method === method))
      this.laterCalls.push({ owner, method, args });
  }

  clear(owner: object | null, method: Fn): void {
    this.removeTimers(owner, method);
    if (this.laterCalls.length)
      this.laterCalls = this.laterCalls.filter((entry) => entry.owner !== owner || entry.method !== method);
  }

  clearAll(owner: object | null): void {
    const methods = this.byOwner.get(owner);
    if (methods) for (const method of [...methods.keys()]) this.removeTimers(owner, method);
    if (this.laterCalls.length) this.laterCalls = this.laterCalls.filter((entry) => entry.owner !== owner);
  }

  /** Runs a pending call at once instead of waiting for its time. Does nothing if the call is not pending. */
  runTimer(owner: object | null, method: Fn): void {
    const entry = this.byOwner.get(owner)?.get(method)?.[0];
    if (entry) {
      this.remove(entry);
      this.call(owner, method, entry.args);
      return;
    }
    const index = this.laterCalls.findIndex((other) => other.owner === owner && other.method === method);
    if (index >= 0) this.call(owner, method, this.laterCalls.splice(index, 1)[0].args);
  }

  isPending(owner: object | null, method: Fn): boolean {
    return this.byOwner.get(owner)?.has(method) ?? false;
  }

  pause(): void {
    this.paused = true;
  }

  resume(): void {
    this.paused = false;
  }

  get count(): number {
    return this.entries.size + this.laterCalls.length;
  }

  /** Advances the clock by one frame; `elapsed` is its real duration in milliseconds. */
  _update(elapsed: number): void {
    if (this.paused) return;
    this.now += elapsed * this.scale;
    this.frame++;
    // Timers that are added during this loop run in the next frame at the earliest, so the loop reads a copy.
    for (const entry of [...this.entries]) {
      const isRemoved = !this.entries.has(entry);
      const time = entry.countsFrames ? this.frame : this.now;
      if (isRemoved || entry.due > time) continue;
      if (entry.period) entry.due = nextDue(entry, time);
      else this.remove(entry);
      this.call(entry.owner, entry.method, entry.args);
    }
  }

  /** Runs all `callLater` calls, including those that are added meanwhile. */
  _flush(): void {
    const done: LaterCall[] = [];
    const forNextFrame: LaterCall[] = [];
    while (this.laterCalls.length) {
      const entry = this.laterCalls.shift()!;
      const hasRun = done.some((other) => other.owner === entry.owner && other.method === entry.method);
      // A callback that schedules itself runs next frame; otherwise this loop never ends.
      if (hasRun) {
        forNextFrame.push(entry);
        continue;
      }
      done.push(entry);
      this.call(entry.owner, entry.method, entry.args);
    }
    this.laterCalls = forNextFrame;
  }

  private add(entry: Timer): void {
    const { owner, method } = entry;
    this.entries.add(entry);
    let methods = this.byOwner.get(owner);
    if (!methods) this.byOwner.set(owner, (methods = new Map()));
    const same = methods.get(method);
    if (same) same.push(entry);
    else methods.set(method, [entry]);
  }

  private removeTimers(owner: object | null, method: Fn): void {
    const same = this.byOwner.get(owner)?.get(method);
    if (same) for (const entry of [...same]) this.remove(entry);
  }

  private remove(entry: Timer): void {
    if (!this.entries.delete(entry)) return;
    const methods = this.byOwner.get(entry.owner);
    const same = methods?.get(entry.method);
    if (!methods || !same) return;
    same.splice(same.indexOf(entry), 1);
    if (!same.length) methods.delete(entry.method);
    if (!methods.size) this.byOwner.delete(entry.owner);
  }

  private call(owner: object | null, method: Fn, args: unknown[]): void {
    try {
      method.apply(owner, args);
    } catch (error) {
      report(`a timer of ${owner?.constructor?.name ?? 'no owner'} failed`, error);
    }
  }
}

/**
 * When a repeated timer is due again. Periods that were missed are skipped: a timer with the period 100 that was due at
 * 100 is due again at 300 if it is 250 now.
 */
function nextDue({ due, period }: Timer, time: number): number {
  const next = due + period;
  return next > time ? next : time + period - ((time - next) % period);
}

/** The game's clock, which the stage advances every frame. */
export const timer = new Timers();
