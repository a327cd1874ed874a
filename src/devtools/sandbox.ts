import type { CampaignHeroAndArmyInfo, HeroBattleInfo } from '../battle/sim/types';
import { splitList } from '../core/splitList';

/** "id:level,…" in the order of the ids. */
export function skillText(skill: Record<string, number> = {}): string {
  return Object.entries(skill)
    .sort(([a], [b]) => Number(a) - Number(b))
    .map((entry) => entry.join(':'))
    .join(',');
}

const readSkills = (text: string): Record<string, number> =>
  Object.fromEntries(splitList(text).map((piece) => piece.split(':').map(Number)));

/** The skills of a row at their first level: its attack, then the others. */
export function firstSkills(sk: string): string {
  const [attack = '', others = ''] = splitList(sk).map((group) => group.slice(group.indexOf(':') + 1));
  return [attack, ...others.split('|')]
    .filter(Boolean)
    .map((id) => `${id}:1`)
    .join(',');
}

/** What stands in the fields of a place; an empty id takes the unit out. */
export interface SlotTexts {
  hero: { id: string; skill: string };
  troop: { id: string; skill: string };
}

const changed = (unit: HeroBattleInfo, { id, skill }: { id: string; skill: string }): HeroBattleInfo => ({
  ...unit,
  defId: Number(id),
  skill: readSkills(skill),
});

/** A side as the fields say. The first hero cannot be taken out, and what the editor does not show stays. */
export function editSide(
  side: readonly CampaignHeroAndArmyInfo[],
  slots: readonly SlotTexts[],
): CampaignHeroAndArmyInfo[] {
  return side.flatMap((place, i) => {
    const texts = slots[i];
    if (!texts) return [place];
    const { hero, troop } = texts;
    if (!hero.id.trim() && i) return [];
    const { armyInfo, ...rest } = place;
    const heroInfo = hero.id.trim() ? changed(place.heroInfo, hero) : place.heroInfo;
    return [{ ...rest, heroInfo, ...(armyInfo && troop.id.trim() ? { armyInfo: changed(armyInfo, troop) } : {}) }];
  });
}
