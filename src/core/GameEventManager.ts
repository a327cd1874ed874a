import type { Fn } from '../engine/Callback';
import { EventDispatcher } from '../engine/EventDispatcher';
import type { Proto, Reply, RequestName } from '../proto/Proto';
import type { EventData, MessageData } from './features';

/** Arguments of an event's listeners. Events without an entry in `EventData` have none. */
type Data<T> = T extends keyof EventData ? (EventData[T] extends unknown[] ? EventData[T] : never) : [];
/** Data that `event` accepts: the list of arguments, or a single argument without a list. */
type Given<T> = [] extends Data<T> ? [data?: Data<T> | Data<T>[0]] : [data: Data<T> | Data<T>[0]];
type NameOfCode = { [Name in RequestName as (typeof Proto.API)[Name]]: Name };
type ReplyTo<Code> = Code extends keyof NameOfCode
  ? NameOfCode[Code] extends keyof MessageData
    ? MessageData[NameOfCode[Code]]
    : Reply<NameOfCode[Code]>
  : unknown;

/** The client's event bus. Listeners run at once. A list as data becomes the listener's arguments. */
export class GameEventManager {
  static readonly _Event = new EventDispatcher();

  static on<T extends string>(type: T, owner: object | null, method: (...data: Data<T>) => unknown): void;
  static on(type: string, owner: object | null, method: Fn, args: unknown[]): void;
  static on(type: string, owner: object | null, method: Fn, args?: unknown[]): void {
    GameEventManager._Event.on(type, owner, method, args);
  }

  static once<T extends string>(type: T, owner: object | null, method: (...data: Data<T>) => unknown): void;
  static once(type: string, owner: object | null, method: Fn, args: unknown[]): void;
  static once(type: string, owner: object | null, method: Fn, args?: unknown[]): void {
    GameEventManager._Event.once(type, owner, method, args);
  }

  static off(type: string, owner: object | null, method: Fn, onceOnly = false): void {
    GameEventManager._Event.off(type, owner, method, onceOnly);
  }

  /** Returns whether a listener has handled the event. A listener that returns false has not handled it. */
  static event<T extends string>(type: T, ...[data]: Given<T>): boolean {
    return GameEventManager._Event.event(type, data);
  }

  static offAllCaller(owner: object | null): void {
    GameEventManager._Event.offAllCaller(owner);
  }

  /**
   * Listens for the reply event of a request. The request's handler raises this event after it has updated the data.
   */
  static onMsg<C extends number>(code: C, owner: object | null, method: (reply: ReplyTo<C>) => unknown): void;
  static onMsg(code: number, owner: object | null, method: Fn, args: unknown[]): void;
  static onMsg(code: number, owner: object | null, method: Fn, args?: unknown[]): void {
    GameEventManager._Event.on(replyEvent(code), owner, method, args);
  }

  static offMsg(code: number, owner: object | null, method: Fn, onceOnly = false): void {
    GameEventManager.off(replyEvent(code), owner, method, onceOnly);
  }

  /**
   * Raises the reply event of a request and returns whether a listener has handled it. If the reply contains rewards
   * and no listener has handled it, the caller must show the rewards.
   */
  static eventMsg(code: number, data?: unknown): boolean {
    return GameEventManager._Event.event(replyEvent(code), data);
  }
}

function replyEvent(code: number): string {
  return `messages.API${code}`;
}
