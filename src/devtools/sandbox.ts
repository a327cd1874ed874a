import type { CampaignHeroAndArmyInfo, HeroBattleInfo } from '../battle/sim/types';
import { splitList } from '../core/splitList';

/** Writes skills as "id:level,…", sorted by id. */
export function skillText(skill: Record<string, number> = {}): string {
  return Object.entries(skill)
    .sort(([a], [b]) => Number(a) - Number(b))
    .map((entry) => entry.join(':'))
    .join(',');
}

const readSkills = (text: string): Record<string, number> =>
  Object.fromEntries(splitList(text).map((piece) => piece.split(':').map(Number)));

/** Reads the column `sk` of a table row. Returns its skills at level 1 as "id:1,…", the attack first. */
export function firstSkills(sk: string): string {
  const [attack = '', others = ''] = splitList(sk).map((group) => group.slice(group.indexOf(':') + 1));
  return [attack, ...others.split('|')]
    .filter(Boolean)
    .map((id) => `${id}:1`)
    .join(',');
}

/**
 * Ids and skills that the editor shows for one position of a team: a hero with his troop. An empty hero id removes
 * both. An empty troop id removes only the troop.
 */
export interface SlotTexts {
  hero: { id: string; skill: string };
  troop: { id: string; skill: string };
}

const withTexts = (unit: HeroBattleInfo, { id, skill }: { id: string; skill: string }): HeroBattleInfo => ({
  ...unit,
  defId: Number(id),
  skill: readSkills(skill),
});

/**
 * Returns one side of the battle with the ids and skills from the editor. An empty id removes a hero with his troop, or
 * only a troop. The first hero cannot be removed. All other values of the units stay unchanged.
 */
export function editSide(
  side: readonly CampaignHeroAndArmyInfo[],
  slots: readonly SlotTexts[],
): CampaignHeroAndArmyInfo[] {
  return side.flatMap((place, i) => {
    const texts = slots[i];
    if (!texts) return [place];
    const { hero, troop } = texts;
    const hasHero = !!hero.id.trim();
    const isFirst = i === 0;
    if (!hasHero && !isFirst) return [];
    const { armyInfo, ...unchanged } = place;
    const heroInfo = hasHero ? withTexts(place.heroInfo, hero) : place.heroInfo;
    const hasTroop = armyInfo && troop.id.trim();
    if (!hasTroop) return [{ ...unchanged, heroInfo }];
    return [{ ...unchanged, heroInfo, armyInfo: withTexts(armyInfo, troop) }];
  });
}
