import { aryPopPanel } from '../activity/announcedIcons';
import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { Callback } from '../engine/Callback';
import { Ease } from '../engine/Ease';
import { report } from '../engine/report';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { WorldMapData } from '../worldmap/WorldMapData';
import { FunctionIcon } from './FunctionIcon';
import { type FunctionOpenData, FlyTo } from './FunctionOpenData';
import { type FunctionRow, functionRows } from '../core/functionTargets';
import { MainUnderUI } from './MainUnderUI';
import { FLOWN_BUTTONS_LIST, addToSeenList, ANNOUNCED_LIST } from '../core/seenList';

/**
 * Game features with a button in the bottom bar. When one of them opens, its icon flies to the bar. Only the first one,
 * `F.LORD`, has no such animation.
 */
const MAINUNDER_BUTTON_FUNCTION_ID: F[] = [
  F.LORD,
  F.HERO_TRAINGING,
  F.HOME_PUB,
  F.LEGION,
  F.HOME_ARENA,
  F.HOME_BATTLE,
  F.TASK_DAILY,
  F.SHIJIAN,
  F.SHOP,
  F.MILITARY,
  F.ARMY_TACTICAL,
];
const WINDOW_PRESENTED = 1;
const WINDOW_LINK_ONLY = 2;
const TITLE_DELAY_FRAMES = 2;
/** Speed of the flying icon. */
const PIXELS_PER_MS = 0.75;
const START_DELAY_MS = 150;
const FLIGHT_DELAY_MS = 350;
const SHRINK_DELAY_MS = 50;
const SHRINK_MS = 1000;
const LANDING_MS = 200;
/** Scale of the flying icon above the small icons at the top, and at the end of each flight. */
const SCALE_AT_TOP = 0.75;
const SCALE_AT_END = 0.8;
/** Added to the duration of the flight. The window closes after the effect at the target has played. */
const CLOSING_DELAY_MS = 800;

/** Pages of the controller `c_type`. */
enum Footer {
  LINK_BUTTON,
  OK_BUTTON,
}

const fliesToBar = ({ id, window }: FunctionRow) =>
  window === WINDOW_PRESENTED && MAINUNDER_BUTTON_FUNCTION_ID.indexOf(id) > 0;
/**
 * Whether the presentation ends with this game feature, because its icon flies to the bar or its lesson starts. Such
 * game features are sorted to the end of their level.
 */
const endsPresentation = (feature: FunctionRow) => feature.guideid > 0 || fliesToBar(feature);
/**
 * Hero visits need a city in which the player has won all stages. Without such a city, this game feature is not
 * presented.
 */
const isUsable = ({ id }: FunctionRow) => id !== F.WMAP_HEROFIGHTING || WorldMapData.getMaxCityClearanceId() > 0;

/**
 * Presents a new game feature or activity. Its icon then flies to its place on the main interface.
 *
 * The window presents either one activity, one game feature, or all game features that a new level has unlocked, one
 * after another. When the player closes it, `closeInterface` lets the icon fly to its button (`playBtnAni`), or
 * presents the next game feature. `playBtnAniOver` is called at the end of the flight, and closes the window.
 */
export class FunctionOpen extends QF_Window<'FunctionOpen/FunctionOpen_new'> {
  m_aryFunction: FunctionRow[] = [];
  // What the window presents: one of these two, or the game features in `m_aryFunction`.
  private m_actInfo: ActivityInfo | null = null;
  private m_flyFunInfo: FunctionRow | null = null;
  private m_flyType = FlyTo.MAIN_INTERFACE;
  private m_tarCom: UiObject | null = null;
  private m_str_btnKey = '';
  private isFlying = false;
  private landingEffect: UiMovieClip | null = null;
  private readonly emblem = this.view.getChild('com_icon');

  constructor() {
    super('FunctionOpen/FunctionOpen_new', { mode: 'full' });
    this.view.getChild('btn_jump').onClick(this, this.onClickJump);
  }

