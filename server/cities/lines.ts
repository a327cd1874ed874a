import { GRIDS, inOrder, nextGridOf, Party } from '../../src/citywar/war/lineRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { type Fighter, type Recruit, groupText, isGuard, decideDuel, freshCondition } from './Fighter';

// The battlefield in front of a city. Groups of both sides enter on three lines, walk towards each other and fight one
// against one.

export const BATTLE_LINES = [0, 1, 2] as const;

interface News {
  ProtoCityWar_CityWarBroadGroupAddReq: 'ProtoCityWar.CityWarBroadGroupAddResp';
  ProtoCityWar_CityWarBroadBattleShowReq: 'ProtoCityWar.CityWarBroadBattleShowResp';
  ProtoCityWar_CityWarBroadBattleResultReq: 'ProtoCityWar.CityWarBroadBattleResultResp';
  ProtoCityWar_CityWarBroadRemoveGroupReq: 'ProtoCityWar.CityWarBroadRemoveGroupResp';
}
type SendNews = <N extends keyof News>(name: N, news: Init<Messages[News[N]]>) => void;

interface Duel {
  winner: Fighter;
  loser: Fighter;
  /** When the loser is removed, in server seconds. */
  ends: number;
}

const DUEL_SECONDS = 3;
/** First grid on which guards stand. A grid is a place on a battle line; the attackers enter on grid 1. */
const FIRST_GUARD_GRID = 8;
/** Value of `atGrid` for a group that waits to enter a line. */
const NOT_ON_LINE = 0;

/**
 * The battlefield in front of one city. `join` adds a group, which waits to enter a line. `step` runs one second: groups
 * walk, waiting ones enter, and those that have met begin a duel. A duel is decided at its start. After some seconds,
 * `endDuel` removes the loser and calls `onDuelEnd`.
 */
export class Lines {
  /** Groups on the lines, and those that wait to enter theirs, the longest waiting first. */
  readonly field: Fighter[] = [];
  readonly waiting: Fighter[] = [];
  /** The side that moves first on each line: the side that won the last duel there. */
  readonly movesFirst: Party[] = BATTLE_LINES.map(() => Party.ATTACK);
  /** Number of groups that the attackers and the defenders have lost, by `Party`. */
  readonly lost = [0, 0];
  private duels: Duel[] = [];

  constructor(
    private readonly send: SendNews,
    /** Called at the end of a duel. Returns the winner's reward. */
    private readonly onDuelEnd: (loser: Fighter, winner: Fighter) => string,
    /** Factor by which skills change a group's strength. */
    private readonly strengthFactor: (fighter: Fighter) => number = () => 1,
  ) {}

  /** Adds a group. It waits to enter the line on which its side has the fewest groups. */
  join({ tired: fatigue, worn: earlierCondition, ...recruit }: Recruit): Fighter {
    // A duel between two groups without strength could not be decided.
    const power = Math.max(1, recruit.power || 0);
    const condition = earlierCondition ?? freshCondition(power, fatigue);
    const isOfPlayer = recruit.player > 0;
    const sameSide = this.fightersOf(recruit.party);
    const countOn = (line: number) => sameSide.filter(({ atLine }) => atLine === line).length;
    const emptiestLine = BATTLE_LINES.reduce<number>((best, line) => (countOn(line) < countOn(best) ? line : best), 0);
    const fighter = {
      ...recruit,
      power,
      type: Number(isOfPlayer),
      ...condition,
      atLine: emptiestLine,
      atGrid: NOT_ON_LINE,
      nextGrid: 0,
      fights: false,
    };
    this.waiting.push(fighter);
    return fighter;
  }

  /** Runs one second of the battle: groups walk by one grid, new ones enter, and those that have met begin to fight. */
  step(now: number): void {
    this.endDuels(now);
    for (const line of BATTLE_LINES) {
      const walking = this.field.filter(({ atLine, fights }) => atLine === line && !fights);
      for (const fighter of inOrder(walking, this.movesFirst[line] === Party.ATTACK))
        fighter.atGrid = nextGridOf(fighter, this.field);
    }
    // Guards for whom there was no room may find a free grid now.
    this.postGuards();
    for (const line of BATTLE_LINES) {
      // Attackers enter at one end of the line, defenders at the other.
      this.reinforce(line, Party.ATTACK, 1);
      this.reinforce(line, Party.DEFENCE, GRIDS);
      this.startDuel(line, now);
    }
    // Attackers who have won their line join another one.
    this.helpOtherLines();
  }

  /** Puts waiting guards on free grids (positions on a line). Guards stand on the battlefield even before an attack. */
  postGuards(): void {
    for (const line of BATTLE_LINES) {
      let next = this.nextWaiting(line, Party.DEFENCE);
      while (next && isGuard(next)) {
        const grid = this.freePost(line);
        if (!grid) break;
        this.enter(next, grid);
        next = this.nextWaiting(line, Party.DEFENCE);
      }
    }
  }

  /** The first free grid for a guard, behind the foremost attacker; 0 if there is none. */
  private freePost(line: number): number {
    const foremostAttacker = Math.max(0, ...this.fightersOn(line, Party.ATTACK).map(({ atGrid }) => atGrid));
    const firstGrid = Math.max(FIRST_GUARD_GRID, foremostAttacker + 1);
    for (let grid = firstGrid; grid <= GRIDS; grid++) if (this.isFree(line, grid)) return grid;
    return 0;
  }

