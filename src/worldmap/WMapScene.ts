import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneBasis } from '../ui/framework/SceneBasis';
import { WMapCitySelectData } from './WMapCitySelectData';
import { WorldMap } from './WorldMap';
import { WorldMapData } from './WorldMapData';

/**
 * Value of the parameter `city` that opens the city whose hero stages the player can sweep (repeat without a battle).
 */
const CITY_TO_SWEEP = -5;

export class WMapScene extends SceneBasis {
  private static _inst: WMapScene | null = null;
  private map: WorldMap | null = null;

  constructor() {
    super();
    WMapScene._inst = this;
  }

  static get inst(): WMapScene | null {
    return WMapScene._inst;
  }

  override SceneEnable(): void {
    super.SceneEnable();
    this.map = new WorldMap();
    this.map.onDisplay();
    this.addChild(this.map);
    openPanel(PanelManageIdx.MAIN_INTERFACE);
  }

  /**
   * `city`: id of a city, or -2 to -5 for one that the game chooses.
   * `cityOrMAX`: id of a city; if it is not open yet, the last city with something left to win.
   * `flashcity`: name of the button that blinks in the menu of the city.
   */
  override jumpTo(parameters: ReadonlyMap<string, string>): void {
    const { PanelManage } = ManageBasis;
    const most = parameters.get('cityOrMAX');
    const city = Number(parameters.get('city') ?? most ?? 0);
    WMapCitySelectData.WMapComFlash = parameters.get('flashcity') ?? '';
    if (city === -2) PanelManage.WMapJumpType2();
    else if (city === -3) PanelManage.WMapJumpType3();
    else if (city === -4) PanelManage.WMapJumpType4();
    else if (city === CITY_TO_SWEEP) WorldMap.MapMoveToCity(WorldMapData.getCityToSweep(), true);
    else if (most && !WorldMapData.getCityIsOpen(city)) this.goToFight();
    else if (city > 0) WorldMap.MapMoveToCity(city, true);
  }

  private goToFight(): void {
    const toFight = WorldMapData.getCityToFight();
    // No city has stages left to fight. Sweeps do not count as battles, so the list of instances opens instead.
    if (!toFight && FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BATTLE)) {
      openPanel(PanelManageIdx.INSTANCE_LIST);
      return;
    }
    const city = toFight || WorldMapData.getMaxCityId();
    const progress = WorldMapData.WCityDataS.get(city);
    // Without a button name, a cleared city would open its menu of actions. `btn_chapter` opens the city's stages
    // instead. `btn_hero` is for a city with all stars: the menu opens, and this button blinks.
    if (progress?.passValid) WMapCitySelectData.WMapComFlash ||= progress.isMaxStar() ? 'btn_hero' : 'btn_chapter';
    WorldMap.MapMoveToCity(city, true);
  }

  override SceneDisable(): void {
    super.SceneDisable();
    GameEventManager.offAllCaller(this);
    this.map?.dispose();
    this.map = null;
  }

  override onDestroy(): void {
    super.onDestroy();
    WMapScene._inst = null;
  }
}
