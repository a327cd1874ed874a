import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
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
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { PalaceData } from '../court/PalaceData';
import { PalaceLogic } from '../court/PalaceLogic';
import { Callback } from '../engine/Callback';
import type { PointerInfo } from '../engine/Input';
import { timer } from '../engine/Timers';
import { UiComponent, type UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { ActivityCrossPreheatLogic } from '../events/ActivityCrossPreheatLogic';
import { ServerMissionLogic } from '../events/ServerMissionLogic';
import { LEGION_CITY_WAR_TAB } from '../legion/citywar/LEGION_CITY_WAR_TAB';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { ShopLogic } from '../shop/ShopLogic';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { layer } from '../ui/framework/layer';
import { CityData } from '../worldmap/CityData';
import { barDots } from './barDots';
import { BUBBLE_ID_PRIVILEGE, BUBBLE_ID_TF_ING, bubbleWaits } from './bubbles';
import { Page } from '../ui/framework/Page';

const { HOME, WMAP, RMAP, HEGEMONY } = SceneType;
const JOIN_A_LEGION = 601882;
const BUBBLE_AFTER = 100118;
const SIEGE_TAB_BEFORE = 503020;
const HARVEST_BORDER = 702006;
const CRUSADE = 601865;
const UNDER_ATTACK = 501024;
const CITY_ATTACK_IN = 503068;
const WAR_TONIGHT = 503135;
const SERVER_UNDER_ATTACK = 108406;
const ATTACK_IN = 503067;
const EVENING = 17;
const READY_COLOR = '#54FFA0';
const LEFT_STEP = 105;
const RIGHT_FIRST = 120;
const RIGHT_STEP = 116;
const TOP = 22;
const WAR_TYPE_NPC = 2;
const CAPITAL = 5;
/** The page of the troops window that belongs to a map. */
const TROOPS_TABS: Record<number, number | undefined> = { [WMAP]: 2, [RMAP]: 3 };
const TO_CLICKED_HERO = [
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

type Button = UiOf<'MainInterface/btn_UnderButtonout'>;
type Shortcut = UiOf<'MainInterface/MainInterface_UnderUi.lst_right_item'>;

interface CityAtWar {
  m_nWarType: number;
  m_nAtkRemain: number;
  getCityType(): number;
}

interface ButtonEntry {
  name: string;
  title?: TextId;
  functionId: F;
  /** Functions that have a page behind this button, and fly to it when they open. */
  pages?: F[];
}

/** The buttons along the lower edge, and the way to the other scenes. */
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
  readonly m_aryRightYBtn: ButtonEntry[] = [
    { name: 'LegionCitywar', functionId: F.LEGION },
    { name: 'serverMission', functionId: F.SERVER_MISSION },
    { name: 'budui', functionId: F.TROOPS },
    { name: 'Palace', functionId: F.PALACE },
  ];
  m_aryRightYShow: ButtonEntry[] = [];
  m_aryRightShowBtn: Button[] = [];
  /** Its button is being flown in. */
  private m_newBtnFunID: number | null = null;
  private m_bRightIsShow = true;
  private m_npcAtkType = 0;
  private m_npcAtkTime = 0;
  private countdown: { item: Shortcut; text: TextId } | null = null;
  private m_nBubbleID = -1;
  private m_aryBubbleID: number[] = [];
  private m_nBubbleTime = 0;
  private m_isPauseBubble = false;
  private readonly leftGroup = layer('GroupX');
  private readonly rightGroup = layer('GroupY');
  private readonly left = this.view.getChild('lod_leftdown');
  private readonly right = this.view.getChild('lod_btnPos');
  private readonly shortcuts = this.view.getChild('lst_right');
  private readonly sceneButtons = this.view.getChild('gro_move');

  constructor() {
    super('MainInterface/MainInterface_UnderUi');
    MainUnderUI._inst = this;
    const { view } = this;
    this.left.addChild(this.leftGroup);
    this.right.addChild(this.rightGroup);
    this.shortcuts.setRenderer(this, this.onRenderRightY);
    this.shortcuts.on('clickitem', this, this.onClickButton);
    const toggle = view.getChild('lod_menud_icon');
    toggle.name = 'ChangeScene';
    toggle.onClick(this, this.onClickShowJumpBtn);
    view.getChild('btn_rightmovecz').onClick(this, () => this.changeScene(WMAP));
    view.getChild('btn_rightmovenc').onClick(this, () => this.changeScene(HOME));
    view.getChild('btn_rightmovezc').onClick(this, () => this.changeScene(RMAP));
    view.getChild('lab_menud_tip').onClick(this, this.onClickBubble);
    this.sceneButtons.visible = false;
    view.getChild('img_rightmove').visible = false;
  }

  static get inst(): MainUnderUI {
    return (MainUnderUI._inst ??= new MainUnderUI());
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.init();
    this.layOut();
    this.updateRightYBtn();
    this.update();
    this.listen();
    return true;
  }

  init(): void {
    this.showSceneButtons(false);
    const shown = ManageBasis.SceneManage.CurrSceneID !== RMAP;
    this.left.visible = shown;
    this.right.visible = shown;
  }

  private listen(): void {
    const on = (method: (...args: never[]) => void, ...types: E[]) =>
      types.forEach((type) => GameEventManager.on(type, this, method, []));
    on(this.updateTime, E.EVENT_PUBLIC_TIMER_1S);
    on(this.eventChangeSceneCompleted, E.SCENE_CHANGE_COMPLETE);
    on(this.eventPanelShowSuccess, E.PANEL_SHOW_SUCCESS);
    on(this.eventPanelHide, E.PANEL_HIDE_SUCCESS);
    on(this.eventBuildOpenMenu, E.BUILD_OPEN_MENU);
    on(this.eventBuildCloseMenu, E.BUILD_CLOSE_MENU);
    on(this.eventPlayerLvUpdate, E.PLAYER_LV_UPDATE);
    on(this.playerLvUpdate, E.PLAYER_LV_PANEL_HIDE_SUCCESS, E.PLAYER_LV_UPDATE);
    on(this.playBtnAniOver, E.MAINUNDER_BUTTON_ANIMATION_PLAY_OVER);
    on(this.stopBubbleTransition, E.ACTIVITY_PRIVILEGE_UPDATE);
    on(this.hideSceneButtons, E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    // Whatever the dots depend on; looked at once a frame.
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
      E.PLAYERGROUPS_UPDATE,
      E.MAINUNDER_UPDATE_LORD_UPDATE,
    );
  }

  override onHide(): void {
    super.onHide();
    this.stopBubbleTransition();
  }

  getBtn(name: string): UiObject | null {
    return (
      this.rightGroup.findChild(name) ??
      this.leftGroup.findChild(name) ??
      this.view.findChild(name) ??
      this.shortcuts.children.find((item) => item.name === name) ??
      null
    );
  }

  getBtnById(functionId: number): UiObject | null {
    const entry = [...this.m_aryLeftDownBtn, ...this.m_aryRightDownBtn].find(
      (one) => one.functionId === functionId || one.pages?.includes(functionId),
    );
    return entry ? this.getBtn(entry.name) : null;
  }

  playBtnAni(functionId: number): void {
    this.m_newBtnFunID = functionId;
    this.layOut();
  }

  playBtnAniOver(): void {
    this.m_newBtnFunID = null;
    this.layOut();
  }

  // Buttons

  private layOut(): void {
    this.onRenderLeftDownBtn();
    this.onRenderRightDownBtn();
  }

  private onRenderLeftDownBtn(): void {
    if (!this.left.visible) return;
    let shown = 0;
    for (const entry of this.m_aryLeftDownBtn) {
      const button = this.creatBtn(entry, this.leftGroup);
      if (button.visible) button.setXY(LEFT_STEP * shown++, TOP);
    }
  }

  private onRenderRightDownBtn(): void {
    const inField = ManageBasis.SceneManage.CurrSceneID === RMAP;
    if (!inField && this.right.visible) {
      this.m_aryRightShowBtn = [];
      for (const entry of this.m_aryRightDownBtn) {
        const button = this.creatBtn(entry, this.rightGroup);
        if (!button.visible) continue;
        button.setXY(-RIGHT_FIRST - RIGHT_STEP * this.m_aryRightShowBtn.length, TOP);
        button.setPage('c_under', 2);
        this.m_aryRightShowBtn.push(button);
      }
      this.m_aryRightShowBtn.at(-1)?.setPage('c_under', 1);
    }
    this.view.setPage('c_btn', inField || !this.m_aryRightShowBtn.length ? 1 : 0);
  }

  private creatBtn(entry: ButtonEntry, parent: UiComponent): Button {
    let button = parent.findChild(entry.name) as Button | null;
    if (!button) {
      button = UiPackage.createComponent('MainInterface/btn_UnderButtonout')!;
      button.name = entry.name;
      parent.addChild(button);
      button.onClick(this, (event: PointerInfo) => {
        event.stop();
        this.onClickButton(button as UiObject);
      });
    }
    const row = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, entry.functionId);
    const inner = button.getChild('btn_button');
    inner.title = TemplateReader.getLanguageById(entry.title!);
    inner.icon = ResConfig.getMainInterfaceRes(row?.icon ?? '');
    inner.visible = entry.functionId !== this.m_newBtnFunID;
    button.data = row;
    button.setPage('c_under', 0);
    button.visible = FunctionManage.inst.IsOpen(entry.functionId);
    return button;
  }

  // Red dots

  private refreshDots(): void {
    timer.callLater(this, this.update);
  }

  /** One of the keys of `barDots`, or all. */
  update(key = ''): void {
    for (const [name, dot] of Object.entries(barDots)) if (!key || key === dot.key) this.showDot(name);
    const field = FunctionManage.inst.IsOpen(F.RMAP);
    this.view.getChild('btn_rightmovezc').visible = field;
    this.view.getChild('img_rightmove').height = field ? 324 : 210;
    this.updateRightYBtnRedP();
  }

  private showDot(name: string): void {
    const button = (this.rightGroup.findChild(name) ?? this.leftGroup.findChild(name)) as Button | null;
    if (!button) return;
    const inner = button.getChild('btn_button');
    inner.showRedPoint(barDots[name].shows(), 2, -15, 5, 'MainInterface');
    if (name !== 'Legion') return;
    const tips = inner.findChild('lbl_tips') as UiObject;
    tips.visible = !LegionData.isHaveLegion() && FunctionManage.inst.IsOpen(F.LEGION);
    tips.text = TemplateReader.getLanguageById(JOIN_A_LEGION);
  }

  private updateTime(): void {
    for (const name of ['Arena', 'Pub', 'Legion']) this.showDot(name);
    this.cutDown();
    this.countBubble();
  }

  private updateQianShaoRedpt(): void {
    this.showDot('shijian');
  }

  private eventPlayerLvUpdate(): void {
    this.updateQianShaoRedpt();
    this.updateRightYBtn();
    if (ManageBasis.SceneManage.CurrSceneID === WMAP && !this.sceneButtons.visible) this.setRightBtnVisible(true);
  }

  /** New buttons come flying while their window shows. */
  private playerLvUpdate(): void {
    this.update();
    if (!ManageBasis.PanelManage.IsPanelShow(P.FUNCTION_OPEN, true)) this.layOut();
  }

  // The vertical list

  updateRightYBtn(): void {
    this.m_aryRightYShow = this.shortcuts.visible
      ? this.m_aryRightYBtn.filter(({ functionId }) => FunctionManage.inst.IsOpen(functionId))
      : [];
    this.countdown = null;
    this.updateAtkRemainState();
    this.shortcuts.numItems = this.m_aryRightYShow.length;
  }

  private onRenderRightY(index: number, row: UiObject): void {
    const entry = this.m_aryRightYShow[index];
    row.name = entry.name;
    row.data = entry.functionId;
    this.setRightYBtnRedp(row as Shortcut);
  }

  private updateRightYBtnRedP(functionId = 0): void {
    if (!this.shortcuts.visible) return;
    this.updateAtkRemainState();
    for (const row of this.shortcuts.children)
      if (!functionId || row.data === functionId) this.setRightYBtnRedp(row as Shortcut);
  }

  private setRightYBtnRedp(item: Shortcut): void {
    const lively = item.getChild('ani_up');
    const tips = item.getChild('gp_tips');
    const text = item.getChild('text_tips');
    lively.visible = false;
    tips.visible = false;
    text.stroke = 0;
    text.color = '#ffffff';
    item.setPage('c_demon', 0);
    item.setPage('c_auto', 0);
    const tell = (id: TextId, takesSlot = false, counting = false) => {
      tips.visible = true;
      text.text = counting
        ? TemplateReader.getLanguageById2(id, ComFunConfig.frameTime(this.m_npcAtkTime - TimeUtil.curStimeStamp))
        : TemplateReader.getLanguageById(id);
      if (takesSlot && counting) this.countdown = { item, text: id };
      if (takesSlot && !counting) item.setPage('c_demon', 1);
    };
    let red = false;
    switch (item.data as F) {
      case F.LEGION: {
        item.setPage('c_type', 0);
        lively.visible = LegionData.isTFCityWar();
        red =
          LegionLogic.isTFShowRedDot() ||
          LegionLogic.isHarvestShowRedDot() ||
          ShopLogic.isShowRedDotLegionCityWar() ||
          LegionData.isZhuanpanShowRedDot() ||
          CityData.inst.ShowDemonArmyRedPoint();
        if (this.getTfEntryState()) {
          tell(Text.REWARD_READY);
          text.color = READY_COLOR;
          text.stroke = 2;
        }
        if (isFirstMissionOpen()) tips.visible = false;
        else if (this.citywarType() === 1) tell(UNDER_ATTACK, true);
        else if (this.m_npcAtkType === 1) tell(CITY_ATTACK_IN, true, true);
        else if (
          FunctionManage.inst.IsOpen(F.MAP_CITY_FIGHTING) &&
          TimeUtil.getTimeHours(TimeUtil.curStimeStamp) >= EVENING
        )
          tell(WAR_TONIGHT);
        break;
      }
      case F.SERVER_MISSION: {
        if (this.citywarType() === 2) tell(SERVER_UNDER_ATTACK, true);
        else if (this.m_npcAtkType === 2) tell(ATTACK_IN, true, true);
        const preheat = !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_PREHEAT);
        const competing = !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_COMPETING);
        red = preheat ? ActivityCrossPreheatLogic.getShopRedPoint() : ServerMissionLogic.isShowRedDot();
        lively.visible = preheat || competing;
        item.setPage('c_type', competing ? 4 : preheat ? 3 : ServerMissionLogic.inst.isFirstRound() ? 1 : 2);
        break;
      }
      case F.TROOPS: {
        const groups = PlayerGroupsData.inst;
        lively.visible = PlayerGroupsData.checkGuide(F.TROOPS_AUTO_CW, false);
        item.setPage('c_auto', groups.getGroupsIsAutoING() ? 2 : 1);
        item.setPage('c_type', 5);
        red = groups.AutoCWRewardRedP || groups.AutoQHRewardRedP;
        break;
      }
      case F.PALACE: {
        const palace = PalaceData.inst;
        item.setPage('c_type', 6);
        item.setPage('c_open', palace.checkMinisterPowerIsOpen());
        red =
          palace.IsShowIdleRed() ||
          palace.IsShowKingPalaceRedPiont() ||
          palace.getMinisterPowerRed() ||
          PalaceLogic.inst.IsShowVisitRed() ||
          CityData.inst.isShowCollectionRed();
        lively.visible = CityData.inst.IsShowOfficerReportRedp();
        break;
      }
      default:
    }
    item.getChild('ani_down').visible = red && !lively.visible;
  }

  /** A city of a crusade has its reward to claim. */
  private getTfEntryState(): boolean {
    return (LegionData.inst.m_aryTF ?? []).some(
      ({ cityId }) => LegionData.getTfAwardState(CityData.inst.getCityInfo(cityId)) === 1,
    );
  }

  private citywarType(): number {
    if (!FunctionManage.inst.IsOpen(F.MAP_CITY_FIGHTING) || !CityData.inst.isNpcAtkStart()) return 0;
    return isFirstMissionOpen() ? 2 : 1;
  }

  private updateAtkRemainState(): void {
    this.m_npcAtkType = 0;
    this.m_npcAtkTime = 0;
    if (CityData.inst.isNpcAtkStart()) return;
    const cities = CityData.inst.m_mapCity as Map<number, CityAtWar>;
    for (const city of cities.values()) {
      if (city.m_nWarType !== WAR_TYPE_NPC || city.getCityType() === CAPITAL) continue;
      if (city.m_nAtkRemain <= TimeUtil.curStimeStamp) return;
      this.m_npcAtkType = isFirstMissionOpen() ? 2 : 1;
      this.m_npcAtkTime = this.m_npcAtkType === 2 ? city.m_nAtkRemain : CityData.inst.getNpcAtkTime();
      return;
    }
  }

  private cutDown(): void {
    if (!this.countdown) return;
    const left = this.m_npcAtkTime - TimeUtil.curStimeStamp;
    if (left <= 0) this.updateRightYBtn();
    else
      this.countdown.item.getChild('text_tips').text = TemplateReader.getLanguageById2(
        this.countdown.text,
        ComFunConfig.frameTime(left),
      );
  }

  // Presses

  onClickButton(button: UiObject): void {
    GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    switch (button.name) {
      case 'Lord':
        openPanel(P.BAG_DLG, {}, thenGuideDone());
        break;
      case 'Hero':
        openPanel(P.HERO_CAMP_UI, { FromMainUnder: true, ...takeFromGuide(button, TO_CLICKED_HERO) }, thenGuideDone());
        break;
      case 'Pub':
        openPanel(P.PUB_DLG);
        break;
      case 'Legion':
        openPanel(LegionData.isHaveLegion() ? P.LEGION_INFO_DLG : P.LEGION_JOIN, {}, thenGuideDone());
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
        openPanel(P.LEGION_CITY_WAR, this.isSiegeNear() ? { tab: LEGION_CITY_WAR_TAB.MJGC } : {});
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

  private isSiegeNear(): boolean {
    const left = this.m_npcAtkTime - TimeUtil.curStimeStamp;
    return (
      CityData.inst.getEliteSiege() || (this.m_npcAtkType > 0 && left > 0 && left < numberSetting(SIEGE_TAB_BEFORE))
    );
  }

  // Scenes

  private onClickShowJumpBtn(event: PointerInfo): void {
    event.stop();
    if (ManageBasis.SceneManage.CurrSceneID === HEGEMONY) {
      this.setShowJumpGroupBtn(false);
      return;
    }
    this.setShowJumpGroupBtn(!this.sceneButtons.visible);
    guideDone();
  }

  private hideSceneButtons(): void {
    this.setShowJumpGroupBtn(false);
  }

  private showSceneButtons(shown: boolean): void {
    this.sceneButtons.visible = shown;
    this.view.getChild('img_rightmove').visible = shown;
  }

  setShowJumpGroupBtn(shown: boolean): void {
    if (this.sceneButtons.visible === shown) return;
    this.showSceneButtons(shown);
    const scene = ManageBasis.SceneManage.CurrSceneID;
    if (scene !== WMAP && scene !== HOME && scene !== RMAP) return;
    const map = ManageBasis.PanelManage.getPanelData(P.HOME_MAP)
      ? ManageBasis.PanelManage.getPanelById(P.HOME_MAP, false)
      : null;
    const border = map?.getMapRightBorder() ?? Infinity;
    if (!shown && scene === HOME && border < numberSetting(HARVEST_BORDER)) return;
    this.setRightBtnVisible(!shown);
  }

  private setRightBtnVisible(shown: boolean): void {
    if (this.m_bRightIsShow === shown) return;
    this.m_bRightIsShow = shown;
    this.right.touchable = shown;
    this.shortcuts.touchable = shown;
    const move = this.view.getTransition('ani_rightout');
    if (shown) move.playReverse();
    else move.play();
  }

  changeScene(scene: SceneType): void {
    const crusade = { cityID: 0 };
    if (this.m_nBubbleID === BUBBLE_ID_TF_ING && ManageBasis.SceneManage.CurrSceneID === HOME && scene === WMAP) {
      LegionLogic.getTFShowBubbleState(crusade);
      ManageBasis.PanelManage.Jump('3:0', `cityOrMAX:${crusade.cityID}`);
    } else {
      ManageBasis.SceneManage.changeScene(scene, false, Callback.of(null, guideDone), [], true);
    }
    this.m_isPauseBubble = false;
    this.stopBubbleTransition();
    this.setShowJumpGroupBtn(false);
  }

  private eventChangeSceneCompleted(): void {
    const scene = ManageBasis.SceneManage.CurrSceneID;
    this.left.visible = scene !== RMAP;
    this.right.visible = scene !== RMAP;
    if (scene === HEGEMONY) this.setShowJumpGroupBtn(false);
    if (scene === WMAP || scene === HOME) this.setRightBtnVisible(true);
  }

  private eventBuildOpenMenu(): void {
    this.setRightBtnVisible(false);
  }

  private eventBuildCloseMenu(): void {
    this.setRightBtnVisible(true);
  }

  private eventPanelShowSuccess(): void {
    this.m_isPauseBubble = false;
  }

  private eventPanelHide(panel: ComponentBasis): void {
    if (panel.panelID === P.INSTANCE_LIST) this.showDot('instance');
    if (panel.panelID === P.FORCE_MAIN) this.updateForceRedpt();
  }

  updateForceRedpt(): void {
    this.updateRightYBtnRedP(F.TROOPS);
  }

  // The bubble that suggests something to do

  private countBubble(): void {
    const { isShowBubble: hasNews } = ActivityPrivilegeLogic.inst.m_data;
    if (this.m_isPauseBubble || !(hasNews || FunctionManage.inst.IsOpen(F.SCREEN_SWITCH_BUBBBLE))) return;
    if (ManageBasis.PanelManage.IsNoMainUIShow() || SysGameConfig.GUIDE_ONGOING) {
      this.stopBubbleTransition();
    } else if (!this.isBubbleShown && (++this.m_nBubbleTime >= numberSetting(BUBBLE_AFTER) || hasNews)) {
      this.playBubbleTransition();
    }
  }

  private get isBubbleShown(): boolean {
    return this.view.getController('c_bubble').selectedIndex === 1;
  }

  private randomBubbleID(): void {
    const scene = ManageBasis.SceneManage.CurrSceneID;
    this.m_aryBubbleID = [];
    if ((scene === HOME || scene === WMAP) && ActivityPrivilegeLogic.inst.m_data.isShowBubble) {
      this.m_nBubbleID = BUBBLE_ID_PRIVILEGE;
      return;
    }
    if (scene === HOME && LegionLogic.getTFShowBubbleState() === 2) {
      this.m_nBubbleID = BUBBLE_ID_TF_ING;
      return;
    }
    const kind = scene === WMAP ? 1 : scene === HOME ? 2 : 0;
    this.m_aryBubbleID = TemplateReader.getTemplateArray(TemplateReader.BUBBLE)
      .filter((row) => row.type === kind && bubbleWaits(row.id))
      .map((row) => row.id);
    const ids = this.m_aryBubbleID;
    const at = Math.round(Math.random() * (ids.length - 1));
    this.m_nBubbleID = (ids.length > 1 && ids[at] === this.m_nBubbleID ? (ids[at - 1] ?? ids[at + 1]) : ids[at]) ?? -1;
  }

  private playBubbleTransition(): void {
    this.randomBubbleID();
    const id = this.m_nBubbleID;
    this.view.setPage('c_bubble', id >= 0 ? 1 : 0);
    if (id < 0) return;
    const bubble = this.view.getChild('lab_menud_tip');
    bubble.getChild('title').text = bubbleText(id);
    bubble.alpha = 1;
    if (this.m_aryBubbleID.length !== 1)
      this.view.getTransition('ani_bubble').play(Callback.of(this, this.onPlayBubbleEnd));
  }

  private onPlayBubbleEnd(): void {
    if (this.isBubbleShown) this.playBubbleTransition();
  }

  private stopBubbleTransition(): void {
    this.m_nBubbleID = -1;
    this.m_nBubbleTime = 0;
    this.view.setPage('c_bubble', 0);
    this.view.getTransition('ani_bubble').stop(false, false);
  }

  private onClickBubble(): void {
    if (this.m_nBubbleID === BUBBLE_ID_PRIVILEGE) openPanel(P.ACTIVITY_PRIVILEGE_MB);
    this.m_isPauseBubble = true;
    this.stopBubbleTransition();
  }
}

function bubbleText(id: number): string {
  if (id === BUBBLE_ID_TF_ING) return TemplateReader.getLanguageById(CRUSADE);
  if (id === BUBBLE_ID_PRIVILEGE) return ActivityPrivilegeLogic.trialNews();
  return TemplateReader.getTemplateById(TemplateReader.BUBBLE, id)?.describe ?? '';
}

/** The city war of the first cycle belongs to the server missions. */
function isFirstMissionOpen(): boolean {
  return ServerMissionLogic.inst.isFirstWarMissionOpen();
}
