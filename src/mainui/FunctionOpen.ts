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
import type { FunctionOpenData } from './FunctionOpenData';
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
const UNITS_PER_MS = 0.75;
const TITLE_DELAY_FRAMES = 2;

const fliesToBar = ({ id, window }: FunctionRow) =>
  window === WINDOW_PRESENTED && MAINUNDER_BUTTON_FUNCTION_ID.indexOf(id) > 0;
/**
 * Whether the presentation ends with this game feature, because its icon flies to the bar or its lesson starts. Such
 * game features are sorted to the end of their level.
 */
const endsPresentation = (row: FunctionRow) => row.guideid > 0 || fliesToBar(row);
/**
 * Hero visits need a city in which the player has won all stages. Without such a city, this game feature is not
 * presented.
 */
const isUsable = ({ id }: FunctionRow) => id !== F.WMAP_HEROFIGHTING || WorldMapData.getMaxCityClearanceId() > 0;

/** Presents a new game feature or activity. Its icon then flies to its place on the main interface. */
export class FunctionOpen extends QF_Window<'FunctionOpen/FunctionOpen_new'> {
  m_aryFunction: FunctionRow[] = [];
  private m_actInfo: ActivityInfo | null = null;
  private m_flyFunInfo: FunctionRow | null = null;
  private m_flyType = 0;
  private m_tarCom: UiObject | null = null;
  private m_str_btnKey = '';
  private isFlying = false;
  private landing: UiMovieClip | null = null;
  private readonly emblem = this.view.getChild('com_icon');

  constructor() {
    super('FunctionOpen/FunctionOpen_new', { mode: 'full' });
    this.view.getChild('btn_jump').onClick(this, this.onClickJump);
  }

  override onDisplay(record: FunctionOpenData | null = null): boolean {
    super.onDisplay(record);
    this.m_aryFunction = [];
    this.m_actInfo = null;
    this.m_flyFunInfo = null;
    this.isFlying = false;
    this.touchable = true;
    this.m_flyType = record?.flyType ?? 0;
    this.view.getChild('img_title').visible = false;
    if (!record || SysGameConfig.GUIDE_ONGOING) return false;
    if (this.m_flyType === 1 && !record.tarCom) {
      report('FunctionOpen: flyType 1 without tarCom');
      return false;
    }
    // While a notice or reward window is open, the panel manager holds this window back, and opens it again afterwards.
    if (ManageBasis.PanelManage.isHeldBack(PanelManageIdx.FUNCTION_OPEN, record)) return true;
    if (record.lastPlayerLv > 0) {
      this.m_aryFunction = this.openedSince(record.lastPlayerLv);
      if (!this.m_aryFunction.length) {
        GameEventManager.event(E.FUN_OPEN_PANEL_HIDE_SUCCESS);
        return false;
      }
    } else if (record.actId) {
      this.m_actInfo = ActivityLogic.inst.getData(record.actId);
      addToSeenList(ANNOUNCED_LIST, record.actId);
    } else if (record.funInfo) {
      this.m_flyFunInfo = record.funInfo;
      this.m_tarCom = record.tarCom;
      this.m_str_btnKey = record.str_btnKey;
      addToSeenList(ANNOUNCED_LIST, record.funInfo.id);
    }
    const afterLevel = this.m_aryFunction.length > 0;
    this.view.setPage('c_type', afterLevel ? 0 : 1);
    this.setMaskClick(!afterLevel);
    if (!record.ignoreHidePanle) ManageBasis.PanelManage.hideAllNoMainUI();
    this.update();
    this.playTitle();
    GameEventManager.on(E.SCENE_JUMP_ANIMATION_HIDE, this, this.playTitle);
    return true;
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(E.FUN_OPEN_PANEL_HIDE_SUCCESS);
  }

  /**
   * Game features to present, unlocked since `level`, the lowest level first. Game features that only have a link are
   * not presented: the link is followed at once.
   */
  private openedSince(level: number): FunctionRow[] {
    const opened = functionRows().filter((row) => row.lv > level && row.lv <= CharData.lv);
    for (const row of opened) if (row.window === WINDOW_LINK_ONLY) followLink(row);
    return opened
      .filter((row) => row.window === WINDOW_PRESENTED && isUsable(row))
      .sort((a, b) => a.lv - b.lv || Number(endsPresentation(a)) - Number(endsPresentation(b)));
  }

  private playTitle(): void {
    const title = this.view.getChild('img_title');
    this.view.getChild('ani_title').setPlaySettings(0, -1, 1);
    title.visible = false;
    timer.frameOnce(TITLE_DELAY_FRAMES, this, () => (title.visible = true));
  }

  private update(): void {
    const { view } = this;
    const row = this.m_flyFunInfo ?? this.m_aryFunction[0];
    const define = this.m_actInfo?.temActivityDefine;
    const name = define ? (CharData.isColorGoldSwitch() && define.name2) || define.name : (row?.name ?? '');
    this.emblem.getChild('icon').url = ResConfig.getMainInterfaceRes(define?.icon ?? row?.icon ?? '');
    view.getChild('text_name').text = name;
    view.getChild('btn_jump').visible = !this.m_aryFunction.length || row?.window === WINDOW_PRESENTED;
    view.getChild('gp_main').visible = true;
    view.getChild('img_rays').visible = true;
    view.getChild('com_window').visible = true;
    view.getChild('ani_cirle').visible = true;
    this.setMaskAlpha(QF_Window.WINDOW_MASK_DEFAULT_alpha);
  }

