import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

/** A row in the list of legions. */
export class LegionListData {
  m_nUID = 0;
  m_strName = '';
  m_nLv = 0;
  m_strLeaderName = '';
  m_nPlayerNum = 0;
  /** 1 if the player has applied. */
  m_nApplyState = 0;
  m_nLimitLv = 0;
  m_nLimitPower = 0;
  m_nFlagID = 0;
  m_strFlagName = '';
  /** Whether an officer must approve each application. */
  m_bApplyApproval = false;
  m_strFlagInfo = '';
  /** The legion's reputation level. */
  m_fame = 0;
  /** The leader's VIP membership on the publishing platform. */
  nKXBlueStr = '';

  constructor(info: Messages['ProtoFaction.FactionListInfo']) {
    this.init(info);
  }

  /** Stores the legion as the server has sent it, also after each change. */
  init(info: Messages['ProtoFaction.FactionListInfo']): void {
    this.m_nUID = info.factionUid;
    this.m_strName = info.factionName;
    this.m_nLv = info.factionLv;
    this.m_strLeaderName = info.leaderName;
    this.m_nPlayerNum = info.factionNum;
    this.m_nApplyState = info.applyOrNot;
    this.m_nLimitLv = info.limitLv;
    this.m_nLimitPower = num(info.limitPower);
    this.m_nFlagID = info.iconId;
    this.m_strFlagName = info.iconTitle;
    this.m_bApplyApproval = info.approve === 1;
    this.m_strFlagInfo = info.iconStr;
    this.m_fame = info.factionFame;
    this.nKXBlueStr = info.kxBlue;
  }

  isApply(): boolean {
    return this.m_nApplyState === 1;
  }
}
