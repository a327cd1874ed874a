import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { guideDone, takeFromGuide, thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { PointerInfo } from '../engine/Input';
import { timer } from '../engine/Timers';
import { UiComponent, type UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { LEGION_CITY_WAR_TAB } from '../legion/citywar/LEGION_CITY_WAR_TAB';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { layer } from '../ui/framework/layer';
import { barDots } from './barDots';
import { EventShortcuts } from './EventShortcuts';
import { SceneBubble } from './SceneBubble';
import { Page } from '../ui/framework/Page';
import { TroopsTab } from '../core/panelTabs';

const { HOME, WMAP, RMAP, HEGEMONY } = SceneType;
const JOIN_A_LEGION_TEXT = 601882;
const EASTERN_BORDER_SETTING = 702006;
/** Link for `Jump`. */
const TO_WORLD_MAP = '3:0';
/** Scenes between which the scene buttons switch. */
const SCENES: readonly number[] = [WMAP, HOME, RMAP];
// Positions of the buttons in the bar. The first one on the right is `RIGHT_FIRST` away from the right edge.
const LEFT_STEP = 105;
const RIGHT_FIRST = 120;
const RIGHT_STEP = 116;
const TOP = 22;
/** Position of the red dots, relative to their usual place at the button's upper right corner. */
const DOT_X = -15;
const DOT_Y = 5;
/** Heights of the background behind the scene buttons, with and without the button to the field map. */
const HEIGHT_OF_THREE_SCENES = 324;
const HEIGHT_OF_TWO_SCENES = 210;
/** Tab of the troops window, by the scene in which it is opened. */
const TROOPS_TABS: Record<number, TroopsTab | undefined> = {
  [WMAP]: TroopsTab.AUTOMATIC_CITY_WARS,
  [RMAP]: TroopsTab.AUTOMATIC_FIELD_MAP,
};
/** Values that the tutorial sets on the button of the heroes, to choose what the opened window shows. */
const HERO_GUIDE_FIELDS = [
  'selectID',
  'selectFa',
  'selectTopPt',
  'selectRedP',
  'selectFree',
  'selectLowlevel',
  'selectLowstar',
  'selectLowupgrade',
  'selectLowSkLevel',
  'selectTopJobPt',
  'selectTopBackPt',
];

/** Pages of the controller `c_under`. */
enum BarPlace {
  LEFT_SIDE,
  END_OF_RIGHT_SIDE,
  RIGHT_SIDE,
}

type Button = UiOf<'MainInterface/btn_UnderButtonout'>;

interface ButtonEntry {
  name: string;
  title: TextId;
  functionId: F;
  /** Other game features that open from this button. When they become available, their icons fly to this button. */
  pages?: F[];
}

/**
 * The bar along the lower edge of the screen: at the left the buttons to the lord, his heroes, the tavern and the
 * legion, at the right those to other game features. Another button opens the scene buttons, which lead to the city,
 * the world map and the field map. The shortcuts at the right edge (`EventShortcuts`) and the bubble (`SceneBubble`)
 * belong to the bar, too.
 *
 * The right buttons and the shortcuts move out of view while something needs their place: the scene buttons, the menu
 * of a building, or the eastern part of the city map.
 */
export class MainUnderUI extends Page<'MainInterface/MainInterface_UnderUi'> {
  private static _inst: MainUnderUI | null = null;

  readonly m_aryLeftDownBtn: ButtonEntry[] = [
    { name: 'Lord', title: 102101, functionId: F.LORD, pages: [F.MILITARY, F.ARMY_TACTICAL] },
    { name: 'Hero', title: Text.HEROES, functionId: F.HERO_TRAINGING },
    { name: 'Pub', title: 702292, functionId: F.HOME_PUB },
    { name: 'Legion', title: 102104, functionId: F.LEGION },
  ];
  readonly m_aryRightDownBtn: ButtonEntry[] = [
    { name: 'Arena', title: 102111, functionId: F.HOME_ARENA },
    { name: 'instance', title: 102110, functionId: F.HOME_BATTLE },
    { name: 'Task', title: Text.TASKS, functionId: F.TASK_DAILY },
    { name: 'shijian', title: 102108, functionId: F.SHIJIAN },
    { name: 'Shop', title: 102107, functionId: F.SHOP },
  ];
  m_aryRightShowBtn: Button[] = [];
  /** Game feature whose icon is flying to the bar. Its button stays hidden until the icon arrives. */
  private m_newBtnFunID: number | null = null;
  private m_bRightIsShow = true;
  /**
   * Whether the right buttons stay hidden until the player moves the city map away from its eastern part, which they
   * would cover.
   */
  private isHiddenUntilMapMoves = false;
  private readonly leftGroup = layer('GroupX');
  private readonly rightGroup = layer('GroupY');
  private readonly left = this.view.getChild('lod_leftdown');
  private readonly right = this.view.getChild('lod_btnPos');
  private readonly shortcuts = new EventShortcuts(this.view.getChild('lst_right'), (item) => this.onClickButton(item));
  private readonly bubble = new SceneBubble(this.view);
  private readonly sceneButtons = this.view.getChild('gro_move');

  constructor() {
    super('MainInterface/MainInterface_UnderUi');
    MainUnderUI._inst = this;
    const { view } = this;
    this.left.addChild(this.leftGroup);
    this.right.addChild(this.rightGroup);
    const toggle = view.getChild('lod_menud_icon');
    toggle.name = 'ChangeScene';
    toggle.onSwitch(this, this.onClickShowJumpBtn);
    view.getChild('btn_rightmovecz').onClick(this, () => this.changeScene(WMAP));
    view.getChild('btn_rightmovenc').onClick(this, () => this.changeScene(HOME));
    view.getChild('btn_rightmovezc').onClick(this, () => this.changeScene(RMAP));
    this.sceneButtons.visible = false;
    view.getChild('img_rightmove').visible = false;
  }

  static get inst(): MainUnderUI {
    return (MainUnderUI._inst ??= new MainUnderUI());
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.init();
    this.arrangeButtons();
    this.shortcuts.updateRightYBtn();
    this.update();
    this.addListeners();
    return true;
  }

  init(): void {
    this.showSceneButtons(false);
    const hasBar = ManageBasis.SceneManage.CurrSceneID !== RMAP;
    this.left.visible = hasBar;
    this.right.visible = hasBar;
  }

  /** Updates each part of the bar after the events that can change it. */
  private addListeners(): void {
    const on = (method: (...args: never[]) => void, ...types: E[]) =>
      types.forEach((type) => GameEventManager.on(type, this, method, []));

    on(this.updateTime, E.EVENT_PUBLIC_TIMER_1S);
    on(this.eventChangeSceneCompleted, E.SCENE_CHANGE_COMPLETE);
    on(this.eventPanelShowSuccess, E.PANEL_SHOW_SUCCESS);
    on(this.eventPanelHide, E.PANEL_HIDE_SUCCESS);
    on(this.eventBuildOpenMenu, E.BUILD_OPEN_MENU);
    on(this.eventBuildCloseMenu, E.BUILD_CLOSE_MENU);
    on(this.eventHomeMapView, E.HOME_MAP_VIEW_CHANGE);
    on(this.eventPlayerLvUpdate, E.PLAYER_LV_UPDATE);
    on(this.playerLvUpdate, E.PLAYER_LV_PANEL_HIDE_SUCCESS, E.PLAYER_LV_UPDATE);
    on(this.playBtnAniOver, E.MAINUNDER_BUTTON_ANIMATION_PLAY_OVER);
    on(this.stopBubble, E.ACTIVITY_PRIVILEGE_UPDATE);
    on(this.hideSceneButtons, E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);

    // All events that can change a red dot. The red dots are redrawn at most once a frame.
    on(
      this.refreshDots,
      E.BAG_UPDATE,
      E.HERO_UPDATA,
      E.HERO_ACTIVE,
      E.PLAYER_ATTR_UPDATE,
      E.LEGION_TF_UPDATE,
      E.LEGION_EXIT,
      E.LEGION_HARVEST_UPDATE,
      E.CITY_UPDATE_ALL,
      E.CITY_COLLECTION_RES,
      E.OFFICER_REPORT_REDP_UPDATE,
      E.ACTIVITY_UPDATE,
      E.SERVER_MISSION_UPDATE_CHAPTER,
      E.TASK_UPDATE,
      E.LEGION_TASK_UPDATE,
      E.PALACE_MINISTER_UPSTAR,
      E.PALACE_TREASURE_UPDATA,
      E.PALACE_VISIT_COMMAND_UPDATE,
      E.PLAYERGROUPS_UPDATE,
      E.MAINUNDER_UPDATE_LORD_UPDATE,
    );
  }

  override onHide(): void {
    super.onHide();
    this.stopBubble();
  }

  private stopBubble(): void {
    this.bubble.stopBubbleTransition();
  }

  getBtn(name: string): UiObject | null {
    return (
      this.rightGroup.findChild(name) ??
      this.leftGroup.findChild(name) ??
      this.view.findChild(name) ??
      this.shortcuts.find(name) ??
      null
    );
  }

  /** The button in the bar that opens a game feature. */
  getBtnById(functionId: number): UiObject | null {
    const entry = [...this.m_aryLeftDownBtn, ...this.m_aryRightDownBtn].find(
      (listedEntry) => listedEntry.functionId === functionId || listedEntry.pages?.includes(functionId),
    );
    return entry ? this.getBtn(entry.name) : null;
  }

  /** Makes room for the button of a new game feature, to which `FunctionOpen` lets an icon fly. */
  playBtnAni(functionId: number): void {
    this.m_newBtnFunID = functionId;
    this.arrangeButtons();
  }

  playBtnAniOver(): void {
    this.m_newBtnFunID = null;
    this.arrangeButtons();
  }

  // Creating and arranging the buttons

  private arrangeButtons(): void {
    this.onRenderLeftDownBtn();
    this.onRenderRightDownBtn();
  }

  private onRenderLeftDownBtn(): void {
    if (!this.left.visible) return;
    let shownCount = 0;
    for (const entry of this.m_aryLeftDownBtn) {
      const button = this.creatBtn(entry, this.leftGroup);
      if (button.visible) button.setXY(LEFT_STEP * shownCount++, TOP);
    }
  }

  /** Draws the right buttons. The field map has none. */
  private onRenderRightDownBtn(): void {
    const isFieldMap = ManageBasis.SceneManage.CurrSceneID === RMAP;
    // Hidden buttons stay as they are until they are shown again.
    if (!isFieldMap && this.right.visible) {
      this.m_aryRightShowBtn = [];
      // The buttons of unlocked game features stand without gaps, beginning at the right edge.
      for (const entry of this.m_aryRightDownBtn) {
        const button = this.creatBtn(entry, this.rightGroup);
        if (!button.visible) continue;
        button.setXY(-RIGHT_FIRST - RIGHT_STEP * this.m_aryRightShowBtn.length, TOP);
        button.setPage('c_under', BarPlace.RIGHT_SIDE);
        this.m_aryRightShowBtn.push(button);
      }
      this.m_aryRightShowBtn.at(-1)?.setPage('c_under', BarPlace.END_OF_RIGHT_SIDE);
    }
    const hasNoButtons = isFieldMap || !this.m_aryRightShowBtn.length;
    this.view.setPage('c_btn', hasNoButtons);
  }

  /** Adds a button to the bar. `name` says which game feature a tap opens. */
  private addButton(name: string, parent: UiComponent): Button {
    const button: Button = UiPackage.createComponent('MainInterface/btn_UnderButtonout')!;
    button.name = name;
    parent.addChild(button);
    button.onClick(this, (event: PointerInfo) => {
      // Otherwise the tap would also count as a tap beside the buttons, which closes open menus.
      event.stop();
      this.onClickButton(button);
    });
    return button;
  }

  /** Draws the button of a game feature, and creates it the first time. Hidden until the feature is unlocked. */
  private creatBtn(entry: ButtonEntry, parent: UiComponent): Button {
    const button = (parent.findChild(entry.name) as Button | null) ?? this.addButton(entry.name, parent);
    const row = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, entry.functionId);
    const inner = button.getChild('btn_button');
    inner.title = TemplateReader.getLanguageById(entry.title);
    inner.icon = ResConfig.getMainInterfaceRes(row?.icon ?? '');
    const isIconFlyingHere = entry.functionId === this.m_newBtnFunID;
    inner.visible = !isIconFlyingHere;
    button.data = row;
    button.setPage('c_under', BarPlace.LEFT_SIDE);
    button.visible = FunctionManage.inst.IsOpen(entry.functionId);
    return button;
  }

  // Red dots

  private refreshDots(): void {
    timer.callLater(this, this.update);
  }

  /**
   * Updates all red dots, or only the one with this key of `barDots`. Also shows the button to the field map when the
   * player has unlocked that map.
   */
  update(key = ''): void {
    for (const [name, dot] of Object.entries(barDots)) if (!key || key === dot.key) this.showDot(name);
    const isFieldMapOpen = FunctionManage.inst.IsOpen(F.RMAP);
    this.view.getChild('btn_rightmovezc').visible = isFieldMapOpen;
    this.view.getChild('img_rightmove').height = isFieldMapOpen ? HEIGHT_OF_THREE_SCENES : HEIGHT_OF_TWO_SCENES;
    this.shortcuts.updateRightYBtnRedP();
  }

  /** Updates the red dot of a button. The legion's button also asks a player without a legion to join one. */
  private showDot(name: string): void {
    const button = (this.rightGroup.findChild(name) ?? this.leftGroup.findChild(name)) as Button | null;
    if (!button) return;
    const inner = button.getChild('btn_button');
    inner.showRedPoint(barDots[name].shows(), 0, DOT_X, DOT_Y, 'MainInterface');
    if (name !== 'Legion') return;
    const request = inner.findChild('lbl_tips') as UiObject;
    request.visible = !LegionData.isHaveLegion() && FunctionManage.inst.IsOpen(F.LEGION);
    request.text = TemplateReader.getLanguageById(JOIN_A_LEGION_TEXT);
  }

  /** Called every second. The red dots of these buttons can change without an event. */
  private updateTime(): void {
    for (const name of ['Arena', 'Pub', 'Legion']) this.showDot(name);
    this.shortcuts.cutDown();
    this.bubble.updateEachSecond();
  }

  private updateQianShaoRedpt(): void {
    this.showDot('shijian');
  }

  /** A new level can unlock shortcuts and events. On the world map, the right buttons also come back into view. */
  private eventPlayerLvUpdate(): void {
    this.updateQianShaoRedpt();
    this.shortcuts.updateRightYBtn();
    if (ManageBasis.SceneManage.CurrSceneID === WMAP && !this.sceneButtons.visible) this.setRightBtnVisible(true);
  }

  /** A new level can add buttons. If the window for new game features is open, its animation adds them instead. */
  private playerLvUpdate(): void {
    this.update();
    if (!ManageBasis.PanelManage.IsPanelShow(P.FUNCTION_OPEN, true)) this.arrangeButtons();
  }

  // Taps on the buttons

  /** Opens the game feature of a tapped button or shortcut. */
  onClickButton(button: UiObject): void {
    GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    switch (button.name) {
      case 'Lord':
        openPanel(P.BAG_DLG, {}, thenGuideDone());
        break;
      case 'Hero':
        openPanel(
          P.HERO_CAMP_UI,
          { FromMainUnder: true, ...takeFromGuide(button, HERO_GUIDE_FIELDS) },
          thenGuideDone(),
        );
        break;
      case 'Pub':
        openPanel(P.PUB_DLG);
        break;
      case 'Legion':
        openPanel(
          LegionData.isHaveLegion() ? P.LEGION_INFO_DLG : P.LEGION_JOIN,
          takeFromGuide(button, ['tab']),
          thenGuideDone(),
        );
        break;
      case 'Arena':
        openPanel(P.SPORTS_INFO, {}, thenGuideDone());
        break;
      case 'instance':
        openPanel(P.INSTANCE_LIST, takeFromGuide(button, ['defaultID']), thenGuideDone());
        break;
      case 'Task':
        openPanel(P.TASK_DLG);
        break;
      case 'shijian':
        openPanel(P.AC_EVENT, {}, thenGuideDone());
        break;
      case 'Shop':
        openPanel(P.SHOP_DLG);
        break;
      case 'LegionCitywar':
        openPanel(P.LEGION_CITY_WAR, this.shortcuts.isSiegeNear() ? { tab: LEGION_CITY_WAR_TAB.MJGC } : {});
        break;
      case 'serverMission':
        openPanel(P.SERVER_MISSION);
        break;
      case 'budui':
        openPanel(P.FORCE_MAIN, { tab: TROOPS_TABS[ManageBasis.SceneManage.CurrSceneID] ?? 0 }, thenGuideDone());
        break;
      case 'Palace':
        openPanel(P.PALACE_MAIN);
        break;
      case 'zhandou':
        openPanel(P.BATTLE_TEST);
        break;
      case 'qinhuang':
        this.changeScene(RMAP);
        break;
      case 'King_Change':
        openPanel(P.CANONIZATION_WND, { tab: 1 });
        break;
      default:
    }
  }

  // Buttons that change the scene

  /** Opens or closes the scene buttons. */
  private onClickShowJumpBtn(event: PointerInfo): void {
    event.stop();
    const wasOpen = this.sceneButtons.visible;
    // This event closes the scene buttons and all other open menus.
    GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    if (ManageBasis.SceneManage.CurrSceneID === HEGEMONY) return;
    this.setShowJumpGroupBtn(!wasOpen);
    guideDone();
  }

  private hideSceneButtons(): void {
    this.setShowJumpGroupBtn(false);
  }

  private showSceneButtons(shown: boolean): void {
    this.sceneButtons.visible = shown;
    this.view.getChild('img_rightmove').visible = shown;
  }

  /** Shows or hides the scene buttons. While they are shown, the right buttons are hidden. */
  setShowJumpGroupBtn(shown: boolean): void {
    if (this.sceneButtons.visible === shown) return;
    this.showSceneButtons(shown);
    if (!SCENES.includes(ManageBasis.SceneManage.CurrSceneID)) return;
    const wouldCoverEast = !shown && this.isEastInView();
    if (wouldCoverEast) this.isHiddenUntilMapMoves = true;
    else this.setRightBtnVisible(!shown);
  }

  /** Whether the eastern part of the city map is on the screen. */
  private isEastInView(): boolean {
    const { PanelManage, SceneManage } = ManageBasis;
    if (SceneManage.CurrSceneID !== HOME || !PanelManage.getPanelData(P.HOME_MAP)) return false;
    const map = PanelManage.getPanelById(P.HOME_MAP, false);
    return !!map && map.getMapRightBorder() < numberSetting(EASTERN_BORDER_SETTING);
  }

  private eventHomeMapView(): void {
    if (this.isHiddenUntilMapMoves && !this.isEastInView()) this.setRightBtnVisible(true);
  }

  /** Moves the right buttons and the shortcuts into view or out of it. */
  private setRightBtnVisible(shown: boolean): void {
    this.isHiddenUntilMapMoves = false;
    if (this.m_bRightIsShow === shown) return;
    this.m_bRightIsShow = shown;
    this.right.touchable = shown;
    this.shortcuts.touchable = shown;
    const moveOut = this.view.getTransition('ani_rightout');
    if (shown) moveOut.playReverse();
    else moveOut.play();
  }

  /**
   * Changes the scene. If the bubble says that the player's legion is on a crusade (a planned attack on a city), the
   * button to the world map leads him to that city.
   */
  changeScene(scene: SceneType): void {
    const isWayToMap = ManageBasis.SceneManage.CurrSceneID === HOME && scene === WMAP;
    if (isWayToMap && this.bubble.isAboutCrusade) {
      ManageBasis.PanelManage.Jump(TO_WORLD_MAP, `cityOrMAX:${cityOfCrusade()}`);
    } else {
      const isStartedByPlayer = true;
      ManageBasis.SceneManage.changeScene(scene, false, Callback.of(null, guideDone), [], isStartedByPlayer);
    }
    // The bubble disappears, and in the new scene another one can follow.
    this.bubble.allowNext();
    this.stopBubble();
    // Closes the menu with the buttons to the other scenes.
    this.setShowJumpGroupBtn(false);
  }

  private eventChangeSceneCompleted(): void {
    const scene = ManageBasis.SceneManage.CurrSceneID;
    const hasBar = scene !== RMAP;
    this.left.visible = hasBar;
    this.right.visible = hasBar;
    if (scene === HEGEMONY) this.setShowJumpGroupBtn(false);
    if (SCENES.includes(scene)) this.setRightBtnVisible(true);
  }

  private eventBuildOpenMenu(): void {
    this.setRightBtnVisible(false);
  }

  private eventBuildCloseMenu(): void {
    this.setRightBtnVisible(true);
  }

  private eventPanelShowSuccess(): void {
    this.bubble.allowNext();
  }

  private eventPanelHide(panel: ComponentBasis): void {
    if (panel.panelID === P.INSTANCE_LIST) this.showDot('instance');
    if (panel.panelID === P.FORCE_MAIN) this.updateForceRedpt();
    if (this.isHiddenUntilMapMoves && panel.isFullScreen) this.setRightBtnVisible(true);
  }

  updateForceRedpt(): void {
    this.shortcuts.updateRightYBtnRedP(F.TROOPS);
  }
}

/** Id of the city that the legion attacks in the crusade to which the bubble refers. */
function cityOfCrusade(): number {
  // `getTFShowBubbleState` sets the city's id.
  const attackedCity = { cityID: 0 };
  LegionLogic.getTFShowBubbleState(attackedCity);
  return attackedCity.cityID;
}