  // Closing the window

  override closeInterfaceAndRestore(): void {
    if (!this.isFlying) super.closeInterfaceAndRestore();
  }

  override closeInterface(): void {
    if (this.isFlying) return;
    const first = this.m_aryFunction[0];
    if (!first) {
      if (this.m_actInfo || this.m_flyFunInfo) this.playBtnAni();
      else super.closeInterface();
      return;
    }
    if (fliesToBar(first)) {
      this.playBtnAni();
      return;
    }
    if (first.guideid <= 0) this.m_aryFunction.shift();
    else this.m_aryFunction = [];
    if (this.m_aryFunction.length) this.update();
    else super.closeInterface();
  }

  private onClickJump(): void {
    const first = this.m_aryFunction[0];
    if (first?.pl_id) {
      followLink(first);
      // The link leads the player to this game feature. Skip the other game features, because their windows would
      // interrupt him there.
      this.m_aryFunction = [first];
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
    for (const name of ['gp_main', 'img_rays', 'com_window', 'ani_cirle'] as const)
      this.view.getChild(name).visible = false;
    this.setMaskAlpha(0);
    const target = this.findTarget();
    if (target) timer.once(150, this, this.playBtnAniBegin, [target]);
    else this.playBtnAniOver();
  }

  private findTarget(): UiObject | null {
    if (this.m_flyType === 1) return this.m_tarCom;
    const icons = FunctionIcon._inst;
    if (this.m_actInfo) {
      icons?.playBtnAni(this.m_actInfo.activityId);
      return icons?.getActivityBtn(this.m_actInfo) ?? null;
    }
    if (this.m_flyFunInfo) {
      const id = this.m_flyFunInfo.id;
      icons?.playBtnAni(id);
      return icons?.getActivityBtn(FunctionIcon.funIdToName(id) ?? '') ?? null;
    }
    const id = this.m_aryFunction[0].id;
    MainUnderUI.inst.playBtnAni(id);
    GameEventManager.event(E.MAINUNDER_BUTTON_ANIMATION_PLAY);
    return MainUnderUI.inst.getBtnById(id);
  }

  private playBtnAniBegin(target: UiObject): void {
    const { emblem: icon, view } = this;
    const toBar = this.m_aryFunction.length > 0;
    const place = target.localToStage(target.width / 2, target.height / (toBar ? 3 : 2));
    const end = view.stageToLocal(place.x, place.y);
    if (!toBar) Tween.to(icon, { scaleX: 0.75, scaleY: 0.75 }, 1000, Ease.linear, undefined, 50);
    const landing = UiPackage.create('UIAni', 'ani_horse') as UiMovieClip | null;
    this.landing = landing;
    if (landing) {
      landing.setPivot(0.5, 0.5, true);
      landing.setXY(end.x, end.y);
      landing.visible = false;
      view.addChild(landing);
    }
    const time = Math.hypot(end.x - icon.x, end.y - icon.y) / UNITS_PER_MS;
    Tween.to(
      icon,
      { x: end.x, y: end.y },
      time,
      Ease.linear,
      Callback.of(this, () => {
        if (!landing) return;
        landing.visible = true;
        landing.setPlaySettings(
          0,
          -1,
          1,
          0,
          Callback.of(null, () => landing.dispose()),
        );
      }),
      350,
    );
    Tween.to(icon, { scaleX: 0.8, scaleY: 0.8 }, 200, Ease.linear, Callback.of(this, this.playBtnAniOver), time + 800);
  }

  private playBtnAniOver(): void {
    Tween.clearAll(this.emblem);
    this.landing?.dispose();
    this.landing = null;
    if (this.m_flyType === 1 && this.m_str_btnKey) addToSeenList(FLOWN_BUTTONS_LIST, this.m_str_btnKey);
    const presentedId = this.m_actInfo?.activityId ?? this.m_flyFunInfo?.id ?? 0;
    const waiting = ActivityLogic.aryPopPanel.indexOf(presentedId);
    if (waiting >= 0) ActivityLogic.aryPopPanel.splice(waiting, 1);
    this.isFlying = false;
    this.m_actInfo = null;
    this.m_flyFunInfo = null;
    this.m_aryFunction = [];
    super.closeInterface();
    const home = this.view.getChild('ani_cirle');
    this.emblem.setXY(home.x + home.width / 2, home.y + home.height / 2);
    this.emblem.setScale(1, 1);
    GameEventManager.event(E.MAINUNDER_BUTTON_ANIMATION_PLAY_OVER);
  }
}

/** Follows the game feature's link. Closes the panels that would cover the game feature on the map. */
function followLink(row: FunctionRow): void {
  for (const id of [PanelManageIdx.MAP_PEOPLERTRIBUTE, PanelManageIdx.MAP_HEROFIGHTINGGUIDELINES]) {
    if (!ManageBasis.PanelManage.IsPanelShow(id)) continue;
    ManageBasis.PanelManage.hidePanel(id);
    ManageBasis.WorldMap.unLockCity();
  }
  if (row.pl_id) ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param);
}
