import { AutoState } from '../../src/citywar/AutoState';
import type { TextId } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';

/** What a troop group does by itself, also while its player is away. */
export interface AutoRun {
  state: AutoState;
  /** Minutes in the city war, marches on the field map. */
  left: number;
  most: number;
  /** When its next step is due, in server seconds; 0 for at once. */
  until: number;
  /** Why it goes home as soon as the war is over in which it fights. */
  over?: TextId;
  cities?: CityOrders;
  field?: FieldOrders;
}

export interface CityOrders {
  cityIds: number[];
  /** Goes first where its legion is called to. */
  fireSet: number;
  /** Only to cities of its own legion. */
  havePlayerSet: number;
  /** Where the fewest are. */
  playerMinSet: number;
  /** Where it waits between wars; 0 for nowhere. */
  post: number;
  /** It was beaten and rests until its next turn. */
  rests: boolean;
  /** Fatigue in percent. */
  tired: number;
}

export interface FieldOrders {
  resourceStr: string;
  resourceLvStr: string;
  monsterLvStr: string;
  failContinue: number;
  /** On a march of this run, to a cell. */
  isOut: boolean;
  goal: number[];
}

export function autoRecord(run: AutoRun | null | undefined): Init<Messages['ProtoGroups.AutoGroupSet']> {
  if (!run) return { autoState: AutoState.NORMAL };
  const { state, left: num, most: maxnum, until, cities, field } = run;
  return {
    num,
    maxnum,
    autoState: cities && !cities.post ? AutoState.CITY_IDLE : state,
    ...(cities && {
      citySet: { ...cities, curCityId: cities.post, curPl: BigInt(cities.tired), endTime: BigInt(Math.floor(until)) },
    }),
    ...(field && { qhSet: field }),
  };
}
