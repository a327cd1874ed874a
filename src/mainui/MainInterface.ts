import { aryPopPanel } from '../activity/announcedIcons';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import type { Controller } from '../engine/ui/Controller';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { GuideMissionLogic } from '../tasks/GuideMissionLogic';
import { Page } from '../ui/framework/Page';
import { CommonBulletScreen } from '../ui/widgets/CommonBulletScreen';
import type { BulletData } from '../ui/widgets/WorldBossBulletChat';
import { areaOf, areasOfChildren, areasOfIcons, type Rect } from './areas';
import { ChatSimple } from './ChatSimple';
import type { ComResShowFull } from './ComResShowFull';
import { FunctionIcon } from './FunctionIcon';
import { FunctionNotice } from './FunctionNotice';
import { functionTargets, isRewardClaimable, isAnnouncedEarly } from '../core/functionTargets';
import { openIfFree } from '../core/openWhenFree';
import { type HudComponent, hudGroups } from '../ui/framework/hudGroups';
import { MainUIInfo } from './MainUIInfo';
import { MainUnderCondition } from './MainUnderCondition';
import { MainUnderUI } from './MainUnderUI';
import { PlayerHeadIcon } from './PlayerHeadIcon';
import { STATUS_WAITING, STATUS_RUNNING } from '../activity/ActivityInfo';
import { slideAway } from '../fieldmap/hud/slideAway';

const { HOME, WMAP, RMAP, HEGEMONY } = SceneType;
const { API } = Proto;
const BULLET_LANES = 2;
const FIELD_NOTICE = 1;
/** Ids above this number belong to game features, lower ones to activities. */
const FIRST_FUNCTION_ID = 10000;
const WAVE_FRAMES = 18;

/** Conditions under which a part of the interface is shown, besides the scene. */
interface Conditions {
  /** Game feature that the player must have unlocked. */
  functionId?: number;
  isSeasonOnly?: boolean;
  isNeeded?: () => boolean;
}

/**
 * The interface over the city and the maps: the player's head, resources, buttons and missions. This class decides when
 * each part is visible; the parts handle their features. The constructor lists the parts with their scenes and
 * conditions.
 *
 * New activities and game features wait in a queue. Every second, `checkPopActPanel` presents the next one in a window,
 * from which its icon flies to its place.
 */
export class MainInterface extends Page<'MainInterface/MainInterface'> {
  static readonly GROUP_GP_FIRE = 'gro_fire';
  static readonly GROUP_BUILD_QUEUE = 'gro_build_queue';
  static readonly GROUP_PLAYER_HEAD = 'com_player_head';
  static readonly GROUP_RMAP_LEFT = 'gro_rmap_left';
  static readonly GROUP_RMAP_RIGHT_UP = 'gro_rmap_right_up';
  static readonly GROUP_RMAP_UP = 'gro_rmap_up';
  static readonly GROUP_NOTICE = 'gro_notice';
  static readonly GROUP_CHAT_SIMPLE = 'gro_chat';
  static readonly GROUP_MISSION = 'gro_mission';
  static readonly GROUP_MENU_UP = 'gro_menu_up';
  static readonly GROUP_MENU_DOWN = 'gro_menu_down';
  static readonly GROUP_LIST_FUNCTIONMISSION = 'lst_mission';
  static readonly GROUP_LIST_CONDITION = 'lst_Condition';
  static readonly GROUP_MainInterface = 'MainInterface';

  readonly MainUIMap = new Map<string, MainUIInfo>();
  readonly CommonBullet: CommonBulletScreen;
  private readonly m_cScene: Controller;
  private readonly m_Scope: Controller;
  private m_cAniBase: UiOf<'MainInterface/Com_tx'> | null = null;
  private waveAni: UiMovieClip | null = null;
  /** The animated finger `ani_finger`. */
  private fengier: UiMovieClip | null = null;

