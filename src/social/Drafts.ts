import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';

/** A message that the player has typed and sent. Serves as context of its request. */
export class SentMessage {
  hasArrived = false;
  /** The message has not arrived, and its text is in the input field again. */
  isBack = false;

  constructor(
    readonly readers: string,
    readonly text: string,
  ) {}
}

/**
 * Unsent texts by their readers. A sent message leaves the field at once, so that the player can continue to write, and
 * returns to it if it has not arrived.
 */
export class Drafts {
  private readonly texts = new Map<string, string>();
  /** Messages that have not arrived and wait until their field is empty. */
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

  /** Called when the field is empty: puts a waiting message back. */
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
   * The confirmation may come after the text has returned to the field. The text is then removed, so that it is not
   * sent twice.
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
