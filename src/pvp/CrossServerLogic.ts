import { DAY } from '../core/day';
import { ManageBasis } from '../core/ManageBasis';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';

/** "1" for each day of a season on which the cities rest. */
const TRUCE_DAYS = 1022016;
const SEASON = 0;
const NAME = 1;
const FLAG = 2;

/** A season in which four servers meet: whether it runs, and who is who. */
export class CrossServerLogic {
  private static _inst: CrossServerLogic | null = null;

  static get inst(): CrossServerLogic {
    return (CrossServerLogic._inst ??= new CrossServerLogic());
  }

  scopeType = 0;
  /** When the season began, in server seconds; 0 outside one. */
  fourwartime = 0;
  /** Per server "season|name|flag". */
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

  private infoOf(serverId: number, field: number): string {
    const fields = (this.mapServerInfo[serverId] ?? '').split('|');
    return fields.length > FLAG ? fields[field] : '';
  }

  getSeason(): number {
    return Number(this.infoOf(this.getOwnServiceID(), SEASON)) || 0;
  }

  getServiceFlatInfo(serverId = 0): string {
    return this.infoOf(serverId, FLAG);
  }

  /** The name of a server, 0 for the own one; tagged it reads "[s12]Riverlands". */
  getServiceName(serverId = 0, tagged = false): string {
    const login = ManageBasis.classes.LoginLogic;
    const listed = serverId ? login?.serverList?.find(({ actualId }) => Number(actualId) === serverId) : null;
    const isOwn = !serverId || serverId === this.getOwnServiceID();
    // Each world may call itself 1, and rivals whom nobody can choose at the login 2 to 4: other numbers of the list say nothing.
    const name = (listed ?? (isOwn ? login?.selectServer : null))?.name ?? this.infoOf(serverId, NAME);
    return tagged && name ? `[s${serverId || this.getOwnServiceID()}]${name}` : name;
  }

  /** In texts that a server writes it names itself: players know their own by the name that they have chosen at the login. */
  asPlayersKnow(name: string): string {
    const isOwn = !!name && name === this.infoOf(this.getOwnServiceID(), NAME);
    return isOwn ? this.getServiceName() : name;
  }

  getServiceIDByLegionID(legionId: number | string): number {
    return ManageBasis.classes.LegionData.AllLegionSimpleInfo[legionId]?.serverId ?? 0;
  }

  /** What is marked for each day of the season, which of them is today, and when the first one began. */
  private get truce(): { days: string[]; today: number; first: number } {
    const now = CharData.time;
    // With the end of a night's truce the next day of the season begins.
    const hour = TemplateReader.getGameConfig(Setting.TRUCE_ENDS);
    const last = (time: number) => {
      const at = TimeUtil.getAppointTime(time, hour);
      return at > now ? at - DAY : at;
    };
    const first = last(this.fourwartime);
    return {
      days: TemplateReader.getGameConfig(TRUCE_DAYS).split(','),
      today: Math.floor((last(now) - first) / DAY),
      first,
    };
  }

  IsCrossTruce(): boolean {
    if (!this.isCrossService()) return false;
    const { days, today } = this.truce;
    return days[today] === '1';
  }

  /** When the truce ends; 0 while there is none. */
  getCrossTruceTime(): number {
    if (!this.IsCrossTruce()) return 0;
    const { days, today, first } = this.truce;
    const free = days.findIndex((day, i) => i > today && !Number(day));
    return first + DAY * (free < 0 ? days.length : free);
  }
}
