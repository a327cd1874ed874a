import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { Callback } from '../engine/Callback';
import type { PointerInfo } from '../engine/Input';
import { stage } from '../engine/Stage';
import { LegionData } from '../legion/LegionData';
import { rally } from '../legion/territory/cityActions';
import { QF_Window } from '../ui/framework/QF_Window';
import { CityData } from './CityData';
import { CAPITAL, CityState, DECLARED_FROM } from './cityRules';
import type { WMap_City } from './WMap_City';
import { WMapCitySelectData } from './WMapCitySelectData';
import { WorldMap } from './WorldMap';
import { WorldMapData } from './WorldMapData';

const BUTTONS = ['btn_detail', 'btn_fire', 'btn_war', 'btn_chapter', 'btn_hero', 'btn_officer'] as const;
const PLACES = ['pos0', 'pos1', 'pos2', 'pos3', 'pos4'] as const;
const ABOVE_THE_CITY = 100;

/** Wars for large cities are declared first, and only the legions that wage them take part. */
function hasWar(cityId: number): boolean {
  const city = CityData.inst.getCityInfo(cityId);
  if (!city || !CityData.isNormalCity(cityId)) return false;
  return city.getCityType() === 1 || city.isMyLegion() || city.isAttackedByMyLegion();
}

const hasOffices = (cityId: number) =>
  CityData.isNormalCity(cityId) && ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.MAP_OFFICER);

/** The ring of actions over a cleared city. */
export class WMapCitySelect extends QF_Window<'WolrdMap/WMapCitySelect'> {
  private CityId = 0;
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
    this.view.getChild('btn_detail').onClick(this, () => {
      const cityId = this.CityId;
      this.hideCom(() => openPanel(PanelManageIdx.MAP_CIEWCITYPOPUP, { cityId }));
    });
    this.view.getChild('btn_fire').onClick(this, () => {
      const city = CityData.inst.getCityInfo(this.CityId);
      if (city) rally(city, () => this.hideCom());
    });
  }

  /** Who comes back from another panel chooses the city again. */
  override onDisplay(record: WMapCitySelectData): boolean {
    const stages = WorldMapData.getCityFBTM(record.cityID).length;
    if (record.isBack() || !stages) return false;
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
    this.UpData();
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
    const shown: string[] = [
      ...this.legionButtons(),
      ...(hasWar(this.CityId) ? ['btn_war'] : []),
      WorldMapData.WCityDataS.get(this.CityId)?.isMaxStar() ? 'btn_hero' : 'btn_chapter',
      ...(hasOffices(this.CityId) ? ['btn_officer'] : []),
    ];
    view.setPage('c_pos', shown.length - 1);
    view.getChild('btn_hero').grayed = !ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING);
    view.getChild('btn_war').grayed = !ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.MAP_CITY_FIGHTING);
    for (const name of BUTTONS) {
      const button = view.getChild(name);
      const place = shown.indexOf(name);
      button.visible = place >= 0;
      if (place < 0) continue;
      const { x, y } = view.getChild(PLACES[place]);
      button.setXY(x, y);
    }
  }

  /** What a legion wants to know of the city, and calls its members to. */
  private legionButtons(): string[] {
    const city = CityData.inst.getCityInfo(this.CityId);
    if (!city || !ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.LEGION)) return [];
    const grade = city.m_temCity?.cityType ?? 0;
    const canRally =
      !city.isFire() && (grade < DECLARED_FROM ? !city.isMyLegion() : city.m_nState >= CityState.DECLARED);
    return LegionData.isHaveLegion() && grade < CAPITAL && canRally ? ['btn_detail', 'btn_fire'] : ['btn_detail'];
  }

  override resize(): void {
    super.resize();
    if (!this.cityNode) return;
    const { x, y } = this.cityNode.localToStage(0, 0);
    this.view.setXY(x, y - ABOVE_THE_CITY);
  }

  private openStages(): void {
    openPanel(PanelManageIdx.MAP_CITYHEROUI, { CityID: this.CityId });
  }

  private openHero(): void {
    const cityId = this.CityId;
    if (ManageBasis.FunctionManage.IsOpenAndPrompt(FunctionManageIdx.WMAP_HEROFIGHTING))
      this.hideCom(() => openPanel(PanelManageIdx.MAP_HEROFIGHTING, { cityId }));
  }

  private CityWar(): void {
    const cityId = this.CityId;
    if (ManageBasis.FunctionManage.IsOpenAndPrompt(FunctionManageIdx.MAP_CITY_FIGHTING))
      this.hideCom(() => ManageBasis.classes.CityWarLogic.cityWarEnter(cityId));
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
