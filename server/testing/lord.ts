import type { Reply, Request, RequestName } from '../../src/proto/Proto';
import { allOrNothing } from '../core/atOnce';
import { Context } from '../core/Context';
import { WEDNESDAY } from '../core/GameServer';
import { handlerOf, runBeforeHandlers } from '../core/handlers';
import { settleEndedPeriods } from '../core/periods';
import { lastMomentBefore } from '../core/periodEnds';
import { Player } from '../core/Player';
import { attributesOf, LEVEL } from '../player/attributes';
import { worldOf } from './worldOf';

/**
 * A player alone in a small world, whose time is set by the test. `ask` returns the server's reply or throws its
 * refusal.
 */
export function testPlayer({ level = 4, now = WEDNESDAY } = {}) {
  const player = new Player({ uid: 7, account: 'a', created: now, slices: {} }, () => {});
  attributesOf(player)[LEVEL] = level;
  const world = worldOf(
    () => [player],
    () => Math.min(server.now, lastMomentBefore(server.nextPeriodEnd)),
  );
  const server: typeof world & { now: number; nextPeriodEnd: number; everyone: never[] } = Object.assign(world, {
    now,
    nextPeriodEnd: Infinity,
    everyone: [],
  });
  const context = () => new Context(server as never, player);
  const ask = <N extends RequestName>(name: N, request: Partial<Request<N>> = {}) => {
    settleEndedPeriods(server as never);
    const own = context();
    runBeforeHandlers(name, own, request);
    return allOrNothing(() => handlerOf(name)!(request as never, own) as Reply<N>);
  };
  return { player, server, context, ask };
}
