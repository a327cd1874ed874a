import { Party, type Standing } from '../../src/citywar/war/lineRules';

// A troop group on the battlefield in front of a city.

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
