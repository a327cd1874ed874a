interface Steps {
  /**
   * Shows an entry. The implementation must call `arrived` when the window that introduces a unit can open, and `shown`
   * when the animation of the entry has ended.
   */
  reveal(entry: number): void;
  /** Opens the window that introduces a hero or troop type. Returns false if it does not open. */
  openCard(entry: number): boolean;
  end(): void;
}

/**
 * Order in which the rewards of a draw appear. Each hero or troop type opens a window (`openCard`). Further rewards
 * wait until it is closed, and only one such window is open at a time.
 */
export class RevealOrder {
  private next = 0;
  private moving = 0;
  private readonly cards: number[] = [];
  private isOpen = false;
  private ended = false;

  constructor(
    private readonly count: number,
    private readonly steps: Steps,
  ) {}

  get hasCard(): boolean {
    return this.isOpen;
  }

  /** Shows the next entry unless the window of a hero or troop type is open. */
  tick(): void {
    if (this.isOpen || this.cards.length) return;
    if (this.next < this.count) {
      this.moving++;
      this.steps.reveal(this.next++);
    } else this.check();
  }

  arrived(entry: number): void {
    this.cards.push(entry);
    this.openNext();
  }

  shown(): void {
    this.moving--;
    this.check();
  }

  cardClosed(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.openNext();
  }

  private openNext(): void {
    while (!this.isOpen && this.cards.length) this.isOpen = this.steps.openCard(this.cards.shift()!);
    this.check();
  }

  private check(): void {
    if (this.ended || this.next < this.count || this.moving || this.isOpen || this.cards.length) return;
    this.ended = true;
    this.steps.end();
  }
}
