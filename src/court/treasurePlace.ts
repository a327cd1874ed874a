import { numberSetting } from '../core/numberSetting';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Setting } from '../core/settings';
import { cellOfText } from '../fieldmap/grid';
import { getCityAndDistance } from '../fieldmap/measures';

const DISTANCE_TEXT = 802058;

/** The area that a place, "x:y", is nearest to, and how far it is from there. */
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

/** Its chests: which of the map's elements, and how many. */
export const readRange = (
  row: RowOf<typeof TemplateReader.HLMAPKINGDOMTREASURE> | undefined,
): { element: number; count: number }[] =>
  splitList(row?.range).map((entry) => {
    const [element, count] = entry.split(':').map(Number);
    return { element, count };
  });
