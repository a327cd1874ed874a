import type { Init } from '../../src/proto/codec';
import type { Reply, RequestName } from '../../src/proto/Proto';
import { onRollback } from './atOnce';
import type { GameServer } from './GameServer';
import type { Player } from './Player';

export interface Push {
  name: RequestName;
  body: unknown;
}

/**
 * What a handler works with while it answers one request: the server, the player, and the pushes that go with the
 * reply.
 */
export class Context {
  /** Messages (pushes) that the client gets before the reply. */
  readonly pushesBeforeReply: Push[] = [];
  /** Messages (pushes) that the client gets after the reply. */
  readonly pushesAfterReply: Push[] = [];
  /** Set for a battle that ends without the player: `give` then only collects reward texts here, for a mail. */
  rewardsForMail?: string[];
  /** Texts of the rewards that the player has received during this request. */
  readonly given: string[] = [];

  constructor(
    readonly server: GameServer,
    readonly player: Player,
    /** The step of the tutorial that led the player to this request, or 0. */
    readonly guideStep = 0,
  ) {}

  /** All pushes, in the order in which the client gets them. */
  get pushes(): Push[] {
    return [...this.pushesBeforeReply, ...this.pushesAfterReply];
  }

  /** Server seconds. */
  get now(): number {
    return this.server.now;
  }

  /** Pushes a change to the client before the reply, since the client needs the new state when it handles the reply. */
  push<N extends RequestName>(name: N, body: Init<Reply<N>>): void {
    this.pushesBeforeReply.push({ name, body });
    onRollback(() => this.pushesBeforeReply.pop());
  }

  /**
   * Pushes a message after the reply. Used for records that the client also changes itself when it handles the reply:
   * the pushed state must be the last one.
   */
  pushAfter<N extends RequestName>(name: N, body: Init<Reply<N>>): void {
    this.pushesAfterReply.push({ name, body });
    onRollback(() => this.pushesAfterReply.pop());
  }
}
