import { DAY } from '../../core/day';
import { ManageBasis } from '../../core/ManageBasis';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { CharData } from '../../player/CharData';

/**
 * Setting with one entry for each day of a season (contest of four servers): "1" for a day with a truce between cities.
 */
const TRUCE_DAYS_SETTING = 1022016;
/** Fields of the data of a server, "season|name|flag". */
enum ServerField {
  SEASON,
  NAME,
  FLAG,
}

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

  /** A field of a server's data; '' if the server is unknown or its data is incomplete. */
  private serverField(serverId: number, field: ServerField): string {
    const fields = (this.mapServerInfo[serverId] ?? '').split('|');
    const isComplete = fields.length > ServerField.FLAG;
    return isComplete ? fields[field] : '';
  }

  /** Number of the season; 0 if there is none. */
  getSeason(): number {
    return Number(this.serverField(this.getOwnServiceID(), ServerField.SEASON)) || 0;
  }

  getServiceFlatInfo(serverId = 0): string {
    return this.serverField(serverId, ServerField.FLAG);
  }

  /**
   * Name of a server; 0 means the player's own. Returns the name in the login window, because players know it; if the
   * server is not there, that in the season's data. With `tagged` it reads "[s12]Riverlands".
   */
  getServiceName(serverId = 0, tagged = false): string {
    const name = this.serverInLogin(serverId)?.name ?? this.serverField(serverId, ServerField.NAME);
    return tagged && name ? `[s${serverId || this.getOwnServiceID()}]${name}` : name;
  }

  /** A server in the login window. The player's own (also 0) is the one that he has selected there. */
  private serverInLogin(serverId: number): { name: string } | null | undefined {
    const { serverList, selectServer } = ManageBasis.classes.LoginLogic ?? {};
    if (!serverId) return selectServer;
    // During a contest of four servers, they may have the ids 1 to 4. In the login's list of servers these ids can
    // belong to other servers, so `actualId` is compared, not the list's own id.
    const listedServer = serverList?.find(({ actualId }) => Number(actualId) === serverId);
    const isOwn = serverId === this.getOwnServiceID();
    return listedServer ?? (isOwn ? selectServer : null);
  }

  /**
   * If `name` is the name that the player's own server uses for itself, returns the name that the player saw at the
   * login.
   */
  asPlayersKnow(name: string): string {
    const isOwnServer = !!name && name === this.serverField(this.getOwnServiceID(), ServerField.NAME);
    return isOwnServer ? this.getServiceName() : name;
  }

  getServiceIDByLegionID(legionId: number | string): number {
    return ManageBasis.classes.LegionData.AllLegionSimpleInfo[legionId]?.serverId ?? 0;
  }

  /**
   * Which days of the season have a truce ("1"), the index of today, and when the first day began, in server seconds.
   * These days begin at the hour at which a truce ends, not at midnight.
   */
  private get truce(): { days: string[]; today: number; firstDayBegin: number } {
    const now = CharData.time;
    const endHour = TemplateReader.getGameConfig(Setting.TRUCE_ENDS);
    const dayBegin = (time: number) => {
      const begin = TimeUtil.getAppointTime(time, endHour);
      return begin > now ? begin - DAY : begin;
    };
    const firstDayBegin = dayBegin(this.fourwartime);
    return {
      days: TemplateReader.getGameConfig(TRUCE_DAYS_SETTING).split(','),
      today: Math.floor((dayBegin(now) - firstDayBegin) / DAY),
      firstDayBegin,
    };
  }

  /** Whether the cities have a truce today because of the season (contest of four servers). */
  IsCrossTruce(): boolean {
    if (!this.isCrossService()) return false;
    const { days, today } = this.truce;
    return days[today] === '1';
  }

  /** End of the current truce in server seconds; 0 if there is none. A truce can last several days. */
  getCrossTruceTime(): number {
    if (!this.IsCrossTruce()) return 0;
    const { days, today, firstDayBegin } = this.truce;
    const nextDayWithoutTruce = days.findIndex((day, i) => i > today && !Number(day));
    const truceDaysReachEnd = nextDayWithoutTruce < 0;
    return firstDayBegin + DAY * (truceDaysReachEnd ? days.length : nextDayWithoutTruce);
  }
}
