import { Context } from '../core/Context';
import { WEDNESDAY } from '../core/GameServer';
import { attributesOf, LEVEL } from '../player/attributes';
import { type Ask, replyTo } from './answerOf';
import { newPlayer } from './newPlayer';
import { type ServerParts, worldOf } from './worldOf';

interface Options extends ServerParts {
  uid?: number;
  level?: number;
}

/**
 * A player alone in a small world, whose time is set by the test. `ask` returns the server's reply or throws its
 * refusal. Other options replace parts of the server.
 */
export function testPlayer({ uid = 7, level = 4, now = WEDNESDAY, ...parts }: Options = {}) {
  const player = newPlayer(uid);
  player.record.created = now;
  attributesOf(player)[LEVEL] = level;
  const server = worldOf(() => [player], { now, ...parts });
  const context = () => new Context(server, player);
  const ask: Ask = (name, request) => replyTo(name, request, context());
  return { player, server, context, ask };
}
