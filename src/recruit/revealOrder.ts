interface Steps {
  /**
   * Shows an entry. The implementation must call `introduce` when the window that introduces a unit can open, and
   * `animationEnded` when the animation of the entry has ended.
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
  private nextEntry = 0;
  private runningAnimations = 0;
  /** Heroes and troop types that have appeared and whose window has not opened yet. */
  private readonly waitingCards: number[] = [];
  private isOpen = false;
  private hasEnded = false;

  constructor(
    private readonly count: number,
    private readonly steps: Steps,
  ) {}

  get isCardOpen(): boolean {
    return this.isOpen;
  }

  /** Called at regular intervals. Shows the next entry unless the window of a hero or troop type is open. */
  tick(): void {
    if (this.isOpen || this.waitingCards.length) return;
    if (this.nextEntry < this.count) {
      this.runningAnimations++;
      this.steps.reveal(this.nextEntry++);
    } else this.endIfDone();
  }

  /** Opens the window that introduces a hero or troop type, as soon as no other such window is open. */
  introduce(entry: number): void {
    this.waitingCards.push(entry);
    this.openNextCard();
  }

  animationEnded(): void {
    this.runningAnimations--;
    this.endIfDone();
  }

  cardClosed(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.openNextCard();
  }

  /** Opens the window of the next unit. A window that does not open is skipped. */
  private openNextCard(): void {
    while (!this.isOpen && this.waitingCards.length) this.isOpen = this.steps.openCard(this.waitingCards.shift()!);
    this.endIfDone();
  }

  private endIfDone(): void {
    const areAllRevealed = this.nextEntry >= this.count && !this.runningAnimations;
    const areAllCardsClosed = !this.isOpen && !this.waitingCards.length;
    if (this.hasEnded || !areAllRevealed || !areAllCardsClosed) return;
    this.hasEnded = true;
    this.steps.end();
  }
}
