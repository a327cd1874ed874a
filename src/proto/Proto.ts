import { decode, encode, type Init, type MessageName } from './codec';
import { API, gameConfig } from '../generated/proto/api';
import type { Messages } from '../generated/proto/messages';

export type RequestName = keyof typeof API;
// Asked, not intersected: that would compare every name with every other.
type Known<T> = T extends keyof Messages ? T : never;
/** 'ProtoItem_ItemUseItemReq' → 'ProtoItem.ItemUseItemReq'. */
type RequestType<N extends RequestName> = N extends `${infer P}_${infer M}` ? Known<`${P}.${M}`> : never;
type ReplyType<N extends RequestName> = N extends `${infer P}_${infer M}Req` ? Known<`${P}.${M}Resp`> : never;
export type Request<N extends RequestName> = Messages[RequestType<N>];
export type Reply<N extends RequestName> = Messages[ReplyType<N>];

const names: Record<number, RequestName | undefined> = {};
for (const name of Object.keys(API) as RequestName[]) names[API[name]] = name;

/** Request codes by name, and behind them names by code, which no list of the names contains; and the names of settings. */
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
  /** Set only by logins that mend a cut line. */
  session?: string;
}

/** One frame to the server. Without a body the request is empty. */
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
  /** Number of the request; nothing for a push. */
  answered?: number;
  timestamp: number;
  errno?: number;
  exception?: string;
  /** Set only by answers to logins. */
  session?: string;
}

/** One frame to a client; its body may be written already. */
export function encodeReply<N extends RequestName>(
  name: N,
  body: Init<Reply<N>> | Uint8Array | undefined,
  head: ReplyHead,
): Uint8Array {
  const type = replyType(name);
  const value = body instanceof Uint8Array ? body : body ? encode(type, body) : new Uint8Array();
  return encode('Proto.Message', {
    header: {
      // Only pages that were opened before an update still read it.
      sequence: head.answered,
      code: API[name],
      timestamp: head.timestamp,
      answered: head.answered,
      session: head.session,
    },
    response: {
      errno: head.errno ?? 1,
      body: { type_url: `/${type}`, value },
      exception: head.exception,
    },
  });
}

const SECRET = new Set(['password', 'cert', 'token', 'session']);

/** A message as text for the log; secrets are masked. */
export function toLog(message: unknown): string {
  return JSON.stringify(message, (key, value) => {
    if (SECRET.has(key) && value) return '***';
    if (typeof value === 'bigint') return value.toString();
    return value instanceof Uint8Array ? `${value.length} bytes` : value;
  });
}

export { decode, encode };