  /** Opens the window if there is something to present, but not during the tutorial. */
  override onDisplay(record: FunctionOpenData | null = null): boolean {
    super.onDisplay(record);
    this.forgetPresented();
    this.touchable = true;
    this.m_flyType = record?.flyType ?? FlyTo.MAIN_INTERFACE;
    this.view.getChild('img_title').visible = false;
    const mayPresent = !!record && !SysGameConfig.GUIDE_ONGOING && hasTarget(record);
    if (!mayPresent) return false;
    // While a notice or reward window is open, the panel manager holds this window back, and opens it again afterwards.
    if (ManageBasis.PanelManage.mustWait(PanelManageIdx.FUNCTION_OPEN, record)) return true;
    // Finds the new game features (`m_aryFunction`), or the single feature or activity of the record.
    this.choosePresented(record);
    const isForNewLevel = record.lastPlayerLv > 0;
    const unlocksNothing = isForNewLevel && !this.m_aryFunction.length;
    if (unlocksNothing) {
      // Reports the end of the presentation, although nothing is presented.
      GameEventManager.event(E.FUN_OPEN_PANEL_HIDE_SUCCESS);
      return false;
    }

    this.view.setPage('c_type', isForNewLevel ? Footer.LINK_BUTTON : Footer.OK_BUTTON);
    // Taps beside the window do not skip the game features of a new level.
    this.setMaskClick(!isForNewLevel);
    const { ignoreHidePanle: keepsOtherWindows } = record;
    if (!keepsOtherWindows) ManageBasis.PanelManage.hideAllNoMainUI();
    this.update();
    this.playTitle();
    GameEventManager.on(E.SCENE_JUMP_ANIMATION_HIDE, this, this.playTitle);
    return true;
  }

  private forgetPresented(): void {
    this.isFlying = false;
    this.m_actInfo = null;
    this.m_flyFunInfo = null;
    this.m_aryFunction = [];
  }

  /**
   * Finds out what the window presents: the game features of a new level, one activity, or one game feature. The last
   * two are announced only once. The icon of a single game feature can fly to any button, `tarCom`.
   */
  private choosePresented({ lastPlayerLv, actId, funInfo, tarCom, str_btnKey }: FunctionOpenData): void {
    if (lastPlayerLv > 0) {
      this.m_aryFunction = this.openedSince(lastPlayerLv);
    } else if (actId) {
      this.m_actInfo = ActivityLogic.inst.getData(actId);
      addToSeenList(ANNOUNCED_LIST, actId);
    } else if (funInfo) {
      this.m_flyFunInfo = funInfo;
      this.m_tarCom = tarCom;
      this.m_str_btnKey = str_btnKey;
      addToSeenList(ANNOUNCED_LIST, funInfo.id);
    }
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(E.FUN_OPEN_PANEL_HIDE_SUCCESS);
  }

  /**
   * Game features to present, unlocked since `level`, the lowest level first. Those that end the presentation come last
   * in their level. Game features that only have a link are not presented: the link is followed at once.
   */
  private openedSince(level: number): FunctionRow[] {
    const unlocked = functionRows().filter((feature) => feature.lv > level && feature.lv <= CharData.lv);
    for (const row of unlocked) if (row.window === WINDOW_LINK_ONLY) followLink(row);
    return unlocked
      .filter((row) => row.window === WINDOW_PRESENTED && isUsable(row))
      .sort((a, b) => a.lv - b.lv || Number(endsPresentation(a)) - Number(endsPresentation(b)));
  }

  private playTitle(): void {
    const title = this.view.getChild('img_title');
    this.view.getChild('ani_title').playOnce();
    title.visible = false;
    timer.frameOnce(TITLE_DELAY_FRAMES, this, () => (title.visible = true));
  }

  /** Shows the name and the icon of the presented activity or game feature. */
  private update(): void {
    const { view } = this;
    const feature = this.m_flyFunInfo ?? this.m_aryFunction[0];
    const activity = this.m_actInfo?.temActivityDefine;
    // `name2` is for players who pay in colour gold.
    const activityName = (CharData.isColorGoldSwitch() && activity?.name2) || activity?.name;
    this.emblem.getChild('icon').url = ResConfig.getMainInterfaceRes(activity?.icon ?? feature?.icon ?? '');
    view.getChild('text_name').text = activityName ?? feature?.name ?? '';
    this.showAllButIcon(true);
  }

