import { GameDataConfig as D } from '../core/GameDataConfig';
import { CityData } from '../worldmap/CityData';
import { LegionData } from '../legion/LegionData';
import { MinisterLogic } from '../court/MinisterLogic';
import { type Prop, readProps } from '../core/readProps';
import { TemplateReader } from '../core/TemplateReader';

// Bonuses for the player's positions at court and in his legion. The server does not include them in the sums of his
// attributes.

const PERCENT = D.PROPERTY_VALUE_TYPE_PERCENTAGE;

/**
 * The bonus on harvests of a resource that the player gets for his position in the legion. `key` names the resource,
 * for example "mwoodPer".
 */
export function getLegionJobAttr(key: string): number {
  if (!key || !LegionData.isHaveLegion()) return 0;
  const fame = TemplateReader.getTemplateById('FactionFame', CityData.getFameID()) as
    | Record<string, unknown>
    | undefined;
  // The columns "BuildingLevy1" to "BuildingLevy4" have the bonuses of a position: "item:bonus,…".
  const bonuses = String(fame?.[`BuildingLevy${LegionData.inst.ownJob}`] ?? '').split(',');
  for (const entry of bonuses) {
    const [item, bonus] = entry.split(':').map(Number);
    if (harvestKeyOf(item) === key && bonus > 0) return bonus;
  }
  return 0;
}

/**
 * The bonus that the player's position at court gives to an attribute of all resources (`typeKey`, such as "mPer") or
 * of a single one (`objectKey`, such as "mwoodPer"), in ten-thousandths.
 */
export function getMinisterAttr(typeKey: string, objectKey: string): number {
  const frame = TemplateReader.getHeadFrameTemplateByMinisterID(MinisterLogic.inst.getOwnMinisterID());
  // The table has entries such as "m_500_0", without the ending "Per", and "mPer_500_1", with the ending.
  const isWanted = ({ key, share, flat }: Prop) => {
    if (key === objectKey) return true;
    if (key === typeKey) return flat > 0;
    const keyWithEnding = key + PERCENT;
    return share > 0 && [typeKey, objectKey].includes(keyWithEnding);
  };
  return readProps(frame?.props)
    .filter(isWanted)
    .reduce((sum, { share }) => sum + share, 0);
}

/** Key of the bonus on harvests of a resource, for example "mwoodPer"; "" for other items. */
function harvestKeyOf(item: number): string {
  const resource = D.changeItemIDToObject(item);
  return resource && D.PROPENTY_S_TYPE_M + resource + PERCENT;
}
