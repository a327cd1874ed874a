import { HOUR } from '../../src/core/day';
import { type Point } from '../../src/fieldmap/grid';
import { FightKind } from '../../src/fieldmap/rules';
import { pointAlong } from '../../src/fieldmap/ways';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';

/** Whose team it is, as others see him. */
export interface Leader {
  uid: number;
  name: string;
  head: number;
  /** That he wears around it; 0 for none. */
  frame?: number;
  server: number;
  legion: number;
  /** Whom he fights for in the king war; 0 elsewhere. */
  side: number;
}

interface Member {
  uid: number;
  id: number;
  level: number;
  star: number;
  rank: number;
  quality: number;
  troop: number;
  /** Per 10000. */
  health: number;
}

export { FightKind };

export enum Status {
  MOVES = 1,
  COLLECTS = 2,
  RETURNS = 3,
  STATIONED = 5,
  AMBUSHES = 6,
  FIGHTS = 7,
}

/** What it is to do at its target. */
export enum Errand {
  GO = 1,
  AMBUSH = 2,
  OCCUPY = 3,
}

/** What a march was sent to, besides the ground. */
export enum Goal {
  SITE = 1,
  /** An enemy who stood there. */
  TEAM = 2,
}

/** A team on a field map. Where it is follows from its way, its speed and the time. Times are server seconds. */
export interface March {
  /** The uids of its heroes by place, and what kind of march it is. */
  key: string;
  map: number;
  leader: Leader;
  /** The troop group that it is; 0 where there is none. */
  group: number;
  team: Member[];
  /** "hero,troop" that it is shown as. */
  figures: string;
  power: number;
  status: Status;
  errand: Errand;
  way: Point[];
  /** Pixels a second, and how far along its way it was at a time. Only `saveMarch` changes the speed. */
  readonly speed: number;
  gone: number;
  since: number;
  /** How much faster than by itself it is, for what was paid. */
  haste?: number;
  /** When this step of it ends; 0 when it stays. */
  until: number;
  setOut: number;
  /** Where it stands while it does not move, in pixels. */
  at: Point;
  /** The cell that it goes to or stands on. */
  target: Point;
  goal?: Goal;
  /** What was paid for the hunt that it goes to. */
  stamina?: number;
  /** The march that it goes for. */
  follows: string;
  homeCell: Point;
  /** Units a second while it gathers, and the most that it can take. */
  readonly rate: number;
  load: number;
  /** "type:id:count,…" that it brings home. */
  goods: string;
  coverUntil: number;
  kills: number;
  /** What is shown of its last fight. */
  fight: { kind: number; won: boolean; against: string } | null;
  grail: boolean;
  /** What it does when its fight has been shown. */
  next: Next;
  /** What it brings somewhere, when it is an escort. */
  cart?: Cart;
  /** The quality of the beast that it is, and when that leaves. */
  beast?: { quality: number; leaves: number };
}

interface Cart {
  uid: number;
  quality: number;
  /** How often it was raided. */
  raids: number;
  /** Factors of its reward, and of the hour at which it set off. */
  rate: number;
  hourRate: number;
  /** What it brings beside the reward of its quality. */
  extra: string;
}

export enum Next {
  GO_HOME,
  /** Whatever it was about to do at its target. */
  GO_ON,
}

export const healthOf = ({ team }: March): number =>
  team.length ? team.reduce((sum, { health }) => sum + health, 0) / team.length : 0;

export const isMoving = ({ status }: March): boolean => status === Status.MOVES || status === Status.RETURNS;

export function placeAt(march: March, time: number): Point {
  if (!isMoving(march)) return march.at;
  return pointAlong(march.way, march.gone + march.speed * (time - march.since));
}

/** The team's own speed on a new way. What was paid for more holds until it has arrived, also when it is called back before. */
export function paceOf(march: March, speed: number): Pick<March, 'speed' | 'haste'> {
  const haste = isMoving(march) ? (march.haste ?? 1) : 1;
  return { speed: speed * haste, haste };
}

/** What it has gone at its old speed stays as it is when that changes on the way. */
export function atSpeed(march: March, speed: number, now: number): Partial<March> {
  if (!isMoving(march)) return {};
  const { gone, since, until } = march;
  return {
    gone: gone + march.speed * (now - since),
    since: now,
    until: now + (Math.max(0, until - now) * march.speed) / speed,
  };
}

