import { numberSetting } from '../core/numberSetting';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Setting } from '../core/settings';
import { cellOfText } from '../fieldmap/grid';
import { getCityAndDistance } from '../fieldmap/measures';

const DISTANCE_TEXT = 802058;

/** The area nearest to a place ("x:y"), and the distance as text. */
export function treasurePlace(place: string): { area?: RowOf<typeof TemplateReader.HLMAPAREA>; distance: string } {
  const { x, y } = cellOfText(place);
  const [areaId, distance] = getCityAndDistance(x, y);
  return {
    area: TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, areaId),
    distance: TemplateReader.getLanguageById2(
      DISTANCE_TEXT,
      Math.round((distance * numberSetting(Setting.METRES_PER_PIXEL)) / 1000),
    ),
  };
}

/** The chests of a treasure: id of the map element, and how many there are. */
export const readChests = (
  row: RowOf<typeof TemplateReader.HLMAPKINGDOMTREASURE> | undefined,
): { element: number; count: number }[] =>
  splitList(row?.range).map((entry) => {
    const [element, count] = entry.split(':').map(Number);
    return { element, count };
  });
