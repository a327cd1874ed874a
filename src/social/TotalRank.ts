import { sendGetRankInfo } from '../activity/rankings/rankingRequests';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { ArenaData } from '../pvp/arena/ArenaData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { HeroFigures } from '../pvp/HeroFigures';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { OtherPlayerDataLogic } from './OtherPlayerDataLogic';
import { setText, fillRow, fillCard } from './rankedValues';
import { RankingList, type RankRow } from './RankingList';
import { TotalRankData, type WireRanks, type TotalRankDataItem } from './TotalRankData';
import type { TotalRankShowData } from './TotalRankShowData';

const PLACES_TO_REQUEST = 100;
const LEGIONS_BY_CITIES = 203;
const ARENA_GROUP = 7;
/** Portrait of players who have not chosen one. */
const FIRST_HERO = 1001;
/** Page of a row's controller `c_parity`. Pages 0 and 1 are the two backgrounds that alternate. */
const OWN_ROW_PAGE = 2;
/** Number of places that are shown above the list, as cards with the players' figures. */
const TOP_PLACES = 3;

/** Pages of the controller `cRank`. */
enum List {
  FILLED,
  EMPTY,
}

/** Pages of the controller `cState`: what is below the list. */
enum OwnRow {
  NOT_RANKED,
  RANKED,
  ONLY_GRADE,
}

/** Rank that the server gives to all players below the last place of the arena. */
const rankBelowArena = () => ArenaData.maxLengthRank + 2;

/**
 * All rankings of the server: their list at the left (`RankingList`), and the selected one at the right. When the
 * player selects a ranking, `requestRanking` asks the server for it. When it has arrived, `showReceived` calls `draw`.
 * The table Rank has the rankings with their columns.
 */
export class TotalRank extends QF_Dialog<'Rank/Rank'> {
  private readonly rankings: RankingList;
  private selected: RankRow | null = null;
  /** The last ranking that has arrived. */
  private received: TotalRankData | null = null;
  /** Whether the ranking was just selected, so that its list must scroll to the top. */
  private isJustSelected = false;
  /** The players in the first three places, as figures. */
  private readonly figures = new HeroFigures();

  constructor() {
    super('Rank/Rank');
    const { view } = this;
    this.rankings = new RankingList(view.getChild('lst_tab'), (ranking) => {
      this.selected = ranking;
      this.isJustSelected = true;
      this.requestRanking(ranking);
    });
    view.getChild('lst_rank').setVirtual();
    view.getChild('lst_rank').setRenderer(this, this.drawLine);
  }

