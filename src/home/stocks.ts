import { ComFunConfig } from '../core/ComFunConfig';
import { HOUR } from '../core/day';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import { PropertySLogic } from '../player/PropertySLogic';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';

const FULL_IN_TEXT = 702039;
const FULL_TEXT = 702040;
/** In place of a duration, for a resource that the city does not produce. */
const NEVER = '--';
/** Resources that a city yields only during a season (a contest between servers). */
const SEASON_RESOURCES = [D.RESOURCE_ID_MI_YIN, D.RESOURCE_ID_SI_JIN];
/** The other resources, in the order of the list: silver, food, wood, stone and iron. */
const USUAL_RESOURCES = [
  D.RESOURCE_ID_SILVER,
  D.RESOURCE_ID_FOOD,
  D.RESOURCE_ID_MU,
  D.RESOURCE_ID_SHI,
  D.RESOURCE_ID_TIE,
];

/** Beginnings of keys in `PropertySLogic`. The name of a resource follows, for example "mfood". */
export const PRODUCTION = D.PROPENTY_S_TYPE_M;
const CAPACITY = D.PROPENTY_S_TYPE_S;

/** What the warehouse shows about a resource. */
export interface Stock {
  /** Id of the resource. */
  id: number;
  capacity: number;
  hourlyProduction: number;
}

/** The resources in the player's warehouse, with the room for each and what the city produces. */
export function stocks(): Stock[] {
  const cityTotal = (key: string) => PropertySLogic.inst.getTotalAttr(key);
  const seasonResources = CrossServerLogic.inst.isCrossService() ? SEASON_RESOURCES : [];
  return [...USUAL_RESOURCES, ...seasonResources].map((id) => {
    const resource = D.changeItemIDToObject(id);
    return {
      id,
      capacity: cityTotal(CAPACITY + resource),
      hourlyProduction: HOUR * cityTotal(PRODUCTION + resource),
    };
  });
}

/** Says that the warehouse is full of a resource, or when it will be. */
export function fullText({ capacity, hourlyProduction }: Stock, amount: number): string {
  if (amount >= capacity) return TemplateReader.getLanguageById(FULL_TEXT);
  if (hourlyProduction <= 0) return NEVER;
  const secondsUntilFull = Math.ceil(((capacity - amount) * HOUR) / hourlyProduction);
  return TemplateReader.getLanguageById2(FULL_IN_TEXT, ComFunConfig.frameTime(secondsUntilFull));
}
