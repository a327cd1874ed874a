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

interface QuizTimes {
  /** Time of the first question. */
  start: number;
  answering: number;
  closing: number;
  pause: number;
  questions: number;
}

/** Current phase of the quiz and the time at which it ends; 0 for no end. */
export function phaseOf(
  quest: { qdt: readonly number[]; id: number; index: number } | null,
  now: number,
  { start, answering, closing, pause, questions }: QuizTimes,
): { phase: Phase; until: number } {
  if (!quest?.id) return { phase: Phase.WAITING, until: start };
  const [asked, shown] = quest.qdt;
  if (quest.qdt.length !== 1) {
    const until = shown + pause;
    return now > until && quest.index === questions ? { phase: Phase.ENDED, until: 0 } : { phase: Phase.SHOWN, until };
  }
  const open = asked + answering - closing;
  const end = asked + answering;
  return now < open ? { phase: Phase.ANSWERING, until: open } : { phase: Phase.CLOSING, until: end };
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
