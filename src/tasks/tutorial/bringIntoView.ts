import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { GuideSceneIdx } from './GuideSceneIdx';
import { BUILDING_RING, withoutField, FIELD_OBJECTS } from './targets';

const FIRST_CITY = 1;

/**
 * Scrolls a building, a city or an object of the field map into view, so that `findTarget` finds it. Other targets need
 * no scrolling.
 */
export function bringIntoView(address: string): void {
  const [place, firstPart, secondPart] = address.split(':');
  switch (place) {
    // "home:building", "home:building|field|value" or "home:funWnd:button"
    case GuideSceneIdx.SCENE_HOME: {
      // The ring of buttons is open around a building that is already in view.
      const isInView = firstPart === BUILDING_RING;
      if (!isInView) GameEventManager.event(GameEventType.BUILD_SEE_BUILD, Number(withoutField(firstPart)));
      break;
    }
    // "wmap:City:id"
    case GuideSceneIdx.SCENE_WMAP:
      moveMapTo(Number(secondPart));
      break;
    // "rmap:field:index"
    case GuideSceneIdx.SCENE_RMAP: {
      const object = ManageBasis.classes.ResouMapData.lessonOf(FIELD_OBJECTS[Number(secondPart)]);
      if (object) ManageBasis.classes.TiledResouMap.MapJumpToCoordinatePoint(object.x, object.y);
      break;
    }
    // The next city of the campaign.
    case 'CLICK_MAX_CITY':
      moveMapTo(ManageBasis.classes.WorldMapData.getMaxCityId());
      break;
    // A city with an office that no player holds.
    case 'FREE_POST_CITY':
      moveMapTo(ManageBasis.CityData.getFreeCityId() ?? FIRST_CITY);
  }
}

/** Moves the world map to a city at once, without an animation. */
function moveMapTo(city: number): void {
  const isAnimated = false;
  ManageBasis.WorldMap.inst?.MoveToCity(city, isAnimated);
}
