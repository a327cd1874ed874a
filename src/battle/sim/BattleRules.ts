import { BattleClock } from './BattleClock';
import { BattleConfig } from './BattleConfig';
import { BattleTemplate } from './BattleTemplate';
import type { TableRow } from './types';

const { FORMATION, BATTLEMAP } = BattleTemplate.TABLES;

/** Id of the `FORMATION` row with the rules for test battles and the tutorial, which have no battle type. */
const SANDBOX_FORMATION = 999;

/** The rules of a battle's type, and its map. Both are read from rows of tables when the battle is set up. */
export class BattleRules extends BattleClock {
  /** `BattleType` of the battle. */
  type = 0;
  /** Id of the map's row. Some types of battles have a map of their own. */
  mapId = 0;

  // Rules of the battle type, from its row in the table `FORMATION`
  // When the player may skip the battle
  /** "1" if he may do so at once. Both have the same meaning. */
  skipA = '0';
  skipD = '0';
  /** "1" if he may do so after 30 seconds. */
  skipB = '0';
  /** VIP level from which he may do so; "0" for none. */
  skipF = '0';
  /** "1" if a privilege allows it. */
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
    // The clock
    this.totaltime = Number(row.totaltime);
    this.time = 1000 * this.totaltime;
    this.loopmax = Math.round(this.time / BattleConfig.BATTLE_LOOP_TIME);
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