  /** During its flight, only the icon is visible. */
  private showAllButIcon(areShown: boolean): void {
    for (const name of ['gp_main', 'img_rays', 'com_window', 'ani_cirle'] as const)
      this.view.getChild(name).visible = areShown;
    this.setMaskAlpha(areShown ? QF_Window.WINDOW_MASK_DEFAULT_alpha : 0);
  }

  // Closing the window

  override closeInterfaceAndRestore(): void {
    if (!this.isFlying) super.closeInterfaceAndRestore();
  }

  /**
   * Called when the player has seen the presented activity or game feature. Its icon flies to its button, and then the
   * window closes. If there is no such button, the next game feature of the new level is presented.
   */
  override closeInterface(): void {
    if (this.isFlying) return;
    if (this.hasButton) this.playBtnAni();
    else this.presentNext();
  }

  /** Whether the presented activity or game feature has a button in the main interface. */
  private get hasButton(): boolean {
    const [featureOfNewLevel] = this.m_aryFunction;
    if (featureOfNewLevel) return fliesToBar(featureOfNewLevel);
    // Activities and single game features are presented only if they have one.
    return !!this.m_actInfo || !!this.m_flyFunInfo;
  }

  /** Presents the next game feature of the new level, or closes the window after the last one. */
  private presentNext(): void {
    const startsLesson = this.m_aryFunction[0]?.guideid > 0;
    // Windows of further game features would cover the lesson.
    if (startsLesson) this.m_aryFunction = [];
    else this.m_aryFunction.shift();
    if (this.m_aryFunction.length) this.update();
    else super.closeInterface();
  }

  /** Leads the player to the presented game feature, if it has a link. */
  private onClickJump(): void {
    const presented = this.m_aryFunction[0];
    if (presented?.pl_id) {
      followLink(presented);
      // Skip the other game features, because their windows would interrupt the player there.
      this.m_aryFunction = [presented];
    }
    this.closeInterface();
  }

  // The flying icon

  /**
   * Lets the icon fly to its button. The player does not have to wait: the next tap ends the flight and also reaches
   * the control below.
   */
  private playBtnAni(): void {
    this.isFlying = true;
    this.touchable = false;
    stage.on('down', this, this.playBtnAniOver);
    this.showAllButIcon(false);
    const target = this.addTarget();
    if (target) timer.once(START_DELAY_MS, this, this.playBtnAniBegin, [target]);
    else this.playBtnAniOver();
  }

  /**
   * Adds the new icon or button to the main interface, still hidden, and returns it. Returns null if it is not in view.
   */
  private addTarget(): UiObject | null {
    const { m_actInfo: activity, m_flyFunInfo: feature, m_aryFunction: featuresOfNewLevel } = this;
    const isExistingButton = this.m_flyType === FlyTo.TARCOM;
    if (isExistingButton) return this.m_tarCom;
    if (activity) return addHiddenIcon(activity.activityId, activity);
    if (feature) return addHiddenIcon(feature.id, FunctionIcon.funIdToName(feature.id) ?? '');
    return addHiddenButton(featuresOfNewLevel[0].id);
  }

  /** Lets the icon fly to `target`, plays an effect there, and then closes the window. */
  private playBtnAniBegin(target: UiObject): void {
    const { emblem: icon } = this;
    // Game features of a new level have their buttons in the bar below. All others have an icon at the top.
    const isToBar = this.m_aryFunction.length > 0;
    // The icon lands on the centre of the target's picture. Buttons in the bar have a title below the picture.
    const pictureY = isToBar ? target.height / 3 : target.height / 2;
    const pointOnStage = target.localToStage(target.width / 2, pictureY);
    const end = this.view.stageToLocal(pointOnStage.x, pointOnStage.y);
    const effect = UiPackage.create('UIAni', 'ani_horse') as UiMovieClip | null;
    this.landingEffect = effect;
    if (effect) {
      effect.setPivot(0.5, 0.5, true);
      effect.setXY(end.x, end.y);
      effect.visible = false;
      this.view.addChild(effect);
    }

    // The icons at the top are smaller than the buttons in the bar.
    if (!isToBar) Tween.to(icon, scaled(SCALE_AT_TOP), SHRINK_MS, Ease.linear, undefined, SHRINK_DELAY_MS);
    const flightMs = Math.hypot(end.x - icon.x, end.y - icon.y) / PIXELS_PER_MS;
    const landed = Callback.of(this, this.playLandingEffect);
    Tween.to(icon, { x: end.x, y: end.y }, flightMs, Ease.linear, landed, FLIGHT_DELAY_MS);
    // Closes the window at the end of this last movement, which begins after the effect at the target.
    const msUntilEffectIsOver = flightMs + CLOSING_DELAY_MS;
    const ended = Callback.of(this, this.playBtnAniOver);
    Tween.to(icon, scaled(SCALE_AT_END), LANDING_MS, Ease.linear, ended, msUntilEffectIsOver);
  }

