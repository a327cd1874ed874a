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

/** Whoever answers the same to many may write it once and answer with the bytes. */
export type Handler<N extends RequestName> = (
  request: Request<N>,
  context: Context,
) => Init<Reply<N>> | Uint8Array | void;
type AnyHandler = (request: never, context: Context) => unknown;

const handlers = new Map<RequestName, AnyHandler>();
const defaults = new Map<RequestName, AnyHandler>();
const afterLogin: ((context: Context) => void)[] = [];
const afterAnswer: ((context: Context) => void)[] = [];

/** What the server answers to a request. Refuse with `need` or `refuse`. */
export function on<N extends RequestName>(name: N, handler: Handler<N>): void {
  if (handlers.has(name)) throw new Error(`two features answer ${name}`);
  handlers.set(name, process.env.VITEST ? byWire(name, handler as AnyHandler) : (handler as AnyHandler));
}

/** Tests that call a handler themselves hand it what the wire would deliver, and see when a reply does not fit it. */
function byWire(name: RequestName, handler: AnyHandler): AnyHandler {
  const type = requestType(name);
  return (request, context) => {
    const reply = handler(decode(type, encode(type, request)) as never, context);
    if (reply && !(reply instanceof Uint8Array)) encode(replyType(name), reply as never);
    return reply;
  };
}

/** Answers a request for as long as no feature does. */
export function byDefault<N extends RequestName>(name: N, handler: Handler<N>): void {
  defaults.set(name, handler as AnyHandler);
}

/**
 * Runs behind each login reply, for what the client expects to be told. Clients also log in anew while somebody plays:
 * what ends or begins with his coming belongs to `onPlayerOnline`.
 */
export function onLogin(push: (context: Context) => void): void {
  afterLogin.push(push);
}

type Welcome = (context: Context, isMended: boolean) => void;
const afterComing: Welcome[] = [];

/** Runs when a player has come, before he is told anything else. Behind a line that was cut and is mended, his page is as he left it. */
export function onPlayerOnline(then: Welcome): void {
  afterComing.push(then);
}

const afterLeaving: ((context: Context) => void)[] = [];

/** Runs once when a player has gone, by whatever way, and always before he comes again. */
export function onPlayerOffline(then: (context: Context) => void): void {
  afterLeaving.push(then);
}

export function runOfflineHandlers(context: Context): void {
  for (const then of afterLeaving) tryStep(context.server, () => then(context));
}

/** Runs behind every answer, for what may have changed by whatever the player did. */
export function afterEachAnswer(tell: (context: Context) => void): void {
  afterAnswer.push(tell);
}

type Before<N extends RequestName> = (context: Context, request: Request<N>) => void;
const beforeAnswer = new Map<RequestName, Before<never>>();

/** Runs before a request is answered, and stays done when that is refused. */
export function onRequest<N extends RequestName>(name: N, then: Before<N>): void {
  beforeAnswer.set(name, then as Before<never>);
}

export function runBeforeHandlers(name: RequestName, context: Context, request: unknown): void {
  beforeAnswer.get(name)?.(context, request as never);
}

type AfterGrant<N extends RequestName> = (context: Context, request: Request<N>, reply: Init<Reply<N>>) => void;
const afterGrant = new Map<RequestName, AfterGrant<never>[]>();

/** Runs when a feature has granted the request, for those who count what players do. */
export function onAnswered<N extends RequestName>(name: N, then: AfterGrant<N>): void {
  afterGrant.set(name, [...(afterGrant.get(name) ?? []), then as AfterGrant<never>]);
}

export function runAnsweredHandlers(name: RequestName, context: Context, request: unknown, reply: unknown): void {
  if (handlers.has(name))
    for (const then of afterGrant.get(name) ?? []) then(context, request as never, reply as never);
}

/** What the server answers. */
export function answerRequest(name: RequestName, request: unknown, context: Context): object {
  const answer = handlerOf(name);
  if (!answer) context.server.notice(`no file of the server answers ${name}: the reply is empty`);
  const reply = (answer?.(request as never, context) ?? {}) as object;
  runAnsweredHandlers(name, context, request, reply);
  return reply;
}

export function sendAfterAnswer(context: Context): void {
  allOrNothing(() => {
    for (const tell of afterAnswer) tell(context);
  });
}

export function handlerOf(name: RequestName): AnyHandler | undefined {
  return handlers.get(name) ?? defaults.get(name);
}

/** Each is pushed as if it had been asked for. Today's clients ask for the first three; pages opened before an update wait for them. */
const TOLD_AT_LOGIN: RequestName[] = [
  'ProtoPlayer_PlayerSyncLocalAttrReq',
  'ProtoFaction_FactionGetAllCityInfoReq',
  'ProtoFaction_FactionGetInfoReq',
  'ProtoCityWar_CityWarGetActInfoReq',
  'ProtoMinister_MinisterGetInfoReq',
  'ProtoFactionKing_FactionKingHistoryInfoReq',
  'ProtoBuff_BuffGetItemBuffsReq',
];

/** What fails is reported, and keeps nobody out of the game. */
export function sendAtLogin(context: Context, hasCome = true, isMended = false): void {
  const answers = TOLD_AT_LOGIN.map(
    (name) => () => context.push(name, (handlerOf(name)?.({} as never, context) ?? {}) as never),
  );
  for (const tell of [...answers, ...(hasCome ? afterComing : []), ...afterLogin])
    tryStep(context.server, () => tell(context, isMended));
}
