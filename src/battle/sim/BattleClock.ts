import { BattleConfig } from './BattleConfig';

const { BATTLE_LOOP_TIME, BEGIN_RUSH_TIME, FRAME_REFRESH_HIGH, FRAME_REFRESH_MID, FRAME_REFRESH_LOW } = BattleConfig;

/** A battle uses only this many of its random numbers, then starts again with the first one. */
const RANDOM_NUMBERS_IN_USE = 50;

/**
 * What moves on while a battle runs: its clock, and its place in the random numbers. One step is 20 ms of battle time,
 * which can pass faster than real time.
 */
export class BattleClock {
  // Clock
  /** Steps of 20 ms battle time that have passed, and the most that the battle can last. */
  loopcount = -1;
  loopmax = 0;
  /** Ms until the time is over, and the seconds that there were at the beginning. */
  time = 0;
  totaltime = 0;
  /** Ms left of the opening, in which the units run towards each other; -1 when the opening has ended. */
  rushtime = BEGIN_RUSH_TIME;
  /** Steps that pass at once. */
  speedup = 1;
  /** Steps until the next update of each kind, see `frameLoop`. */
  freq_high = FRAME_REFRESH_HIGH;
  freq_mid = FRAME_REFRESH_MID;
  freq_low = FRAME_REFRESH_LOW;
  /** The updates that are due in the current step. */
  readonly ticks = { high: false, mid: false, low: false };

  // Random numbers
  /** The random numbers (0 to 9999) of the setup, and the place of the next one. */
  rands: readonly number[] = [];
  randkey = 0;
  /**
   * While true, `getRamdon` returns the next random number without using it up. Set for attacks that are only shown and
   * must not change the battle.
   */
  onlyPeekRandom = false;

  /**
   * Advances the battle's clock. Returns which updates are due: `high` in every step, `mid` every 100 ms and `low`
   * every second of battle time.
   */
  frameLoop(steps: number): { readonly high: boolean; readonly mid: boolean; readonly low: boolean } {
    const { ticks } = this;
    // `freq_high`, `freq_mid` and `freq_low` are the steps that are left until the next update of each kind.
    ticks.high = this.freq_high <= steps;
    ticks.mid = this.freq_mid <= steps;
    ticks.low = this.freq_low <= steps;
    this.freq_high = ticks.high ? FRAME_REFRESH_HIGH : this.freq_high - steps;
    this.freq_mid = ticks.mid ? FRAME_REFRESH_MID : this.freq_mid - steps;
    this.freq_low = ticks.low ? FRAME_REFRESH_LOW : this.freq_low - steps;
    const elapsed = BATTLE_LOOP_TIME * steps;
    this.time = Math.max(0, this.time - elapsed);
    if (this.rushtime > 0) this.rushtime = Math.max(0, this.rushtime - elapsed);
    this.loopcount += steps;
    return ticks;
  }

  /**
   * Returns the next of the random numbers (0 to 9999) that the setup contains, so that every run gets the same ones.
   */
  getRamdon(): number {
    if (this.randkey >= RANDOM_NUMBERS_IN_USE) this.randkey %= RANDOM_NUMBERS_IN_USE;
    const random = this.rands.length > 0 ? this.rands[this.randkey % this.rands.length] : 0;
    if (!this.onlyPeekRandom) this.randkey += 1;
    return random;
  }

  timePass(): number {
    return this.totaltime - Math.ceil(this.time / 1000);
  }

  secTime(): number {
    return Math.floor(this.time / 1000);
  }
}
