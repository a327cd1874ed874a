import { DAY } from '../core/day';
import { ManageBasis } from '../core/ManageBasis';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';

/**
 * Setting with one entry for each day of a season (contest of four servers): "1" for a day with a truce between cities.
 */
const TRUCE_DAYS_SETTING = 1022016;
const SEASON = 0;
const NAME = 1;
const FLAG = 2;

/** The season in which four servers compete: its time, its truces, and the names and flags of the servers. */
export class CrossServerLogic {
  private static _inst: CrossServerLogic | null = null;

  static get inst(): CrossServerLogic {
    return (CrossServerLogic._inst ??= new CrossServerLogic());
  }

  scopeType = 0;
  /** Start of the season (contest of four servers) in server seconds; 0 while there is none. */
  fourwartime = 0;
  /** Number of the season (contest of four servers), name and flag by server id, as "season|name|flag". */
  mapServerInfo: Record<string, string> = {};
  readonly ServerFlagMap = new Map<string, { color: string; flag: string }>();
  changeAniNum = 0;

  receiveLogin(): void {}

  clearData(): void {
    this.mapServerInfo = {};
  }

  isCrossService(): boolean {
    return this.scopeType === 1 && this.fourwartime > 0;
  }

  getOwnServiceID(): number {
    return CharData?.m_nServerID ?? 0;
  }

  private serverField(serverId: number, field: number): string {
    const fields = (this.mapServerInfo[serverId] ?? '').split('|');
    return fields.length > FLAG ? fields[field] : '';
  }

  getSeason(): number {
    return Number(this.serverField(this.getOwnServiceID(), SEASON)) || 0;
  }

  getServiceFlatInfo(serverId = 0): string {
    return this.serverField(serverId, FLAG);
  }

  /** Name of a server; 0 means the player's own. With `tagged` it reads "[s12]Riverlands". */
  getServiceName(serverId = 0, tagged = false): string {
    const login = ManageBasis.classes.LoginLogic;
    const listed = serverId ? login?.serverList?.find(({ actualId }) => Number(actualId) === serverId) : null;
    const isOwn = !serverId || serverId === this.getOwnServiceID();
    // During a contest of four servers, they may have the ids 1 to 4. In the login's list of servers these ids can
    // belong to other servers, so `actualId` is compared, not the list's own id.
    const name = (listed ?? (isOwn ? login?.selectServer : null))?.name ?? this.serverField(serverId, NAME);
    return tagged && name ? `[s${serverId || this.getOwnServiceID()}]${name}` : name;
  }

  /**
   * If `name` is the name that the player's own server uses for itself, returns the name that the player saw at the
   * login.
   */
  asPlayersKnow(name: string): string {
    const isOwn = !!name && name === this.serverField(this.getOwnServiceID(), NAME);
    return isOwn ? this.getServiceName() : name;
  }

  getServiceIDByLegionID(legionId: number | string): number {
    return ManageBasis.classes.LegionData.AllLegionSimpleInfo[legionId]?.serverId ?? 0;
  }

  /**
   * Truce entries of all days of the season (contest of four servers), the index of today, and the start of the first
   * day.
   */
  private get truce(): { days: string[]; today: number; first: number } {
    const now = CharData.time;
    // Days of the season (contest of four servers) begin at the hour at which a truce ends, not at midnight.
    const hour = TemplateReader.getGameConfig(Setting.TRUCE_ENDS);
    const lastTruceEnd = (time: number) => {
      const at = TimeUtil.getAppointTime(time, hour);
      return at > now ? at - DAY : at;
    };
    const first = lastTruceEnd(this.fourwartime);
    return {
      days: TemplateReader.getGameConfig(TRUCE_DAYS_SETTING).split(','),
      today: Math.floor((lastTruceEnd(now) - first) / DAY),
      first,
    };
  }

  IsCrossTruce(): boolean {
    if (!this.isCrossService()) return false;
    const { days, today } = this.truce;
    return days[today] === '1';
  }

  /** End of the current truce in server seconds; 0 if there is none. */
  getCrossTruceTime(): number {
    if (!this.IsCrossTruce()) return 0;
    const { days, today, first } = this.truce;
    const free = days.findIndex((day, i) => i > today && !Number(day));
    return first + DAY * (free < 0 ? days.length : free);
  }
}