  constructor() {
    super('MainInterface/MainInterface');
    this.view.onClick(this, () => GameEventManager.event(GameEventType.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP));
    this.addResCom(this.view);
    this.m_cScene = this.view.getController('c_scene');
    this.m_Scope = this.view.getController('c_scope');
    this.CommonBullet = CommonBulletScreen.setData(BULLET_LANES, this.view);

    const M = MainInterface;
    const add = (
      name: string,
      scenes: SceneType[],
      uiCalss: (new () => HudComponent) | undefined,
      { functionId = 0, isSeasonOnly = false, isNeeded }: Conditions = {},
    ) => this.MainUIMap.set(name, new MainUIInfo(name, scenes, uiCalss, functionId, isSeasonOnly, isNeeded));

    // The parts of the interface, each with the scenes in which it is shown.
    add(M.GROUP_GP_FIRE, [WMAP], hudGroups[M.GROUP_GP_FIRE], { isSeasonOnly: true });
    add(M.GROUP_BUILD_QUEUE, [HOME], hudGroups[M.GROUP_BUILD_QUEUE], {
      functionId: FunctionManageIdx.BUILD_QUENUE_OPEN,
    });
    add(M.GROUP_PLAYER_HEAD, [HOME, WMAP, RMAP], PlayerHeadIcon, { functionId: FunctionManageIdx.PLAYER_HEAD_ICON });
    add(M.GROUP_RMAP_LEFT, [RMAP, HEGEMONY], hudGroups[M.GROUP_RMAP_LEFT]);
    add(M.GROUP_RMAP_RIGHT_UP, [HEGEMONY], hudGroups[M.GROUP_RMAP_RIGHT_UP]);
    add(M.GROUP_RMAP_UP, [RMAP, HEGEMONY], hudGroups[M.GROUP_RMAP_UP]);
    add(M.GROUP_NOTICE, [WMAP], FunctionNotice, {
      functionId: FunctionManageIdx.FUNCTION_NOTICE,
      isNeeded: hasNotice,
    });
    add(M.GROUP_CHAT_SIMPLE, [HOME, WMAP, RMAP, HEGEMONY], ChatSimple);
    add(M.GROUP_MISSION, [HOME, WMAP, RMAP], hudGroups[M.GROUP_MISSION], {
      functionId: FunctionManageIdx.GUIDE_MISSION,
      isNeeded: () => GuideMissionLogic.getMissionArrInfo().length > 0,
    });
    add(M.GROUP_MENU_UP, [HOME, WMAP], FunctionIcon);
    add(M.GROUP_MENU_DOWN, [HOME, RMAP, WMAP], MainUnderUI);
    add(M.GROUP_LIST_FUNCTIONMISSION, [HOME, WMAP, RMAP], hudGroups[M.GROUP_LIST_FUNCTIONMISSION]);
    add(M.GROUP_LIST_CONDITION, [HOME, WMAP, RMAP], MainUnderCondition);
  }

  // Showing the interface and changing the scene