  private playLandingEffect(): void {
    const effect = this.landingEffect;
    if (!effect) return;
    effect.playOnce(Callback.of(null, () => effect.dispose()));
  }

  /**
   * Ends the presentation and closes the window. Called after the flight, or when the player taps during the flight.
   */
  private playBtnAniOver(): void {
    Tween.clearAll(this.emblem);
    this.landingEffect?.dispose();
    this.landingEffect = null;

    // A flight to an existing button is shown only once if its caller has named it by a key.
    const hasFlownToExistingButton = this.m_flyType === FlyTo.TARCOM;
    if (hasFlownToExistingButton && this.m_str_btnKey) addToSeenList(FLOWN_BUTTONS_LIST, this.m_str_btnKey);
    // The activity or game feature no longer waits for its presentation.
    const presentedId = this.m_actInfo?.activityId ?? this.m_flyFunInfo?.id;
    // `aryPopPanel` lists those whose icons are still hidden.
    const index = presentedId ? aryPopPanel.indexOf(presentedId) : -1;
    if (index >= 0) aryPopPanel.splice(index, 1);
    this.forgetPresented();
    super.closeInterface();

    // Prepares the icon for the next presentation.
    const frame = this.view.getChild('ani_cirle');
    this.emblem.setXY(frame.x + frame.width / 2, frame.y + frame.height / 2);
    this.emblem.setScale(1, 1);
    GameEventManager.event(E.MAINUNDER_BUTTON_ANIMATION_PLAY_OVER);
  }
}

const scaled = (scale: number) => ({ scaleX: scale, scaleY: scale });

/** Whether the icon has a place to fly to. With `FlyTo.TARCOM`, the record must name a button. */
function hasTarget({ flyType, tarCom }: FunctionOpenData): boolean {
  if (flyType !== FlyTo.TARCOM || tarCom) return true;
  report('FunctionOpen: flyType 1 without tarCom');
  return false;
}

/** Adds the icon of an activity or game feature at the upper edge of the screen. Hidden until the flight has ended. */
function addHiddenIcon(id: number, wanted: ActivityInfo | string): UiObject | null {
  const icons = FunctionIcon._inst;
  icons?.playBtnAni(id);
  return icons?.getActivityBtn(wanted) ?? null;
}

/** Adds the button of a game feature to the bar at the lower edge. Hidden until the flight has ended. */
function addHiddenButton(id: number): UiObject | null {
  MainUnderUI.inst.playBtnAni(id);
  // The screenshot of the main interface behind this window is taken again, because the buttons have changed.
  GameEventManager.event(E.MAINUNDER_BUTTON_ANIMATION_PLAY);
  return MainUnderUI.inst.getBtnById(id);
}

/** Follows the game feature's link. Closes the panels that would cover the game feature on the map. */
function followLink(feature: FunctionRow): void {
  for (const id of [PanelManageIdx.MAP_PEOPLERTRIBUTE, PanelManageIdx.MAP_HEROFIGHTINGGUIDELINES]) {
    if (!ManageBasis.PanelManage.IsPanelShow(id)) continue;
    ManageBasis.PanelManage.hidePanel(id);
    ManageBasis.WorldMap.unLockCity();
  }
  if (feature.pl_id) ManageBasis.PanelManage.Jump(feature.pl_id, feature.pl_param);
}
