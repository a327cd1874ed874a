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
import { CrossServerLogic } from '../pvp/CrossServerLogic';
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

/** What the war button in the menu does. */
enum WarAction {
  ENTER,
  DECLARE,
  /** Another legion has declared war. A tap on the button shows which legion. */
  OTHER_LEGIONS,
  PROTECTED,
  NEVER,
}

/**
 * Chooses the action of the war button. War on a large city must be declared, and only the legions involved take part.
 * All players can help against an NPC army.
 */
function warActionOf(city: CityCellData): WarAction {
  if ((city.m_temCity?.cityType ?? 0) > HIGHEST_GRADE || city.getCityType() === CitySize.SMALL || city.isMyLegion())
    return WarAction.ENTER;
  if (city.m_temCity?.cityType === CAPITAL) return WarAction.NEVER;
  if (city.isAttackedByLand()) return WarAction.ENTER;
  if (city.m_nState >= CityState.DECLARED)
    return city.isAttackedByMyLegion() ? WarAction.ENTER : WarAction.OTHER_LEGIONS;
  return city.m_nState === CityState.PROTECTED ? WarAction.PROTECTED : WarAction.DECLARE;
}

function canRally(city: CityCellData): boolean {
  const grade = city.m_temCity?.cityType ?? 0;
  if (city.isFire() || grade >= CAPITAL) return false;
  const isWar = city.m_nState >= CityState.DECLARED;
  return grade < DECLARED_FROM ? isWar || !city.isMyLegion() : isWar && warActionOf(city) === WarAction.ENTER;
}

/** Names of the buttons in the menu of a city, in their order. */
function actionsOf(cityId: number): string[] {
  const city = CityData.inst.getCityInfo(cityId);
  const stages = WorldMapData.WCityDataS.get(cityId)?.isMaxStar() ? 'btn_hero' : 'btn_chapter';
  if (!city) return [stages];
  if (!CityData.isNormalCity(cityId)) {
    const hasCrusade = LegionData.getNextTF(cityId, true) ?? LegionData.getNextTF(cityId);
    return hasCrusade ? ['btn_war'] : ['btn_crusade', 'btn_war'];
  }
  const rally = canRally(city) ? ['btn_fire'] : [];
  const officer = FunctionManage.inst.IsOpen(FunctionManageIdx.MAP_OFFICER) ? ['btn_officer'] : [];
  return ['btn_detail', ...rally, 'btn_war', stages, ...officer];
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
    record.flash = WMapCitySelectData.WMapComFlash || record.flash;
    WMapCitySelectData.WMapComFlash = '';
    this.CityId = record.cityID;
    this.cityNode = record.cityObj;
    WorldMap.CurrSelectCityID = this.CityId;
    super.onDisplay(record);
    if (!SysGameConfig.GUIDE_ONGOING) {
      stage.on('down', this, this.mouseDown);
      GameEventManager.on(GameEventType.WORLDMAP_MOVE2, this, this.resize);
    }
    this.buttonsWithPlace = [];
    this.UpData();
    // While the menu is open an officer may call the legion to this city, or a war may begin.
    GameEventManager.on(GameEventType.CITY_UPDATE, this, this.UpData);
    const opening = this.view.getTransition('start');
    opening.stop();
    opening.play();
    GameEventManager.event(GameEventType.WORLDMAP_CITY_CLOSE_MENU);
    return true;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.parent?.setChildIndex(this, 0);
  }

  UpData(): void {
    const { view } = this;
    const shown = actionsOf(this.CityId);
    // A button that disappears leaves its place empty, so that no other button moves under the player's finger.
    if (!shown.every((name) => this.buttonsWithPlace.includes(name))) {
      this.buttonsWithPlace = shown;
      this.resize();
    }
    const war = this.city ? warActionOf(this.city) : WarAction.ENTER;
    const isOpen = FunctionManage.inst.IsOpen(FunctionManageIdx.MAP_CITY_FIGHTING);
    const declares = war !== WarAction.ENTER;
    const isFought = (this.city?.m_nState ?? CityState.PEACE) >= CityState.FOUGHT_FOR;
    view.setPage('c_war', declares ? 1 : isFought ? 2 : 0);
    view.getChild('btn_war').title = TemplateReader.getLanguageById(declares ? Text.DECLARE_WAR : Text.FIGHT_FOR_CITY);
    view.setPage('c_pos', this.buttonsWithPlace.length - 1);
    view.getChild('btn_hero').grayed = !FunctionManage.inst.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING);
    view.getChild('btn_war').grayed = !isOpen || war > WarAction.DECLARE;
    for (const name of BUTTONS) {
      const button = view.getChild(name);
      button.visible = shown.includes(name);
      if (!button.visible) continue;
      const { x, y } = view.getChild(PLACES[this.buttonsWithPlace.indexOf(name)]);
      button.setXY(x, y);
    }
  }

  private get city(): CityCellData | null {
    return CityData.inst.getCityInfo(this.CityId);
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

  private CityWar(): void {
    const { city, CityId: cityId } = this;
    const war = city ? warActionOf(city) : WarAction.ENTER;
    if (war === WarAction.PROTECTED) explainTruce();
    else if (war === WarAction.NEVER) prompt(Text.NEVER_TAKEN);
    else if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.MAP_CITY_FIGHTING)) return;
    else if (!city || war === WarAction.ENTER) this.hideCom(() => enterWar(cityId));
    else if (!isWarTime(true)) return;
    else if (!LegionData.isHaveLegion()) prompt(JOIN_A_LEGION_TEXT);
    else this.hideCom(() => declareWar(city, () => {}));
  }

  private hideCom(next?: () => void): void {
    stage.offAllCaller(this);
    const opening = this.view.getTransition('start');
    opening.stop();
    opening.playReverse(
      Callback.of(null, () => {
        next?.();
        this.closeInterface();
      }),
    );
  }

  private mouseDown(info: PointerInfo): void {
    const inside = BUTTONS.some((name) => {
      const button = this.view.getChild(name);
      const { x, y } = button.stageToLocal(info.stageX, info.stageY);
      return button.visible && x >= 0 && y >= 0 && x <= button.width && y <= button.height;
    });
    if (!inside) this.hideCom();
  }

  override onHide(): void {
    super.onHide();
    if (!WorldMap.IsMoveToCity) GameEventManager.event(GameEventType.WORLDMAP_CITY_OPEN_MENU);
    WorldMap.CurrSelectCityID = -1;
    this.cityNode = null;
  }
}
