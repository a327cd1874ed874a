import { BattleConfig } from '../../battle/sim/BattleConfig';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { guideDone } from '../../core/guide';
import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { stage } from '../../engine/Stage';
import { clamp } from '../../engine/clamp';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto, type Reply } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { QF_Window } from '../../ui/framework/QF_Window';
import { cellCentre, type Point } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { distanceBetween } from '../marches/ways';
import {
  allowedLevel,
  ANY_LEVEL,
  type ExploreKind,
  exploreKinds,
  highestLevel,
  levelsOf,
  levelsThatDrop,
} from './exploreKinds';
import { makeRoom, showInterfaceAgain } from './makeRoom';
import type { RMapExploreParam } from './RMapExploreParam';
import { placeAtBottom } from '../../ui/framework/placeAtBottom';
import { MONSTER, NOTHING, ResTypeJudgment } from '../elements/elementTypes';

// In this window, the player searches for the nearest monster or resource of a kind and level. Each further search
// finds the next one. Other windows open it with a suggestion (`RMapExploreParam`), for example for an item that the
// player lacks. It then marks the monsters that drop this item.
//
// `SelectedRes` selects a kind, the slider a level, and `Explore` sends the request. The reply calls `ShowSelectedRes`,
// which moves the view to the found element and shows a button that opens its details.

type Found = Reply<'ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq'>;

const { ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq: EXPLORE } = Proto.API;
/**
 * Value of `SelectIdx` for the highest level that the player can search for. `SelectedRes` replaces it by this level.
 */
const HIGHEST_LEVEL = 999;
/** Row of the monsters in the list of kinds. The other rows are resources. */
const MONSTERS_ROW = 0;
/** Part of the screen's height by which a found element is above the middle, where this window does not cover it. */
const SHIFT_OF_TARGET = 0.18;
const ROUND_TEXT = 800266;
const DISTANCE_TEXT = 800268;
const LIMIT_TEXTS = { monsters: 800019, resources: 800018 } as const;
const MONSTER_FIGURE_SETTING = 801033;
const METRES_SETTING = Setting.METRES_PER_PIXEL;
/** Number of the wanted item that the player is shown as his goal. */
const WANTED_ITEMS = 5;
const NO_SUGGESTION = -1;
/** Pages of the controller `c_obtain`. */
enum ItemMark {
  DROPPED,
  NOT_DROPPED,
}

/** Window that searches for the nearest monster or resource of a kind and level. */
export class RMapExplore extends QF_Window<'Resource/RMapExplore'> {
  SelectedResIdx = 0;
  SelectIdx = HIGHEST_LEVEL;
  SelectBookmarkIdx = -1;
  ExploreNum = 0;
  MonsterLvS: number[] = [];
  IsSeleteMon = false;
  ResData: Found | null = null;
  private wasForMonsters = false;
  private param: RMapExploreParam | null = null;
  private kinds: readonly ExploreKind[] = [];
  private readonly figure = new GameAniBase();
  private readonly bar = this.view.getChild('bar_lv');

  constructor() {
    super('Resource/RMapExplore', { autoCenter: false, maskAlpha: 0 });
    const { view, bar } = this;
    view.getChild('list_type').setRenderer(this, this.showKind);
    view.getChild('btn_Less').onClick(this, this.changeLevel, [-1]);
    view.getChild('btn_Add').onClick(this, this.changeLevel, [1]);
    bar.on('change', this, this.stateChanged);
    view.getChild('btn_search').onClick(this, this.Explore);
    view.getChild('btn_ShowRes').onClick(this, this.openFoundElement);
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
  }

  private get isMonster(): boolean {
    return this.SelectedResIdx === MONSTERS_ROW;
  }

  override resize(): void {
    super.resize();
    placeAtBottom(this.view);
  }

  /** Opens the search. Does not open it when the player comes back from the window of a found element. */
  override onDisplay(param: RMapExploreParam | null = null): boolean {
    super.onDisplay(param);
    if (param?.isBack()) return false;
    this.param = param;
    this.kinds = exploreKinds();
    this.hideResult();
    this.applySuggestion(param);
    this.listKinds();
    this.showSelection();
    this.view.getChild('text_target').text = TemplateReader.getLanguageById2(ROUND_TEXT, this.startName);
    GameEventManager.onMsg(EXPLORE, this, this.ShowSelectedRes);
    // Hides the interface of the map below this window.
    makeRoom();
    this.searchForItem(param?.itemId ?? '');
    return true;
  }