  /** Lets the next waiting group of a side enter the line on `grid`, if no other group is there. */
  private reinforce(line: number, party: Party, grid: number): void {
    const next = this.nextWaiting(line, party);
    // Guards do not walk onto a line like other groups: `postGuards` places them.
    if (next && !isGuard(next) && this.isFree(line, grid)) this.enter(next, grid);
  }

  private enter(fighter: Fighter, grid: number): void {
    removeFrom(this.waiting, fighter);
    fighter.atGrid = grid;
    this.field.push(fighter);
    this.send('ProtoCityWar_CityWarBroadGroupAddReq', { groupInfo: groupText(fighter) });
  }

  /** Starts and decides a duel if the foremost groups of both sides on a line have met. */
  private startDuel(line: number, now: number): void {
    const attacker = this.foremost(line, Party.ATTACK);
    const defender = this.foremost(line, Party.DEFENCE);
    const haveMet = attacker && defender && defender.atGrid - attacker.atGrid <= 1;
    if (!haveMet || attacker.fights) return;
    const { winner, loser } = decideDuel(attacker, defender, this.strengthFactor);
    attacker.fights = defender.fights = true;
    this.duels.push({ winner, loser, ends: now + DUEL_SECONDS });
    this.send('ProtoCityWar_CityWarBroadBattleShowReq', {
      line,
      battleIds: `${attacker.uid},${defender.uid}`,
      positionInfo: `${attacker.atGrid},${defender.atGrid}`,
      atkHp: BigInt(Math.ceil(attacker.left)),
      defHp: BigInt(Math.ceil(defender.left)),
      showSec: DUEL_SECONDS,
      kills: winner.kills,
    });
  }

  /** The group of a side that has advanced furthest on a line. */
  private foremost(line: number, party: Party): Fighter | undefined {
    return inOrder(this.fightersOn(line, party), party === Party.ATTACK)[0];
  }

  /** Ends the duels whose time is over; without `now`, ends all duels. */
  endDuels(now = Infinity): void {
    for (const duel of this.duels.filter(({ ends }) => ends <= now)) this.endDuel(duel);
  }

  /** Ends a duel, which was decided at its start: removes the loser and sends the result. */
  private endDuel(duel: Duel): void {
    const { winner, loser } = duel;
    removeFrom(this.duels, duel);
    removeFrom(this.field, loser);
    winner.fights = false;
    // The next groups to move on this line are those of the winner's side.
    this.movesFirst[winner.atLine] = winner.party;
    this.lost[loser.party]++;
    const rewardStr = this.onDuelEnd(loser, winner);
    this.send('ProtoCityWar_CityWarBroadBattleResultReq', {
      winGroupUid: winner.uid,
      loseGroupUid: loser.uid,
      rewardStr,
    });
  }

  /** Moves attackers from lines without defenders to a line that still has some. */
  private helpOtherLines(): void {
    const isDefended = (line: number) => this.fightersOf(Party.DEFENCE).some(({ atLine }) => atLine === line);
    const defendedLine = BATTLE_LINES.find(isDefended);
    if (defendedLine === undefined) return;
    for (const wonLine of BATTLE_LINES.filter((line) => !isDefended(line)))
      for (const fighter of this.fightersOf(Party.ATTACK).filter(({ atLine }) => atLine === wonLine))
        this.sendToWaiting(fighter, defendedLine);
  }

  /** Removes a group. Its current duel is already decided, so it ends at once for both groups. */
  leave(fighter: Fighter): void {
    removeFrom(this.waiting, fighter);
    const duel = this.duels.find(({ winner, loser }) => winner === fighter || loser === fighter);
    if (duel) this.endDuel(duel);
    // False also for the loser of that duel: `endDuel` has removed it, and clients know the result.
    const wasOnField = removeFrom(this.field, fighter);
    if (wasOnField) this.send('ProtoCityWar_CityWarBroadRemoveGroupReq', { groupUid: fighter.uid });
  }

  /**
   * Takes all groups off the battlefield, and puts the guards back on it. All other groups re-enter when the battle
   * resumes.
   */
  withdrawAll(): void {
    this.endDuels();
    for (const fighter of [...this.field]) this.sendToWaiting(fighter);
    this.postGuards();
  }

  /** Takes a group off the battlefield. It waits to enter the same line again, or another one. */
  private sendToWaiting(fighter: Fighter, atLine = fighter.atLine): void {
    this.leave(fighter);
    Object.assign(fighter, { atLine, atGrid: NOT_ON_LINE });
    this.waiting.push(fighter);
  }

  get fighters(): Fighter[] {
    return [...this.field, ...this.waiting];
  }

  fightersOf(party: Party): Fighter[] {
    return this.fighters.filter((one) => one.party === party);
  }

  private fightersOn(line: number, party: Party): Fighter[] {
    return this.field.filter((one) => one.atLine === line && one.party === party);
  }

  private nextWaiting(line: number, party: Party): Fighter | undefined {
    return this.waiting.find((one) => one.atLine === line && one.party === party);
  }

  private isFree(line: number, grid: number): boolean {
    return !this.field.some(({ atLine, atGrid }) => atLine === line && atGrid === grid);
  }
}

/** Removes an entry from a list. Returns whether the list had it. */
function removeFrom<T>(list: T[], item: T): boolean {
  const at = list.indexOf(item);
  if (at >= 0) list.splice(at, 1);
  return at >= 0;
}
