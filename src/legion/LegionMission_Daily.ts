import type { Messages } from '../generated/proto/messages';

/** Public missions are the same for all legions; private ones are those of one legion. */
export enum MissionKind {
  BOTH = -1,
  PUBLIC = 1,
  PRIVATE,
}

/** A mission of the legion, fulfilled by conquering or holding cities. */
export class LegionMission_DailyItem {
  readonly uid: number;
  readonly id: number;
  readonly name: string;
  readonly type: number;
  /** The cities of the mission, each with its id and its state: 1 when done. */
  readonly aryCity: [city: number, state: number][];
  readonly normalReward: string;
  readonly perfectReward: string;
  readonly ratio: number;
  readonly prestige: number;
  readonly refreshTime: number;
  /** Time when the mission ends; 0 until its cities have been chosen. */
  readonly settlementTime: number;

  constructor(info: Messages['ProtoFaction.MissionInfo']) {
    // "reward for one city|additional reward for all cities"
    const [normal = '', perfect = ''] = info.reward.split('|');
    this.uid = info.uid;
    this.id = info.id;
    this.name = info.missionName;
    this.type = info.type;
    // "city_state"
    this.aryCity = info.cityIds.map((city) => city.split('_').map(Number) as [number, number]);
    this.normalReward = normal;
    this.perfectReward = perfect;
    this.ratio = info.ratio;
    this.prestige = info.prestige;
    this.refreshTime = info.refreshTime;
    this.settlementTime = info.settlementTime;
  }

  /** Factor by which the reward is multiplied. The king can double it. */
  get ratio2(): number {
    return this.ratio || 1;
  }

  /** All rewards of the mission, first those for all of its cities. */
  getReward(): string {
    return this.perfectReward ? `${this.perfectReward},${this.normalReward}` : this.normalReward;
  }
}

/** Today's missions of the whole legion. */
export class LegionMission_Daily {
  aryTaskPublic: LegionMission_DailyItem[] = [];
  aryTaskPrivate: LegionMission_DailyItem[] = [];
  /** Prestige that the legion has earned in the current round of missions. */
  prestige = 0;

  static of(missions: readonly Messages['ProtoFaction.MissionInfo'][], prestige: number): LegionMission_Daily {
    const items = missions.map((info) => new LegionMission_DailyItem(info));
    return Object.assign(new LegionMission_Daily(), {
      aryTaskPublic: items.filter(({ type }) => type === MissionKind.PUBLIC),
      aryTaskPrivate: items.filter(({ type }) => type !== MissionKind.PUBLIC),
      prestige,
    });
  }

  /**
   * Missions whose cities have been chosen: first those that are not done yet. With `withNext`, the next mission of each
   * kind follows, whose cities are not known yet.
   */
  getSortTask(kind = MissionKind.BOTH, withNext = true): LegionMission_DailyItem[] {
    const publicMissions = kind === MissionKind.PRIVATE ? [] : withoutLater(this.aryTaskPublic, withNext);
    const privateMissions = kind === MissionKind.PUBLIC ? [] : withoutLater(this.aryTaskPrivate, withNext);
    return [...publicMissions, ...privateMissions].sort((a, b) => priority(b) - priority(a) || a.type - b.type);
  }

  /**
   * Ids of the missions whose cities have been chosen, as text. Stored to find out whether the player has seen them.
   */
  settled(kind: MissionKind.PUBLIC | MissionKind.PRIVATE): string {
    return (kind === MissionKind.PUBLIC ? this.aryTaskPublic : this.aryTaskPrivate)
      .filter(({ settlementTime }) => settlementTime)
      .map(({ uid }) => uid)
      .sort((a, b) => a - b)
      .join(':');
  }
}

const hasCities = ({ settlementTime }: LegionMission_DailyItem): boolean => !!settlementTime;

/** Missions of one kind, up to the last one whose cities have been chosen or, with `withNext`, the one after it. */
function withoutLater(missions: LegionMission_DailyItem[], withNext: boolean): LegionMission_DailyItem[] {
  const nextIndex = missions.findIndex((mission) => !hasCities(mission));
  if (nextIndex < 0) return missions;
  return missions.slice(0, withNext ? nextIndex + 1 : nextIndex);
}

/** Missions with a higher priority are listed first: open ones, then those that are done, then those without cities. */
function priority(mission: LegionMission_DailyItem): number {
  if (!hasCities(mission)) return -1;
  const isDone = mission.aryCity.every(([, state]) => state);
  return isDone ? 0 : 1;
}
