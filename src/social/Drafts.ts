import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';

/** A line that the player has typed and sent: the context of its request. */
export class SentLine {
  hasArrived = false;
  /** It stands in its field again. */
  isBack = false;

  constructor(
    readonly readers: string,
    readonly text: string,
  ) {}
}

/**
 * What the player has begun to write, by who would read it. What he sends leaves the field at once, so that he can go on writing, and comes
 * back into it if it has not arrived.
 */
export class Drafts {
  private readonly begun = new Map<string, string>();
  /** Lines in whose field something else stands. */
  private unsent: SentLine[] = [];

  get(readers: string): string {
    return this.begun.get(readers) ?? '';
  }

  set(readers: string, text: string): void {
    this.begun.set(readers, text);
  }

  leave(readers: string): void {
    this.begun.delete(readers);
  }

  /** The field is free: also for a line that has waited for it. */
  takeUp(readers: string): void {
    const line = this.unsent.find((one) => one.readers === readers);
    if (!line || this.get(readers)) return;
    this.unsent = this.unsent.filter((one) => one !== line);
    this.putBack(line);
  }

  comeBack(line: SentLine): void {
    if (line.hasArrived) return;
    if (this.get(line.readers)) this.unsent.push(line);
    else this.putBack(line);
  }

  /** Maybe late, when it has come back already: it must not go out twice. */
  arrived(line: SentLine): void {
    line.hasArrived = true;
    this.unsent = this.unsent.filter((one) => one !== line);
    if (line.isBack && this.get(line.readers) === line.text) {
      this.leave(line.readers);
      GameEventManager.event(GameEventType.CHAT_DRAFT_UPDATE);
    }
    this.takeUp(line.readers);
  }

  private putBack(line: SentLine): void {
    line.isBack = true;
    this.begun.set(line.readers, line.text);
    GameEventManager.event(GameEventType.CHAT_DRAFT_UPDATE);
  }

  clear(): void {
    this.begun.clear();
    this.unsent = [];
  }
}