  /** Hides the result of the last search. */
  private hideResult(): void {
    for (const name of ['btn_ShowRes', 'text_num', 'com_item', 'lbl_stance'] as const)
      this.view.getChild(name).visible = false;
  }

  /** Shows the selected kind and level. */
  private showSelection(): void {
    const suggestedLevel = this.SelectIdx;
    // Selects at most the highest level that the player can hunt.
    this.SelectedRes(this.SelectedResIdx);
    // A level whose monsters drop the wanted item is shown even if the player cannot hunt them yet.
    const isLevelWanted = !!this.param?.monsterLvS;
    if (isLevelWanted) this.changeLevel(suggestedLevel - this.bar.value);
  }

  private listKinds(): void {
    this.view.setPage('c_scope', CrossServerLogic.inst.isCrossService());
    const list = this.view.getChild('list_type');
    list.numItems = this.kinds.length;
    // The last selection may be a resource that exists only in a season.
    if (this.SelectedResIdx >= this.kinds.length) this.SelectedResIdx = MONSTERS_ROW;
    list.selectedIndex = this.SelectedResIdx;
  }

  /** Selects what the caller suggests: a row of the list (`tab`, from 1), or monsters that drop a wanted item. */
  private applySuggestion(param: RMapExploreParam | null): void {
    this.IsSeleteMon = !!param?.IsSeleteMon;
    this.SelectBookmarkIdx = param?.tab ? param.tab - 1 : NO_SUGGESTION;
    if (param?.tab) {
      this.SelectedResIdx = param.tab - 1;
      this.SelectIdx = HIGHEST_LEVEL;
    }
    if (param?.monsterLvS) this.selectMonsters(param.monsterLvS);
  }

  /**
   * Selects the lowest of these levels that the player can hunt. If all are too high for him, selects the highest of
   * them. If every level will do (`ANY_LEVEL`), selects the highest that he can hunt.
   */
  private selectMonsters(levels: string): void {
    this.SelectedResIdx = MONSTERS_ROW;
    this.MonsterLvS = levelsOf(levels);
    const [highest] = this.MonsterLvS;
    const highestHuntable = allowedLevel(this.kinds[MONSTERS_ROW]);
    // The levels are sorted, highest first.
    const lowestHuntable = this.MonsterLvS.filter((level) => level <= highestHuntable).at(-1);
    this.SelectIdx = levels === ANY_LEVEL ? highestHuntable : (lowestHuntable ?? highest);
  }

  /** If the player wants an item, shows it and searches at once for a monster that drops it. */
  private searchForItem(itemId: string): void {
    const icon = itemId ? ResConfig.getUItemIconUrl(itemId) : '';
    this.bar.getChild('grip').getChild('com_item').getChild('lab_item').getChild('icon').url = icon;
    this.view.getChild('com_item').getChild('lab_item').getChild('icon').url = icon;
    if (!itemId) return;
    // Shows how many of the item the player has.
    this.belongingsChanged();
    const levels = levelsThatDrop(itemId);
    if (levels.length) this.MonsterLvS = levels;
    this.Explore();
  }

  protected override belongingsChanged(): void {
    const itemId = Number(this.param?.itemId);
    if (itemId) this.view.getChild('text_num').text = ComFunConfig.frameColorCurrItem(itemId, WANTED_ITEMS);
  }

  /** Where the search begins: at the march from which this window was opened, otherwise at the player's start area. */
  private get start(): { name: string; place: Point } | null {
    const march = ResouMapData.getMarchingDataByUid(this.param?.heroUIdsStr ?? '');
    if (march) {
      const team = PlayerGroupsData.inst.getGroupsByUID(march.groupUid);
      return { name: team?.strName ?? march.playerName, place: march.CurrPos };
    }
    const area = ResouMapData.CanStartBirthPoint();
    return area && { name: area.name, place: area.pixelPoint };
  }

