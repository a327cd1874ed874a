/*
 * Shows the first places of one ranking and a separate row for the player or his legion. `show`
 * draws at once with what `CrossRankLogic` already holds and then requests fresh data, so a
 * ranking loaded before appears without delay. The reply passes through `onRankInfo` to `update`,
 * which redraws both the list and the own row. All rows go through `fillRow`, which also handles
 * places that nobody has taken.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { TemplateReader } from '../core/TemplateReader';
import type { RowOf } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { CrossRankLogic } from '../events/CrossRankLogic';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { Page } from '../ui/framework/Page';
import { medalPage, placeNumber } from '../ui/widgets/medals';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { showSeasonTime } from './seasonTime';

const { API } = Proto;
const SHOWN_PLACES = 50;
/**
 * The numbers are the pages of `c_data` in the row's view, so they have to keep this order.
 */
enum RowPage {
  ENTRY,
  EMPTY,
  OWN,
  OWN_EMPTY,
}

type Ranking = RowOf<typeof TemplateReader.CROSSS_RANK>;
type Place = Messages['ProtoCrossRank.TemplateRank'];

/** Page of the season window (contest of four servers) that shows one ranking. */
export class CrossRankCom extends Page<'ActivityCross/CrossRank'> {
  private info: Ranking | null = null;

  constructor() {
    super('ActivityCross/CrossRank');
    const list = this.view.getChild('lst_rank');
    // In a virtual list one row view serves several places in turn. `fillRow` therefore sets every
    // part of a row, also when a place is empty.
    list.setVirtual();
    list.setRenderer(this, this.drawPlace);
  }

  show({ info }: { info: Ranking }): void {
    this.onHide();
    this.info = info;
    const { view } = this;
    view.getChild('text_name').text = info.text3;
    view.getChild('text_dec').text = info.text2;
    showSeasonTime(this, view.getChild('text_time'));
    // Registered before the request at the end of this method, so that the listener is in place
    // when the reply comes.
    GameEventManager.onMsg(API.ProtoCrossRank_CrossRankInfoReq, this, this.onRankInfo);
    this.update();
    view.getChild('lst_rank').scrollToView(0);
    CrossRankLogic.sendRankInfo(info.ranktype, SHOWN_PLACES);
  }

  /** Ignores the reply if the player has selected another ranking since the request. */
  private onRankInfo({ rankType }: Reply<'ProtoCrossRank_CrossRankInfoReq'>): void {
    if (rankType === this.info?.ranktype) this.update();
  }

  /**
   * `CrossRankLogic` holds one ranking at a time. If it is of another type than the selected one,
   * it counts as not loaded, and the rows are drawn empty instead of with the wrong players.
   */
  private get ranking() {
    const { rankData } = CrossRankLogic;
    return rankData?.rankType === this.info?.ranktype ? rankData?.rank : undefined;
  }

  private update(): void {
    // The number of rows does not depend on the entries received, so places still free show their
    // number and reward.
    this.view.getChild('lst_rank').numItems = SHOWN_PLACES;
    // Without an own entry the place is 0, for which `fillRow` shows no reward.
    this.fillRow(this.view.getChild('com_rank_personal'), this.ranking?.own, this.ranking?.own?.rank ?? 0, true);
  }

  private drawPlace(index: number, item: UiOf<'ActivityCross/rank_row'>): void {
    const entry = this.ranking?.templateRank[index];
    // In a ranking with `mark` set, `playerUid` of an entry holds a legion's id, so it is compared
    // with the legion.
    const own = this.info?.mark ? LegionData.inst.legionID : CharData.playerUid;
    // A free place takes its number from the index: index 7 becomes place 8.
    this.fillRow(item, entry, entry?.rank ?? index + 1, !!entry && num(entry.playerUid) === own);
  }

  private fillRow(row: UiOf<'ActivityCross/rank_row'>, entry: Place | undefined, place: number, isOwn: boolean): void {
    const value = num(entry?.value ?? 0);
    // The value decides whether a row counts as filled. An entry with the value 0 is drawn like a
    // place without an entry.
    row.setPage('c_data', isOwn ? (value ? RowPage.OWN : RowPage.OWN_EMPTY) : value ? RowPage.ENTRY : RowPage.EMPTY);
    row.setPage('c_rank', medalPage(place));
    row.getChild('text_rank').text = placeNumber(place);
    // `entry!` holds here, because without an entry `value` is 0 and the empty text is chosen.
    row.getChild('text_name').text = isOwn ? this.ownName : value ? entry!.name : '';
    row.getChild('text_dec').text = value ? ComFunConfig.frameValue2(value) : '';
    fillRewards(
      row.getChild('lst_rewards'),
      place > 0 ? TemplateReader.getRankAward(this.info?.rankaward ?? 0, place) : '',
    );
  }

  /**
   * Taken from local data and not from the entry, so the own row has a name even before a reply or
   * without a rank.
   */
  private get ownName(): string {
    return this.info?.mark ? LegionData.getLegName(LegionData.inst.m_strName) : LegionData.crossCharName;
  }
}
