import { HOUR } from '../../src/core/day';
import { type Point } from '../../src/fieldmap/grid';
import { FightKind, OCCUPY_PLOT_ORDER, Errand, MarchStatus } from '../../src/fieldmap/rules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { AMBUSH_RADIUS, healthOf, isOfComputer, type March, type Member } from './March';

// What clients receive about a march, and how they name cells in requests.

const milliseconds = (seconds: number) => Math.round(seconds * 1000);
/** Converts a cell from a client's request to a `Point`. */
export const cellOf = (cell: { X: number; Y: number } | undefined): Point => ({ x: cell?.X ?? 0, y: cell?.Y ?? 0 });
const pixels = ({ x, y }: Point) => ({ X: Math.round(x), Y: Math.round(y) });

/** Clients read the errand from the tens digit of `status`. */
const ERRAND_FACTOR = 10;
/** `collectOrHuntType` of all errands except `Errand.OCCUPY`. */
const OTHER_ORDER = 1;
const OUTLINE_CORNERS = 8;

/** The polygon that clients draw around the player's marches in ambush: they attack enemies who enter it. */
function ambushOutline({ x, y }: Point): Point[] {
  return Array.from({ length: OUTLINE_CORNERS }, (_, i) => {
    const angle = (2 * Math.PI * i) / OUTLINE_CORNERS;
    return { x: x + AMBUSH_RADIUS * Math.cos(angle), y: y + AMBUSH_RADIUS * Math.sin(angle) };
  });
}

/**
 * The hero whom the map draws for a march. Players see the hero in front. Most computer players have the same guard
 * there, so the map shows the hero with the highest id: all of them have those with the lowest ids.
 */
function shownHero({ leader, team }: March): Member | undefined {
  return isOfComputer(leader) ? team.toSorted((a, b) => b.id - a.id)[0] : team[0];
}

export type WireMarch = Init<Messages['ProtoQinHuangTreasure.MarchRouteInfo']>;

/**
 * The march as clients receive it. Always complete, even if only a part has changed: clients replace their earlier
 * copy.
 */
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
    heroViewId: shownHero(march)?.id,
    marchRouteView: march.figures,
    armyCombatEffectiveness: march.power,
    bloodVolumeData: team.map(({ uid, health }) => `${uid},${Math.floor(health)}`).join(';'),
    bloodVolumeRate: String(Math.floor(healthOf(march))),
    marchingStatus: march.status,
    status: ERRAND_FACTOR * march.errand,
    collectOrHuntType: march.errand === Errand.OCCUPY ? OCCUPY_PLOT_ORDER : OTHER_ORDER,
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
    holyGrailId: march.grail ? GRAIL_ITEM : 0,
    ...(cart && {
      escortQuality: cart.quality,
      escortRewardStr: cart.extra,
      rewardRate: cart.rate * cart.hourRate,
      kidnapEscortNum: cart.raids,
    }),
    ...(beast && { escortQuality: beast.quality, estimateTime: milliseconds(beast.leaves) }),
    ...(march.status === MarchStatus.AMBUSHES && {
      ambushAreaPixelCoordinates: ambushOutline(march.at).map(pixels),
    }),
    ...(fight &&
      march.status === MarchStatus.FIGHTS && {
        ...resultsOf(fight),
        attackHeroUidStr: fight.against,
        battleCoordinateInfo: pixels(march.at),
      }),
  };
}

/**
 * Kinds and results of a fight in the order in which clients show them: an ambushed player sees the ambush before the
 * fight.
 */
function resultsOf({ kind, won }: NonNullable<March['fight']>): Pick<WireMarch, 'battleType' | 'battleResoult'> {
  const battleType = kind === FightKind.AMBUSHED ? [kind, FightKind.MARCH] : [kind];
  return { battleType, battleResoult: battleType.map(() => Number(won)) };
}

const GRAIL_ITEM = 30285;

export const wireCell = ({ x, y }: Point) => ({ X: x, Y: y });
