import type { Init } from '../../src/proto/codec';
import {
  decode,
  encode,
  type Reply,
  type Request,
  type RequestName,
  replyType,
  requestType,
} from '../../src/proto/Proto';
import { allOrNothing, tryStep } from './atOnce';
import type { Context } from './Context';

// Features register here what the server does with a request (`on`), and when a player logs in, comes online or leaves.
//
// `Connection` handles a request in these steps:
// 1. The function of `onRequest` runs. Its changes stay.
// 2. `answerRequest` runs the handler, then the functions of `onAnswered`. If one of them refuses, all is rolled back.
// 3. After the reply, `addFollowingChanges` runs the functions of `afterEachReply`.

// Answering requests

/** Answers a request. If many players get the same reply, the handler may encode it once and return the bytes. */
export type Handler<N extends RequestName> = (
  request: Request<N>,
  context: Context,
) => Init<Reply<N>> | Uint8Array | void;

type AnyHandler = (request: never, context: Context) => unknown;

const handlers = new Map<RequestName, AnyHandler>();

/** Registers the handler that answers a request. To refuse a request, the handler calls `need` or `refuse`. */
export function on<N extends RequestName>(name: N, handler: Handler<N>): void {
  if (handlers.has(name)) throw new Error(`${name} has two handlers: remove one call of on()`);
  handlers.set(name, process.env.VITEST ? byWire(name, handler as AnyHandler) : (handler as AnyHandler));
}

/**
 * For tests that call a handler directly: encodes and decodes the request as the network does, and throws if the reply
 * does not fit its type.
 */
function byWire(name: RequestName, handler: AnyHandler): AnyHandler {
  const type = requestType(name);
  return (request, context) => {
    const reply = handler(decode(type, encode(type, request)) as never, context);
    if (reply && !(reply instanceof Uint8Array)) encode(replyType(name), reply as never);
    return reply;
  };
}

const defaults = new Map<RequestName, AnyHandler>();

/** Registers a default handler for a request. A handler that a feature registers with `on` is used instead. */
export function byDefault<N extends RequestName>(name: N, handler: Handler<N>): void {
  defaults.set(name, handler as AnyHandler);
}

export function handlerOf(name: RequestName): AnyHandler | undefined {
  return handlers.get(name) ?? defaults.get(name);
}

/** Answers a request and runs the functions of `onAnswered`. Without a handler the reply is empty. */
export function answerRequest(name: RequestName, request: unknown, context: Context): object {
  const handler = handlerOf(name);
  if (!handler) context.server.notice(`${name} has no handler: the reply is empty`);
  const reply = (handler?.(request as never, context) ?? {}) as object;
  runAfterHandlers(name, context, request, reply);
  return reply;
}

// Before and after a request

type BeforeHandler<N extends RequestName> = (context: Context, request: Request<N>) => void;

const beforeHandlers = new Map<RequestName, BeforeHandler<never>>();

/** Runs before a request is answered. Its changes stay even if the request is refused. */
export function onRequest<N extends RequestName>(name: N, then: BeforeHandler<N>): void {
  beforeHandlers.set(name, then as BeforeHandler<never>);
}

export function runBeforeHandlers(name: RequestName, context: Context, request: unknown): void {
  beforeHandlers.get(name)?.(context, request as never);
}

type AfterHandler<N extends RequestName> = (context: Context, request: Request<N>, reply: Init<Reply<N>>) => void;

const afterHandlers = new Map<RequestName, AfterHandler<never>[]>();

/** Runs after a feature has answered the request without refusing it, for example to count what players do. */
export function onAnswered<N extends RequestName>(name: N, then: AfterHandler<N>): void {
  afterHandlers.set(name, [...(afterHandlers.get(name) ?? []), then as AfterHandler<never>]);
}

export function runAfterHandlers(name: RequestName, context: Context, request: unknown, reply: unknown): void {
  // A default handler does nothing that could count.
  const hasFeatureAnswered = handlers.has(name);
  if (hasFeatureAnswered)
    for (const then of afterHandlers.get(name) ?? []) then(context, request as never, reply as never);
}

const changeSenders: ((context: Context) => void)[] = [];

/** Runs after every reply, to push state that any request may have changed. */
export function afterEachReply(push: (context: Context) => void): void {
  changeSenders.push(push);
}

/**
 * Adds messages about everything else that a request has changed for the player, such as his progress in tasks. If one
 * of the handlers fails, the messages of the others are still sent: some handlers remember what they have sent.
 */
export function addFollowingChanges(context: Context): void {
  // `tryStep` rolls back a function that fails, so the outer change always succeeds. It only saves time: changed slices
  // are looked for once, not after each function.
  allOrNothing(() => {
    for (const push of changeSenders) tryStep(context.server, () => push(context));
  });
}

// Players who log in, come online or leave

const loginHandlers: ((context: Context) => void)[] = [];

/**
 * Runs after each login reply, to push state that the client expects. A client can log in again while its player stays
 * online: what happens only when he arrives belongs in `onPlayerOnline`.
 */
export function onLogin(push: (context: Context) => void): void {
  loginHandlers.push(push);
}

type OnlineHandler = (context: Context, hasReconnected: boolean) => void;

const onlineHandlers: OnlineHandler[] = [];

/**
 * Runs when a player goes online, before anything else is pushed to him. If the client has reconnected, its page still
 * shows the state from before.
 */
export function onPlayerOnline(then: OnlineHandler): void {
  onlineHandlers.push(then);
}

/**
 * Requests whose replies the server pushes after a login. Today's clients request the first three themselves; clients
 * that were loaded before an update of the game wait for the pushes.
 */
const PUSHED_AT_LOGIN: RequestName[] = [
  'ProtoPlayer_PlayerSyncLocalAttrReq',
  'ProtoFaction_FactionGetAllCityInfoReq',
  'ProtoFaction_FactionGetInfoReq',
  'ProtoCityWar_CityWarGetActInfoReq',
  'ProtoMinister_MinisterGetInfoReq',
  'ProtoFactionKing_FactionKingHistoryInfoReq',
  'ProtoBuff_BuffGetItemBuffsReq',
];

/**
 * Pushes the state that a client needs after its login. Errors are reported and do not prevent the login. `isArriving`
 * is false if the player was already online on the same connection.
 */
export function sendAtLogin(context: Context, { isArriving = true, hasReconnected = false } = {}): void {
  const pushes = PUSHED_AT_LOGIN.map(
    (name) => () => context.push(name, (handlerOf(name)?.({} as never, context) ?? {}) as never),
  );
  for (const push of [...pushes, ...(isArriving ? onlineHandlers : []), ...loginHandlers])
    tryStep(context.server, () => push(context, hasReconnected));
}

const offlineHandlers: ((context: Context) => void)[] = [];

/** Runs once when a player goes offline, for whatever reason, and always before he is online again. */
export function onPlayerOffline(then: (context: Context) => void): void {
  offlineHandlers.push(then);
}

export function runOfflineHandlers(context: Context): void {
  for (const then of offlineHandlers) tryStep(context.server, () => then(context));
}
