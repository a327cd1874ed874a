import type { Fn } from './Callback';
import { report } from './report';

interface Listener {
  owner: object | null;
  method: Fn;
  args: unknown[] | undefined;
  once: boolean;
  removed: boolean;
}

/**
 * Sends named events to listeners, at once and in the order of their registration.
 * Registering the same owner and method again replaces the earlier registration.
 */
export class EventDispatcher {
  private readonly listenersByType = new Map<string, Listener[]>();

  on(type: string, owner: object | null, method: Fn, args?: unknown[]): this {
    this.removeListener(type, owner, method, false);
    return this.addListener(type, owner, method, args, false);
  }

  once(type: string, owner: object | null, method: Fn, args?: unknown[]): this {
    this.removeListener(type, owner, method, true);
    return this.addListener(type, owner, method, args, true);
  }

  off(type: string, owner: object | null, method: Fn, onceOnly = false): this {
    this.removeListener(type, owner, method, onceOnly);
    return this;
  }

  offAllCaller(owner: object | null): this {
    for (const type of [...this.listenersByType.keys()]) this.filterListeners(type, (entry) => entry.owner !== owner);
    return this;
  }

  offAll(type?: string): this {
    for (const name of type === undefined ? [...this.listenersByType.keys()] : [type])
      this.filterListeners(name, () => false);
    return this;
  }

  hasListener(type: string): boolean {
    return this.listenersByType.has(type);
  }

  get listenerCount(): number {
    let count = 0;
    for (const list of this.listenersByType.values()) count += list.length;
    return count;
  }

  /**
   * Sends an event. An array in `data` is spread over the arguments: wrap an array that is a single argument. Returns
   * whether a listener has handled the event. A listener that returns false has not handled it.
   */
  event(type: string, data?: unknown): boolean {
    const list = this.listenersByType.get(type);
    if (!list) return false;
    const eventArgs = data === undefined ? [] : Array.isArray(data) ? data : [data];
    let isHandled = false;
    for (const entry of list) {
      if (entry.removed) continue;
      // Removed before the call, so that an event of the same type which the method sends does not call it again.
      if (entry.once) this.filterListeners(type, (other) => other !== entry);
      try {
        const result = entry.method.apply(entry.owner, entry.args ? [...entry.args, ...eventArgs] : eventArgs);
        if (result !== false) isHandled = true;
      } catch (error) {
        report(`a listener of "${type}" failed`, error);
      }
    }
    return isHandled;
  }

  /** Adds a listener, which is called after the earlier ones. */
  private addListener(
    type: string,
    owner: object | null,
    method: Fn,
    args: unknown[] | undefined,
    once: boolean,
  ): this {
    // Create a new list: an `event` call that is running continues with the old one, without the new listener.
    this.listenersByType.set(type, [
      ...(this.listenersByType.get(type) ?? []),
      { owner, method, args, once, removed: false },
    ]);
    return this;
  }

  private removeListener(type: string, owner: object | null, method: Fn, onceOnly: boolean): void {
    this.filterListeners(
      type,
      (entry) => entry.owner !== owner || entry.method !== method || (onceOnly && !entry.once),
    );
  }

  /** Removes the listeners for which `keep` returns false. An `event` call that is running skips them. */
  private filterListeners(type: string, keep: (entry: Listener) => boolean): void {
    const list = this.listenersByType.get(type);
    if (!list) return;
    const remaining = list.filter((entry) => {
      if (keep(entry)) return true;
      entry.removed = true;
      return false;
    });
    if (remaining.length === list.length) return;
    if (remaining.length) this.listenersByType.set(type, remaining);
    else this.listenersByType.delete(type);
  }
}
