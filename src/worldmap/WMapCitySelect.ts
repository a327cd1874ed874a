import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { PointerInfo } from '../engine/Input';
import { stage } from '../engine/Stage';
import { LegionData } from '../legion/LegionData';
import { declareWar, isWarTime, rally } from '../legion/territory/cityActions';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { CityData } from './CityData';
import type { CityCellData } from './CityCellData';
import { CAPITAL, CitySize, CityState, DECLARED_FROM, HIGHEST_GRADE } from './cityRules';
import type { WMap_City } from './WMap_City';
import { WMapCitySelectData } from './WMapCitySelectData';
import { WorldMap } from './WorldMap';
import { WorldMapData } from './WorldMapData';

/** Tutorial action that shows the simulated city war. */
const SIMULATED_WAR = 'CityWarSim';
const BUTTONS = ['btn_detail', 'btn_fire', 'btn_war', 'btn_chapter', 'btn_hero', 'btn_officer', 'btn_crusade'] as const;
/** Places of the buttons, from left to right. */
const PLACES = ['pos0', 'pos1', 'pos2', 'pos3', 'pos4'] as const;
const PIXELS_ABOVE_CITY = 100;
/** Right edge, in pixels, of the list of missions in the main interface. The menu must not cover this list. */
const CARDS_RIGHT_EDGE = 388;
const HALF_BUTTON_WIDTH = 56;
const JOIN_A_LEGION_TEXT = 501142;
const TRUCE_ENDS_TEXT = 601832;

function enterWar(cityId: number): void {
  const { CityWarLogic, CityWarSim } = ManageBasis.classes;
  if (SysGameConfig.GUIDE_ACTION === SIMULATED_WAR) void CityWarSim.initSim();
  else CityWarLogic.cityWarEnter(cityId);
}

/** Pages of the controller `c_war`, which sets the icon of the war button. */
enum WarIcon {
  ENTER,
  DECLARE,
  FIGHT,
}

/** What the war button in the menu does. */
enum WarAction {
  ENTER,
  DECLARE,
  /** Another legion has declared war. A tap on the button shows which legion. */
  OTHER_LEGIONS,
  PROTECTED,
  NEVER,
}

const isCapital = (city: CityCellData): boolean => city.m_temCity?.cityType === CAPITAL;

/** Whether the player can enter the city without declaring war. */
function canEnter(city: CityCellData): boolean {
  const isSideCity = (city.m_temCity?.cityType ?? 0) > HIGHEST_GRADE;
  const isOpenToAll = isSideCity || city.getCityType() === CitySize.SMALL;
  if (isOpenToAll || city.isMyLegion()) return true;
  // All players can help against an NPC army.
  const canTakePartInWar = city.isAttackedByLand() || city.isAttackedByMyLegion();
  return canTakePartInWar && !isCapital(city);
}

/** Chooses the action of the war button. */
function warActionOf(city: CityCellData): WarAction {
  if (canEnter(city)) return WarAction.ENTER;
  // Legions never fight for capitals.
  if (isCapital(city)) return WarAction.NEVER;
  if (city.m_nState >= CityState.DECLARED) return WarAction.OTHER_LEGIONS;
  return city.m_nState === CityState.PROTECTED ? WarAction.PROTECTED : WarAction.DECLARE;
}

/** Whether the menu offers to call the player's legion to the city. */
function canRally(city: CityCellData): boolean {
  const grade = city.m_temCity?.cityType ?? 0;
  if (city.isFire() || grade >= CAPITAL) return false;
  const isWar = city.m_nState >= CityState.DECLARED;
  const isSmall = grade < DECLARED_FROM;
  // Small cities can be attacked at any time. The legion's own city needs help only during a war.
  if (isSmall) return isWar || !city.isMyLegion();
  return isWar && warActionOf(city) === WarAction.ENTER;
}

/** Names of the buttons in the menu of a city, in their order. */
function actionsOf(cityId: number): string[] {
  const city = CityData.inst.getCityInfo(cityId);
  // Only the stages against the city's hero are left if the player has won all its stars.
  const stagesButton = WorldMapData.WCityDataS.get(cityId)?.isMaxStar() ? 'btn_hero' : 'btn_chapter';
  if (!city) return [stagesButton];
  const isSideCity = !CityData.isNormalCity(cityId);
  if (isSideCity) return hasCrusade(cityId) ? ['btn_war'] : ['btn_crusade', 'btn_war'];
  const rallyButton = canRally(city) ? ['btn_fire'] : [];
  const officesButton = FunctionManage.inst.IsOpen(FunctionManageIdx.MAP_OFFICER) ? ['btn_officer'] : [];
  return ['btn_detail', ...rallyButton, 'btn_war', stagesButton, ...officesButton];
}

