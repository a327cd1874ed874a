import { GameEventManager } from './GameEventManager';
import { GameEventType } from './GameEventType';
import { type Body, type Code, Requests } from './Requests';

interface SentText {
  text: unknown;
}

/**
 * Texts that the player has typed in a window and sent, by the name of their input field. The window closes only when
 * the server has confirmed the text. If the window is opened again before the confirmation, it shows the text again.
 */
export class SentTexts {
  private static readonly unconfirmed = new Map<string, SentText>();

  /**
   * Sends a text that the player has typed, and keeps it until the server has confirmed it. `place`: the name of its
   * input field. `once`: a number, such as that of a group, if texts for other groups may be sent at the same time.
   */
  static send<C extends Code>(
    code: C,
    body: Body<C>,
    { place, text, once = true }: { place: string; text: unknown; once?: true | number },
  ): void {
    // Send nothing: the player has tapped again before the reply to the first request.
    if (Requests.isOpen(code, once)) return;
    const sent: SentText = { text };
    SentTexts.unconfirmed.set(place, sent);
    Requests.send(code, body, { once, context: sent });
  }

  /** The text of this input field that was sent but not confirmed yet. */
  static unconfirmedAt<T = string>(place: string): T | undefined {
    return SentTexts.unconfirmed.get(place)?.text as T | undefined;
  }

  /**
   * Closes `window` when the server has confirmed the text of the input field `place`. The window stays open if the
   * player has changed the text meanwhile. `written` returns the text that the field contains now.
   */
  static closeOnArrival(window: { closeInterface(): void }, place: string, written: () => unknown): void {
    GameEventManager.on(GameEventType.TEXT_ARRIVED, window, (arrivedAt, text) => {
      if (arrivedAt === place && JSON.stringify(text) === JSON.stringify(written())) window.closeInterface();
    });
  }

  /** Drops a text that the player has discarded. */
  static forget(place: string): void {
    SentTexts.unconfirmed.delete(place);
  }

  /**
   * Call this in the handler of the request's reply: raises `TEXT_ARRIVED` for the text that was sent with the request.
   */
  static confirmSent(): void {
    for (const [place, sent] of SentTexts.unconfirmed) {
      if (sent !== Requests.answered) continue;
      SentTexts.unconfirmed.delete(place);
      GameEventManager.event(GameEventType.TEXT_ARRIVED, [place, sent.text]);
    }
  }

  static clearData(): void {
    SentTexts.unconfirmed.clear();
  }
}
