import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';

const BUILDS_TEXT = 601100;
const UPGRADES_TEXT = 601101;
const RESEARCHES_TEXT = 601102;

/** A member's building or research project that other members can speed up. */
export class LegionInteriorHelpData {
  readonly m_nHelpID: number;
  readonly m_strPlayerHead: string;
  readonly m_strPlayerName: string;
  readonly m_nBuildID: number;
  readonly m_nBuildLv: number;
  readonly m_nTechID: number;
  readonly m_nHelpTime: number;

  constructor(info: Messages['ProtoFaction.FactionHelpInfo']) {
    this.m_nHelpID = info.helpId;
    this.m_strPlayerHead = info.titleStr;
    this.m_strPlayerName = info.playerName;
    this.m_nBuildID = info.buildId;
    this.m_nBuildLv = info.buildLv;
    this.m_nTechID = info.techId;
    this.m_nHelpTime = info.reduceTime;
  }

  /** Name of the building or technology. */
  get projectName(): string {
    const row = this.m_nBuildID
      ? TemplateReader.getTemplateById(TemplateReader.BUILD, this.m_nBuildID)
      : TemplateReader.getTemplateById(TemplateReader.TECH_TREE, this.m_nTechID);
    return row?.name ?? '';
  }

  /** What the member is doing, for example "Ann is building: Barracks". */
  get m_strDes(): string {
    if (!this.m_nBuildID && !this.m_nTechID) return '';
    return TemplateReader.getLanguageById2(
      textForProject(this, { build: BUILDS_TEXT, upgrade: UPGRADES_TEXT, research: RESEARCHES_TEXT }),
      this.m_strPlayerName,
      this.projectName,
    );
  }
}

/** Chooses the text for a member's project. Level 0 is a building that does not exist yet. */
export function textForProject<Id>(
  { m_nBuildID, m_nBuildLv }: Pick<LegionInteriorHelpData, 'm_nBuildID' | 'm_nBuildLv'>,
  texts: { build: Id; upgrade: Id; research: Id },
): Id {
  if (!m_nBuildID) return texts.research;
  return m_nBuildLv ? texts.upgrade : texts.build;
}

/** A gift that every member can open. */
export class LegionInteriorGiftData {
  readonly m_uid: number;
  readonly m_name: string;
  readonly m_giftId: number;
  readonly m_giftNum: number;
  readonly m_playerUid: number;
  readonly m_time: number;

  constructor(info: Messages['ProtoFaction.GiftNewInfo']) {
    this.m_uid = num(info.uid);
    this.m_name = info.name;
    this.m_giftId = num(info.giftId);
    this.m_giftNum = info.giftNum;
    this.m_playerUid = num(info.playerUid);
    this.m_time = num(info.time);
  }
}

export class LegionInteriorData {
  m_aryLog: string[] = [];
  m_aryGiftState: { itemID: number; itemValue: number }[] = [];
  m_aryGiftLog: string[] = [];
  m_aryHelp: LegionInteriorHelpData[] = [];
  /** Merit that the player has earned by helping today. */
  m_nHelpGongxun = 0;
}