/** Whether the legion has planned a crusade (war at a booked hour) against the city, or fights one there now. */
function hasCrusade(cityId: number): boolean {
  return !!(LegionData.getNextTF(cityId, true) ?? LegionData.getNextTF(cityId));
}

/**
 * Shows the player why the city cannot be attacked: a truce during a war between servers, or protection after the last
 * war.
 */
function explainTruce(): void {
  const { inst } = CrossServerLogic;
  if (inst.IsCrossTruce()) prompt(TRUCE_ENDS_TEXT, ComFunConfig.frameTime(inst.getCrossTruceTime() - CharData.time));
  else prompt(Text.CITY_PROTECTED);
}

/**
 * Name of the button that a link or a window has chosen to blink in the next menu. The name is used only once, so that
 * the menu after that has no blinking button.
 */
function takeBlinkingButton(): string {
  const button = WMapCitySelectData.WMapComFlash;
  WMapCitySelectData.WMapComFlash = '';
  return button;
}

/** The main interface folds its activity icons until the menu of the city closes. */
function foldActivityIcons(): void {
  GameEventManager.event(GameEventType.WORLDMAP_CITY_CLOSE_MENU);
}

/** Menu of actions that opens around a city whose campaign stages the player has won. */
export class WMapCitySelect extends QF_Window<'WolrdMap/WMapCitySelect'> {
  private CityId = 0;
  /** Names of the buttons that have a place in the menu, visible or not. */
  private buttonsWithPlace: string[] = [];
  private cityNode: WMap_City | null = null;

  constructor() {
    super('WolrdMap/WMapCitySelect', { maskAlpha: 0 });
    this.removeMask();
    this.view.setPivot(0.5, 1, true);
    this.view.getChild('btn_chapter').onClick(this, this.openStages);
    this.view.getChild('btn_hero').onClick(this, this.openHero);
    this.view.getChild('btn_war').onClick(this, this.CityWar);
    this.view
      .getChild('btn_officer')
      .onClick(this, () => openPanel(PanelManageIdx.MAP_CITY_OFFICER, { tab: this.CityId }, thenGuideDone()));
    this.view
      .getChild('btn_crusade')
      .onClick(this, () => openPanel(PanelManageIdx.MAP_CIEWCITYPOPUP, { cityId: this.CityId }));
    this.view.getChild('btn_detail').onClick(this, () => {
      const cityId = this.CityId;
      this.hideCom(() => openPanel(PanelManageIdx.MAP_CIEWCITYPOPUP, { cityId }));
    });
    this.view.getChild('btn_fire').onClick(this, () => {
      const city = CityData.inst.getCityInfo(this.CityId);
      if (city) rally(city, () => this.hideCom());
    });
  }

  /** The menu does not open again when the player returns from another panel: he taps the city again. */
  override onDisplay(record: WMapCitySelectData): boolean {
    if (record.isBack()) return false;
    // `super.onDisplay` lets the button with this name blink.
    record.flash = takeBlinkingButton() || record.flash;
    this.CityId = record.cityID;
    this.cityNode = record.cityObj;
    WorldMap.CurrSelectCityID = this.CityId;
    super.onDisplay(record);
    // In the tutorial, the menu stays open until the player has tapped the right button.
    if (!SysGameConfig.GUIDE_ONGOING) {
      stage.on('down', this, this.mouseDown);
      GameEventManager.on(GameEventType.WORLDMAP_MOVE2, this, this.resize);
    }
    this.showButtons();
    const opening = this.view.getTransition('start');
    opening.stop();
    opening.play();
    foldActivityIcons();
    return true;
  }

  /** Shows the buttons of the city, and updates them when an officer calls the legion there or a war begins. */
  private showButtons(): void {
    this.buttonsWithPlace = [];
    this.UpData();
    GameEventManager.on(GameEventType.CITY_UPDATE, this, this.UpData);
  }

