import { MarchStatus, Errand } from '../../src/fieldmap/rules';
import { type Point } from '../../src/fieldmap/grid';
import { pointAlong } from '../../src/fieldmap/marches/ways';
import { isComputerPlayer } from '../core/uids';
import { originOf } from '../lords/strangers';

// A march: a team on one of the field maps. It is saved with its way, its speed and the time at which it set out, so
// its position can be computed for any moment. `marchSteps` says what marches do, and `marchRecord` what clients
// receive.
//
// The key of a march has the uids of its heroes and its kind: "12,15,7,0".

/** The owner of a march, as other players see him. */
export interface Leader {
  uid: number;
  name: string;
  head: number;
  /** Id of the decorative frame around the player's portrait; 0 for none. */
  frame?: number;
  server: number;
  legion: number;
  /** In the king war the legion's uid, or the server's id, for which the march fights; 0 elsewhere. */
  side: number;
}

/** Health of a hero, a monster or the beast that has suffered no damage. */
export const FULL_HEALTH = 10_000;

/** A hero in a march. */
export interface Member {
  uid: number;
  id: number;
  level: number;
  star: number;
  rank: number;
  quality: number;
  troop: number;
  /** Health of the hero, from 0 to `FULL_HEALTH`. */
  health: number;
}

/** What a march set out for: a site or another march. `March.goal` is undefined if it set out for an empty cell. */
export enum Goal {
  SITE = 1,
  /** An enemy march. */
  TEAM = 2,
}

/** What a march does after a fight. */
export enum Next {
  GO_HOME,
  /** Continue to the target and do the errand there. */
  CONTINUE,
}

/** A team on a field map. Times are in server seconds, lengths in pixels of the map. */
export interface March {
  /** Uids of the heroes in the order of their positions, then the `MarchKind`, separated by commas. */
  key: string;
  map: number;
  leader: Leader;
  /** Uid of the player's troop group; 0 for computer players, escorts and teams of the king war. */
  group: number;
  team: Member[];
  /** "hero,troop": ids of the skins with which the map draws the march; 0 is the usual look. */
  figures: string;
  power: number;
  kills: number;

  // What the march does now
  status: MarchStatus;
  /**
   * When the current status ends, for example by the march's arrival; 0 if the status has no end. `STATIONED` only ends
   * for a beaten team of the king war, which recovers in its start area.
   */
  until: number;
  /** Result of the march's last fight. Clients show it while the status is `FIGHTS`. */
  fight: { kind: number; won: boolean; against: string } | null;
  /** What the march does after clients have shown its fight. */
  next: Next;
  /** Other marches cannot attack this one before this time. */
  coverUntil: number;

  // Where the march goes, and why
  /** The cell that the march goes to or is on. */
  target: Point;
  errand: Errand;
  goal?: Goal;
  /** Key of the march that this one pursues; empty for none. */
  follows: string;
  homeCell: Point;
  /** Stamina paid for the hunt. The player gets it back if the monster is gone before the march arrives. */
  stamina?: number;

  // Position: computed by `placeAt`
  /** Position while the march does not move. */
  at: Point;
  way: Point[];
  /** Pixels of `way` covered at the time `since`. */
  gone: number;
  since: number;
  /**
   * Pixels per second. Change it only with `saveMarch`, which also updates the covered distance and the time of
   * arrival.
   */
  readonly speed: number;
  /** Factor of the speed-ups that the player has paid for; `speed` includes it. */
  haste?: number;
  setOut: number;

  // What the march carries
  /** Units gathered per second. */
  readonly rate: number;
  /** Most units that the march can carry. */
  load: number;
  /** Rewards ("type:id:count,…") that the owner receives when the march comes home. */
  goods: string;
  /** Whether the march bears the grail of the king war. */
  grail: boolean;

  /** Only for escorts (teams that bring a cart to another city): the cart and its reward. */
  cart?: Cart;
  /** Only for the beast (a world boss): its row in `HLBOSS`, and the time at which it leaves the map. */
  beast?: { quality: number; leaves: number };
}

interface Cart {
  uid: number;
  quality: number;
  /** How often enemies have robbed the cart. */
  raids: number;
  /** Factor of the reward: depends on the day's number of escorts and falls with each raid. */
  rate: number;
  /**
   * Factor of the cart's reward: 2 if the cart set out in one of the hours in which rewards are doubled, otherwise 1.
   */
  hourRate: number;
  /** Rewards in addition to `reward1` of the cart's row in `EXPRESS`. */
  extra: string;
}

/** Mean health of the team, from 0 to `FULL_HEALTH`. */
export const healthOf = ({ team }: March): number =>
  team.length ? team.reduce((sum, { health }) => sum + health, 0) / team.length : 0;

export const isMoving = ({ status }: March): boolean => status === MarchStatus.MOVES || status === MarchStatus.RETURNS;

/** Position of a march at a time, in pixels of the map. */
export function placeAt(march: March, time: number): Point {
  if (!isMoving(march)) return march.at;
  return pointAlong(march.way, march.gone + march.speed * (time - march.since));
}

/**
 * The speed on a new way. Speed-ups that were paid for on the current way stay until the march arrives, even if it is
 * recalled.
 */
export function speedOnNewWay(march: March, speed: number): Pick<March, 'speed' | 'haste'> {
  const haste = isMoving(march) ? (march.haste ?? 1) : 1;
  return { speed: speed * haste, haste };
}

/**
 * New values of `gone`, `since` and `until` for a march whose speed changes on the way. A march that stands needs none.
 */
export function changesForSpeed(march: March, speed: number, now: number): Partial<March> {
  if (!isMoving(march)) return {};
  const { gone, since, until } = march;
  return {
    gone: gone + march.speed * (now - since),
    since: now,
    until: now + (Math.max(0, until - now) * march.speed) / speed,
  };
}

/** Pixels within which a march in ambush attacks. */
export const AMBUSH_RADIUS = 400;
export const seesFromAmbush = (march: March, place: Point): boolean =>
  march.status === MarchStatus.AMBUSHES && Math.hypot(place.x - march.at.x, place.y - march.at.y) <= AMBUSH_RADIUS;

/** Whether a player is a computer player, of this server or of another one. */
export const isOfComputer = ({ uid }: Pick<Leader, 'uid'>): boolean => isComputerPlayer(uid) || !!originOf(uid);
