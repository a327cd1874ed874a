// How a quiz goes, by its questions and the clock.

export enum Phase {
  /** No question yet. */
  WAITING,
  ANSWERING,
  /** The last seconds: nobody sets out any more. */
  CLOSING,
  SHOWN,
  ENDED,
}

interface QuizTimes {
  /** When the first question comes. */
  start: number;
  answering: number;
  closing: number;
  pause: number;
  questions: number;
}

/** Where a quiz stands, and until when; 0 for no end. */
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

/** 0 to 3: whoever stands on a line belongs to the first quadrant that it touches. */
export function quadrantOf(x: number, y: number, width: number, height: number): number {
  const isLeft = x <= width / 2;
  const isTop = y <= height / 2;
  if (isTop) return isLeft ? 0 : 1;
  return isLeft && y >= height / 2 ? 2 : 3;
}

/** Thousandths of the arena, from its middle. */
export function getUploadPos(x: number, y: number, width: number, height: number): string {
  const cut = (value: number) => Math.floor(value * 1000 + 1e-9) / 1000;
  return `${cut(x / width - 0.5)},${cut(y / height - 0.5)}`;
}
