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
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { medalPage } from '../ui/widgets/medals';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { DynastyLogic } from './DynastyLogic';

type Row = UiOf<'AcEvent/dynasty_rank'>;

const LAST_RANKING = 'LastRanking';
const REWARDED_RANKS = 4;
/** Kinds of legion wars, each with its own rewards: for the throne, in a season, and between four servers. */
enum Contest {
  DYNASTY,
  SEASON,
  FOUR_SERVERS,
}

function showPlace(item: Row, index: number, type: number): void {
  item.setPage('c_bg', index % 2);
  item.setPage('c_num', medalPage(index + 1));
  item.getChild('text_num').text = String(index + 1);
  fillRewards(item.getChild('lst_rewards'), TemplateReader.getRankAward(type, index + 1));
}

/** Ranking of the legions in the throne war, either the current one or the last one. */
export class DynastyRanking extends QF_Window<'AcEvent/MoreAward'> {
  private isLast = false;
  /** Uids of legions by rank, from 1. */
  private ranks = new Map<number, number>();
  private readonly list = this.view.getChild('lis_legion').getChild('lst_paiming1');

  constructor() {
    super('AcEvent/MoreAward');
    this.view.getChild('lis_legion').setPage('type', 1);
    this.list.setRenderer(this, this.drawLegion);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.isLast = record?.param === LAST_RANKING;
    this.update();
    this.list.scrollToView(0);
    GameEventManager.on(GameEventType.DYNASTY_LOGIC_UPDATE, this, this.update);
    return true;
  }

  private update(): void {
    const { aryGroup, aryLastGroup } = DynastyLogic.inst.m_data;
    const legions = this.isLast ? aryLastGroup : aryGroup.flat();
    this.ranks = new Map(legions.map(({ lastRank, factionUid }) => [lastRank, factionUid]));
    let count = 0;
    while (this.ranks.get(count + 1)) count++;
    this.list.numItems = count;
  }

  private drawLegion(index: number, item: Row): void {
    const uid = this.ranks.get(index + 1)!;
    const legion = LegionData.getLegionSimpleInfo(uid);
    item.setPage('c_own', LegionData.isHaveLegion() && uid === LegionData.inst.legionID);
    item.getChild('text_name').text = legion
      ? LegionLogic.formatLegionFlagName(legion.strName, legion.strIconName)
      : TemplateReader.getLanguageById(Text.NONE_YET);
    showPlace(item, index, GameDataConfig.RANK_AWARD_TYPE_23);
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

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const fields = Object.fromEntries(splitList(record?.param).map((pair) => pair.split('_')));
    const usual = CrossServerLogic.inst.isCrossService() ? Contest.SEASON : Contest.DYNASTY;
    this.contest = Number(fields.type ?? usual);
    const page = this.contest === Contest.DYNASTY ? 0 : 1;
    this.view.setPage('scope', page);
    this.view.setPage('type', page);
    this.update();
    GameEventManager.on(GameEventType.DYNASTY_LOGIC_UPDATE, this, this.update);
    return true;
  }

  private update(): void {
    this.view.getChild('lst_paiming').numItems = REWARDED_RANKS;
  }

  private get awards(): number {
    if (this.contest === Contest.SEASON) return GameDataConfig.RANK_AWARD_TYPE_116;
    if (this.contest === Contest.FOUR_SERVERS) return GameDataConfig.RANK_AWARD_TYPE_49;
    return this.view.getController('type').selectedIndex
      ? GameDataConfig.RANK_AWARD_TYPE_26
      : GameDataConfig.RANK_AWARD_TYPE_23;
  }

  private drawPlace(index: number, item: Row): void {
    showPlace(item, index, this.awards);
    item.getChild('text_name').text = '';
  }
}
