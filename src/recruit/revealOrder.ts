interface Steps {
  /** Shows an entry; `arrived` is called when a unit's card is due, `shown` when the entry stands. */
  reveal(entry: number): void;
  /** False when there is no card to show. */
  openCard(entry: number): boolean;
  end(): void;
}

/** What was drawn appears one after the other. A new unit stops the rest until its card is closed; cards wait for each other. */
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

  /** The next entry, unless a card is open. */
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