  private get startName(): string {
    return this.start?.name ?? '';
  }

  // Selecting a kind and a level

  /** Draws a kind that the player can search for. The monsters have an animated figure. */
  private showKind(index: number, row: UiOf<'Resource/RMapExplore.list_type_item'>): void {
    const { id, name, description, picture } = this.kinds[index];
    row.name = `kind_${id}`;
    const icon = row.getChild('icon');
    icon.setPage('type', picture);
    row.getChild('title').text = TemplateReader.getLanguageById(name);
    row.getChild('text_des').text = TemplateReader.getLanguageById(description);
    row.offAll(this);
    row.onClick(this, this.SelectedRes, [index]);
    if (index !== MONSTERS_ROW) return;
    icon.getChild('g_MonsterAin').node.addChild(this.figure);
    this.figure.scale.set(0.45);
    this.figure.setData(
      numberSetting(MONSTER_FIGURE_SETTING),
      BattleConfig.DIR_BOTTOM,
      BattleConfig.UNIT_BEHAVIOR_STAND,
    );
  }

  /** Selects monsters or a kind of resource to search for, with the same level as before if the player can find it. */
  SelectedRes(index: number): void {
    const wasMonster = this.isMonster;
    this.SelectedResIdx = index;
    this.view.setPage('c_Show', index);
    const highestAllowed = allowedLevel(this.kinds[index]);
    this.showLimit(highestAllowed);
    // Monsters and resources have different levels.
    const canKeepLevel = wasMonster === this.isMonster;
    this.SelectIdx = clamp(canKeepLevel ? this.SelectIdx : highestAllowed, 1, highestAllowed);
    this.bar.value = this.SelectIdx;
    this.bar.getChild('grip').setPage('c_item', this.isForItem);
    // The next search starts again with the nearest element.
    this.stateChanged();
  }

  private get isForItem(): boolean {
    return !!this.param?.itemId && this.isMonster;
  }

  /** Whether monsters of the selected level drop the item that the player wants. */
  private get dropsWantedItem(): boolean {
    return this.isForItem && this.MonsterLvS.includes(this.SelectIdx);
  }

  /** Sets the length of the slider. If the player cannot search for its highest levels yet, a text tells him so. */
  private showLimit(allowed: number): void {
    const highest = highestLevel(this.isMonster);
    this.bar.max = highest;
    const limit = this.view.getChild('text_des');
    limit.visible = allowed < highest;
    const text = this.isMonster ? LIMIT_TEXTS.monsters : LIMIT_TEXTS.resources;
    limit.text = TemplateReader.getLanguageById2(text, allowed);
  }

  private changeLevel(by: number): void {
    this.bar.value = clamp(this.bar.value + by, 1, this.bar.max);
    this.stateChanged();
  }

  /** Called after the player has changed the kind or level. The next search starts again with the nearest element. */
  private stateChanged(): void {
    this.ExploreNum = 0;
    this.showLevel();
  }

  /** Marks the selected kind if it is suggested to the player. Suggested monsters are marked in any case. */
  private showSuggestions(): void {
    const { isMonster: areMonstersSelected, IsSeleteMon: areMonstersSuggested } = this;
    const isSuggestedRow = this.SelectedResIdx === this.SelectBookmarkIdx;
    this.view.setPage('c_tx', isSuggestedRow || (areMonstersSelected && areMonstersSuggested));
    const monstersRow = this.view.getChild('list_type').rowAt(MONSTERS_ROW)!;
    monstersRow.setPage('c_state', !areMonstersSelected && areMonstersSuggested);
  }

  /** Shows the level that is set on the slider, and whether its monsters drop the wanted item. */
  private showLevel(): void {
    const level = Math.max(1, Math.round(this.bar.value));
    this.SelectIdx = level;
    this.showSuggestions();
    const grip = this.bar.getChild('grip');
    grip.getChild('title').text = String(level);
    grip.getChild('com_lv').getChild('title').text = `${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${level}`;
    grip.getChild('com_item').setPage('c_obtain', this.dropsWantedItem ? ItemMark.DROPPED : ItemMark.NOT_DROPPED);
  }

  // Searching and showing the result

