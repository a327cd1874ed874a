import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';

/**
 * A message that the player has typed and sent. The chat request has this object as its `context`, so that a reply or a
 * failure can be matched to the message.
 */
export class SentMessage {
  hasArrived = false;
  /** Whether the text has returned to the drafts because the request failed. */
  isBack = false;

  constructor(
    readonly readers: string,
    readonly text: string,
  ) {}
}

/**
 * Unsent chat texts by the key of their readers (`readersKey` in `Chat.ts`). A sent text leaves the input field at
 * once, so that the player can write the next message. The text returns if the request fails.
 */
export class Drafts {
  private readonly texts = new Map<string, string>();
  /** Failed messages whose text cannot return yet, because the player has begun another text for the same readers. */
  private waiting: SentMessage[] = [];

  get(readers: string): string {
    return this.texts.get(readers) ?? '';
  }

  set(readers: string, text: string): void {
    this.texts.set(readers, text);
  }

  remove(readers: string): void {
    this.texts.delete(readers);
  }

  /** If the draft for `readers` is empty, the text of a failed message from `waiting` becomes the draft. */
  fieldIsEmpty(readers: string): void {
    const failed = this.waiting.find((one) => one.readers === readers);
    if (!failed || this.get(readers)) return;
    this.waiting = this.waiting.filter((one) => one !== failed);
    this.putBack(failed);
  }

  /** Called when a message did not reach the server: its text returns to the drafts. */
  notArrived(message: SentMessage): void {
    if (message.hasArrived) return;
    if (this.get(message.readers)) this.waiting.push(message);
    else this.putBack(message);
  }

  /**
   * Called when the server has confirmed a message. If its text has already returned to the input field, the text is
   * removed, so that the player does not send it twice.
   */
  arrived(message: SentMessage): void {
    message.hasArrived = true;
    this.waiting = this.waiting.filter((one) => one !== message);
    if (message.isBack && this.get(message.readers) === message.text) {
      this.remove(message.readers);
      GameEventManager.event(GameEventType.CHAT_DRAFT_UPDATE);
    }
    this.fieldIsEmpty(message.readers);
  }

  private putBack(message: SentMessage): void {
    message.isBack = true;
    this.texts.set(message.readers, message.text);
    GameEventManager.event(GameEventType.CHAT_DRAFT_UPDATE);
  }

  clear(): void {
    this.texts.clear();
    this.waiting = [];
  }
}
