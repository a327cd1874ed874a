import { encodeReply, type RequestName } from '../../src/proto/Proto';
import type { Push } from './Context';

/** Seconds within which a cut line is mended, or the game has begun anew: a phone may have been in a pocket. */
const WITHIN = 15 * 60;
const MOST = 8;
const LONGEST = 32 * 1024;
/** Bytes of all that is kept. */
const MOST_HELD = 64 * 1024 * 1024;

interface Answer {
  time: number;
  length: number;
  frames: Uint8Array[];
}

/** By the token of the session; who was answered last stands at the end. */
const answers = new Map<string, Answer[]>();
let held = 0;
const sum = (parts: readonly { length: number }[]) => parts.reduce((all, { length }) => all + length, 0);

/** Keeps the answer to a request that has changed something, and what came with it: both may get lost with the line. */
export function keepAnswer(token: string, answered: number, time: number, told: readonly Push[]): void {
  // Without a time of their own they do not turn the client's clock back.
  const head = { answered, timestamp: 0 };
  const frames = told.map(({ name, body }) => encodeReply<RequestName>(name, body as never, head));
  const length = sum(frames);
  if (length > LONGEST) return;
  const kept = [...(answers.get(token) ?? []), { time, length, frames }].slice(-MOST);
  forgetAnswers(token);
  answers.set(token, kept);
  held += sum(kept);
  for (const [session, old] of answers) {
    if (held <= MOST_HELD && time < old.at(-1)!.time + WITHIN) break;
    forgetAnswers(session);
  }
}

/**
 * The last answers, once more, for the client that goes on counting its requests on a new line. They bear the numbers of their requests,
 * so that it knows which of them it has missed.
 */
export function answersAgain(token: string, now: number): Uint8Array[] {
  return (answers.get(token) ?? []).flatMap(({ time, frames }) => (now < time + WITHIN ? frames : []));
}

/** Whoever asks for more on his new line has heard what came with its login. Until then that line may die as well. */
export function forgetAnswers(token: string): void {
  held -= sum(answers.get(token) ?? []);
  answers.delete(token);
}
