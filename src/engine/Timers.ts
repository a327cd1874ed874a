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
  removed: boolean;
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

  private entries: Timer[] = [];
  private readonly byOwner = new Map<object | null, Map<Fn, Timer[]>>();
  private laterCalls: LaterCall[] = [];
  private paused = false;
  private removedCount = 0;

  once<Method extends Fn>(
    delay: number,
    owner: object | null,
    method: Method,
    args: BoundArgs<Method> = [],
    replace = true,
  ): void {
    if (replace) this.removeTimers(owner, method);
    if (delay > 0) this.add(owner, method, args, false, 0, this.now + delay);
    else this.call(owner, method, args);
  }

  loop<Method extends Fn>(
    period: number,
    owner: object | null,
    method: Method,
    args: BoundArgs<Method> = [],
    replace = true,
  ): void {
    if (replace) this.removeTimers(owner, method);
    const every = Math.max(period || 0, 1);
    this.add(owner, method, args, false, every, this.now + every);
  }

  frameOnce<Method extends Fn>(
    frames: number,
    owner: object | null,
    method: Method,
    args: BoundArgs<Method> = [],
    replace = true,
  ): void {
    if (replace) this.removeTimers(owner, method);
    this.add(owner, method, args, true, 0, this.frame + Math.max(frames || 0, 1));
  }

  frameLoop<Method extends Fn>(
    frames: number,
    owner: object | null,
    method: Method,
    args: BoundArgs<Method> = [],
    replace = true,
  ): void {
    if (replace) this.removeTimers(owner, method);
    const every = Math.max(frames || 0, 1);
    this.add(owner, method, args, true, every, this.frame + every);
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
    return this.entries.length - this.removedCount + this.laterCalls.length;
  }

  /** Advances the clock by one frame; `elapsed` is its real duration in milliseconds. */
  _update(elapsed: number): void {
    if (this.paused) return;
    this.now += elapsed * this.scale;
    this.frame++;
    const entries = this.entries;
    // Timers that are added during this loop run in the next frame at the earliest.
    for (let i = 0, end = entries.length; i < end; i++) {
      const entry = entries[i];
      const time = entry.countsFrames ? this.frame : this.now;
      if (entry.removed || entry.due > time) continue;
      if (entry.period) {
        entry.due += entry.period;
        if (entry.due <= time) entry.due = time + entry.period - ((time - entry.due) % entry.period);
      } else {
        this.remove(entry);
      }
      this.call(entry.owner, entry.method, entry.args);
    }
    if (this.removedCount > 32 && this.removedCount * 2 > this.entries.length) {
      this.entries = this.entries.filter((entry) => !entry.removed);
      this.removedCount = 0;
    }
  }

  /** Runs all `callLater` calls, including those that are added meanwhile. */
  _flush(): void {
    const done: LaterCall[] = [];
    const again: LaterCall[] = [];
    while (this.laterCalls.length) {
      const entry = this.laterCalls.shift()!;
      // A callback that schedules itself runs next frame; otherwise this loop never ends.
      if (done.some((other) => other.owner === entry.owner && other.method === entry.method)) {
        again.push(entry);
        continue;
      }
      done.push(entry);
      this.call(entry.owner, entry.method, entry.args);
    }
    this.laterCalls = again;
  }

  private add(owner: object | null, method: Fn, args: unknown[], frames: boolean, period: number, due: number): void {
    const entry: Timer = { owner, method, args, countsFrames: frames, period, due, removed: false };
    this.entries.push(entry);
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
    if (entry.removed) return;
    entry.removed = true;
    this.removedCount++;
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

/** The game's clock, which the stage advances every frame. */
export const timer = new Timers();
