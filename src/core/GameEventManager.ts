import type { Fn } from '../engine/Callback';
import { EventDispatcher } from '../engine/EventDispatcher';
import type { Proto, Reply, RequestName } from '../proto/Proto';
import type { EventData, MessageData } from './features';

/** What listeners get; events that nobody declares carry nothing. */
type Data<T> = T extends keyof EventData ? (EventData[T] extends unknown[] ? EventData[T] : never) : [];
/** One thing may be given as it is, several stand in a list. */
type Given<T> = [] extends Data<T> ? [data?: Data<T> | Data<T>[0]] : [data: Data<T> | Data<T>[0]];
type NameOfCode = { [Name in RequestName as (typeof Proto.API)[Name]]: Name };
type ReplyTo<Code> = Code extends keyof NameOfCode
  ? NameOfCode[Code] extends keyof MessageData
    ? MessageData[NameOfCode[Code]]
    : Reply<NameOfCode[Code]>
  : unknown;

/** The one event bus of the client. Delivery is immediate; a list as data is spread over the listener's arguments. */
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

  /** Whether anybody has seen to it: a listener that returns false leaves that to others. */
  static event<T extends string>(type: T, ...[data]: Given<T>): boolean {
    return GameEventManager._Event.event(type, data);
  }

  static offAllCaller(owner: object | null): void {
    GameEventManager._Event.offAllCaller(owner);
  }

  /** The reply event of a request: its handler raises it after the data are updated. */
  static onMsg<C extends number>(code: C, owner: object | null, method: (reply: ReplyTo<C>) => unknown): void;
  static onMsg(code: number, owner: object | null, method: Fn, args: unknown[]): void;
  static onMsg(code: number, owner: object | null, method: Fn, args?: unknown[]): void {
    GameEventManager._Event.on(replyEvent(code), owner, method, args);
  }

  static offMsg(code: number, owner: object | null, method: Fn, onceOnly = false): void {
    GameEventManager.off(replyEvent(code), owner, method, onceOnly);
  }

  /** Whether anybody has seen to it: where windows show in their own way what was won, its logic does when they have closed. */
  static eventMsg(code: number, data?: unknown): boolean {
    return GameEventManager._Event.event(replyEvent(code), data);
  }
}

function replyEvent(code: number): string {
  return `messages.API${code}`;
}
