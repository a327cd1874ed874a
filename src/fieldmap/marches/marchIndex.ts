import { HeroState } from '../../citywar/HeroState';
import { AutoState } from '../../citywar/AutoState';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { cellKey, type Point } from '../grid';
import type { MarchingClass } from './MarchingClass';
import { shownVariant, storeOf } from '../shownMap';

// Value of `MarchStatus.STATIONED`. The enum cannot be imported, because `MarchingClass` imports this file.
const STATIONED = 5;

/** All marches that were received, by map variant (0 treasure map, 1 to 4 king war) and key of the march. */
export const MarchingData = new Map<number, Map<string, MarchingClass>>();
/** Marches that stand on a cell, by map variant and cell. */
export const MarchingStationedData = new Map<number, Map<number, MarchingClass>>();
/** The player's own marches by map variant, in the order in which they were received. */
export const MyOwnMarchingData = new Map<number, MarchingClass[]>();
/** Marches that move or carry a grail (an element of the king war that gives points), by map variant. */
export const MarchingMoveData = new Map<number, MarchingClass[]>();

export const getMarchingData = (variant = shownVariant()) => storeOf(MarchingData, variant, () => new Map());
export const getMarchingStationedData = (variant = shownVariant()) =>
  storeOf(MarchingStationedData, variant, () => new Map<number, MarchingClass>());
export const getMyOwnMarchingData = (variant = shownVariant()) => storeOf(MyOwnMarchingData, variant, () => []);
export const getMarchingMoveData = (variant = shownVariant()) => storeOf(MarchingMoveData, variant, () => []);

export function getMarchingDataByUid(heroUids: string, variant = shownVariant()): MarchingClass | null {
  return MarchingData.get(variant)?.get(heroUids) ?? null;
}

export function getMarchingDataByGroupUid(groupUid: number | string, variant = shownVariant()): MarchingClass | null {
  const group = PlayerGroupsData.inst.getGroupsByUID(groupUid);
  return group && getMarchingDataByUid(group.RMapHeroUIDS, variant);
}

export function getMarchingStation2(x: number, y: number, variant = shownVariant()): MarchingClass | null {
  return MarchingStationedData.get(variant)?.get(cellKey(x, y)) ?? null;
}

export const getMarchingStation = ({ x, y }: Point): MarchingClass | null => getMarchingStation2(x, y);

export function getMarchingArrByFactionId(factionUid: number): MarchingClass[] {
  return [...getMarchingData().values()].filter((march) => march.factionUid === factionUid);
}

/** The player's marches, ordered by the time of their last change. */
export function MyOwnMarchingDataSort(variant = shownVariant()): MarchingClass[] {
  return [...getMyOwnMarchingData(variant)].sort((a, b) => a.changeTime - b.changeTime);
}

/**
 * Total weight of the goods that a march has gathered so far. `receivedResource`, "type:item:amount,…", does not include
 * the amount in `gathers`.
 */
export function getItemArrWeight(march: MarchingClass): number {
  const { receivedResource, gathers } = march;
  const weigh = (item: number, amount: number) => amount * (march.collectionItemWeight[item] ?? 1);
  const goods = receivedResource ? receivedResource.split(',').map((entry) => entry.split(':').map(Number)) : [];
  const currentWeight = gathers ? weigh(gathers.item, gathers.amount) : 0;
  return goods.reduce((sum, [, item, amount]) => sum + weigh(item, amount), currentWeight);
}

/** Whether the player has a free team: a group at home that can still be sent out, or an idle team on the map. */
export function RMapIdleMarching(): boolean {
  return canSendGroup() || hasIdleTeamOnMap();
}

/** Whether a troop group is at home, and the player has fewer groups on the map than he may have. */
function canSendGroup(): boolean {
  const groups = PlayerGroupsData.inst.getGroupsArray();
  // Groups that are sent to the map automatically count even while they are at home.
  const groupsOnMap = groups.filter(
    ({ nState, autoInfo }) => nState === HeroState.RMAP || autoInfo.autoState === AutoState.RMAP,
  );
  const maxGroupsOnMap = ManageBasis.PropertySLogic.getTotalAttr(GameDataConfig.PROPENTY_S_TYPE_UNIT);
  const isGroupAtHome = groups.some(({ nState }) => nState === HeroState.NORMAL);
  return isGroupAtHome && groupsOnMap.length < maxGroupsOnMap;
}

/** Whether a team of the player stands on the map, and has no automatic orders with which it will leave by itself. */
function hasIdleTeamOnMap(): boolean {
  const hasNoOrders = (groupUid: number) =>
    PlayerGroupsData.inst.getGroupsByUID(groupUid)?.autoInfo.autoState === AutoState.NORMAL;
  return MyOwnMarchingDataSort().some(({ status, groupUid }) => status === STATIONED && hasNoOrders(groupUid));
}
