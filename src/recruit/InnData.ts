import { readOffers } from './innRules';

/** The player's data for the inn, as last received from the server: visiting heroes, refreshes and feasts. */
export class InnData {
  /** Number of free refreshes left. A refresh brings other heroes to the inn. */
  leftRefreshTimes = 0;
  /** Number of paid refreshes, which raises the price of the next one. */
  refreshTimes = 0;
  /** Number of paid feasts today. The VIP level sets the maximum. */
  innFeteTimes = 0;
  /** Number of feasts that are free now. */
  freeTimes = 0;
  /** Server time of the next free feast. */
  nextFreeTime = 0;
  /** Ids of the heroes in the three places of the inn; 0 until the server has sent them. */
  readonly innHero = [0, 0, 0];
  /** For each hero in `innHero`: 1 if he is locked, so that a refresh keeps him; otherwise 0. */
  readonly innHeroState = [0, 0, 0];

  /** Reads "hero:locked,…". Places that the text does not contain stay unchanged. */
  readHeroes(text: string): void {
    for (const [place, [hero, locked]] of readOffers(text).slice(0, this.innHero.length).entries()) {
      this.innHero[place] = hero;
      this.innHeroState[place] = locked;
    }
  }

  isLocked(place: number): boolean {
    return this.innHeroState[place] === 1;
  }

  get lockedHeroes(): number[] {
    return this.innHero.filter((_hero, place) => this.isLocked(place));
  }
}