  /** Prepares the interface for the current scene. `DisplaySuccess` then shows its parts. */
  override onDisplay(record = null): boolean {
    super.onDisplay(record);
    const on = (type: string, method: (...args: never[]) => void) => GameEventManager.on(type, this, method);
    on(GameEventType.EVENT_PUBLIC_TIMER_1S, this.updateTime);
    on(GameEventType.MAIN_INTERFACE_GROUP_VISIBLE, this.setGroupVisible);
    on(GameEventType.PLAYER_LV_UPDATE, this.LvUpUpDate);
    on(GameEventType.LOGIN_REGISTER_SUCCESS, this.onSeasonChange);
    on(GameEventType.WORLDMAP_CITY_RESET, this.OpenSubPanel);
    on(GameEventType.RMAP_BULLET, this.addBullet);
    on(GameEventType.SHOW_GUIDE_HAND, this.eventShowGuideHand);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerFunctionLvRewardReq, this, this.LvUpUpDate);
    GameEventManager.onMsg(API.ProtoMission_MissionGetGuideMissionInfoReq, this, this.eventMissionUpdate);
    this.switchScene();
    stage.on('resize', this, this.resize);
    this.checkAniBase();
    this.resize();
    return true;
  }

  override DisplaySuccess(): void {
    for (const info of this.MainUIMap.values()) info.controlShow = true;
    this.view.getChild('img_menu').visible = true;
    for (const info of this.MainUIMap.values()) info.UpData(this);
    openPanel(PanelManageIdx.MAIN_RESSHOW);
    this.resize();
  }

  override onHide(): void {
    super.onHide();
    for (const info of this.MainUIMap.values()) info.onHide();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.MAIN_RESSHOW);
  }

  private switchScene(): void {
    const scene = ManageBasis.SceneManage.CurrSceneID;
    this.m_Scope.selectedIndex = CrossServerLogic.inst.isCrossService() ? 1 : 0;
    this.m_cScene.selectedIndex = scene;
    if (scene !== RMAP) this.CommonBullet.clearBullet(FIELD_NOTICE);
    // The hand points at the missions, which are not in every scene. Where they are, `updateHint` shows it again.
    this.eventShowGuideHand(false);
  }

  /**
   * Switches the interface if a season (a period in which four servers play against each other) has begun or ended
   * since the last login.
   */
  private onSeasonChange(): void {
    if (this.m_Scope.selectedIndex === Number(CrossServerLogic.inst.isCrossService())) return;
    this.switchScene();
    for (const info of this.MainUIMap.values()) {
      if (info.visible) info.onHide();
      info.UpData(this);
    }
    MainInterface.bar?.UpData();
  }

  /** Creates the layer with the pointing hand of the tutorial, hidden. */
  private checkAniBase(): void {
    if (this.m_cAniBase) return;
    this.m_cAniBase = UiPackage.createComponent('MainInterface/Com_tx')!;
    this.waveAni = this.m_cAniBase.getChild('ani_wave');
    this.fengier = this.m_cAniBase.getChild('ani_finger');
    this.m_cAniBase.getChild('gp_hand').visible = false;
    this.addChild(this.m_cAniBase);
  }

  // Size and position

  resize(): void {
    this.setSize(stage.width, stage.height);
    const bar = ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAIN_RESSHOW, false);
    for (const component of [this.view, this.m_cAniBase, bar?.m_comBase]) if (component) this.resizeCom(component);
    this.widenEdges();
    for (const info of this.MainUIMap.values()) if (info.visible) this.resizeCom(info.Com!.view);
  }

  /**
   * Widens the shadows and the bar behind the menu to the edges of the screen. Between the notches, their ends would be
   * seen on the map.
   */
  private widenEdges(): void {
    const { view } = this;
    for (const background of [view.getChild('img_top'), view.getChild('com_edges'), view.getChild('img_menu')]) {
      background.x = -SysGameConfig.NotchLeft / view.scaleX;
      background.width = stage.width / view.scaleX;
    }
  }

  /**
   * Places a component on the stage so that it covers everything between the notches, and scales its contents to the
   * stage.
   */
  resizeCom(component: Pick<UiObject, 'setScale' | 'setXY' | 'setSize'>): void {
    const scale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight) || 0.01;
    component.setScale(scale, scale);
    component.setXY(SysGameConfig.NotchLeft, 0);
    component.setSize((stage.width - SysGameConfig.NotchLeft - SysGameConfig.NotchRight) / scale, stage.height / scale);
  }

  // Showing and finding the parts of the interface

  setGroupVisible(name: string, show: boolean): void {
    const info = this.MainUIMap.get(name);
    if (!info) return;
    info.controlShow = show;
    info.UpData(this);
    if (name === MainInterface.GROUP_MENU_DOWN) this.view.getChild('img_menu').visible = show;
  }

  /** Shows the parts that a new level has unlocked. */
  private LvUpUpDate(): void {
    for (const info of this.MainUIMap.values()) {
      const isMissing = !info.visible && info.isVisible;
      if (isMissing) info.onDisplay(this);
    }
  }

  private eventMissionUpdate(): void {
    this.MainUIMap.get(MainInterface.GROUP_MISSION)?.UpData(this);
  }

  /** Finds a visible button by its name, in the part `group` or, without a group, in any part. */
  getBtn(name: string, group = ''): UiObject | null {
    const searchedParts = group ? [this.MainUIMap.get(group)] : this.MainUIMap.values();
    for (const info of searchedParts) {
      const part = info?.visible ? info.Com : null;
      const button = part?.getBtn ? part.getBtn(name) : part?.view.findChild(name);
      if (button) return button;
    }
    // A few buttons belong to no part.
    return this.view.findChild(name);
  }

  // Presenting new activities and game features

  private updateTime(): void {
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM))
      openIfFree('news', () => this.checkPopActPanel());
  }

  /** Presents the first new activity or game feature in the queue that the player can use now. */
  checkPopActPanel(): void {
    for (const id of aryPopPanel) {
      if (canPresentActivity(id)) {
        openPanel(PanelManageIdx.FUNCTION_OPEN, { actId: id });
        return;
      }
      const feature = featureOf(id);
      if (feature && canPresentFeature(id)) {
        openPanel(PanelManageIdx.FUNCTION_OPEN, { funInfo: feature });
        return;
      }
    }
  }

  private addBullet(notice: BulletData): void {
    if (this.m_cScene.selectedIndex === RMAP) this.CommonBullet.AddBulletCharShow(notice, FIELD_NOTICE);
  }

  private OpenSubPanel(): void {
    openPanel(PanelManageIdx.EPICTASKS_CITYSUBMERGE);
  }

  // The pointing hand of the tutorial

  private eventShowGuideHand(show: boolean): void {
    const layer = this.m_cAniBase;
    if (!layer) return;
    layer.getChild('gp_hand').visible = show;
    if (!show) return;
    // Moves the layer in front of the parts that were added later.
    this.addChild(layer);
    this.setWavePlay();
  }

  /** The hand waves once before it points to the missions, but not each time that it appears again. */
  private setWavePlay(): void {
    const missionStrip = hudGroups.gro_mission as { canPlayAni?: boolean } | undefined;
    if (!missionStrip?.canPlayAni || !this.fengier) return;
    missionStrip.canPlayAni = false;
    this.fengier.visible = false;
    this.waveAni?.setPlaySettings(0, WAVE_FRAMES, 1, WAVE_FRAMES, Callback.of(this, this.setNextPlay));
  }

  /** Shows the pointing finger after the wave. */
  private setNextPlay(): void {
    if (this.fengier) this.fengier.visible = true;
    this.waveAni?.setPlaySettings(WAVE_FRAMES, -1, 0);
  }

  // Functions that other features call

  private static get host(): MainInterface | null {
    return ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAIN_INTERFACE, false);
  }

  private static get bar(): ComResShowFull | null {
    return ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAIN_RESSHOW, false);
  }

  /**
   * The areas of the stage that a part of the main interface covers, such as the player's head. Null if the part is
   * hidden. The maps keep their own contents away from there.
   */
  static getRect(group: string): Rect | Rect[] | null {
    const info = MainInterface.host?.MainUIMap.get(group);
    const component = info?.visible ? info.Com : null;
    if (!component) return null;
    const view = component.view as UiComponent;
    switch (group) {
      case MainInterface.GROUP_RMAP_LEFT:
        // This part measures itself.
        return (component.getRect?.() ?? null) as Rect[] | null;
      case MainInterface.GROUP_MENU_UP:
        return areasOfIcons(view, ['lst_show1', 'lst_show2']);
      case MainInterface.GROUP_PLAYER_HEAD:
        return areasOfChildren(view, ['com_PlayerHead', 'lis_fun']);
      case MainInterface.GROUP_MENU_DOWN:
        return areasOfChildren(view, ['rect_rmap', 'lst_right']);
      default:
        return areaOf(view, view.children);
    }
  }

  /**
   * Plays a transition in all parts that have it, to clear the screen for a map or to show the parts again. `offset` is
   * in seconds.
   */
  static playGroups(name: string, show: boolean, offset: number, done: () => void): void {
    const { host } = MainInterface;
    if (!host) return;
    for (const { built } of host.MainUIMap.values())
      if (built) slideAway(built.view, name, show, offset, Callback.of(null, done));
    // Without its buttons, the bar behind the menu would only hide the map.
    slideAway(host.view.getChild('img_menu'), name, show, offset);
  }

  static getRes(id: number): UiComponent<'MainInterface/Com_ResShow'> | null {
    return MainInterface.bar?.getRes(id) ?? null;
  }

  static getResPos(id: number): { x: number; y: number } {
    return MainInterface.bar?.getResPos(id) ?? { x: 0, y: 0 };
  }

  static getBoomIcon(): UiComponent<'MainInterface/MainInterface_Queue.btn_boom'> | null {
    const queues = MainInterface.host?.MainUIMap.get(MainInterface.GROUP_BUILD_QUEUE)?.Com;
    return (queues?.view as UiComponent<'MainInterface/MainInterface_Queue'> | undefined)?.getChild('btn_boom') ?? null;
  }

  static getBoomIconPos(): { x: number; y: number } {
    return MainInterface.getBoomIcon()?.getChild('n6').localToStage() ?? { x: 0, y: 0 };
  }
}

/**
 * Whether a new activity can be presented: as soon as it is running. The hunt for legendary heroes is presented before
 * it begins.
 */
function canPresentActivity(id: number): boolean {
  const activity = ActivityLogic.inst.getData(id);
  if (!activity || !FunctionManage.inst.IsOpenEx(activity.temActivityPlan?.level1)) return false;
  const isHuntAhead =
    activity.status === STATUS_WAITING && activity.temActivityDefine?.type === ActivityDefineType.GOD_HERO;
  return activity.status === STATUS_RUNNING || isHuntAhead;
}

/** The game feature with this id. Null for the id of an activity, which is lower than all ids of game features. */
const featureOf = (id: number) =>
  id > FIRST_FUNCTION_ID ? TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, id) : null;

/** Whether a new game feature can be presented: the player has unlocked it, and it has an icon now. */
const canPresentFeature = (id: number): boolean => FunctionManage.inst.IsOpen(id) && !FunctionIcon.isContinueFun(id);

/** Whether there is a game feature that the player can unlock, or one whose reward he can claim. */
function hasNotice(): boolean {
  const areRewardsKnown = !!CharData.FunGotIds;
  return areRewardsKnown && functionTargets().some((row) => isRewardClaimable(row) || isAnnouncedEarly(row));
}