const milliseconds = (seconds: number) => Math.round(seconds * 1000);
/** A cell that a client names. */
export const cellOf = (cell: { X: number; Y: number } | undefined): Point => ({ x: cell?.X ?? 0, y: cell?.Y ?? 0 });
const pixels = ({ x, y }: Point) => ({ X: Math.round(x), Y: Math.round(y) });

/** Clients read what a march is about to do from the tens. */
const PURPOSE = 10;
const AMBUSH_RADIUS = 400;
const CORNERS = 8;

function ambushOutline({ x, y }: Point): Point[] {
  return Array.from({ length: CORNERS }, (_, i) => {
    const angle = (2 * Math.PI * i) / CORNERS;
    return { x: x + AMBUSH_RADIUS * Math.cos(angle), y: y + AMBUSH_RADIUS * Math.sin(angle) };
  });
}

export const seesFromAmbush = (march: March, place: Point): boolean =>
  march.status === Status.AMBUSHES && Math.hypot(place.x - march.at.x, place.y - march.at.y) <= AMBUSH_RADIUS;

export type WireMarch = Init<Messages['ProtoQinHuangTreasure.MarchRouteInfo']>;

/** Always whole: of a march whose owner is named, clients keep nothing of an earlier record. */
export function marchRecord(march: March, target: WireMarch['destinationInfo']): WireMarch {
  const { leader, team, fight, cart, beast } = march;
  return {
    playerUid: leader.uid,
    playerName: leader.name,
    playerDefId: leader.frame,
    factionUid: leader.side || leader.legion,
    serverId: leader.server,
    heroUidStr: march.key,
    heroSimpleInfoMap: Object.fromEntries(
      team.map(({ uid, id, level, star, rank, quality, troop }, place) => [
        place,
        { uid, id, lv: level, star, rank, quality, armyid: troop, armyUid: troop },
      ]),
    ),
    heroViewId: team[0]?.id,
    marchRouteView: march.figures,
    armyCombatEffectiveness: march.power,
    bloodVolumeData: team.map(({ uid, health }) => `${uid},${Math.floor(health)}`).join(';'),
    bloodVolumeRate: String(Math.floor(healthOf(march))),
    marchingStatus: march.status,
    status: PURPOSE * march.errand,
    collectOrHuntType: march.errand === Errand.OCCUPY ? 2 : 1,
    startCoordinateInfo: pixels(march.at),
    marchRouteCoordinateInfos: march.way.map(pixels),
    destinationInfo: target,
    marchingSpeed: march.speed,
    marchingViewSpeed: march.speed,
    marchDistance: march.gone,
    lastOperTime: milliseconds(march.since),
    estimateTime: milliseconds(march.until),
    expeditionTime: milliseconds(march.setOut),
    followHeroUidStr: march.follows,
    collectionSpeed: march.rate,
    collectionPspd: Math.round(march.rate * HOUR),
    collectionLoad: march.load,
    receivedResource: march.goods,
    protectiveCoverTime: milliseconds(march.coverUntil),
    killMarchNum: march.kills,
    holyGrailId: march.grail ? GRAIL : 0,
    ...(cart && {
      escortQuality: cart.quality,
      escortRewardStr: cart.extra,
      rewardRate: cart.rate * cart.hourRate,
      kidnapEscortNum: cart.raids,
    }),
    ...(beast && { escortQuality: beast.quality, estimateTime: milliseconds(beast.leaves) }),
    ...(march.status === Status.AMBUSHES && {
      ambushAreaPixelCoordinates: ambushOutline(march.at).map(pixels),
    }),
    ...(fight &&
      march.status === Status.FIGHTS && {
        ...resultsOf(fight),
        attackHeroUidStr: fight.against,
        battleCoordinateInfo: pixels(march.at),
      }),
  };
}

/** They are told one after the other: whoever was ambushed hears of that first. */
function resultsOf({ kind, won }: NonNullable<March['fight']>): Pick<WireMarch, 'battleType' | 'battleResoult'> {
  const battleType = kind === FightKind.AMBUSHED ? [kind, FightKind.MARCH] : [kind];
  return { battleType, battleResoult: battleType.map(() => Number(won)) };
}

const GRAIL = 30285;
