import { GameEventManager } from './GameEventManager';
import { GameEventType } from './GameEventType';
import { type Body, type Code, Requests } from './Requests';

interface SentText {
  text: unknown;
}

/**
 * What the player has typed in a window and sent, by the place where he did. It stays there until the server has it: the window closes only
 * then, and shows it again if it was closed before.
 */
export class SentTexts {
  private static readonly kept = new Map<string, SentText>();

  static send<C extends Code>(
    code: C,
    body: Body<C>,
    { place, text, once = true }: { place: string; text: unknown; once?: true | number },
  ): void {
    // A second press, while the first one is on its way.
    if (Requests.isOpen(code, once)) return;
    const sent: SentText = { text };
    SentTexts.kept.set(place, sent);
    Requests.send(code, body, { once, context: sent });
  }

  /** What has not arrived. */
  static at<T = string>(place: string): T | undefined {
    return SentTexts.kept.get(place)?.text as T | undefined;
  }

  /** Until then he may have written on, which he keeps. */
  static closeOnArrival(window: { closeInterface(): void }, place: string, written: () => unknown): void {
    GameEventManager.on(GameEventType.TEXT_ARRIVED, window, (arrivedAt, text) => {
      if (arrivedAt === place && JSON.stringify(text) === JSON.stringify(written())) window.closeInterface();
    });
  }

  /** He has given it up. */
  static forget(place: string): void {
    SentTexts.kept.delete(place);
  }

  /** For those who take the answers. */
  static arrived(): void {
    for (const [place, sent] of SentTexts.kept) {
      if (sent !== Requests.answered) continue;
      SentTexts.kept.delete(place);
      GameEventManager.event(GameEventType.TEXT_ARRIVED, [place, sent.text]);
    }
  }

  static clearData(): void {
    SentTexts.kept.clear();
  }
}
