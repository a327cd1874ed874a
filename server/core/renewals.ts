import type { RequestName } from '../../src/proto/Proto';
import { Context } from './Context';
import { gameDay } from './daily';
import { handlerOf, onLogin } from './handlers';
import type { Player } from './Player';
import { changePlayer } from './reach';
import { Refusal } from './Refusal';
import { everySecond } from './seconds';

type Tell = (context: Context) => void;

interface Renewal {
  tell: Tell;
  by: (context: Context) => unknown;
}

const renewals: Renewal[] = [];
/** Of those who are there: what each renewal went by when they were told last. */
const known = new WeakMap<Player, unknown[]>();

/**
 * Whoever stays is told anew what a login has told him, as soon as `by` has changed: a number or a text that says what
 * the answer depends on beside his own deeds. It is looked at every second for everybody, so it must be quick, and it
 * changes nothing.
 */
export function renewWhenChanged(what: RequestName | Tell, by: Renewal['by']): void {
  const answer: Tell = (context) => {
    const name = what as RequestName;
    context.push(name, (handlerOf(name)?.({} as never, context) ?? {}) as never);
  };
  renewals.push({ tell: typeof what === 'string' ? answer : what, by });
}

/** For what is new each day. */
export const eachDay = ({ now }: Context): number => gameDay(now);

const look = (context: Context): unknown[] =>
  context.server.world.read(() => context.player.read(() => renewals.map(({ by }) => by(context))));

onLogin((context) => void known.set(context.player, look(context)));

/** In steps of one player: when the day turns for a thousand of them, others are answered in between. */
everySecond(function* (server) {
  for (const { player } of [...server.everyone]) {
    const before = player && known.get(player);
    if (!before) continue;
    const now = look(new Context(server, player));
    for (const [i, { tell }] of renewals.entries()) {
      if (now[i] === before[i]) continue;
      before[i] = now[i];
      try {
        changePlayer(server, player, tell);
      } catch (error) {
        // What is closed to him he need not know.
        if (!(error instanceof Refusal)) throw error;
      }
      yield;
    }
    yield;
  }
});
