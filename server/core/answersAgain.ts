import { encodeReply, type RequestName } from '../../src/proto/Proto';
import type { Push } from './Context';
import type { Player } from './Player';

/** Seconds within which a cut line is mended, or the game has begun anew. */
const WITHIN = 120;
const MOST = 8;
const LONGEST = 32 * 1024;

interface Answer {
  sequence: number;
  time: number;
  frames: Uint8Array[];
}

const answers = new WeakMap<Player, Answer[]>();

/** Keeps the answer to a request that has changed something, and what came with it: both may get lost with the line. */
export function keepAnswer(player: Player, sequence: number, time: number, told: readonly Push[]): void {
  // Without a time of their own they do not turn the client's clock back.
  const head = { sequence, timestamp: 0 };
  const frames = told.map(({ name, body }) => encodeReply<RequestName>(name, body as never, head));
  if (frames.reduce((sum, { length }) => sum + length, 0) > LONGEST) return;
  answers.set(player, [...(answers.get(player) ?? []).slice(1 - MOST), { sequence, time, frames }]);
}

/**
 * The last answers, once more, for the client that goes on counting its requests on a new line. They bear the numbers of their requests,
 * so that it knows which of them it has missed.
 */
export function answersAgain(player: Player, login: number, now: number): Uint8Array[] {
  const kept = answers.get(player) ?? [];
  return kept.filter(({ sequence, time }) => sequence < login && now < time + WITHIN).flatMap(({ frames }) => frames);
}

/** Whoever asks for more on his new line has heard what came with its login. Until then that line may die as well. */
export function forgetAnswers(player: Player, login = Infinity): void {
  const kept = answers.get(player);
  if (kept)
    answers.set(
      player,
      kept.filter(({ sequence }) => sequence > login),
    );
}