  /** Moves the menu below all other panels of its layer. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.parent?.setChildIndex(this, 0);
  }

  /** Updates the buttons of the menu, also while it is open. */
  UpData(): void {
    const { view } = this;
    const actions = actionsOf(this.CityId);
    this.assignPlaces(actions);
    this.showWarButton();
    // Each page places one button more than the page before.
    view.setPage('c_pos', this.buttonsWithPlace.length - 1);
    view.getChild('btn_hero').grayed = !FunctionManage.inst.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING);
    for (const name of BUTTONS) {
      const button = view.getChild(name);
      button.visible = actions.includes(name);
      if (!button.visible) continue;
      const { x, y } = view.getChild(PLACES[this.buttonsWithPlace.indexOf(name)]);
      button.setXY(x, y);
    }
  }

  /**
   * Gives each button a place when a new one appears. A button that disappears leaves its place empty, so that no other
   * button moves under the player's finger.
   */
  private assignPlaces(actions: string[]): void {
    const hasNewButton = actions.some((name) => !this.buttonsWithPlace.includes(name));
    if (!hasNewButton) return;
    this.buttonsWithPlace = actions;
    // The position of the menu depends on the number of buttons.
    this.resize();
  }

  /** Shows whether the war button declares war or enters the city. The button is grey if it can do neither now. */
  private showWarButton(): void {
    const { view, city, warAction } = this;
    const entersCity = warAction === WarAction.ENTER;
    const declaresWar = warAction === WarAction.DECLARE;
    const isFoughtFor = (city?.m_nState ?? CityState.PEACE) >= CityState.FOUGHT_FOR;
    const iconToEnter = isFoughtFor ? WarIcon.FIGHT : WarIcon.ENTER;
    view.setPage('c_war', entersCity ? iconToEnter : WarIcon.DECLARE);
    const button = view.getChild('btn_war');
    button.title = TemplateReader.getLanguageById(entersCity ? Text.FIGHT_FOR_CITY : Text.DECLARE_WAR);
    const isUnlocked = FunctionManage.inst.IsOpen(FunctionManageIdx.MAP_CITY_FIGHTING);
    const canAct = isUnlocked && (entersCity || declaresWar);
    button.grayed = !canAct;
  }

  private get city(): CityCellData | null {
    return CityData.inst.getCityInfo(this.CityId);
  }

  private get warAction(): WarAction {
    const { city } = this;
    return city ? warActionOf(city) : WarAction.ENTER;
  }

  override resize(): void {
    super.resize();
    if (!this.cityNode) return;
    const { x, y } = this.cityNode.localToStage(0, 0);
    this.view.setXY(
      Math.max(x, CARDS_RIGHT_EDGE + HALF_BUTTON_WIDTH * this.buttonsWithPlace.length),
      y - PIXELS_ABOVE_CITY,
    );
  }

  private openStages(): void {
    openPanel(PanelManageIdx.MAP_CITYHEROUI, { CityID: this.CityId });
  }

  private openHero(): void {
    const cityId = this.CityId;
    if (FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.WMAP_HEROFIGHTING))
      this.hideCom(() => openPanel(PanelManageIdx.MAP_HEROFIGHTING, { cityId }));
  }

  /** Called for a tap on the war button: enters the city, declares war, or tells the player why he cannot. */
  private CityWar(): void {
    const { warAction, CityId: cityId } = this;
    if (warAction === WarAction.PROTECTED) return explainTruce();
    if (warAction === WarAction.NEVER) return prompt(Text.NEVER_TAKEN);
    if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.MAP_CITY_FIGHTING)) return;
    if (warAction === WarAction.ENTER) this.hideCom(() => enterWar(cityId));
    else this.closeAndDeclareWar();
  }

  /** Declares war after a question. If another legion has already declared war, a message names that legion. */
  private closeAndDeclareWar(): void {
    const { city } = this;
    if (!city || !isWarTime({ forDeclaration: true })) return;
    if (LegionData.isHaveLegion()) this.hideCom(() => declareWar(city));
    else prompt(JOIN_A_LEGION_TEXT);
  }

  /** Closes the menu with its opening animation in reverse, and then runs `onClosed`. */
  private hideCom(onClosed?: () => void): void {
    stage.offAllCaller(this);
    const opening = this.view.getTransition('start');
    opening.stop();
    opening.playReverse(
      Callback.of(null, () => {
        onClosed?.();
        this.closeInterface();
      }),
    );
  }

  /** Closes the menu when the player presses anything but its buttons. */
  private mouseDown(info: PointerInfo): void {
    const isOnButton = BUTTONS.some((name) => {
      const button = this.view.getChild(name);
      const { x, y } = button.stageToLocal(info.stageX, info.stageY);
      return button.visible && x >= 0 && y >= 0 && x <= button.width && y <= button.height;
    });
    if (!isOnButton) this.hideCom();
  }

  override onHide(): void {
    super.onHide();
    if (!WorldMap.IsMoveToCity) GameEventManager.event(GameEventType.WORLDMAP_CITY_OPEN_MENU);
    WorldMap.CurrSelectCityID = -1;
    this.cityNode = null;
  }
}
