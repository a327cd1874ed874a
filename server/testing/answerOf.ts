import type { Init } from '../../src/proto/codec';
import type { Reply, Request, RequestName } from '../../src/proto/Proto';
import { allOrNothing } from '../core/atOnce';
import type { Context } from '../core/Context';
import { handlerOf, runBeforeHandlers } from '../core/handlers';
import { settleEndedPeriods } from '../core/periods';
import { Refusal } from '../core/Refusal';

/**
 * A reply as handlers return it: its 64-bit numbers are plain numbers, which become bigints when they are sent. Optional
 * parts count as present, so that a test can read them at once.
 */
export type Answer<N extends RequestName> = Returned<Reply<N>>;
type Returned<T> = T extends bigint ? number : T extends object ? { [Field in keyof T]-?: Returned<T[Field]> } : T;

/** A function with which a test sends requests of one player. */
export type Ask = <N extends RequestName>(name: N, request?: Init<Request<N>>) => Answer<N>;

/** Returns the server's reply to a request, or throws its refusal. */
export function replyTo<N extends RequestName>(
  name: N,
  request: Init<Request<N>> | undefined,
  context: Context,
): Answer<N> {
  settleEndedPeriods(context.server);
  runBeforeHandlers(name, context, request ?? {});
  return allOrNothing(() => handlerOf(name)!((request ?? {}) as never, context)) as Answer<N>;
}

/**
 * Returns the server's reply to a request, or the text id of its refusal. The type leaves out the refusal, which tests
 * only compare.
 */
export function answerOf<N extends RequestName>(
  name: N,
  request: Init<Request<N>> | undefined,
  context: Context,
): Answer<N> {
  try {
    return replyTo(name, request, context);
  } catch (error) {
    if (error instanceof Refusal) return error.errno as Answer<N>;
    throw error;
  }
}
