import { readOffers } from './innRules';

/** State of the inn, as last received. */
export class InnData {
  /** Remaining free refreshes of the heroes. */
  leftRefreshTimes = 0;
  /** Number of paid refreshes, which raises the price of the next one. */
  refreshTimes = 0;
  /** Number of paid feasts today. The VIP level sets the maximum. */
  innFeteTimes = 0;
  freeTimes = 0;
  nextFreeTime = 0;
  readonly innHero = [0, 0, 0];
  /** 1 for a locked hero. */
  readonly innHeroState = [0, 0, 0];

  /** Reads "hero:locked,…". Places that the text does not contain stay unchanged. */
  readHeroes(text: string): void {
    for (const [i, [hero, locked]] of readOffers(text).slice(0, this.innHero.length).entries()) {
      this.innHero[i] = hero;
      this.innHeroState[i] = locked;
    }
  }

  get lockedHeroes(): number[] {
    return this.innHero.filter((_hero, i) => this.innHeroState[i] === 1);
  }
}
