import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

const NPC_NAME_TEXT = 601535;
const NPC_TAG_TEXT = 601534;
const NPC_LEADER_TEXT = 601538;

/** The public data of a legion, which every player receives. */
export class LegionBaseInfo {
  nUID = 0;
  strName = '';
  /** The tag: three letters on the legion's flag. */
  strIconName = '';
  legionPower = 0;
  strFlagInfo = '';
  leaderUid = 0;
  leaderName = '';
  /** Whether the leader is a computer player. */
  isLedByLord = false;
  isKing = false;
  nIconId = 0;
  serverId = 0;
  /** Colour and flag of the legion on the field map. */
  color = '';
  flag = '';

  get isNpc(): boolean {
    return this.nUID === SysGameConfig.NPC_LEGION_UID;
  }

  /** Takes over what the server has sent about legion `uid`. */
  init(uid: number, info: Messages['ProtoFaction.FactionSimpleInfo']): this {
    this.nUID = uid;
    this.strName = info.factionName;
    this.strIconName = info.factionIconName;
    this.legionPower = num(info.factionTotalPower);
    this.strFlagInfo = info.factionFlag;
    this.leaderUid = num(info.factionLeaderUid);
    this.leaderName = info.factionLeaderName;
    this.isLedByLord = info.isLedByLord;
    this.isKing = info.king;
    this.nIconId = info.factionIconId;
    this.serverId = info.serverId;
    return this;
  }

  /** Fills in the NPC legion, whose data the server does not send. */
  initNpc(): this {
    this.nUID = SysGameConfig.NPC_LEGION_UID;
    this.strName = TemplateReader.getLanguageById(NPC_NAME_TEXT);
    this.strIconName = TemplateReader.getLanguageById(NPC_TAG_TEXT);
    this.strFlagInfo = TemplateReader.getGameConfig(Setting.NPC_FLAG);
    this.leaderName = TemplateReader.getLanguageById(NPC_LEADER_TEXT);
    return this;
  }
}
