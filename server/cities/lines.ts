import {
  GRIDS,
  inOrder,
  killsBeforeFatigue,
  nextGridOf,
  Party,
  type Standing,
  tired,
  weakness,
} from '../../src/citywar/war/lineRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';

// The battlefield in front of a city. Groups of both sides enter on three lines, walk towards each other and fight one
// against one.

export const BATTLE_LINES = [0, 1, 2] as const;
const DUEL_SECONDS = 3;
/** Lowest grid on which guards are posted. */
const FIRST_POST = 7;
/** Fatigue code of a fresh group, which tires after three kills; see `killsBeforeFatigue`. */
const FRESH = 3000;
/** Share of the winner's strength that a duel against an equal opponent costs. */
const COST = 0.5;

/** Condition of a group after its fights in front of a city. */
export interface Worn {
  /** Remaining strength. */
  left: number;
  kills: number;
  /** Fatigue code; see `killsBeforeFatigue` and `fatigueOf`. */
  cz: number;
}

export interface Fighter extends Standing, Worn {
  uid: number;
  name: string;
  /** Ids that decide how the group looks: "leader:hero:troop". */
  look: string;
  legion: number;
  /** Uid of the player; 0 for guards and NPC armies. */
  player: number;
  frame: number;
  /** The player's post in a city and his officer rank. */
  title?: [post: number, rank: number, ...unknown[]] | null;
  /** Strength when the group arrived. */
  power: number;
  fights: boolean;
}

export type Recruit = Pick<Fighter, 'uid' | 'name' | 'look' | 'legion' | 'player' | 'frame' | 'power' | 'party'> & {
  title?: Fighter['title'];
  /** Fatigue in percent from fights for other cities. */
  tired?: number;
  /** Condition from an earlier stay in this war. */
  worn?: Worn;
};

interface News {
  ProtoCityWar_CityWarBroadGroupAddReq: 'ProtoCityWar.CityWarBroadGroupAddResp';
  ProtoCityWar_CityWarBroadBattleShowReq: 'ProtoCityWar.CityWarBroadBattleShowResp';
  ProtoCityWar_CityWarBroadBattleResultReq: 'ProtoCityWar.CityWarBroadBattleResultResp';
  ProtoCityWar_CityWarBroadRemoveGroupReq: 'ProtoCityWar.CityWarBroadRemoveGroupResp';
}
export type Tell = <N extends keyof News>(name: N, news: Init<Messages[News[N]]>) => void;

interface Duel {
  winner: Fighter;
  loser: Fighter;
  ends: number;
}

/** The group in the text form that clients read. */
export const groupText = (one: Fighter): string =>
  [
    one.uid,
    one.look,
    one.name.replaceAll(',', ' '),
    Math.ceil(one.power),
    Math.ceil(one.left),
    one.atLine,
    one.atGrid,
    Number(one.fights),
    one.party,
    one.type,
    one.legion,
    one.kills,
    one.player,
    one.cz,
    one.frame,
    0,
    '',
    ...(one.title ?? [0, 0]).slice(0, 2),
  ].join(',');

export class Lines {
  readonly field: Fighter[] = [];
  readonly waiting: Fighter[] = [];
  /** The side that moves first on each line: the side that won the last duel there. */
  readonly first: Party[] = BATTLE_LINES.map(() => Party.ATTACK);
  /** Number of groups that each side has lost, by `Party`. */
  readonly lost = [0, 0];
  private duels: Duel[] = [];

  constructor(
    private readonly tell: Tell,
    /** Called at the end of a duel. Returns the winner's reward. */
    private readonly fell: (loser: Fighter, winner: Fighter) => string,
    /** Factor by which skills change a group's strength. */
    private readonly zeal: (fighter: Fighter) => number = () => 1,
  ) {}

  get all(): Fighter[] {
    return [...this.field, ...this.waiting];
  }

  of(party: Party): Fighter[] {
    return this.all.filter((one) => one.party === party);
  }

  /** Adds a group. It waits to enter the line on which its side has the fewest groups. */
  join({ tired = 0, worn, ...recruit }: Recruit): Fighter {
    const own = this.of(recruit.party);
    const count = (line: number) => own.filter(({ atLine }) => atLine === line).length;
    const atLine = BATTLE_LINES.reduce<number>((best, line) => (count(line) < count(best) ? line : best), 0);
    // A duel between two groups without strength could not be decided.
    const power = Math.max(1, recruit.power || 0);
    const fighter = {
      ...recruit,
      power,
      type: Number(recruit.player > 0),
      ...(worn ?? { left: power, kills: 0, cz: FRESH + tired }),
      ...{ atLine, atGrid: 0, nextGrid: 0, fights: false },
    };
    this.waiting.push(fighter);
    return fighter;
  }

  /** Removes a group. Its current duel is already decided, so it ends at once for both groups. */
  leave(fighter: Fighter): void {
    drop(this.waiting, fighter);
    const duel = this.duels.find(({ winner, loser }) => winner === fighter || loser === fighter);
    if (duel) this.end(duel);
    if (!drop(this.field, fighter)) return;
    this.tell('ProtoCityWar_CityWarBroadRemoveGroupReq', { groupUid: fighter.uid });
  }

  /** Takes all groups off the battlefield, and posts the guards again. The others re-enter when the battle resumes. */
  fallBack(): void {
    this.decide();
    for (const fighter of [...this.field]) this.wait(fighter);
    this.post();
  }

