import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CrossRankLogic } from '../../events/CrossRankLogic';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { num } from '../../core/num';
import type { Messages } from '../../generated/proto/messages';
import { Proto, type Reply } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { medalPage, placeNumber } from '../../ui/widgets/medals';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showSeasonTime } from './seasonTime';

const { API } = Proto;
const SHOWN_PLACES = 50;
/** Pages of `c_data`: a row of the ranking, or the player's own row below it. */
enum RowPage {
  ENTRY,
  VACANT,
  OWN,
  OWN_WITHOUT_PLACE,
}

type Ranking = RowOf<typeof TemplateReader.CROSSS_RANK>;
type Place = Messages['ProtoCrossRank.TemplateRank'];

/** Page of the season window (contest of four servers) that shows one ranking. */
export class CrossRankCom extends Page<'ActivityCross/CrossRank'> {
  private info: Ranking | null = null;

  constructor() {
    super('ActivityCross/CrossRank');
    const list = this.view.getChild('lst_rank');
    list.setVirtual();
    list.setRenderer(this, this.drawPlace);
  }

  /** Called when the player opens the tab of a ranking. The places appear when the server has sent them. */
  show({ info: ranking }: { info: Ranking }): void {
    // Removes the listeners for the ranking that was shown before.
    this.onHide();
    this.info = ranking;
    const { view } = this;
    view.getChild('text_name').text = ranking.text3;
    view.getChild('text_dec').text = ranking.text2;
    showSeasonTime(this, view.getChild('text_time'));
    GameEventManager.onMsg(API.ProtoCrossRank_CrossRankInfoReq, this, this.onRankInfo);
    this.update();
    view.getChild('lst_rank').scrollToView(0);
    CrossRankLogic.sendRankInfo(ranking.ranktype, SHOWN_PLACES);
  }

  /** Ignores the reply if the player has selected another ranking since the request. */
  private onRankInfo({ rankType }: Reply<'ProtoCrossRank_CrossRankInfoReq'>): void {
    if (rankType === this.info?.ranktype) this.update();
  }

  /** The selected ranking. Undefined while its reply has not arrived. */
  private get ranking() {
    const { rankData: lastReply } = CrossRankLogic;
    const isSelected = lastReply?.rankType === this.info?.ranktype;
    return isSelected ? lastReply?.rank : undefined;
  }

  private update(): void {
    this.view.getChild('lst_rank').numItems = SHOWN_PLACES;
    const ownEntry = this.ranking?.own;
    this.fillRow(this.view.getChild('com_rank_personal'), ownEntry, ownEntry?.rank ?? 0, true);
  }

  /** Draws a place of the ranking. The player's own entry, or that of his legion, is highlighted. */
  private drawPlace(index: number, row: UiOf<'ActivityCross/rank_row'>): void {
    const entry = this.ranking?.templateRank[index];
    const isOfLegions = !!this.info?.mark;
    const ownUid = isOfLegions ? LegionData.inst.legionID : CharData.playerUid;
    const isOwn = !!entry && num(entry.playerUid) === ownUid;
    this.fillRow(row, entry, entry?.rank ?? index + 1, isOwn);
  }

  /**
   * Shows a place with its holder and its reward. `isOwn` means that the player or his legion holds it. `place` is 0 if
   * they have none.
   */
  private fillRow(row: UiOf<'ActivityCross/rank_row'>, entry: Place | undefined, place: number, isOwn: boolean): void {
    const score = num(entry?.value ?? 0);
    const isHeld = !!score;
    const otherHolder = isHeld ? entry!.name : '';
    const rewards = place > 0 ? TemplateReader.getRankAward(this.info?.rankaward ?? 0, place) : '';
    const ownPage = isHeld ? RowPage.OWN : RowPage.OWN_WITHOUT_PLACE;
    const otherPage = isHeld ? RowPage.ENTRY : RowPage.VACANT;
    row.setPage('c_data', isOwn ? ownPage : otherPage);
    row.setPage('c_rank', medalPage(place));
    row.getChild('text_rank').text = placeNumber(place);
    row.getChild('text_name').text = isOwn ? this.ownName : otherHolder;
    row.getChild('text_dec').text = isHeld ? ComFunConfig.frameValue2(score) : '';
    fillRewards(row.getChild('lst_rewards'), rewards);
  }

  /** Name of the player or, in a ranking of legions, that of his legion. */
  private get ownName(): string {
    const isOfLegions = !!this.info?.mark;
    return isOfLegions ? LegionData.getLegName(LegionData.inst.m_strName) : LegionData.crossCharName;
  }
}
