import type { RequestName } from '../../src/proto/Proto';
import { Context } from './Context';
import { gameDay } from './daily';
import { handlerOf, onLogin } from './handlers';
import type { Player } from './Player';
import { changePlayer } from './reach';
import { Refusal } from './Refusal';
import { everySecond } from './seconds';

// Clients receive much of their state at the login. `renewWhenChanged` pushes such a state again when it has changed
// without a request of the player, for example because a new day has begun or another player has done something.

type Push = (context: Context) => void;

interface Renewal {
  push: Push;
  /** The value on which the state depends. */
  by: (context: Context) => unknown;
}

const renewals: Renewal[] = [];
/**
 * The results of all `by` functions at the last push, by online player. If a result is different now, its state is
 * pushed again.
 */
const lastValues = new WeakMap<Player, unknown[]>();

/**
 * Pushes the state of a login again to online players when the result of `by` changes. `by` returns a number or a text
 * on which that state depends, apart from what the player does himself. `by` runs every second for each player, so it
 * must be fast and change nothing.
 */
export function renewWhenChanged(state: RequestName | Push, by: Renewal['by']): void {
  const pushReply: Push = (context) => {
    const name = state as RequestName;
    context.push(name, (handlerOf(name)?.({} as never, context) ?? {}) as never);
  };
  renewals.push({ push: typeof state === 'string' ? pushReply : state, by });
}

/** Value for `by` in `renewWhenChanged`: the state is pushed again when a new game day begins. */
export const eachDay = ({ now }: Context): number => gameDay(now);

const valuesOf = (context: Context): unknown[] =>
  context.server.world.read(() => context.player.read(() => renewals.map(({ by }) => by(context))));

onLogin((context) => void lastValues.set(context.player, valuesOf(context)));

/**
 * Pushes to online players what has changed without a request of theirs. Yields after each player: when a new day
 * begins for a thousand of them, requests are answered in between.
 */
everySecond(function* (server) {
  for (const { player } of [...server.everyone]) {
    const values = player && lastValues.get(player);
    if (!values) continue;
    const newValues = valuesOf(new Context(server, player));
    for (const [i, { push }] of renewals.entries()) {
      if (newValues[i] === values[i]) continue;
      values[i] = newValues[i];
      try {
        changePlayer(server, player, push);
      } catch (error) {
        // A refusal means that the player has no access to this feature yet, so he needs no update.
        if (!(error instanceof Refusal)) throw error;
      }
      yield;
    }
    yield;
  }
});
