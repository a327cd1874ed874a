import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { Context } from '../core/Context';
import { answerOf } from './answerOf';
import { newPlayer } from './newPlayer';
import { type ServerParts, worldOf } from './worldOf';

/**
 * Several players in a small world, whose time is set by the test. `ask` returns the server's reply to a request of the
 * player `uid`, or the text id of its refusal. `parts` replaces parts of the server.
 */
export function testWorld(uids: number[], parts: ServerParts = {}) {
  const players = uids.map(newPlayer);
  const server = worldOf(() => players, parts);
  const playerOf = (uid: number) => players.find((player) => player.uid === uid)!;
  const context = (uid: number) => new Context(server, playerOf(uid));
  const ask = <N extends RequestName>(uid: number, name: N, request?: Init<Request<N>>) =>
    answerOf(name, request, context(uid));
  return { players, playerOf, server, context, ask };
}
