import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { splitList, splitPlaces } from '../core/splitList';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';

/** A mission for which the player sends heroes away for some time. */
export class LegionMission_PersonItem {
  readonly id: number;
  /** Ids of the heroes on this mission; empty until they are sent. */
  aryHeroID: number[] = [];
  finishTime: number;
  /**
   * Values for the placeholders in the texts of the mission's wishes, which are the conditions for its perfect reward.
   */
  readonly banParam: string;

  constructor({ id, finishTime, param }: Messages['ProtoFaction.PersonMission']) {
    this.id = id;
    this.finishTime = finishTime;
    this.banParam = param;
  }

  get row(): TableRows['FACTION_PERSON_MISSION'] {
    return TemplateReader.getTemplateById(TemplateReader.FACTION_PERSON_MISSION, this.id)!;
  }

  /**
   * Replaces placeholders in a text by the mission's values. The remaining ones are renumbered from {s1}: the numbers
   * of heroes are filled in later.
   */
  private fill(text: string): string {
    const values = splitPlaces(this.banParam);
    return text.replace(/\{[sc]?(\d+)\}/g, (_place, number) => values[number - 1] ?? `{s${number - values.length}}`);
  }

  /** The mission's wishes as conditions that `BanLogic` reads. */
  getDemand(): string {
    return this.fill(this.row.demand);
  }

  /** The mission's wishes as texts for the player. */
  getDesc(): string {
    return this.fill(this.row.desc);
  }
}

/** The player's own missions. */
export class LegionMission_Person {
  refreshTimes = 0;
  /** Points of this week. Each weekly reward box opens at a certain number of points. */
  prestige = 0;
  /** State of each weekly reward box: 1 when claimed. */
  aryState: number[] = [];
  aryItem: LegionMission_PersonItem[] = [];
  /** Number of missions completed today. */
  completeValue = 0;
  prestigeRefreshTime = 0;
  /** Uids of all heroes who are on missions. */
  aryUseHeroUID: number[] = [];

  /** The missions as the server has sent them. */
  static of(info: Messages['ProtoFaction.FactionGetPersonMissionInfoResp']): LegionMission_Person {
    const missions = Object.assign(new LegionMission_Person(), {
      refreshTimes: info.refreshTimes,
      prestige: info.prestige,
      aryState: splitPlaces(info.stage).map(Number),
      completeValue: info.finishTimes,
      prestigeRefreshTime: num(info.refWeekDate),
    });
    for (const mission of info.missions) {
      const item = new LegionMission_PersonItem(mission);
      if (item.row) missions.aryItem.push(item);
      // Also for a mission without a table row: its heroes are away all the same.
      missions.sendHeroes(item, mission.heroStr);
    }
    missions.onSort();
    return missions;
  }

  /** Notes which heroes are on a mission. */
  sendHeroes(mission: LegionMission_PersonItem, heroUids: string): void {
    const uids = splitList(heroUids).map(Number);
    mission.aryHeroID = uids.map((uid) => ManageBasis.HeroData.HeroUidToId(uid));
    this.aryUseHeroUID.push(...uids);
  }

  /** Sorts completed missions first, then missions without heroes, then missions under way by their return time. */
  onSort(): void {
    const now = CharData.time;
    const priority = ({ aryHeroID, finishTime }: LegionMission_PersonItem) => {
      if (!aryHeroID.length) return 1;
      return finishTime <= now ? 2 : 0;
    };
    this.aryItem.sort((a, b) => priority(b) - priority(a) || a.finishTime - b.finishTime);
  }
}
