import { encodeReply, type RequestName } from '../../src/proto/Proto';
import type { Push } from './Context';

/** Seconds for which replies are kept for a client that reconnects, such as a phone that was in a pocket. */
const KEPT_SECONDS = 15 * 60;
/** Most replies that are kept for each session. */
const MAX_REPLIES = 8;
/** Bytes. A longer reply is not kept. */
const MAX_REPLY_BYTES = 32 * 1024;
/** Most bytes of all kept replies together. */
const MAX_TOTAL_BYTES = 64 * 1024 * 1024;

/** A kept reply with its pushes, as encoded messages. */
interface KeptReply {
  /** When it was sent, in server seconds. */
  time: number;
  length: number;
  frames: Uint8Array[];
}

/** The kept replies by the token of their session. The session that was answered last is at the end. */
const repliesBySession = new Map<string, KeptReply[]>();
let totalBytes = 0;
const totalLength = (parts: readonly { length: number }[]) => parts.reduce((all, { length }) => all + length, 0);

/**
 * Keeps the reply to a request that has changed something, with its pushes. If the connection is lost, the client may
 * have missed all of these messages.
 */
export function keepReply(token: string, answered: number, time: number, pushes: readonly Push[]): void {
  // Without a timestamp, because an old one would set the client's clock back.
  const header = { answered, timestamp: 0 };
  const frames = pushes.map(({ name, body }) => encodeReply<RequestName>(name, body as never, header));
  const length = totalLength(frames);
  const isTooLong = length > MAX_REPLY_BYTES;
  if (isTooLong) return;
  const earlierReplies = repliesBySession.get(token) ?? [];
  setReplies(token, [...earlierReplies, { time, length, frames }].slice(-MAX_REPLIES));
  dropOldSessions(time);
}

/** Replaces the kept replies of a session, which is now the one that was answered last. */
function setReplies(token: string, replies: KeptReply[]): void {
  // Deleting the session's entry first moves it to the end of the map.
  dropReplies(token);
  repliesBySession.set(token, replies);
  totalBytes += totalLength(replies);
}

/** Drops the replies of the sessions that were answered longest ago: those that are too old, or too much in all. */
function dropOldSessions(now: number): void {
  for (const [token, replies] of repliesBySession) {
    const isRecent = now < replies.at(-1)!.time + KEPT_SECONDS;
    if (isRecent && totalBytes <= MAX_TOTAL_BYTES) break;
    dropReplies(token);
  }
}

/**
 * Returns the last replies once more for a client that has reconnected. Each reply contains the number of its request,
 * so the client knows which replies it has missed.
 */
export function repliesToRepeat(token: string, now: number): Uint8Array[] {
  return (repliesBySession.get(token) ?? []).flatMap(({ time, frames }) => (now < time + KEPT_SECONDS ? frames : []));
}

/**
 * Called at the client's first request after a login, which shows that the repeated replies have arrived. Until then
 * the new connection may be lost as well.
 */
export function dropReplies(token: string): void {
  totalBytes -= totalLength(repliesBySession.get(token) ?? []);
  repliesBySession.delete(token);
}
