import type { Reply, Request, RequestName } from '../../src/proto/Proto';
import { atOnce } from '../core/atOnce';
import { Context } from '../core/Context';
import { WEDNESDAY } from '../core/GameServer';
import { handlerOf, prepare } from '../core/handlers';
import { lastMomentBefore, passTurns } from '../core/periods';
import { Player } from '../core/Player';
import { attributes, LEVEL } from '../player/attributes';
import { worldOf } from './worldOf';

/** A lord alone in his world, where time passes as the test says. What he asks is answered, or refused with an error. */
export function lord({ level = 4, now = WEDNESDAY } = {}) {
  const player = new Player({ uid: 7, account: 'a', created: now, slices: {} }, () => {});
  attributes(player)[LEVEL] = level;
  const world = worldOf(
    () => [player],
    () => Math.min(server.now, lastMomentBefore(server.nextTurn)),
  );
  const server: typeof world & { now: number; nextTurn: number; everyone: never[] } = Object.assign(world, {
    now,
    nextTurn: Infinity,
    everyone: [],
  });
  const context = () => new Context(server as never, player);
  const ask = <N extends RequestName>(name: N, request: Partial<Request<N>> = {}) => {
    passTurns(server as never);
    const own = context();
    prepare(name, own, request);
    return atOnce(() => handlerOf(name)!(request as never, own) as Reply<N>);
  };
  return { player, server, context, ask };
}
