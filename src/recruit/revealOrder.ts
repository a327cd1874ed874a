interface Steps {
  /** Shows an entry. Calls `arrived` when a unit's card can open, and `shown` when the entry is in its place. */
  reveal(entry: number): void;
  /** Returns false if there is no card to show. */
  openCard(entry: number): boolean;
  end(): void;
}

/**
 * Order in which the rewards of a draw appear. A new unit pauses the others until its card is closed; cards open one
 * after the other.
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
