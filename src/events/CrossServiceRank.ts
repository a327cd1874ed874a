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
import { COUNTS_END_BEFORE } from '../pvp/seasonRules';
import { drawPlace, drawServer, PlaceLook, PlaceOf, type PlaceRow, scoreText } from './crossPlace';

const { API } = Proto;
const PLACES_SETTING = 1022035;
const SERVERS = 4;

/** Rankings of the season, in which four servers compete: the servers, and their players. */
export class CrossServiceRank extends Page<'Rise/Rise_Cross'> {
  constructor() {
    super('Rise/Rise_Cross');
    const { view } = this;
    view.getChild('lst_rank_country').setRenderer(this, this.drawServer);
    const players = view.getChild('lst_rank_personal');
    players.setVirtual();
    players.setRenderer(this, this.drawPlayer);
    view.getChild('lst_tab').on('clickitem', this, () => this.choose(view.getChild('lst_tab').selectedIndex));
    const help = view.getChild('btn_jump');
    help.onClick(this, () => explain(Text.SEASON_HELP, help));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.onMsg(API.ProtoCrossRank_CrossRankInfoReq, this, this.onRanking);
    this.choose(0);
    return true;
  }

  private get places(): number {
    return Number(TemplateReader.getGameConfig(PLACES_SETTING));
  }

  private get isOfPlayers(): boolean {
    return this.view.getChild('lst_tab').selectedIndex > 0;
  }

  private get rankType(): number {
    return this.isOfPlayers ? CrossRankLogic.FOURCOUN_PERSONRANK : CrossRankLogic.FOURCOUN_SERVERRANK;
  }

  private get awards(): number {
    return this.isOfPlayers ? CrossRankLogic.FOURCOUN_PERSONREWARD : CrossRankLogic.FOURCOUN_SERVERREWARD;
  }

  private get ranking() {
    const { rankData } = CrossRankLogic;
    return rankData?.rankType === this.rankType ? rankData.rank : undefined;
  }

  private choose(tab: number): void {
    this.view.getChild('lst_tab').selectedIndex = tab;
    this.view.setPage('c_tab', tab);
    this.update();
    this.requestRanking();
  }

  private requestRanking(): void {
    CrossRankLogic.sendRankInfo(this.rankType, this.isOfPlayers ? this.places : SERVERS);
  }

  protected override onNewDay(): void {
    this.requestRanking();
  }

  /**
   * Redraws the ranking only if the reply belongs to the open tab. The player may have changed the tab after the
   * request.
   */
  private onRanking({ rankType }: Reply<'ProtoCrossRank_CrossRankInfoReq'>): void {
    if (rankType === this.rankType) this.update();
  }

  private update(): void {
    const { view } = this;
    if (this.isOfPlayers) {
      view.getChild('lst_rank_personal').numItems = this.places;
      this.drawOwn();
    } else view.getChild('lst_rank_country').numItems = SERVERS;
    const season = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_COMPETING);
    const date = (time: number) => TimeUtil.getDateTimeStr(time, TimeUtil.ymd_hm);
    if (season)
      view.getChild('text_time').text = TemplateReader.getLanguageById2(
        Text.FROM_TO,
        date(season.startTime),
        date(season.endTime - COUNTS_END_BEFORE),
      );
  }

  private drawServer(index: number, row: PlaceRow): void {
    drawPlace(row, PlaceOf.SERVER, index + 1, this.awards);
    const entry = this.ranking?.templateRank[index];
    if (entry) drawServer(row, num(entry.playerUid), entry.value);
  }

  private drawPlayer(index: number, row: PlaceRow): void {
    drawPlace(row, PlaceOf.PLAYER, index + 1, this.awards);
    const entry = this.ranking?.templateRank[index];
    if (!entry) return;
    row.setPage('c_data', PlaceLook.ENTRY);
    row.setPage('c_personal', num(entry.playerUid) === CharData.playerUid);
    row.getChild('text_name').text = entry.name;
    row.getChild('text_dec').text = scoreText(entry.value);
  }

  private drawOwn(): void {
    const row = this.view.getChild('com_rank_personal');
    const own = this.ranking?.own;
    const hasPrize = !!own && own.rank <= this.places;
    drawPlace(row, PlaceOf.PLAYER, own?.rank ?? 0, hasPrize ? this.awards : 0);
    row.setPage('c_data', hasPrize ? PlaceLook.ENTRY : own ? PlaceLook.NO_REWARD : PlaceLook.UNRANKED);
    row.setPage('c_personal', 1);
    row.getChild('text_name').text = own?.name ?? '';
    row.getChild('text_name2').text = CharData.charName;
    row.getChild('text_dec').text = own ? scoreText(own.value) : '';
  }
}
