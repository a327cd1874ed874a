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

/** Values of the parameter `city` for cities that the game chooses. */
enum ChosenCity {
  /** A city that the player can attack. */
  TO_ATTACK = -2,
  /** A city that an NPC army attacks, or else one that the player can attack. */
  TO_DEFEND = -3,
  /** A city that an NPC army attacks, or else one that two legions fight for. */
  AT_WAR = -4,
  /** The city whose hero stages the player can sweep (repeat without a battle). */
  TO_SWEEP = -5,
}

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
   * Shows a city, after the player has tapped a link to the world map. Parameters:
   * `city`: id of a city, or a `ChosenCity`.
   * `cityOrMAX`: id of a city; if it is not open yet, the last city with something left to win.
   * `flashcity`: name of the button that blinks in the menu of the city.
   */
  override jumpTo(parameters: ReadonlyMap<string, string>): void {
    const { PanelManage } = ManageBasis;
    const cityIfOpen = parameters.get('cityOrMAX');
    const city = Number(parameters.get('city') ?? cityIfOpen ?? 0);
    const opensMenu = true;
    WMapCitySelectData.WMapComFlash = parameters.get('flashcity') ?? '';
    if (city === ChosenCity.TO_ATTACK) PanelManage.WMapJumpType2();
    else if (city === ChosenCity.TO_DEFEND) PanelManage.WMapJumpType3();
    else if (city === ChosenCity.AT_WAR) PanelManage.WMapJumpType4();
    else if (city === ChosenCity.TO_SWEEP) WorldMap.MapMoveToCity(WorldMapData.getCityToSweep(), opensMenu);
    else if (cityIfOpen && !WorldMapData.getCityIsOpen(city)) this.showCityToFight();
    else if (city > 0) WorldMap.MapMoveToCity(city, opensMenu);
  }

  /** Shows the last city in which the player has a battle left to win, and opens its stages or makes a button blink. */
  private showCityToFight(): void {
    const cityToFight = WorldMapData.getCityToFight();
    // No city has stages left to fight. Sweeps do not count as battles, so the list of instances opens instead.
    if (!cityToFight && FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BATTLE)) {
      openPanel(PanelManageIdx.INSTANCE_LIST);
      return;
    }
    const city = cityToFight || WorldMapData.getMaxCityId();
    const progress = WorldMapData.WCityDataS.get(city);
    const opensMenu = true;
    if (progress?.passValid) {
      // In the menu of a city with all stars, the button to its hero blinks. In other cleared cities, the name of the
      // button `btn_chapter` makes the map open the stages instead of the menu.
      const buttonToBattle = progress.isMaxStar() ? 'btn_hero' : 'btn_chapter';
      WMapCitySelectData.WMapComFlash ||= buttonToBattle;
    }
    WorldMap.MapMoveToCity(city, opensMenu);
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
