import { readOffers } from './innRules';

/** The inn as the server last told it. */
export class InnData {
  /** Free changes of the company that are left, and how many were paid for. */
  leftRefreshTimes = 0;
  refreshTimes = 0;
  /** Feasts that count against what the VIP level allows. */
  innFeteTimes = 0;
  freeTimes = 0;
  nextFreeTime = 0;
  readonly innHero = [0, 0, 0];
  /** 1 for a locked one. */
  readonly innHeroState = [0, 0, 0];

  /** Reads "hero:locked,…". Places that it does not name stay as they are. */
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
