import type { Messages } from '../generated/proto/messages';

/** The legion's prestige, its rank by prestige, and the rewards that the player has claimed for it. */
export class LegionMission_Prestige {
  prestige = 0;
  rank = 1;
  /** Ids of the claimed rewards, separated by commas. */
  strState = '';
  todayPrestige = 0;
  refreshTime = 0;

  init(info?: Messages['ProtoFaction.FactionGetPrestigeInfoResp']): void {
    this.prestige = info?.prestige ?? 0;
    this.rank = info ? info.rank : 1;
    this.strState = info?.stage ?? '';
    this.todayPrestige = info?.dayPrestige ?? 0;
    if (info) this.refreshTime = info.refreshTime;
  }
}
