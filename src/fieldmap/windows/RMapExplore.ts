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
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto, type Reply } from '../../proto/Proto';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { QF_Window } from '../../ui/framework/QF_Window';
import { cellCentre, type Point } from '../grid';
import { MONSTER, ResTypeJudgment } from '../ManResClass';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { distanceBetween } from '../ways';
import {
  allowedLevel,
  ANY_LEVEL,
  type ExploreKind,
  exploreKinds,
  highestLevel,
  levelsOf,
  levelsThatDrop,
} from './exploreKinds';
import { makeRoom } from './makeRoom';
import type { RMapExploreParam } from './RMapExploreParam';
import { placeAtBottom } from '../../ui/framework/placeAtBottom';

type Found = Reply<'ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq'>;

const { ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq: EXPLORE } = Proto.API;
const HIGHEST_LEVEL = 999;
const ROUND_TEXT = 800266;
const DISTANCE_TEXT = 800268;
const LIMIT_TEXTS = { monsters: 800019, resources: 800018 } as const;
const MONSTER_FIGURE_SETTING = 801033;
const METRES_SETTING = Setting.METRES_PER_PIXEL;
const WANTED_ITEMS = 5;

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
    bar.on('change', this, () => this.stateChanged());
    view.getChild('btn_search').onClick(this, this.Explore);
    view.getChild('btn_ShowRes').onClick(this, this.openFoundElement);
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
  }

  private get isMonster(): boolean {
    return this.SelectedResIdx === 0;
  }

  override resize(): void {
    super.resize();
    placeAtBottom(this.view);
  }

  override onDisplay(param: RMapExploreParam | null = null): boolean {
    super.onDisplay(param);
    if (param?.isBack()) return false;
    const { view } = this;
    this.param = param;
    this.kinds = exploreKinds();
    for (const name of ['btn_ShowRes', 'text_num', 'com_item', 'lbl_stance'] as const)
      view.getChild(name).visible = false;
    this.applySuggestion(param);
    view.setPage('c_scope', this.kinds.length > 6);
    const list = view.getChild('list_type');
    list.numItems = this.kinds.length;
    if (this.SelectedResIdx >= this.kinds.length) this.SelectedResIdx = 0;
    list.selectedIndex = this.SelectedResIdx;
    const suggested = this.SelectIdx;
    this.SelectedRes(this.SelectedResIdx);
    // The player searches for an item: select the level whose monsters drop it, even if he cannot hunt them yet.
    if (param?.monsterLvS) this.changeLevel(suggested - this.bar.value);
    view.getChild('text_target').text = TemplateReader.getLanguageById2(ROUND_TEXT, this.startName);
    GameEventManager.onMsg(EXPLORE, this, this.ShowSelectedRes);
    makeRoom(true);
    this.showItem(param?.itemId ?? '');
    return true;
  }

  /** Selects the kind and level that the caller suggests. */
  private applySuggestion(param: RMapExploreParam | null): void {
    this.IsSeleteMon = !!param?.IsSeleteMon;
    this.SelectBookmarkIdx = param?.tab ? param.tab - 1 : -1;
    if (param?.tab) [this.SelectedResIdx, this.SelectIdx] = [param.tab - 1, HIGHEST_LEVEL];
    if (!param?.monsterLvS) return;
    this.SelectedResIdx = 0;
    const allowed = allowedLevel(this.kinds[0]);
    this.MonsterLvS = levelsOf(param.monsterLvS);
    this.SelectIdx =
      param.monsterLvS === ANY_LEVEL
        ? allowed
        : (this.MonsterLvS.filter((level) => level <= allowed).at(-1) ?? this.MonsterLvS[0]);
  }

  private showItem(itemId: string): void {
    const icon = itemId ? ResConfig.getUItemIconUrl(itemId) : '';
    this.bar.getChild('grip').getChild('com_item').getChild('lab_item').getChild('icon').url = icon;
    this.view.getChild('com_item').getChild('lab_item').getChild('icon').url = icon;
    if (!itemId) return;
    this.belongingsChanged();
    const levels = levelsThatDrop(itemId);
    if (levels.length) this.MonsterLvS = levels;
    this.Explore();
  }

  protected override belongingsChanged(): void {
    const itemId = Number(this.param?.itemId);
    if (itemId) this.view.getChild('text_num').text = ComFunConfig.frameColorCurrItem(itemId, WANTED_ITEMS);
  }

  private get start(): { name: string; place: Point } | null {
    const march = ResouMapData.getMarchingDataByUid(this.param?.heroUIdsStr ?? '');
    if (march) {
      const name = PlayerGroupsData.inst.getGroupsByUID(march.groupUid)?.strName ?? march.playerName;
      return { name, place: march.CurrPos };
    }
    const area = ResouMapData.CanStartBirthPoint();
    return area && { name: area.name, place: area.pixelPoint };
  }

  private get startName(): string {
    return this.start?.name ?? '';
  }

  // Selecting a kind and a level

  private showKind(index: number, row: UiOf<'Resource/RMapExplore.list_type_item'>): void {
    const { id, name, description, picture } = this.kinds[index];
    row.name = `kind_${id}`;
    const icon = row.getChild('icon');
    icon.setPage('type', picture);
    row.getChild('title').text = TemplateReader.getLanguageById(name);
    row.getChild('text_des').text = TemplateReader.getLanguageById(description);
    row.offAll(this);
    row.onClick(this, this.SelectedRes, [index]);
    if (index) return;
    icon.getChild('g_MonsterAin').node.addChild(this.figure);
    this.figure.scale.set(0.45);
    this.figure.setData(
      numberSetting(MONSTER_FIGURE_SETTING),
      BattleConfig.DIR_BOTTOM,
      BattleConfig.UNIT_BEHAVIOR_STAND,
    );
  }

  SelectedRes(index: number): void {
    const wasMonster = this.isMonster;
    this.SelectedResIdx = index;
    if (wasMonster !== this.isMonster) this.SelectIdx = HIGHEST_LEVEL;
    this.view.setPage('c_Show', index);
    const highest = highestLevel(this.isMonster);
    const allowed = allowedLevel(this.kinds[index]);
    this.bar.max = highest;
    const limit = this.view.getChild('text_des');
    limit.visible = allowed < highest;
    limit.text = TemplateReader.getLanguageById2(
      this.isMonster ? LIMIT_TEXTS.monsters : LIMIT_TEXTS.resources,
      allowed,
    );
    this.SelectIdx = Math.max(1, Math.min(this.SelectIdx, allowed));
    this.bar.value = this.SelectIdx;
    this.bar.getChild('grip').setPage('c_item', this.isForItem);
    this.stateChanged();
  }

  private get isForItem(): boolean {
    return !!this.param?.itemId && this.isMonster;
  }

  private changeLevel(by: number): void {
    this.bar.value = Math.max(1, Math.min(this.bar.value + by, this.bar.max));
    this.stateChanged();
  }

  /**
   * Shows the selected level. If the player has changed the level, the next search starts again with the nearest
   * element. `bySearch`: a search calls this method, not the player.
   */
  private stateChanged(bySearch = false): void {
    if (!bySearch) this.ExploreNum = 0;
    const level = Math.max(1, Math.round(this.bar.value));
    const isSuggested = this.SelectedResIdx === this.SelectBookmarkIdx || (this.isMonster && this.IsSeleteMon);
    this.view.setPage('c_tx', isSuggested);
    const monsters = this.view.getChild('list_type').rowAt(0)!;
    monsters.setPage('c_state', !this.isMonster && this.IsSeleteMon);
    const grip = this.bar.getChild('grip');
    grip.getChild('title').text = String(level);
    grip.getChild('com_lv').getChild('title').text = `${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${level}`;
    grip.getChild('com_item').setPage('c_obtain', this.isForItem && this.MonsterLvS.includes(level) ? 0 : 1);
    this.SelectIdx = level;
  }

  // Searching and showing the result

  Explore(): void {
    this.ExploreNum++;
    if (!this.param?.IsContinued) {
      this.SelectBookmarkIdx = -1;
      this.stateChanged(true);
    }
    guideDone();
    this.wasForMonsters = this.isMonster;
    ResouMapLogic.sendExploreQinHuangTreasure(
      this.kinds[this.SelectedResIdx].id,
      this.SelectIdx,
      this.ExploreNum,
      this.param?.heroUIdsStr,
    );
  }

  private get cell(): Point | null {
    const cell = this.ResData?.endCoordinateInfo?.destinationCoordinateInfo;
    return cell ? { x: cell.X, y: cell.Y } : null;
  }

  private ShowSelectedRes(found: Found): void {
    this.ResData = found;
    const { cell, start, view } = this;
    const map = ResouMapData.TiledResInt;
    if (!cell || !map) return;
    const target = cellCentre(cell.x, cell.y);
    // Puts the target a little above the middle of the screen, where this window does not cover it.
    const part = { from: map.globalToMapLocal(0, 0), to: map.globalToMapLocal(0, stage.height) };
    map.MapJumpToPixelPoint(target.x, target.y + (part.to.y - part.from.y) * 0.18);
    map.ShowSeleteIlluminate(cell.x, cell.y, true);
    const corner = map.globalToMapLocal(0, 0);
    const zoom = stage.height / (part.to.y - part.from.y);
    const mark = view.getChild('btn_ShowRes');
    const place = view.stageToLocal((target.x - corner.x) * zoom, (target.y - corner.y) * zoom);
    // This window is anchored at its lower edge, so positions in it are relative to that edge.
    mark.setXY(place.x + (view.width - mark.width) / 2, place.y + view.height - mark.height);
    mark.visible = true;
    const drops = this.isForItem && this.MonsterLvS.includes(this.SelectIdx);
    view.getChild('text_num').visible = view.getChild('com_item').visible = drops;
    if (!start) return;
    const distance = distanceBetween(start.place, target) * numberSetting(METRES_SETTING);
    const label = view.getChild('lbl_stance');
    label.visible = true;
    label.getChild('title').text = TemplateReader.getLanguageById2(
      DISTANCE_TEXT,
      start.name,
      ComFunConfig.frameValueKM(distance),
    );
  }

  private openFoundElement(): void {
    const { cell, wasForMonsters } = this;
    // The player may have selected another kind since the search, so the type comes from the found element.
    const type = ResTypeJudgment(this.ResData?.endCoordinateInfo?.elementType ?? 0);
    this.closeInterface();
    if (!cell) return;
    if (type ? type === MONSTER : wasForMonsters) ResouMapLogic.sendGetWildMonsterInfo(cell.x, cell.y);
    else ResouMapLogic.sendGetCollectResourceInfo(cell.x, cell.y);
  }

  override onHide(): void {
    super.onHide();
    this.IsSeleteMon = false;
    this.ResData = null;
    this.ExploreNum = 0;
    this.MonsterLvS = [];
    ResouMapData.TiledResInt?.ShowSeleteIlluminate(null);
    makeRoom(false);
  }
}
