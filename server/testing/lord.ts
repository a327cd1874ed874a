import { Context } from '../core/Context';
import { WEDNESDAY } from '../core/GameServer';
import { Player } from '../core/Player';
import { attributesOf, LEVEL } from '../player/attributes';
import { type Ask, replyTo } from './answerOf';
import { worldOf } from './worldOf';

/**
 * A player alone in a small world, whose time is set by the test. `ask` returns the server's reply or throws its
 * refusal.
 */
export function testPlayer({ level = 4, now = WEDNESDAY } = {}) {
  const player = new Player({ uid: 7, account: 'a', created: now, slices: {} }, () => {});
  attributesOf(player)[LEVEL] = level;
  const server = worldOf(() => [player], { now });
  const context = () => new Context(server, player);
  const ask: Ask = (name, request) => replyTo(name, request, context());
  return { player, server, context, ask };
}
