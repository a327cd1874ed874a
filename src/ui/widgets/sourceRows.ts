import { type Place, type Source, placesOf } from './sourcePlaces';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { obstacleOf } from './itemSources';

// The rows of `ItemAccessPopup`: a source of an item, and below it the places to which the source leads.

type PlaceRow = UiOf<'Item/ItemAccess_group.list_item'>;

/** Pages of "status" in the row of a source: a button that leads to the source, or the reason why there is none. */
enum SourceStatus {
  AVAILABLE,
  HAS_OBSTACLE,
}
/** Pages of "c_Show" in the row of a place. */
enum PlacePage {
  LINK,
  OBSTACLE,
}
const SPACE_BELOW_PLACES = 10;

/** Color of the texts. `isLight`: the texts are light, for a dark background. */
interface TextStyle {
  color: string;
  isLight: boolean;
}

/**
 * Draws a source: its name, then either its places or the reason why the item cannot be obtained there now. `onPlace`
 * is called when the player taps a place.
 */
export function drawSourceRow(
  row: UiComponent,
  source: Source,
  itemId: number,
  style: TextStyle,
  onPlace: (place: Place) => void,
): void {
  row.getChild('title').text = source.name;
  const obstacle = obstacleOf(source, itemId);
  row.setPage('status', obstacle ? SourceStatus.HAS_OBSTACLE : SourceStatus.AVAILABLE);
  // Only rows of sources with several places have a list.
  const placeList = row.findChild('list') as UiList | null;
  if (!placeList) {
    row.getChild('text_why').text = obstacle;
    return;
  }
  const places = placesOf(source);
  placeList.itemRenderer = (placeIndex, placeRow) => drawPlace(placeRow, places[placeIndex], obstacle, style, onPlace);
  placeList.numItems = places.length;
  placeList.resizeToFit();
  row.height = placeList.y + placeList.height + SPACE_BELOW_PLACES;
}

/** Draws a city, stage, chapter or race. A tap leads there, or a text says why the item cannot be obtained there. */
function drawPlace(
  row: PlaceRow,
  place: Place,
  sourceObstacle: string,
  { color, isLight }: TextStyle,
  onPlace: (place: Place) => void,
): void {
  row.getChild('title').text = place.name;
  row.getChild('text_pro').text = sourceObstacle || place.why;
  for (const name of ['title', 'text_go'] as const) row.getChild(name).color = color;
  row.setPage('c_light', isLight);
  const hasItemNow = place.open && !sourceObstacle;
  row.setPage('c_Show', hasItemNow ? PlacePage.LINK : PlacePage.OBSTACLE);
  // If only the source has an obstacle, a tap can help the player to remove it, for example to join a legion.
  row.touchable = place.open;
  // Rows are reused: replace the tap on the previous place.
  row.offAll(row);
  row.onClick(row, () => onPlace(place));
}
