import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { CityData } from '../../worldmap/CityData';
import { layGround, layRoads, showRoads } from '../../worldmap/landRoads';
import { LandView } from '../../worldmap/LandView';
import { WorldMapData } from '../../worldmap/WorldMapData';

const SMALL_SCALE_SETTING = 1007015;
/** Each city on the map consists of four pieces, which lie in different layers. */
const PIECES = [0, 1, 2, 3] as const;
/** Scale of the cities on the small map. Without it they would be too small. */
const CITY_SCALE = 2.2;
const MAP_CENTER_X = 1536;
const CITY_COUNT = SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER;
const infoOf = (id: number) => CityData.inst.getCityInfo(id);
const isCleared = (id: number) => !!WorldMapData.getCityIsClearance(id);

const pictureOf = (pieces: readonly UiComponent[]) => (pieces[2] as UiOf<'Force/com_mapCity-02'>).getChild('lod_icon');
/** Animation that marks a chosen city. */
const markOf = (pieces: readonly UiComponent[]) =>
  (pieces[3] as UiOf<'Force/com_mapCity-03'>).getTransition('ani_choose');

/**
 * Map of the cities in the window that sets up the automatic city war. It shows only the cities that the player has cleared
 * in the campaign, with their owners. A mark shows the cities that the player has chosen (`CityShowUpData`).
 */
export class AutoWarMap {
  private readonly cityComMap = new Map<number, UiComponent[]>();
  private readonly cityRoadMap;
  private readonly land: LandView;

  constructor(view: UiOf<'Force/AutoCityWar'>) {
    const map = view.getChild('com_map');
    const big = map.getChild('map_test_big');
    layGround(big.getChild('lod_map'));
    this.cityRoadMap = layRoads((x) => big.getChild(x < MAP_CENTER_X ? 'com_map_road_new_l' : 'com_map_road_new_r'));
    this.land = new LandView(map, big, view.getChild('com_see'), numberSetting(SMALL_SCALE_SETTING));
    view.getChild('btn_see').onSwitch(this, () => this.land.toggle());

    for (let id = 1; id <= CITY_COUNT; id++) {
      const { x, y } = WorldMapData.getLegionCityPos(id);
      const grade = TemplateReader.getTemplateById(TemplateReader.CITY, id)?.cityType ?? 1;
      const pieces = PIECES.map((k) => {
        const piece = UiPackage.createComponent(`Force/com_mapCity-0${k}`)!;
        piece.setScale(CITY_SCALE, CITY_SCALE);
        piece.setXY(x, y);
        piece.setPage('c_city', grade);
        return big.getChild(`parent${k}`).addChild(piece);
      });
      this.cityComMap.set(id, pieces);
    }
  }

  /** Shows the whole map. */
  open(): void {
    this.land.showSmall();
  }

  /** Moves the viewfinder of the small map to a city. */
  lookAt(city: number): void {
    const { x, y } = WorldMapData.getLegionCityPos(city);
    this.land.frameLand(x, y);
  }

  /** Draws the cleared cities with the roads between them, and marks those of the player's legion. */
  update(): void {
    for (const [id, pieces] of this.cityComMap)
      for (const piece of pieces) {
        piece.visible = isCleared(id);
        piece.setPage('c_owner', !!infoOf(id)?.isMyLegion());
      }
    showRoads(this.cityRoadMap, isCleared);
    this.UpDataDemonArmy();
  }

  /** Shows who holds each city, and whether NPCs attack it. */
  private UpDataDemonArmy(): void {
    for (let id = 1; id <= CITY_COUNT && isCleared(id); id++) {
      const city = infoOf(id);
      const pieces = this.cityComMap.get(id)!;
      for (const piece of pieces) piece.setPage('c_mjgc', !!city?.isDemonArmy(CharData.time, true));
      const otherOwner = city?.isPlayerCity() ? 'enemy' : 'neutral';
      pictureOf(pieces).url = ResConfig.getCityIconByID(id, city?.isMyLegion() ? 'own' : otherOwner);
    }
  }

  /** Marks the chosen cities on the map. */
  CityShowUpData(chosenCities: ReadonlyMap<number, unknown>): void {
    for (const [id, pieces] of this.cityComMap) {
      const mark = markOf(pieces);
      const isChosen = chosenCities.has(id) && isCleared(id);
      if (!isChosen) mark.stop(true);
      else if (!mark.playing) mark.repeat();
    }
  }

  /** Called when the window closes. */
  stop(): void {
    for (const pieces of this.cityComMap.values()) markOf(pieces).stop(true);
  }
}
