import { num } from '../../core/num';
import type { Messages } from '../../generated/proto/messages';
import { type ElementRow, elementRow } from '../elements/elementRows';
import { cellCentre, type Point } from '../grid';
import type { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import type { CellDetails, RMapFieldInfoData } from './RMapFieldInfoData';
import { AREA } from '../elements/elementTypes';

/** All details of a cell that the window can show. Each kind of reply contains some of them. */
export interface Details {
  pos: Point;
  /** Centre of the cell in map pixels. */
  pisPos: Point;
  resourceId: number;
  dropItem: string;
  remainderResource: number;
  elementType: number;
  health: number;
  name: string;
  leader: number;
  npcLv: number;
  power: number;
  star: number;
  gainDirection: number;
  gainNum: number;
  gainProp: string;
  receivePlayerUids: number[];
  /**
   * Only for monsters of the monster hunt. `index`: position of the monster in the list of the player who found it.
   * `playerUid`, `playerName`, `factionUid`: that player. `factionHelpNum`, `totalHelpNum`: how often his legion has
   * helped, and how often it may help. `difPlayerUids`: other players who have already fought the monster.
   */
  index: number;
  playerUid: number;
  playerName: string;
  factionUid: number;
  factionHelpNum: number;
  totalHelpNum: number;
  difPlayerUids: number[];
  /** Server time at which the element appeared or will appear. Used only until the map has received the element. */
  wildMonsterRefreshTime: number;
}

/** Data that the window passes to its body. */
export interface PartData {
  /** Whether there is a resource, a monster or nothing on the cell. */
  detailsType: CellDetails;
  /** Table row of the element. */
  hlTMData: ElementRow | undefined;
  detailsData: Details;
  /** The march on the cell, even if it does not gather. */
  collectingMarch: MarchingClass | null;
  /**
   * Whether a press on a button counts. A press just after the buttons have changed is ignored, because the player
   * could not read them.
   */
  mayPress: () => boolean;
}

/**
 * Id of the element that the map has received for a cell; 0 if there is none, or if the cell belongs to a start area.
 */
export function elementAt({ x, y }: Point): number {
  const element = ResouMapData.getMapResDataToXY(x, y);
  return element && element.type !== AREA ? element.id : 0;
}

/** Details that other players can change while the window is open. */
export function liveDetailsAt({ x, y }: Point): Partial<Details> {
  const element = ResouMapData.getMapResDataToXY(x, y);
  if (!element) return {};
  const { monsterHPPer: health, remainder: remainderResource } = element;
  const { receivePlayerUids, difPlayerUids, factionHelpNum } = element;
  return { health, remainderResource, receivePlayerUids, difPlayerUids, factionHelpNum };
}

type WireDetails = Partial<
  Messages['ProtoQinHuangTreasure.CollectResourceInfo'] &
    Messages['ProtoQinHuangTreasure.WildMonsterInfo'] &
    Messages['ProtoQinHuangTreasure.SpaceInfo']
>;

/** Reads the server's reply about a cell. Details that this kind of reply does not contain are 0 or empty. */
export function readDetails({ resp }: RMapFieldInfoData, variant: number): Details {
  const info: WireDetails = resp.resourceInfo ?? {};
  const { X: x = 0, Y: y = 0 } = info.destinationCoordinateInfo ?? {};
  const elementOnMap = ResouMapData.getMapResDataToXY(x, y);
  return {
    ...detailsOfFinder(info),
    pos: { x, y },
    pisPos: cellCentre(x, y),
    // The reply has the health in hundredths of a percent.
    health: Number(info.wildMonsterHPRate ?? 0) / 100,
    // Only replies about monsters contain a name.
    name: info.name ?? elementRow(info.resourceId ?? 0, variant)?.name ?? '',
    receivePlayerUids: elementOnMap?.receivePlayerUids ?? (info.receivePlayerUids ?? []).map(num),
    // Replies about resources have this time as `refreshTime`.
    wildMonsterRefreshTime: info.wildMonsterRefreshTime ?? info.refreshTime ?? 0,
    resourceId: info.resourceId ?? 0,
    dropItem: info.dropItem ?? '',
    remainderResource: info.remainderResource ?? 0,
    elementType: info.elementType ?? 0,
    leader: info.leader ?? 0,
    npcLv: info.npcLv ?? 0,
    power: num(info.power),
    star: info.star ?? 0,
    gainDirection: info.gainDirection ?? 0,
    gainNum: info.gainNum ?? 0,
    gainProp: info.gainProp ?? '',
  };
}

/** The player who has found a monster of the monster hunt, and the players who have helped to fight it. */
const detailsOfFinder = (info: WireDetails) => ({
  index: info.index ?? 0,
  playerUid: num(info.playerUid),
  playerName: info.playerName ?? '',
  factionUid: info.factionUid ?? 0,
  factionHelpNum: info.factionHelpNum ?? 0,
  totalHelpNum: info.totalHelpNum ?? 0,
  difPlayerUids: (info.difPlayerUids ?? []).map(num),
});
