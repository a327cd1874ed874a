import type { Fn } from '../engine/Callback';
import { EventDispatcher } from '../engine/EventDispatcher';

/** The one event bus of the client. Delivery is immediate; a list as data is spread over the listener's arguments. */
export class GameEventManager {
  static readonly _Event = new EventDispatcher();

  static on(type: string, owner: object | null, method: Fn, args?: unknown[]): void {
    GameEventManager._Event.on(type, owner, method, args);
  }

  static once(type: string, owner: object | null, method: Fn, args?: unknown[]): void {
    GameEventManager._Event.once(type, owner, method, args);
  }

  static off(type: string, owner: object | null, method: Fn, onceOnly = false): void {
    GameEventManager._Event.off(type, owner, method, onceOnly);
  }

  static event(type: string, data?: unknown): void {
    GameEventManager._Event.event(type, data);
  }

  static offAllCaller(owner: object | null): void {
    GameEventManager._Event.offAllCaller(owner);
  }

  /** The reply event of a request: its handler raises it after the data are updated. */
  static onMsg(code: number, owner: object | null, method: Fn, args?: unknown[]): void {
    GameEventManager.on(replyEvent(code), owner, method, args);
  }

  static offMsg(code: number, owner: object | null, method: Fn, onceOnly = false): void {
    GameEventManager.off(replyEvent(code), owner, method, onceOnly);
  }

  static eventMsg(code: number, data?: unknown): void {
    GameEventManager.event(replyEvent(code), data);
  }
}

function replyEvent(code: number): string {
  return `messages.API${code}`;
}
