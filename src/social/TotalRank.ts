import { ActivityLogic } from '../activity/ActivityLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { ArenaData } from '../pvp/ArenaData';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { HeroFigures } from '../pvp/HeroFigures';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { OtherPlayerDataLogic } from './OtherPlayerDataLogic';
import { TotalRankData, type TotalRankDataItem, type WireRanks, Change } from './TotalRankData';
import type { TotalRankShowData } from './TotalRankShowData';

type RankRow = RowOf<'Rank'>;

const GROUP_COUNT = 6;
const PLACES_TO_REQUEST = 100;
const LEGIONS_BY_CITIES = 203;
/** Id of the ranking with a percentage, and the position of this value. */
const IN_PERCENT = 202;
const SHARE_POSITION = 2;
const ARENA_GROUP = 7;
/** Portrait of players who have not chosen one. */
const FIRST_HERO = 1001;
const HEADER_HEIGHT = 56;
const LINE_HEIGHT = 64;

/** Number of places that are shown above the list, with portraits. */
const TOP_PLACES = 3;

/** Names of the text fields for the values of an entry. */
interface ValueFields {
  name: string;
  power: string;
  /** Field of any other value, by its position in `aryParam`. */
  other: (position: number) => string;
}

const FIELDS_OF_TOP: ValueFields = { name: 'textname', power: 'textpower', other: (position) => `text${position + 1}` };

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
 * All rankings of the server: groups, such as "Lords", at the left, and the selected ranking at the right. The id of a
 * ranking is that of its group and its position there: 203 is ranking 3 of group 2.
 *
 * `showRanking` selects a ranking and requests it. When it has arrived, `showReceived` calls `draw`. The table Rank has
 * the rankings with their columns.
 */
export class TotalRank extends QF_Dialog<'Rank/Rank'> {
  private chosenGroup = 0;
  private selected: RankRow | null = null;
  private ranking: TotalRankData | null = null;
  /** Whether the ranking was just selected, so that its list must scroll to the top. */
  private isJustSelected = false;
  /** The players in the first three places, as figures. */
  private readonly figures = new HeroFigures();

  constructor() {
    super('Rank/Rank');
    const { view } = this;
    view.getChild('lst_tab').setRenderer(this, this.drawGroup);
    view.getChild('lst_rank').setVirtual();
    view.getChild('lst_rank').setRenderer(this, this.drawLine);
  }

