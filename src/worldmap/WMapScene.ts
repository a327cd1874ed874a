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
    const cityOrLast = parameters.get('cityOrMAX');
    const city = Number(parameters.get('city') ?? cityOrLast ?? 0);
    WMapCitySelectData.WMapComFlash = parameters.get('flashcity') ?? '';
    switch (city) {
      case ChosenCity.TO_ATTACK:
        return PanelManage.WMapJumpType2();
      case ChosenCity.TO_DEFEND:
        return PanelManage.WMapJumpType3();
      case ChosenCity.AT_WAR:
        return PanelManage.WMapJumpType4();
      case ChosenCity.TO_SWEEP:
        return openCity(WorldMapData.getCityToSweep());
    }
    const showsLastInstead = !!cityOrLast && !WorldMapData.getCityIsOpen(city);
    if (showsLastInstead) this.showCityToFight();
    else if (city > 0) openCity(city);
  }

  /**
   * Shows the last city in which the player has a battle left to win. If there is none, opens the list of other battles
   * or, while that is locked, shows the last city of the campaign.
   */
  private showCityToFight(): void {
    const cityToFight = WorldMapData.getCityToFight();
    if (!cityToFight && FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BATTLE)) {
      openPanel(PanelManageIdx.INSTANCE_LIST);
      return;
    }
    const city = cityToFight || WorldMapData.getMaxCityId();
    // The button to the battles blinks in the city's menu, unless the link has chosen another one.
    WMapCitySelectData.WMapComFlash ||= buttonToBattles(city);
    openCity(city);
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

/** Moves the map to a city, and then opens its menu or the window with its stages. */
function openCity(city: number): void {
  const opensWindow = true;
  WorldMap.MapMoveToCity(city, opensWindow);
}

/** Name of the button in a city's menu that leads to its unfinished battles. Empty for a city without a menu. */
function buttonToBattles(city: number): string {
  const progress = WorldMapData.WCityDataS.get(city);
  // The menu belongs to cleared cities. All others open the window with their stages.
  if (!progress?.passValid) return '';
  // Only the battles against the city's hero can be left if the player has won all its stars.
  return progress.isMaxStar() ? 'btn_hero' : 'btn_chapter';
}
