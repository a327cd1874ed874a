import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { sumRewards } from '../tasks/taskRules';
import { GuideMain } from '../tasks/tutorial/GuideMain';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { type FunctionRow, functionRows } from '../core/functionTargets';
import { MainUnderUI } from './MainUnderUI';
import type { PlayerUplevelData } from './PlayerUplevelData';

const OPENS_AT_TEXT = 105470;
const MAX_REWARDS = 6;
const LESSON_DELAY_MS = 500;
/** Values of `window` for game features that are announced before they are unlocked. */
const ANNOUNCED_WINDOWS = [1, 3];

/** Presents a new level: its rewards and the next game feature to unlock. */
export class PlayerUplevel extends QF_Window<'PlayerUplevel/PlayerUplevel_new'> {
  private lastLevel = 0;
  /** The level before the first level-up that was not presented yet. `Infinity` if there is none. */
  private firstLevelBefore = Infinity;
  /** The highest level that the window presents. */
  private presentedLevel = 0;
  private rewards: string[] = [];
  private upcoming: FunctionRow[] = [];
  private readonly items = this.view.getChild('lst_item');
  private readonly functions = this.view.getChild('lst_function');

  constructor() {
    super('PlayerUplevel/PlayerUplevel_new', { maskAlpha: 0.9, mode: 'full' });
    this.items.setRenderer(this, this.onRenderItem);
    this.functions.setRenderer(this, this.onRenderFunction);
    this.view.getChild('btn_getReward').onClick(this, this.onTake);
  }

  override onDisplay(record: PlayerUplevelData | null = null): boolean {
    super.onDisplay(record);
    const before = record?.lastPlayerLv ?? this.lastLevel;
    this.lastLevel = this.firstLevelBefore = Math.min(this.firstLevelBefore, before);
    this.findLegions(before);
    if (!isHomeOrWorldMap()) {
      GameEventManager.on(E.SCENE_CHANGE_COMPLETE, this, this.onSceneChanged);
      return false;
    }
    GameEventManager.on(E.SCENE_JUMP_ANIMATION_HIDE, this, this.play);
    GameEventManager.on(E.PLAYER_LV_UPDATE, this, this.onFurtherLevelUp);
    this.update();
    return true;
  }

  /** A further level-up while the window is open is added to the presented ones. */
  private onFurtherLevelUp(): void {
    this.findLegions(this.presentedLevel);
    this.update();
  }

  private findLegions(before: number): void {
    const legionFrom = FunctionManage.inst.getOpenLV(FunctionManageIdx.LEGION);
    if (before < legionFrom && CharData.lv >= legionFrom) LegionLogic.sendGetLegionList();
  }

  private onSceneChanged(): void {
    GameEventManager.off(E.SCENE_CHANGE_COMPLETE, this, this.onSceneChanged);
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) this.firstLevelBefore = Infinity;
    else openPanel(PanelManageIdx.PLAYER_UPLEVEL, { lastPlayerLv: this.lastLevel });
  }

  override onHide(): void {
    super.onHide();
    this.items.numItems = 0;
    this.rewards = [];
    this.firstLevelBefore = Infinity;
  }

  private update(): void {
    const { lv } = CharData;
    this.presentedLevel = lv;
    this.view.getChild('text_level_desL').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, this.lastLevel);
    this.view.getChild('text_level_desR').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, lv);
    const levels = Array.from({ length: Math.max(0, lv - this.lastLevel) }, (_, i) => this.lastLevel + 1 + i);
    this.rewards = sumRewards(
      levels.map((level) => TemplateReader.getTemplateById(TemplateReader.USERLV, level)?.rewards ?? ''),
    );
    this.items.numItems = Math.min(this.rewards.length, MAX_REWARDS);
    this.upcoming = upcomingFunctions(lv);
    this.functions.numItems = Math.min(this.upcoming.length, 1);
    this.play();
  }

  private play(): void {
    const hasUpcoming = this.upcoming.length > 0;
    this.view.getChild('ani_flash').setPlaySettings(0, -1, 1);
    this.view.setPage('c_function', hasUpcoming ? 0 : 1);
    this.view.getTransition(hasUpcoming ? 'ani_active' : 'ani_active2').play();
  }

  private onRenderItem(index: number, row: UiObject): void {
    const [, id, count] = this.rewards[index].split(':');
    ComSlot.createEx(row as UiComponent, { itemID: Number(id), itemValue: Number(count), isClick: true });
    (row as UiComponent).setPage('nameShow', 1);
  }

  private onRenderFunction(index: number, row: UiObject): void {
    const item = row as UiOf<'PlayerUplevel/PlayerUplevel_new.lst_function_item'>;
    const info = this.upcoming[index];
    item.getChild('lod_icon').url = ResConfig.getMainInterfaceRes(info.icon);
    item.getChild('text_des').text = info.name;
    item.getChild('text_lv').text = TemplateReader.getLanguageById2(OPENS_AT_TEXT, info.lv);
  }

  // The window closes only when the player takes the rewards.

  override closeInterface(): void {}

  override closeInterfaceAndRestore(): void {}

  private onTake(): void {
    const lord = MainUnderUI.inst.getBtn('Lord');
    if (lord?.onStage) ManageBasis.TweenEffect.ListItemMoveObj(this.items, lord, null, null);
    this.closeSuccess();
  }

  override onHideSuccess(): void {
    super.onHideSuccess();
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    else this.continueAfterClosing();
    GameEventManager.event(E.PLAYER_LV_PANEL_HIDE_SUCCESS);
  }

  private continueAfterClosing(): void {
    const before = this.lastLevel;
    if (ManageBasis.WorldMap.inst) ManageBasis.WorldMap.unLockCity(true);
    if (GuideMain.instance.haveNewGuide(before)) ManageBasis.PanelManage.hidePanel(PanelManageIdx.MAP_CITY_HERO_SHOW);
    timer.once(LESSON_DELAY_MS, GuideMain.instance, GuideMain.instance.isHaveGuide, [before]);
    // If `FUNCTION_OPEN` is already open or waiting because of an earlier level-up, that panel presents the new game
    // features too.
    const { FUNCTION_OPEN } = PanelManageIdx;
    const { PanelManage } = ManageBasis;
    if (!PanelManage.IsPanelShow(FUNCTION_OPEN, true) && !PanelManage.PanelConflictsArr.has(FUNCTION_OPEN))
      openPanel(FUNCTION_OPEN, { lastPlayerLv: before });
  }
}

function isHomeOrWorldMap(): boolean {
  const scene = ManageBasis.SceneManage.CurrSceneID;
  return scene === SceneType.HOME || scene === SceneType.WMAP;
}

/** Game features that will be unlocked next. Empty if this level itself unlocks a game feature or starts a lesson. */
function upcomingFunctions(level: number): FunctionRow[] {
  const rows = functionRows();
  if (rows.some((row) => row.lv === level && (row.window === 1 || row.guideid !== 0))) return [];
  return rows.filter((row) => row.lv > level && ANNOUNCED_WINDOWS.includes(row.window)).sort((a, b) => a.lv - b.lv);
}