  /** Finds the nearest element of the selected kind and level. Each further search finds the next one. */
  Explore(): void {
    this.ExploreNum++;
    // A search ends the suggestion of a kind, unless `IsContinued` is set.
    const staysSuggested = this.param?.IsContinued;
    if (!staysSuggested) this.endSuggestion();
    guideDone();
    this.wasForMonsters = this.isMonster;
    const { SelectedResIdx: row, SelectIdx: level, ExploreNum: searchCount } = this;
    ResouMapLogic.sendExploreQinHuangTreasure(this.kinds[row].id, level, searchCount, this.param?.heroUIdsStr);
  }

  /** No longer marks the kind that the caller of this window has suggested. */
  private endSuggestion(): void {
    this.SelectBookmarkIdx = NO_SUGGESTION;
    this.showLevel();
  }

  /** The cell of the found element. */
  private get cell(): Point | null {
    const cell = this.ResData?.endCoordinateInfo?.destinationCoordinateInfo;
    return cell ? { x: cell.X, y: cell.Y } : null;
  }

  /** Moves the view to the found element and shows its distance. */
  private ShowSelectedRes(found: Found): void {
    this.ResData = found;
    const { cell, start, view } = this;
    const map = ResouMapData.TiledResInt;
    if (!cell || !map) return;
    const target = cellCentre(cell.x, cell.y);
    // Height of the visible part of the map, in map pixels.
    const visibleHeight = map.globalToMapLocal(0, stage.height).y - map.globalToMapLocal(0, 0).y;
    // The target appears above the middle of the screen, because this window covers the lower part.
    map.MapJumpToPixelPoint(target.x, target.y + visibleHeight * SHIFT_OF_TARGET);
    const withArrow = true;
    map.ShowSeleteIlluminate(cell.x, cell.y, withArrow);
    const cornerOfView = map.globalToMapLocal(0, 0);
    const zoom = stage.height / visibleHeight;
    this.placeButton(target, cornerOfView, zoom);
    view.getChild('text_num').visible = view.getChild('com_item').visible = this.dropsWantedItem;
    if (start) this.showDistance(start, target);
  }

  /**
   * Puts the button that opens the found element over this element. `corner`: upper left corner of the view in map
   * pixels. `zoom`: stage pixels per map pixel.
   */
  private placeButton(target: Point, corner: Point, zoom: number): void {
    const { view } = this;
    const button = view.getChild('btn_ShowRes');
    const place = view.stageToLocal((target.x - corner.x) * zoom, (target.y - corner.y) * zoom);
    // This window is anchored at its lower edge, so positions in it are relative to that edge.
    button.setXY(place.x + (view.width - button.width) / 2, place.y + view.height - button.height);
    button.visible = true;
  }

  /** Shows how far the found element is from the march or start area where the search began. */
  private showDistance(start: { name: string; place: Point }, target: Point): void {
    const metres = distanceBetween(start.place, target) * numberSetting(METRES_SETTING);
    const label = this.view.getChild('lbl_stance');
    label.visible = true;
    label.getChild('title').text = TemplateReader.getLanguageById2(
      DISTANCE_TEXT,
      start.name,
      ComFunConfig.frameValueKM(metres),
    );
  }

  /** Requests the details of the found element, which open in a window of their own. */
  private openFoundElement(): void {
    const { cell, wasForMonsters } = this;
    const foundType = ResTypeJudgment(this.ResData?.endCoordinateInfo?.elementType ?? 0);
    // An element of unknown type is of the kind that the player has searched for.
    const isMonster = foundType === NOTHING ? wasForMonsters : foundType === MONSTER;
    this.closeInterface();
    if (!cell) return;
    if (isMonster) ResouMapLogic.sendGetWildMonsterInfo(cell.x, cell.y);
    else ResouMapLogic.sendGetCollectResourceInfo(cell.x, cell.y);
  }

  override onHide(): void {
    super.onHide();
    this.IsSeleteMon = false;
    this.ResData = null;
    this.ExploreNum = 0;
    this.MonsterLvS = [];
    ResouMapData.TiledResInt?.ShowSeleteIlluminate(null);
    showInterfaceAgain();
  }
}
