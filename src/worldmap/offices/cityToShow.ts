import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { PlayerLogic } from '../../player/PlayerLogic';
import { CityData } from '../CityData';
import { WATCHMAN, postsOf, postType } from '../seatRules';
import { WorldMapData } from '../WorldMapData';

type CityRow = RowOf<typeof TemplateReader.CITY>;

/** Id of the counter for the offices that the player has ever won, by post id. */
const POSTS_WON_COUNTER = 136;
/** The id of a post is 100 × grade + type: 101 to 109, 201 to 209, 301 to 309. */
const GRADES = 3;
const TYPES = 9;

/**
 * The city that the window shows first: that of the player's own office. Without one, the largest cleared city with an
 * office of the best type that he has ever won.
 */
export function cityToShow(): number {
  const ownOffice = CityData.inst.getMyOfficerInfo();
  if (ownOffice) return ownOffice.cityId;
  const officeType = bestOfficeTypeWon();
  const hasSuchOffice = (city: CityRow) => postsOf(city).some((post) => postType(post) === officeType);
  const [largestCity] = TemplateReader.getTemplateArray(TemplateReader.CITY)
    .filter((city) => hasSuchOffice(city) && WorldMapData.getCityIsClearance(city.id))
    .sort((a, b) => b.cityType - a.cityType);
  return largestCity?.id ?? WorldMapData.getMaxCityClearanceId();
}

/** Best type of office that the player has ever won: 1 is the best, and `WATCHMAN` is returned if he has won none. */
function bestOfficeTypeWon(): number {
  for (let type = 1; type <= TYPES; type++)
    for (let grade = 1; grade <= GRADES; grade++) {
      const post = 100 * grade + type;
      const hasWon = PlayerLogic.getAccumulateVal(POSTS_WON_COUNTER, post) > 0;
      if (hasWon) return type;
    }
  return WATCHMAN;
}
