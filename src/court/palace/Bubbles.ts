import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { PalaceData } from '../PalaceData';
import { isVacant, MINISTERS_ROW, type Place } from './hall';

/** What is said in a row of the hall. */
interface Bubble {
  /** Time at which the bubbles disappear, in server seconds. */
  textEnd: number;
  /** End of the pause that follows, in server seconds. */
  pauseEnd: number;
  /** Texts by place in the row. */
  texts: string[];
}

/** Speech bubbles in the hall. In each row some people speak for a few seconds, followed by a pause. */
export class Bubbles {
  private rows: (Bubble | undefined)[] = [];

  constructor(private readonly random: () => number = Math.random) {}

  clear(): void {
    this.rows = [];
  }

  /** What the person at a place says now; empty if he is silent. */
  textOf(row: number, place: number, now: number): string {
    const bubble = this.rows[row];
    return bubble && bubble.textEnd > now ? (bubble.texts[place] ?? '') : '';
  }

  /** Gives new speech bubbles to each row whose pause is over. The king does not speak. */
  update(rows: readonly Place[][], now: number): void {
    const settings = splitList(TemplateReader.getGameConfig(Setting.COURT_TALK));
    const [speakers, shownSeconds, pauseSeconds] = settings.map(Number);
    rows.forEach((places, row) => {
      const lastBubble = this.rows[row];
      const isSpeakingOrPausing = lastBubble && lastBubble.pauseEnd >= now;
      const isKingsRow = row < MINISTERS_ROW;
      if (isKingsRow || isSpeakingOrPausing) return;
      // Up to a second apart, so that the rows do not change all at once.
      const start = now + this.random();
      const texts = this.chooseTexts(places, speakers);
      const textEnd = start + shownSeconds;
      this.rows[row] = { textEnd, pauseEnd: textEnd + pauseSeconds, texts };
    });
  }

  /**
   * Chooses who speaks in a row, and returns the texts by place. A person who has written to the king is twice as likely
   * to speak, and says what he has written.
   */
  private chooseTexts(places: readonly Place[], count: number): string[] {
    const messageOf = ({ playerUid }: Place) => PalaceData.inst.GraceData.mapGraceData[playerUid]?.text ?? '';
    // Indices of places. Those whose holder has written are in the list twice.
    let candidates = places.flatMap((place, index) => {
      if (isVacant(place)) return [];
      return messageOf(place) ? [index, index] : [index];
    });
    const tips = TemplateReader.getGameConfig(Setting.COURT_TIPS).split('|');
    const textByIndex: string[] = [];
    for (let i = 0; i < count && candidates.length; i++) {
      const speaker = this.randomOf(candidates);
      candidates = candidates.filter((index) => index !== speaker);
      textByIndex[speaker] = messageOf(places[speaker]) || this.randomOf(tips);
    }
    return textByIndex;
  }

  private randomOf<T>(from: readonly T[]): T {
    return from[Math.ceil(this.random() * (from.length - 1))];
  }
}
