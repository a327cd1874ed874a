interface Steps {
  /**
   * Shows an entry. The implementation must call `arrived` when the large card of a unit can open, and `shown` when the
   * animation of the entry has ended.
   */
  reveal(entry: number): void;
  /** Opens the large card of a hero or troop type. Returns false if the card does not open. */
  openCard(entry: number): boolean;
  end(): void;
}

/**
 * Order in which the rewards of a draw appear. Each hero or troop type opens a large card. Further rewards wait until
 * the card is closed, and only one card is open at a time.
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

  /** Shows the next entry unless a card is open. */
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
