import { BattleConfig } from './BattleConfig';
import { BattleTemplate } from './BattleTemplate';
import type { TableRow } from './types';

const { BATTLE_LOOP_TIME, BEGIN_RUSH_TIME, FRAME_REFRESH_HIGH, FRAME_REFRESH_MID, FRAME_REFRESH_LOW } = BattleConfig;
const { FORMATION, BATTLEMAP } = BattleTemplate.TABLES;

/** Id of the `FORMATION` row with the rules for test battles and the tutorial, which have no battle type. */
const SANDBOX_FORMATION = 999;

/** A battle uses only this many of its random numbers, then starts again with the first one. */
const RANDOM_NUMBERS_IN_USE = 50;

/**
 * What a battle has besides its units: the rules of its type, its map, its clock, and its random numbers. The rules and
 * the map are rows of tables.
 */
export class BattleRules {
  /** `BattleType` of the battle. */
  type = 0;
  /** Id of the map's row. Some types of battles have a map of their own. */
  mapId = 0;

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

  // Rules of the battle type, from its row in the table `FORMATION`
  /** When the player may skip the battle, see `readSkipRules`. */
  skipA = '0';
  skipB = '0';
  skipD = '0';
  skipF = '0';
  skipG = '0';
  title: string | number = '';
  /** The battle always ends with 3 stars if this is 1. */
  diswin = 0;
  /** Factor for all healing. Some types of battles have less: with 0.8, a unit gets 80 percent of each heal. */
  hpAddCoef = 1;
  /** Whether the next battle is offered after a victory: 0 is no, 2 means that it begins by itself. */
  next = 0;
  /** The tabs of troops and beasts in the statistics must first be unlocked if this is 0. */
  lvcontrol = 0;
  /** Seconds until the player may leave the battle. */
  escape = 0;

  // Values of the map, from its row in the table `BATTLEMAP`
  mapWidth = 0;
  mapHeight = 0;
  /** Start positions of the places, and the soldiers' distances from them. */
  heroPos: number[][] = [];
  soldierTeamPos: number[] = [0, 0];
  /** Distances of the followers from their main soldier. */
  soldierPos: number[][] = [];
  /** The places that the units at each place attack first, and those that the followers attack first. */
  priorityTarget: number[][] = [];
  armyPriorityTarget: number[] = [];
  /** Where mounts begin to charge, and how far they run; where the war drums stand. */
  mountPos: string[] = [];
  mountOffset: number[] = [0, 0];
  zhanguPos: number[][] = [];
  audio: string | number = '';
  /** Whether the screen shows the map in its full size. */
  displayHd = true;

  /** Reads the rules of the battle type from its table row, such as its duration and its speed. */
  protected readFormation(): void {
    const row = BattleTemplate.getTemplateById(FORMATION, this.type || SANDBOX_FORMATION);
    if (!row) return;
    const { map, win: alwaysThreeStars, next: offersNextBattle, escape: secondsUntilEscape } = row;
    this.readSkipRules(String(row.skip));
    this.title = row.title;
    this.speedup = Number(row.speedup) || 1;
    this.diswin = Number(alwaysThreeStars);
    this.hpAddCoef = healingFactorOf(row);
    const hasOwnMap = Number(map) !== -1;
    if (hasOwnMap) this.mapId = Number(map);
    this.next = Number(offersNextBattle);
    this.lvcontrol = Number(row.lvcontrol);
    this.escape = Number(secondsUntilEscape);
    this.totaltime = Number(row.totaltime);
    this.time = 1000 * this.totaltime;
    this.loopmax = Math.round(this.time / BATTLE_LOOP_TIME);
  }

  /** Reads when the player may skip the battle, from a text with one digit for each rule, such as "10100031". */
  protected readSkipRules(digits: string): void {
    const [, atOnce = '0', after30Seconds = '0', , alsoAtOnce = '0', , vipLevel = '0', withPrivilege = '0'] = digits;
    this.skipA = atOnce;
    this.skipB = after30Seconds;
    this.skipD = alsoAtOnce;
    this.skipF = vipLevel;
    this.skipG = withPrivilege;
  }

  /** Reads the size of the map, the start positions on it, and which enemies the units at each place attack first. */
  protected readMap(): void {
    const row = BattleTemplate.getTemplateById(BATTLEMAP, this.mapId);
    if (!row) return;
    const scale = this.displayHd ? 1 : 0.5;
    [this.mapWidth, this.mapHeight] = numbers(row.size).map((extent) => extent * scale);
    this.heroPos = points(row.heropos);
    this.soldierPos = points(row.armypos);
    this.priorityTarget = points(row.priority);
    this.armyPriorityTarget = numbers(row.armypriority);
    this.soldierTeamPos = numbers(row.amyteampos);
    this.mountPos = String(row.horsepos).split('|');
    this.mountOffset = numbers(row.horseOffset);
    this.zhanguPos = points(row.zhangupos);
    this.audio = row.audio;
  }

  // Time and random numbers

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

const points = (text: unknown): number[][] =>
  String(text ?? '')
    .split('|')
    .map((point) => point.split(',').map(Number));
const numbers = (text: unknown): number[] =>
  String(text ?? '')
    .split(',')
    .map(Number);

/** Reads the factor for all healing (`hpAddCoef`) from the row of a battle type. */
function healingFactorOf({ limitprop }: TableRow<'Formation'>): number {
  const isLimited = limitprop !== undefined && limitprop !== '';
  return isLimited ? Number(String(limitprop).split(',')[0]) : 1;
}
