import { decode, encode, type Init, type MessageName } from './codec';
import { API, gameConfig } from '../generated/proto/api';
import type { Messages } from '../generated/proto/messages';
import { SUCCESS } from './errorNumbers';

export type RequestName = keyof typeof API;
// Uses a conditional type, because an intersection type would make the compiler compare every name with every other.
type Known<T> = T extends keyof Messages ? T : never;
/** Type of a request's message: 'ProtoItem.ItemUseItemReq' for the request 'ProtoItem_ItemUseItemReq'. */
type RequestType<N extends RequestName> = N extends `${infer P}_${infer M}` ? Known<`${P}.${M}`> : never;
type ReplyType<N extends RequestName> = N extends `${infer P}_${infer M}Req` ? Known<`${P}.${M}Resp`> : never;
export type Request<N extends RequestName> = Messages[RequestType<N>];
export type Reply<N extends RequestName> = Messages[ReplyType<N>];

const names: Record<number, RequestName | undefined> = {};
for (const name of Object.keys(API) as RequestName[]) names[API[name]] = name;

/**
 * `API` maps names to request codes. Its prototype maps codes to names, so that `Object.keys` lists only the names.
 * `gameConfig` holds the names of settings.
 */
export const Proto = { API: Object.assign(Object.create(names) as typeof names, API), gameConfig };

export function requestName(code: number): RequestName | null {
  return names[code] ?? null;
}

export function requestType(name: RequestName): MessageName {
  return name.replace('_', '.') as MessageName;
}

export function replyType(name: RequestName): MessageName {
  return name.replace('_', '.').replace(/Req$/, 'Resp') as MessageName;
}

interface RequestHead {
  sequence: number;
  token: string;
  /** Set only by requests of the tutorial. */
  guide?: number;
  /** Set only by logins that restore a lost connection. */
  session?: string;
}

/** Encodes a message to the server. Without a body the request is empty. */
export function encodeRequest<N extends RequestName>(
  name: N,
  body: Init<Request<N>> | undefined,
  head: RequestHead,
): Uint8Array {
  const type = requestType(name);
  return encode('Proto.Message', {
    header: { sequence: head.sequence, code: API[name], token: head.token, guide: head.guide, session: head.session },
    request: { type_url: `/${type}`, value: body ? encode(type, body) : new Uint8Array() },
  });
}

interface ReplyHead {
  /** Sequence number of the request that this reply answers; absent for a push. */
  answered?: number;
  timestamp: number;
  errno?: number;
  exception?: string;
  /** Set only by replies to logins. */
  session?: string;
}

/** Encodes a message to a client. `body` may be encoded already. */
export function encodeReply<N extends RequestName>(
  name: N,
  body: Init<Reply<N>> | Uint8Array | undefined,
  head: ReplyHead,
): Uint8Array {
  const type = replyType(name);
  const value = body instanceof Uint8Array ? body : body ? encode(type, body) : new Uint8Array();
  return encode('Proto.Message', {
    header: {
      // Pages that were opened before an update still read `sequence` instead of `answered`.
      sequence: head.answered,
      code: API[name],
      timestamp: head.timestamp,
      answered: head.answered,
      session: head.session,
    },
    response: {
      errno: head.errno ?? SUCCESS,
      body: { type_url: `/${type}`, value },
      exception: head.exception,
    },
  });
}

const SECRET = new Set(['password', 'cert', 'token', 'session']);

/** Formats a message for the log and masks secrets. */
export function toLog(message: unknown): string {
  return JSON.stringify(message, (key, value) => {
    if (SECRET.has(key) && value) return '***';
    if (typeof value === 'bigint') return value.toString();
    return value instanceof Uint8Array ? `${value.length} bytes` : value;
  });
}

export { decode, encode };
