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
    const line = this.waiting.find((one) => one.readers === readers);
    if (!line || this.get(readers)) return;
    this.waiting = this.waiting.filter((one) => one !== line);
    this.putBack(line);
  }

  notArrived(line: SentMessage): void {
    if (line.hasArrived) return;
    if (this.get(line.readers)) this.waiting.push(line);
    else this.putBack(line);
  }

  /**
   * Called when the server has confirmed a message. If its text has already returned to the input field, the text is
   * removed, so that the player does not send it twice.
   */
  arrived(line: SentMessage): void {
    line.hasArrived = true;
    this.waiting = this.waiting.filter((one) => one !== line);
    if (line.isBack && this.get(line.readers) === line.text) {
      this.remove(line.readers);
      GameEventManager.event(GameEventType.CHAT_DRAFT_UPDATE);
    }
    this.fieldIsEmpty(line.readers);
  }

  private putBack(line: SentMessage): void {
    line.isBack = true;
    this.texts.set(line.readers, line.text);
    GameEventManager.event(GameEventType.CHAT_DRAFT_UPDATE);
  }

  clear(): void {
    this.texts.clear();
    this.waiting = [];
  }
}
