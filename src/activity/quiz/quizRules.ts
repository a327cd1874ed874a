// Phases of a quiz, calculated from the current question and the time.

export enum Phase {
  /** The first question has not been asked yet. */
  WAITING,
  ANSWERING,
  /** Last seconds for an answer: players can no longer start to walk. */
  CLOSING,
  SHOWN,
  ENDED,
}

/** Rules of a quiz. Times are in seconds. */
interface QuizTimes {
  /** Server time of the first question. */
  start: number;
  /** How long a question can be answered, including `closing`. */
  answering: number;
  /** How long the phase `CLOSING` lasts. */
  closing: number;
  /** How long the right answer is shown. */
  pause: number;
  /** Number of questions. */
  questions: number;
}

/**
 * Current phase of the quiz and the time at which it ends; 0 for no end. Each question has the phases `ANSWERING`,
 * `CLOSING` (the last seconds to answer) and `SHOWN` (the right answer is shown). `qdt` contains the time at which the
 * question was asked and, as soon as its answer is shown, the time of that.
 */
export function phaseOf(
  quest: { qdt: readonly number[]; id: number; index: number } | null,
  now: number,
  { start, answering: secondsToAnswer, closing: closingSeconds, pause: secondsShown, questions }: QuizTimes,
): { phase: Phase; until: number } {
  if (!quest?.id) return { phase: Phase.WAITING, until: start };
  const [askedAt, shownAt] = quest.qdt;
  const isAnswerShown = quest.qdt.length !== 1;
  if (isAnswerShown) {
    const shownUntil = shownAt + secondsShown;
    const isLastQuestion = quest.index === questions;
    if (isLastQuestion && now > shownUntil) return { phase: Phase.ENDED, until: 0 };
    return { phase: Phase.SHOWN, until: shownUntil };
  }
  const closedAt = askedAt + secondsToAnswer;
  const closingFrom = closedAt - closingSeconds;
  if (now < closingFrom) return { phase: Phase.ANSWERING, until: closingFrom };
  return { phase: Phase.CLOSING, until: closedAt };
}

/**
 * Quadrant of a position: 0 top left, 1 top right, 2 bottom left, 3 bottom right. A position on a border belongs to the
 * lower number.
 */
export function quadrantOf(x: number, y: number, width: number, height: number): number {
  const isLeft = x <= width / 2;
  const isTop = y <= height / 2;
  if (isTop) return isLeft ? 0 : 1;
  return isLeft && y >= height / 2 ? 2 : 3;
}

/** Position for the server: fractions of the arena from its center, cut to three digits. */
export function getUploadPos(x: number, y: number, width: number, height: number): string {
  const cut = (value: number) => Math.floor(value * 1000 + 1e-9) / 1000;
  return `${cut(x / width - 0.5)},${cut(y / height - 0.5)}`;
}
