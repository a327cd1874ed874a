import { Party, type Standing, killsBeforeFatigue, tired, weakness } from '../../src/citywar/war/lineRules';

// A troop group on the battlefield in front of a city, and its duels.

/** Condition of a group after its fights in front of a city. */
export interface Condition {
  /** Remaining strength. */
  left: number;
  kills: number;
  /** 1000 times the number of kills before the group begins to tire, plus its fatigue in percent. */
  cz: number;
}

export interface Fighter extends Standing, Condition {
  uid: number;
  name: string;
  /** Ids that decide how the group looks: "leader:hero:troop". */
  look: string;
  legion: number;
  /** Uid of the player; 0 for guards and NPC armies. */
  player: number;
  frame: number;
  /** The player's office in a city, as the id of the post, and his officer rank. */
  title?: [post: number, rank: number, ...unknown[]] | null;
  /** Level of the player. */
  level?: number;
  /** Heroes of a player's group as "id_level_0_star_quality|…". */
  team?: string;
  /** Strength when the group arrived. */
  power: number;
  fights: boolean;
}

export type Recruit = Pick<Fighter, 'uid' | 'name' | 'look' | 'legion' | 'player' | 'frame' | 'power' | 'party'> &
  Partial<Pick<Fighter, 'title' | 'level' | 'team'>> & {
    /** Fatigue in percent that the group brings from fights for other cities. */
    tired?: number;
    /**
     * Strength, kills and fatigue of a group that was called back from this war earlier, or was in it before a restart.
     */
    worn?: Condition;
  };

/** The group in the text form that clients read. */
export const groupText = (fighter: Fighter): string => {
  const [post, rank] = fighter.title ?? [0, 0];
  return [
    fighter.uid,
    fighter.look,
    fighter.name.replaceAll(',', ' '),
    Math.ceil(fighter.power),
    Math.ceil(fighter.left),
    fighter.atLine,
    fighter.atGrid,
    Number(fighter.fights),
    fighter.party,
    fighter.type,
    fighter.legion,
    fighter.kills,
    fighter.player,
    fighter.cz,
    fighter.frame,
    // The name is not hidden, and the player has no VIP badge.
    0,
    '',
    post,
    rank,
    fighter.level ?? 0,
    fighter.team ?? '',
  ].join(',');
};

/** Whether the group is one of the city's own guards. They stand still and wait for the attackers. */
export const isGuard = ({ type, party }: Fighter): boolean => !type && party === Party.DEFENCE;

// How a duel between two groups ends, and what it costs the winner

/** `cz` of a fresh group: it makes three kills before it begins to tire, and its fatigue is 0 percent. */
const FRESH_FATIGUE_CODE = 3000;

/** Condition of a group that has not fought in this war yet. `fatigue`: what it brings from other wars, in percent. */
export const freshCondition = (power: number, fatigue = 0): Condition => ({
  left: power,
  kills: 0,
  cz: FRESH_FATIGUE_CODE + fatigue,
});

/** Share of the winner's strength that a duel against an equal opponent costs. */
const LOSS_AGAINST_EQUAL = 0.5;

/**
 * Decides a duel. The loser is left without strength. The winner loses some, and after some victories he becomes tired
 * (`cz`). `strengthFactor`: how the skills of his legion change a group's strength.
 */
export function decideDuel(
  attacker: Fighter,
  defender: Fighter,
  strengthFactor: (fighter: Fighter) => number,
): { winner: Fighter; loser: Fighter } {
  const strengthOf = (fighter: Fighter) =>
    fighter.left * (1 - weakness(fighter.kills, fighter.cz) / 100) * strengthFactor(fighter);
  // Twice the strength means four times the chance.
  const attackChance = strengthOf(attacker) ** 2;
  const defenceChance = strengthOf(defender) ** 2;
  const hasAttackerWon = Math.random() * (attackChance + defenceChance) < attackChance;
  const [winner, loser] = hasAttackerWon ? [attacker, defender] : [defender, attacker];

  const relativeStrength = Math.min(1, loser.left / winner.left);
  winner.left = Math.max(1, winner.left * (1 - LOSS_AGAINST_EQUAL * relativeStrength));
  winner.kills++;
  if (winner.kills > killsBeforeFatigue(winner.cz)) winner.cz = tired(winner.cz);
  loser.left = 0;
  return { winner, loser };
}