  private wait(fighter: Fighter, atLine = fighter.atLine): void {
    this.leave(fighter);
    Object.assign(fighter, { atLine, atGrid: 0 });
    this.waiting.push(fighter);
  }

  /** Puts waiting guards at their posts, also before an attack. */
  post(): void {
    for (const line of BATTLE_LINES) {
      let guard: Fighter | undefined;
      while ((guard = this.nextOf(line, Party.DEFENCE)) && !guard.type) {
        const grid = this.freePost(line);
        if (!grid) break;
        this.enter(guard, grid);
      }
    }
  }

  /** Runs one second of the battle. */
  step(now: number): void {
    this.decide(now);
    for (const line of BATTLE_LINES) {
      const order = inOrder(
        this.field.filter(({ atLine, fights }) => atLine === line && !fights),
        this.first[line] === Party.ATTACK,
      );
      for (const one of order) one.atGrid = nextGridOf(one, this.field);
    }
    this.post();
    for (const line of BATTLE_LINES) {
      this.reinforce(line, Party.ATTACK, 1);
      this.reinforce(line, Party.DEFENCE, GRIDS);
      this.meet(line, now);
    }
    this.help();
  }

  private on(line: number, party: Party): Fighter[] {
    return this.field.filter((one) => one.atLine === line && one.party === party);
  }

  private nextOf(line: number, party: Party): Fighter | undefined {
    return this.waiting.find((one) => one.atLine === line && one.party === party);
  }

  /** The first free grid for a guard, behind the foremost attacker; 0 if there is none. */
  private freePost(line: number): number {
    const reached = Math.max(0, ...this.on(line, Party.ATTACK).map(({ atGrid }) => atGrid));
    for (let grid = Math.max(FIRST_POST, reached + 1); grid <= GRIDS; grid++)
      if (!this.field.some(({ atLine, atGrid }) => atLine === line && atGrid === grid)) return grid;
    return 0;
  }

  private reinforce(line: number, party: Party, grid: number): void {
    const next = this.nextOf(line, party);
    // Guards enter only at their posts.
    const mayGo = next && (next.type || party === Party.ATTACK);
    if (mayGo && !this.field.some(({ atLine, atGrid }) => atLine === line && atGrid === grid)) this.enter(next, grid);
  }

  private enter(fighter: Fighter, grid: number): void {
    drop(this.waiting, fighter);
    fighter.atGrid = grid;
    this.field.push(fighter);
    this.tell('ProtoCityWar_CityWarBroadGroupAddReq', { groupInfo: groupText(fighter) });
  }

  /** Starts and decides a duel if the foremost groups of both sides on a line have met. */
  private meet(line: number, now: number): void {
    const [attacker] = inOrder(this.on(line, Party.ATTACK), true);
    const [defender] = inOrder(this.on(line, Party.DEFENCE), true);
    if (!attacker || !defender || attacker.fights || defender.atGrid - attacker.atGrid > 1) return;
    const [attack, defence] = [attacker, defender].map(
      (one) => one.left * (1 - weakness(one.kills, one.cz) / 100) * this.zeal(one),
    );
    const luck = Math.random() * (attack ** 2 + defence ** 2);
    const [winner, loser] = luck < attack ** 2 ? [attacker, defender] : [defender, attacker];
    winner.left = Math.max(1, winner.left * (1 - COST * Math.min(1, loser.left / winner.left)));
    loser.left = 0;
    winner.kills++;
    if (winner.kills > killsBeforeFatigue(winner.cz)) winner.cz = tired(winner.cz);
    attacker.fights = defender.fights = true;
    this.duels.push({ winner, loser, ends: now + DUEL_SECONDS });
    this.tell('ProtoCityWar_CityWarBroadBattleShowReq', {
      line,
      battleIds: `${attacker.uid},${defender.uid}`,
      positionInfo: `${attacker.atGrid},${defender.atGrid}`,
      atkHp: BigInt(Math.ceil(attacker.left)),
      defHp: BigInt(Math.ceil(defender.left)),
      showSec: DUEL_SECONDS,
      kills: winner.kills,
    });
  }

  /** Ends the duels whose time is over, or all of them. */
  decide(now = Infinity): void {
    for (const duel of this.duels.filter(({ ends }) => ends <= now)) this.end(duel);
  }

  private end(duel: Duel): void {
    const { winner, loser } = duel;
    drop(this.duels, duel);
    drop(this.field, loser);
    winner.fights = false;
    this.first[winner.atLine] = winner.party;
    this.lost[loser.party]++;
    const rewardStr = this.fell(loser, winner);
    this.tell('ProtoCityWar_CityWarBroadBattleResultReq', {
      winGroupUid: winner.uid,
      loseGroupUid: loser.uid,
      rewardStr,
    });
  }

  /** Moves attackers from lines without defenders to a line that still has some. */
  private help(): void {
    const held = (line: number) => this.of(Party.DEFENCE).some(({ atLine }) => atLine === line);
    const goal = BATTLE_LINES.find(held);
    if (goal === undefined) return;
    for (const line of BATTLE_LINES.filter((one) => !held(one)))
      for (const fighter of this.of(Party.ATTACK).filter(({ atLine }) => atLine === line)) this.wait(fighter, goal);
  }
}

function drop<T>(list: T[], item: T): boolean {
  const at = list.indexOf(item);
  if (at >= 0) list.splice(at, 1);
  return at >= 0;
}
