import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { explain } from '../core/explain';
import { GameEventManager } from '../core/GameEventManager';
import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { Page } from '../ui/framework/Page';
import { CrossRankLogic } from './CrossRankLogic';
import { COUNTS_END_BEFORE } from '../pvp/season/seasonRules';
import { drawPlace, drawServer, PlaceLook, PlaceOf, type PlaceRow, scoreText } from './crossPlace';

// In a season, four servers compete. This page has two tabs, which rank the four servers and their
// players. `showTab` opens a tab and requests its ranking. The reply calls `onRanking`, which shows it.

const { API } = Proto;
const PLACES_SETTING = 1022035;
const SERVERS = 4;
enum Tab {
  SERVERS,
  PLAYERS,
}

/** Rankings of the season. */
export class CrossServiceRank extends Page<'Rise/Rise_Cross'> {
  constructor() {
    super('Rise/Rise_Cross');
    const { view } = this;
    view.getChild('lst_rank_country').setRenderer(this, this.drawServerRow);
    const players = view.getChild('lst_rank_personal');
    players.setVirtual();
    players.setRenderer(this, this.drawPlayerRow);
    view.getChild('lst_tab').on('clickitem', this, () => this.showTab(view.getChild('lst_tab').selectedIndex));
    const help = view.getChild('btn_jump');
    help.onClick(this, () => explain(Text.SEASON_HELP, help));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.onMsg(API.ProtoCrossRank_CrossRankInfoReq, this, this.onRanking);
    this.showTab(Tab.SERVERS);
    return true;
  }

  private showTab(tab: number): void {
    this.view.getChild('lst_tab').selectedIndex = tab;
    this.view.setPage('c_tab', tab);
    this.update();
    this.requestRanking();
  }

  private requestRanking(): void {
    CrossRankLogic.sendRankInfo(this.rankType, this.arePlayersShown ? this.playerCount : SERVERS);
  }

  /**
   * Redraws the ranking only if the reply belongs to the open tab. The player may have changed the tab after the
   * request.
   */
  private onRanking({ rankType }: Reply<'ProtoCrossRank_CrossRankInfoReq'>): void {
    if (rankType === this.rankType) this.update();
  }

  /** Shows the ranking of the selected tab, players or servers, and the time in which results count. */
  private update(): void {
    const { view } = this;
    if (this.arePlayersShown) {
      view.getChild('lst_rank_personal').numItems = this.playerCount;
      this.drawOwnRank();
    } else view.getChild('lst_rank_country').numItems = SERVERS;

    const season = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_COMPETING);
    if (!season) return;
    // Results count from the start of the season until shortly before its end.
    const dateOf = (time: number) => TimeUtil.getDateTimeStr(time, TimeUtil.ymd_hm);
    view.getChild('text_time').text = TemplateReader.getLanguageById2(
      Text.FROM_TO,
      dateOf(season.startTime),
      dateOf(season.endTime - COUNTS_END_BEFORE),
    );
  }

  /** Draws the player's own rank below the ranking, because he may be too far down to be listed. */
  private drawOwnRank(): void {
    const row = this.view.getChild('com_rank_personal');
    const ownEntry = this.ranking?.own;
    const look = this.lookOf(ownEntry?.rank);
    const hasReward = look === PlaceLook.ENTRY;
    drawPlace(row, PlaceOf.PLAYER, ownEntry?.rank ?? 0, hasReward ? this.rewardType : 0);
    // The layout without a reward shows `text_name2` instead of `text_name`.
    row.setPage('c_data', look);
    row.setPage('c_personal', true);
    row.getChild('text_name').text = ownEntry?.name ?? '';
    row.getChild('text_name2').text = CharData.charName;
    row.getChild('text_dec').text = ownEntry ? scoreText(ownEntry.value) : '';
  }

  /** Only players who are in the list get a reward. */
  private lookOf(ownRank: number | undefined): PlaceLook {
    if (ownRank === undefined) return PlaceLook.UNRANKED;
    return ownRank <= this.playerCount ? PlaceLook.ENTRY : PlaceLook.NO_REWARD;
  }

  private drawServerRow(index: number, place: PlaceRow): void {
    drawPlace(place, PlaceOf.SERVER, index + 1, this.rewardType);
    const entry = this.ranking?.templateRank[index];
    if (entry) drawServer(place, num(entry.playerUid), entry.value);
  }

  private drawPlayerRow(index: number, row: PlaceRow): void {
    drawPlace(row, PlaceOf.PLAYER, index + 1, this.rewardType);
    const entry = this.ranking?.templateRank[index];
    if (!entry) return;
    row.setPage('c_data', PlaceLook.ENTRY);
    row.setPage('c_personal', num(entry.playerUid) === CharData.playerUid);
    row.getChild('text_name').text = entry.name;
    row.getChild('text_dec').text = scoreText(entry.value);
  }

  /** Number of players in the ranking. Only they get a reward. */
  private get playerCount(): number {
    return Number(TemplateReader.getGameConfig(PLACES_SETTING));
  }

  private get arePlayersShown(): boolean {
    return this.view.getChild('lst_tab').selectedIndex === Tab.PLAYERS;
  }

  private get rankType(): number {
    return this.arePlayersShown ? CrossRankLogic.FOURCOUN_PERSONRANK : CrossRankLogic.FOURCOUN_SERVERRANK;
  }

  private get rewardType(): number {
    return this.arePlayersShown ? CrossRankLogic.FOURCOUN_PERSONREWARD : CrossRankLogic.FOURCOUN_SERVERREWARD;
  }

  /** The ranking of the open tab; undefined until it has arrived. */
  private get ranking() {
    const { rankData } = CrossRankLogic;
    return rankData?.rankType === this.rankType ? rankData.rank : undefined;
  }

  protected override onNewDay(): void {
    this.requestRanking();
  }
}
