import { AutoState } from '../../src/citywar/AutoState';
import type { TextId } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';

/** Automatic orders of a troop group, which continue while its player is offline. */
export interface AutoRun {
  state: AutoState;
  /** Remaining duration: minutes for orders in cities, number of marches for orders on the field map. */
  left: number;
  /** Duration of the orders when they were given, in the unit of `left`. */
  most: number;
  /** When the group next acts on its orders, in server seconds; 0 for at once. */
  until: number;
  /**
   * Set when the orders end during a city war: the reason, for the player's journal of automatic orders. The group
   * returns home after the war.
   */
  over?: TextId;
  cities?: CityOrders;
  field?: FieldOrders;
}

export interface CityOrders {
  cityIds: number[];
  /** 1: the group prefers cities to which its legion was called. */
  fireSet: number;
  /** 1: the group goes only to cities of its own legion. */
  havePlayerSet: number;
  /** 1: the group prefers the city with the fewest waiting groups. */
  playerMinSet: number;
  /** City in which the group waits between wars; 0 for none. */
  post: number;
  /** The group was defeated: it joins no war until the current turn ends. A turn lasts `turnMinutes`. */
  rests: boolean;
  /** Fatigue of the group, in percent. */
  tired: number;
}

export interface FieldOrders {
  resourceStr: string;
  resourceLvStr: string;
  monsterLvStr: string;
  failContinue: number;
  /** The group is on a march that these orders have started. */
  isOut: boolean;
  /** Coordinates of the march's goal on the field map. */
  goal: number[];
}

/**
 * The automatic orders of a group for the client. Their duration is counted in minutes for orders in cities, and in
 * marches for orders on the field map.
 */
export function autoRecord(run: AutoRun | null | undefined): Init<Messages['ProtoGroups.AutoGroupSet']> {
  if (!run) return { autoState: AutoState.NORMAL };
  const { state, left: remaining, most: duration, until: endOfTurn, cities, field } = run;
  // `post` is the city in which the group waits between wars.
  const waitsForCity = !!cities && !cities.post;
  return {
    num: remaining,
    maxnum: duration,
    autoState: waitsForCity ? AutoState.CITY_IDLE : state,
    ...(cities && { citySet: cityOrdersRecord(cities, endOfTurn) }),
    ...(field && { qhSet: field }),
  };
}

/** Orders for cities, and where the group waits now, how tired it is and when its turn ends. */
const cityOrdersRecord = (orders: CityOrders, endOfTurn: number) => ({
  ...orders,
  curCityId: orders.post,
  curPl: BigInt(orders.tired),
  endTime: BigInt(Math.floor(endOfTurn)),
});
