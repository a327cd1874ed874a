import { readOffers } from './innRules';

/** The player's data for the inn, as last received from the server: visiting heroes, refreshes and feasts. */
export class InnData {
  /** Number of free refreshes left. A refresh brings other heroes to the inn. */
  leftRefreshTimes = 0;
  /** Number of paid refreshes, which raises the price of the next one. */
  refreshTimes = 0;
  /** Number of paid feasts today. The VIP level sets the maximum. */
  innFeteTimes = 0;
  freeTimes = 0;
  nextFreeTime = 0;
  readonly innHero = [0, 0, 0];
  /** For each hero in `innHero`: 1 if he is locked, so that a refresh keeps him; otherwise 0. */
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
