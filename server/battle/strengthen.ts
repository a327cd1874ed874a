import type { CampaignHeroAndArmyInfo } from '../../src/battle/sim/types';
import { attributeHelps } from '../../src/core/attributeScope';
import type { Prop } from '../../src/core/readProps';
import { row } from '../core/tables';

/**
 * Applies the attribute bonuses of a mode to one side of a battle. A hero and his soldiers get the bonuses whose `kind`
 * fits the hero.
 */
export function strengthen(side: readonly CampaignHeroAndArmyInfo[], props: readonly Prop[]): void {
  for (const { heroInfo, armyInfo } of side) {
    const template = row('HERO', heroInfo.defId);
    const fittingBonuses = props.filter(({ kind }) => template && attributeHelps(kind, template));
    for (const info of armyInfo ? [heroInfo, armyInfo] : [heroInfo]) {
      const attributes = info.props!;
      // A wounded hero stays wounded to the same degree when his greatest health rises.
      const healthShare = attributes.hp / attributes.maxhp;
      for (const { key, share: hundredthsOfPercent, flat: points } of fittingBonuses) {
        const factor = 1 + hundredthsOfPercent / 10000;
        attributes[key] = Math.max(1, Math.round((attributes[key] ?? 0) * factor + points));
      }
      attributes.hp = Math.ceil(attributes.maxhp * healthShare);
    }
  }
}