  override onDisplay(record: TotalRankShowData | null = null): boolean {
    super.onDisplay(record);
    GameEventManager.on(GameEventType.ACTIVITY_RANK, this, this.showReceived);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, () => this.figures.showLoaded());
    if (record?.isBack() && this.selected) this.rankings.select(this.selected);
    else this.rankings.openAt(record?.tab, record?.idx);
    return true;
  }

  protected override onNewDay(): void {
    if (this.selected) this.requestRanking(this.selected);
  }

  private requestRanking({ ranktype }: RankRow): void {
    sendGetRankInfo(ranktype, PLACES_TO_REQUEST);
  }

  /** Called for every received ranking. Ignores rankings that another panel has requested. */
  private showReceived({ rankType, rank }: { rankType: number; rank?: WireRanks }): void {
    const { selected } = this;
    if (!selected || rankType !== Number(selected.ranktype)) return;
    this.received = new TotalRankData(rank, CharData.playerUid);
    if (rankType === LEGIONS_BY_CITIES)
      this.received.rankByCities(
        new Map(LegionLogic.getLegionCityInfo().map(({ legionID, value }) => [legionID, value])),
      );
    this.draw(selected, this.received);
  }

  /** Shows the first three places as cards, the others as a list, and the player's own place below. */
  private draw(ranking: RankRow, { own, aryRank }: TotalRankData): void {
    const { view } = this;
    const otherPlaces = Math.max(aryRank.length - TOP_PLACES, 0);
    for (const place of [1, 2, 3] as const) this.drawTop(view.getChild(`rank${place}`), aryRank[place - 1]);
    view.getChild('lst_rank').numItems = otherPlaces;
    if (otherPlaces && this.isJustSelected) view.getChild('lst_rank').scrollToView(0);
    this.isJustSelected = false;
    view.setPage('cRank', otherPlaces ? List.FILLED : List.EMPTY);

    // The titles of the columns, such as "Rank:Lord:Power". `param2` has those for a contest between servers.
    const titles = (CrossServerLogic.inst.isCrossService() ? ranking.param2 : ranking.param).split(':');
    const banner = view.getChild('com_banner');
    // Page 0 has three columns, page 1 has four.
    banner.setPage('cState', titles.length - 3);
    titles.forEach((title, i) => setText(banner, `title_param${i + 1}`, title));

    this.drawOwn(own, ranking);
  }

  /** Shows the player's own place. In the arena, shows his grade beside it, or alone if he is below the last place. */
  private drawOwn(own: TotalRankDataItem, ranking: RankRow): void {
    const { view } = this;
    const isArena = Math.floor(ranking.ranktype / 100) === ARENA_GROUP;
    // All players below the last place of the arena have the same rank, which is not shown.
    const isBelowRanking = isArena && own.rank === rankBelowArena();
    const isRanked = own.rank !== 0;
    const rowPage = isRanked ? OwnRow.RANKED : OwnRow.NOT_RANKED;
    view.setPage('cState', isBelowRanking ? OwnRow.ONLY_GRADE : rowPage);
    const row = view.getChild('com_personal');
    row.setPage('cRanktype', ranking.type);
    if (isRanked) fillRow(row, own, ranking);
    else {
      PlayerHeadFrameLogic.updateHead(view.getChild('com_own_head'));
      view.getChild('text_own_name').text = CharData.charName;
    }

    // In the arena, `addData` is "0,grade".
    const arenaGrade = isArena ? String(own.addData).split(',')[1] : '';
    const gradePicture = arenaGrade ? `${ResConfig.UI_ARENAGRADE}${arenaGrade}.png` : '';
    view.getChild('lod_grade').url = isBelowRanking ? gradePicture : '';
    row.getChild('lod_grade').url = isBelowRanking ? '' : gradePicture;
  }

  /** Draws the card of one of the first three places. */
  private drawTop(card: UiOf<'Rank/rank_top'>, entry: TotalRankDataItem | undefined): void {
    const ranking = this.selected!;
    const slot = card.getChild('com_slot');
    card.setPage('rankType', ranking.type);
    card.setPage('c_State', !entry);
    slot.offAll(this);
    // The badge for members of the publisher's platform.
    ComFunConfig.updateBlueVipObj(card, entry?.nKXBlueStr ?? '');
    slot.visible = !!entry;
    this.figures.show(card.getChild('gra_hero'), entry ? heroOf(entry) : 0);
    if (!entry) return;
    PlayerHeadFrameLogic.showHeadOf(slot, entry.strPlayerHead);
    slot.onClick(this, () => this.openEntry(entry));
    fillCard(card, entry, ranking);
  }

  /** Draws one of the places from the fourth on. */
  private drawLine(index: number, row: UiOf<'Rank/rank_row'>): void {
    const entry = this.received?.aryRank[index + TOP_PLACES];
    // The first three places have cards above the list.
    const isShown = !!entry && entry.rank > TOP_PLACES;
    row.offAll(this);
    row.visible = isShown;
    if (!isShown) return;
    const ranking = this.selected!;
    row.setPage('cType', ranking.type);
    const isOwn = entry.playerUID === CharData.playerUid;
    row.setPage('c_parity', isOwn ? OWN_ROW_PAGE : index % 2);
    row.onClick(this, () => this.openEntry(entry));
    fillRow(row, entry, ranking);
  }

  /** Opens the player of an entry, or the hero in rankings of heroes. */
  private openEntry({ playerUID: uid, addData }: TotalRankDataItem): void {
    const panel = Number(this.selected?.panelid);
    const hasHero = addData !== -1;
    if (panel === PanelManageIdx.COMMON_PLAYER_INFORMATION && uid) openPanel(panel, { uid });
    if (panel === PanelManageIdx.HERO_SHARE && hasHero) OtherPlayerDataLogic.sendOtherPlayerInfo(uid, Number(addData));
  }

  override onHide(): void {
    super.onHide();
    this.figures.clear();
  }
}

/** The hero whose figure stands for a player: the one of his portrait, which is stored as "hero:frame". */
const heroOf = ({ strPlayerHead }: TotalRankDataItem) => Number(strPlayerHead.split(':')[0]) || FIRST_HERO;