  override onDisplay(record: TotalRankShowData | null = null): boolean {
    super.onDisplay(record);
    GameEventManager.on(GameEventType.ACTIVITY_RANK, this, this.showReceived);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, () => this.figures.showLoaded());
    const tab = record?.tab ?? 0;
    if (record?.isBack() && this.selected) this.showRanking(this.selected);
    else this.openGroup(groupAt(tab > 0 && tab <= GROUP_COUNT ? tab : 1), record?.idx);
    return true;
  }

  protected override onNewDay(): void {
    if (this.selected) this.requestRanking(this.selected);
  }

  private requestRanking({ ranktype }: RankRow): void {
    ActivityLogic.sendGetRankInfo(ranktype, PLACES_TO_REQUEST);
  }

  // List of the groups and their rankings

  private openGroup(group: number, wanted = 0): void {
    this.chosenGroup = group;
    const rows = openRows(group);
    const wantedRow = rows.find(({ id }) => id === 100 * group + wanted) ?? rows[0];
    if (wantedRow) this.showRanking(wantedRow);
    else this.drawGroups();
  }

  private showRanking(row: RankRow): void {
    this.selected = row;
    this.isJustSelected = true;
    this.drawGroups();
    this.requestRanking(row);
  }

  private drawGroups(): void {
    this.view.getChild('lst_tab').numItems = GROUP_COUNT;
  }

  /** Draws a group and, if it is open, its rankings. Hides it, with height 0, while none of them is available. */
  private drawGroup(index: number, item: UiOf<'Rank/rank_group'>): void {
    const group = groupAt(index + 1);
    const rows = openRows(group);
    const isOpen = group === this.chosenGroup;
    const shownHeight = isOpen ? HEADER_HEIGHT + LINE_HEIGHT * rows.length : HEADER_HEIGHT;
    item.visible = rows.length > 0;
    item.height = rows.length ? shownHeight : 0;
    // During a season (a contest between several servers), a globe marks the groups of lords and of legions.
    item.setPage('c_cross', index < 2 && CrossServerLogic.inst.isCrossService());
    item.setPage('c_open', isOpen);
    item.getChild('title').text = groupRow(index + 1)?.title ?? '';
    item.getChild('btn_select').offAll(this);
    item.getChild('btn_select').onClick(this, () => this.openGroup(group));

    const list = item.getChild('list');
    list.height = LINE_HEIGHT * rows.length;
    list.itemRenderer = (position, button) => ((button as UiButton).title = rows[position].title);
    list.numItems = isOpen ? rows.length : 0;
    list.selectedIndex = rows.findIndex(({ id }) => id === this.selected?.id);
    list.offAll(this);
    list.on('clickitem', this, () => this.showRanking(rows[list.selectedIndex]));
  }

  // Drawing the selected ranking

  /** Called for every received ranking. Ignores rankings that another panel has requested. */
  private showReceived({ rankType, rank }: { rankType: number; rank?: WireRanks }): void {
    if (rankType !== Number(this.selected?.ranktype)) return;
    this.ranking = new TotalRankData(rank, CharData.playerUid);
    if (rankType === LEGIONS_BY_CITIES)
      this.ranking.rankByCities(
        new Map(LegionLogic.getLegionCityInfo().map(({ legionID, value }) => [legionID, value])),
      );
    this.draw(this.selected!, this.ranking);
  }

  /** Shows the first three places with portraits, the others as a list, and the player's own place below. */
  private draw(row: RankRow, { own, aryRank }: TotalRankData): void {
    const { view } = this;
    const { type: pageOfRanking, ranktype: ranking } = row;
    const otherPlaces = Math.max(aryRank.length - TOP_PLACES, 0);
    for (const place of [1, 2, 3] as const) this.drawTop(view.getChild(`rank${place}`), aryRank[place - 1]);
    view.getChild('lst_rank').numItems = otherPlaces;
    if (otherPlaces && this.isJustSelected) view.getChild('lst_rank').scrollToView(0);
    this.isJustSelected = false;
    view.setPage('cRank', otherPlaces ? List.FILLED : List.EMPTY);

    // The titles of the columns, such as "Rank:Lord:Power". `param2` has those for a contest between servers.
    const titles = (CrossServerLogic.inst.isCrossService() ? row.param2 : row.param).split(':');
    const banner = view.getChild('com_banner');
    // Page 0 has three columns, page 1 has four.
    banner.setPage('cState', titles.length - 3);
    titles.forEach((title, i) => setText(banner, `title_param${i + 1}`, title));

    const personal = view.getChild('com_personal');
    personal.setPage('cRanktype', pageOfRanking);
    view.setPage('cState', own.rank ? OwnRow.RANKED : OwnRow.NOT_RANKED);
    this.fill(personal, own);
    this.drawGrade(own, ranking);
  }

  /** Shows the player's grade in the rankings of the arena: beside his place, or alone if he is below the last place. */
  private drawGrade(own: TotalRankDataItem, rankType: number): void {
    const { view } = this;
    const isArena = Math.floor(rankType / 100) === ARENA_GROUP;
    // In the arena, `addData` is "0,grade".
    const arenaGrade = isArena ? String(own.addData).split(',')[1] : '';
    const url = arenaGrade ? `${ResConfig.UI_ARENAGRADE}${arenaGrade}.png` : '';
    const isBelowRanking = isArena && own.rank === rankBelowArena();
    // Replaces the page that `draw` has chosen.
    if (isBelowRanking) view.setPage('cState', OwnRow.ONLY_GRADE);
    const gradeAlone = view.getChild('lod_grade');
    const gradeBesidePlace = view.getChild('com_personal').getChild('lod_grade');
    gradeAlone.url = isBelowRanking ? url : '';
    gradeBesidePlace.url = isBelowRanking ? '' : url;
  }

  /** Draws one of the first three places. */
  private drawTop(item: UiOf<'Rank/rank_top'>, entry: TotalRankDataItem | undefined): void {
    const slot = item.getChild('com_slot');
    item.setPage('rankType', Number(this.selected?.type));
    item.setPage('c_State', !entry);
    slot.offAll(this);
    ComFunConfig.updateBlueVipObj(item, entry?.nKXBlueStr ?? '');
    slot.visible = !!entry;
    this.figures.show(item.getChild('gra_hero'), entry ? heroOf(entry) : 0);
    if (!entry) return;
    PlayerHeadFrameLogic.showHeadOf(slot, entry.strPlayerHead);
    slot.onClick(this, () => this.openEntry(entry));
    this.writeValues(item, entry, FIELDS_OF_TOP);
  }

  /** Draws one of the places from the fourth on. */
  private drawLine(index: number, item: UiOf<'Rank/rank_row'>): void {
    const entry = this.ranking?.aryRank[index + TOP_PLACES];
    // The first three places have cards above the list.
    const isShown = !!entry && entry.rank > TOP_PLACES;
    item.offAll(this);
    item.visible = isShown;
    if (!isShown) return;
    item.setPage('cType', Number(this.selected?.type));
    item.setPage('c_parity', index % 2);
    item.onClick(this, () => this.openEntry(entry));
    this.fill(item, entry);
  }

  /** Fills the row of an entry: place, portrait, movement since yesterday and the values of the ranking. */
  private fill(item: UiOf<'Rank/rank_row'> | UiOf<'Rank/rank_own'>, entry: TotalRankDataItem): void {
    const isRanked = entry.rank !== 0;
    if (!isRanked) return;
    // Both kinds of rows have the same fields.
    const line = item as UiOf<'Rank/rank_row'>;
    line.getChild('text_1').text = String(entry.rank);
    const head = line.getChild('com_slot_user');
    if (head.visible) PlayerHeadFrameLogic.showHeadOf(head, entry.strPlayerHead);
    const movement = line.getChild('lod_result');
    movement.visible = entry.ch !== Change.NONE;
    movement.url = entry.ch === Change.LOWER ? 'ui://Common/icon_down' : 'ui://Common/icon_up';
    ComFunConfig.updateBlueVipObj(line, entry.nKXBlueStr);
    // The field "text_1" shows the rank, so the first value belongs into "text_2".
    this.writeValues(line, entry, { name: 'text_player', power: 'text_power', other: (i) => `text_${i + 2}` });
  }

  /** Writes the values of an entry into its text fields. The table says which of them are the name and the power. */
  private writeValues(item: UiComponent, { aryParam: values }: TotalRankDataItem, fields: ValueFields): void {
    const ranking = this.selected!;
    const namePosition = positionOf(ranking.itsname);
    const powerPosition = positionOf(ranking.itspower);
    clearOtherValues(item);
    const power = values[powerPosition];
    setText(item, fields.name, values[namePosition] ?? '');
    setText(item, fields.power, power === undefined ? '' : ComFunConfig.frameValue2(Number(power)));
    values.forEach((value, i) => {
      if (i === namePosition || i === powerPosition) return;
      const isShare = ranking.id === IN_PERCENT && i === SHARE_POSITION;
      setText(item, fields.other(i), isShare ? `${(100 * Number(value)).toFixed(1)}%` : value);
    });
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

/** Table row of a group. `place` is the group's position in the list at the left, from 1. */
const groupRow = (place: number) => TemplateReader.getTemplateById(TemplateReader.RANK, place);
/** Number of the group at `place`. The ids of its rankings are this number times 100 plus their position. */
const groupAt = (place: number) => Number(groupRow(place)?.ranktype);

/** Rankings of a group that the player's level has opened. */
function openRows(group: number): RankRow[] {
  return TemplateReader.getTemplateArray(TemplateReader.RANK).filter(
    ({ id, functionLv }) => Math.floor(id / 100) === group && functionLv <= CharData.lv,
  );
}

/**
 * Position in `aryParam` of a column that the table names. The table counts the columns from 1, and the first one is
 * the rank, which is not in `aryParam`.
 */
const positionOf = (column: number) => column - 2;

/** The hero whose figure stands for a player: the one of his portrait, which is stored as "hero:frame". */
const heroOf = ({ strPlayerHead }: TotalRankDataItem) => Number(strPlayerHead.split(':')[0]) || FIRST_HERO;

/** Rows are reused: clears the values of the previous ranking, in the fields "text2" to "text9" or "text_2" to "text_9". */
function clearOtherValues(item: UiComponent): void {
  for (const child of item.children) if (/^text_?[2-9]$/.test(child.name)) child.text = '';
}

/** Sets the text of the child `name`. Some layouts have no such child. */
function setText(item: UiComponent, name: string, text: string): void {
  const child = item.findChild(name);
  if (child) child.text = text;
}
