import type { Body, Code } from '../core/Requests';

export class GameSocket {
  private static _inst: GameSocket | null = null;

  static get inst(): GameSocket {
    return (GameSocket._inst ??= new GameSocket());
  }

  isConnected(): boolean {
    return false;
  }

  sendMsg<C extends Code>(_code: C, _body: Body<C> | null = null, _wait = 0, _guide: number | null = null): boolean {
    return false;
  }
}
