import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { cityOfStage, placeOfStage } from '../../worldmap/rules';

type Id = number | string;
type Row = Record<string, unknown>;

/**
 * Hero stages (battles of a city in the campaign) that drop an item, each with its city and its number in that city.
 */
export function getfbID(itemId: Id): Row[] {
  return TemplateReader.getTemplateArray(TemplateReader.FBCITYHERO).flatMap((row) => {
    const hits = ComFunConfig.StringToArray3(row.rewards_show1 ?? '').filter(([, id]) => Number(id) === Number(itemId));
    return hits.map(() => stagePlace(row));
  });
}

/**
 * Returns a digit from the last five of a stage id, counted from 0: three are for the city, two for the stage's number
 * there.
 */
export function getCityID(stageId: Id, digit: number): number {
  return Number(String(stageId).slice(-5)[digit] ?? 0);
}

/**
 * Adds to a stage's row where the stage is, whether it is locked, and how many stars the player has reached there. The
 * hero stages of a city are locked until the player has cleared the city.
 */
function stagePlace(row: Row): Row {
  const cityID = cityOfStage(Number(row.id));
  const indexInCity = placeOfStage(Number(row.id));
  const map = ManageBasis.classes.WorldMapData;
  const isCityCleared = map?.getCityIsClearance(cityID);
  const starsInCity = map?.WCityDataS.get(cityID)?.ordinaryStar as readonly number[] | undefined;
  return {
    ...row,
    cityID,
    instanceID: indexInCity + 1,
    isLock: isCityCleared ? 0 : 1,
    star: starsInCity?.[indexInCity] ?? null,
  };
}
