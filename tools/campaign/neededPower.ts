import { row } from '../../server/core/tables';
import { cityOfStage, placeOfStage, rowsFrom, stageId } from '../../src/worldmap/rules';

// How much power players need for each stage (battle) of the campaign: the plan after which the opponents are made. All
// powers are in thousands.

/**
 * Power in thousands with which players beat the last stage (the keep) of each city. From the middle of the campaign
 * on, careful players have this power at about the level that opens the city. Other players must first weaken the keep
 * by a siege.
 */
const POWER_FOR_CITY = [
  50, 118, 130, 155, 176, 212, 250, 288, 321, 356, 387, 416, 442, 470, 511, 552, 604, 656, 704, 748, 804, 933, 985,
  1022,
];
/**
 * The power that stages need rises from that of the previous city's keep (last stage) to that of the city's own keep.
 * The first stage already needs this share of the rise.
 */
const FIRST_STAGE_SHARE = 0.2;
/**
 * Up to city `EASY_WAY_UNTIL` and from city `EASY_WAY_FROM` on, only the keep (the last stage) is hard to beat. The
 * power that the earlier stages need is multiplied by this factor.
 */
const EASY_WAY_UNTIL = 8;
const EASY_WAY_FROM = 19;
const EASY_WAY_FACTOR = 0.88;
/**
 * Players who train no hero lose for the first time at the keep of this city. By then they own the experience books
 * with which they can win.
 */
export const CITY_OF_FIRST_LOSS = 2;
const FIRST_LOSS_WAY_FACTOR = 0.76;
const LATE_KEEP_FACTOR = 1.23;
/**
 * Power in thousands with which players beat the hero of each city. He is harder to beat than the keep was, since no
 * siege weakens him.
 */
const POWER_FOR_CITY_HERO = [
  45,
  60,
  78,
  93,
  190,
  ...POWER_FOR_CITY.slice(5, 14),
  493,
  511,
  527,
  544,
  563,
  585,
  607,
  630,
  652,
  674,
];
const HERO_FIGHT_FACTORS = [1.03, 1.07, 1.4];
/** The tutorial leads through the first city, so its opponents are set by hand. */
export const CITY_SET_BY_HAND = 1;

/** The power in thousands with which players win a stage of the main campaign. */
export function neededOnMainLine(id: number): number {
  const city = cityOfStage(id);
  const stagesOfCity = rowsFrom(stageId(city, 1), (stage) => row('FBCITY', stage)).length;
  const stageNumber = placeOfStage(id) + 1;
  const isKeep = stageNumber >= stagesOfCity;
  // In some cities the keep (last stage) is harder, or the stages before it are easier, than the even rise.
  return evenRise(city, stageNumber, stagesOfCity) * (isKeep ? keepFactor(city) : wayFactor(city));
}

/** Power of a stage if it rises by equal steps from the previous city's keep to the keep of this city. */
function evenRise(city: number, stageNumber: number, stagesOfCity: number): number {
  const [previousKeep, keep] = [POWER_FOR_CITY[city - 2], POWER_FOR_CITY[city - 1]];
  // From `FIRST_STAGE_SHARE` at the first stage to 1 at the keep.
  const shareOfRise = FIRST_STAGE_SHARE + ((1 - FIRST_STAGE_SHARE) * (stageNumber - 1)) / (stagesOfCity - 1);
  return previousKeep + shareOfRise * (keep - previousKeep);
}

const keepFactor = (city: number): number => (city >= EASY_WAY_FROM ? LATE_KEEP_FACTOR : 1);

/** The factor for the stages on the way to a city's keep. */
function wayFactor(city: number): number {
  if (city === CITY_OF_FIRST_LOSS) return FIRST_LOSS_WAY_FACTOR;
  return city >= EASY_WAY_FROM || city <= EASY_WAY_UNTIL ? EASY_WAY_FACTOR : 1;
}

/** The power in thousands with which players win one of the three fights against the hero of a city. */
export const neededForHero = (id: number): number =>
  POWER_FOR_CITY_HERO[cityOfStage(id) - 1] * HERO_FIGHT_FACTORS[placeOfStage(id)];
