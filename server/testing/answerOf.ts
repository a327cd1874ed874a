import type { RequestName } from '../../src/proto/Proto';
import { allOrNothing } from '../core/atOnce';
import type { Context } from '../core/Context';
import { handlerOf } from '../core/handlers';
import { settleEndedPeriods } from '../core/periods';
import { Refusal } from '../core/Refusal';

/** Returns the server's reply to a request, or the text id of its refusal. */
export function answerOf(name: RequestName, request: object, context: Context): unknown {
  // Some tests use a server without a world.
  if (Object.hasOwn(context.server, 'world')) settleEndedPeriods(context.server);
  try {
    return allOrNothing(() => handlerOf(name)!(request as never, context));
  } catch (error) {
    if (error instanceof Refusal) return error.errno;
    throw error;
  }
}
