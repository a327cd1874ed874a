import type { Init } from '../../src/proto/codec';
import type { Reply, RequestName } from '../../src/proto/Proto';
import { onRollback } from './atOnce';
import type { GameServer } from './GameServer';
import type { Player } from './Player';

export interface Push {
  name: RequestName;
  body: unknown;
}

/** What a handler works with while it answers one request. */
export class Context {
  readonly before: Push[] = [];
  readonly after: Push[] = [];
  /** Rewards gather here instead of reaching a player who does not see them come. */
  spoils?: string[];
  /** What the player has got. */
  readonly given: string[] = [];

  constructor(
    readonly server: GameServer,
    readonly player: Player,
    /** The step of the tutorial that has led the player to his request. */
    readonly guideStep = 0,
  ) {}

  /** Server seconds. */
  get now(): number {
    return this.server.now;
  }

  /** Tells the client of a change; it arrives before the reply, since the reply's handler compares with it. */
  push<N extends RequestName>(name: N, body: Init<Reply<N>>): void {
    this.before.push({ name, body });
    onRollback(() => this.before.pop());
  }

  /** For records whose step the reply itself carries. */
  pushAfter<N extends RequestName>(name: N, body: Init<Reply<N>>): void {
    this.after.push({ name, body });
    onRollback(() => this.after.pop());
  }
}
