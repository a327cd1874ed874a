import type { ComPublicData } from '../core/ComPublicData';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { medalPage } from '../ui/widgets/medals';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { DynastyLogic } from './DynastyLogic';

type Row = UiOf<'AcEvent/dynasty_rank'>;

const LAST_RANKING = 'LastRanking';
const REWARDED_RANKS = 4;
/** Number of the ranking's layout in the UI controller "type" of the list of legions. */
const RANKING_PAGE = 1;
/** Kinds of legion wars, each with its own rewards: for the throne, in a season, and between four servers. */
enum Contest {
  DYNASTY,
  SEASON,
  FOUR_SERVERS,
}

/** Shows a rank and its rewards. */
function showPlace(row: Row, index: number, awardType: number): void {
  row.setPage('c_bg', index % 2);
  row.setPage('c_num', medalPage(index + 1));
  row.getChild('text_num').text = String(index + 1);
  fillRewards(row.getChild('lst_rewards'), TemplateReader.getRankAward(awardType, index + 1));
}

/** Ranking of the legions in the throne war, either the current one or the last one. */
export class DynastyRanking extends QF_Window<'AcEvent/MoreAward'> {
  private showsLastWar = false;
  /** Uids of legions by rank, from 1. */
  private legionByRank = new Map<number, number>();
  private readonly list = this.view.getChild('lis_legion').getChild('lst_paiming1');

  constructor() {
    super('AcEvent/MoreAward');
    this.view.getChild('lis_legion').setPage('type', RANKING_PAGE);
    this.list.setRenderer(this, this.drawLegion);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.showsLastWar = record?.param === LAST_RANKING;
    this.update();
    this.list.scrollToView(0);
    GameEventManager.on(GameEventType.DYNASTY_LOGIC_UPDATE, this, this.update);
    return true;
  }

  /** Lists the legions up to the first rank that nobody has reached yet. */
  private update(): void {
    const { aryGroup, aryLastGroup } = DynastyLogic.inst.m_data;
    const legions = this.showsLastWar ? aryLastGroup : aryGroup.flat();
    this.legionByRank = new Map(legions.map(({ lastRank, factionUid }) => [lastRank, factionUid]));
    let lastRank = 0;
    while (this.legionByRank.get(lastRank + 1)) lastRank++;
    this.list.numItems = lastRank;
  }

  private drawLegion(index: number, row: Row): void {
    const uid = this.legionByRank.get(index + 1)!;
    const legion = LegionData.getLegionSimpleInfo(uid);
    row.setPage('c_own', LegionData.isHaveLegion() && uid === LegionData.inst.legionID);
    row.getChild('text_name').text = legion
      ? LegionLogic.formatLegionFlagName(legion.strName, legion.strIconName)
      : TemplateReader.getLanguageById(Text.NONE_YET);
    showPlace(row, index, GameDataConfig.RANK_AWARD_TYPE_23);
  }
}

/** Rewards for the first four ranks of a legion war. */
export class DynastyRankingReward extends QF_Window<'AcEvent/com_award'> {
  private contest = Contest.DYNASTY;

  constructor() {
    super('AcEvent/com_award');
    this.view.getChild('lst_paiming').setRenderer(this, this.drawPlace);
    this.view.getController('type').on('change', this, this.update);
  }

  /** Shows the rewards of the contest in `record.param`, such as "type_2", or of the contest that is held now. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const fields = Object.fromEntries(splitList(record?.param).map((pair) => pair.split('_')));
    const currentContest = CrossServerLogic.inst.isCrossService() ? Contest.SEASON : Contest.DYNASTY;
    this.contest = Number(fields.type ?? currentContest);
    // The war for the throne has two groups with different rewards, each with a tab. The first tab is selected.
    const hidesTabs = this.contest !== Contest.DYNASTY;
    this.view.setPage('scope', hidesTabs);
    this.view.setPage('type', hidesTabs);
    this.update();
    GameEventManager.on(GameEventType.DYNASTY_LOGIC_UPDATE, this, this.update);
    return true;
  }

  private update(): void {
    this.view.getChild('lst_paiming').numItems = REWARDED_RANKS;
  }

  private get awardType(): number {
    if (this.contest === Contest.SEASON) return GameDataConfig.RANK_AWARD_TYPE_116;
    if (this.contest === Contest.FOUR_SERVERS) return GameDataConfig.RANK_AWARD_TYPE_49;
    const isSecondGroup = this.view.getController('type').selectedIndex !== 0;
    return isSecondGroup ? GameDataConfig.RANK_AWARD_TYPE_26 : GameDataConfig.RANK_AWARD_TYPE_23;
  }

  private drawPlace(index: number, row: Row): void {
    showPlace(row, index, this.awardType);
    row.getChild('text_name').text = '';
  }
}
