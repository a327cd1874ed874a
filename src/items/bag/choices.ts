import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { boxContents, choicesOf, sortEntries } from '../../ui/widgets/boxContents';

const NO_HERO_TEXT = 110148;
const NO_TROOP_TEXT = 110151;

/** Rewards that can be chosen from a box, the best first, and the text to show if there are none. */
export function choicesOfItem(item: RowOf<'Item'>): { entries: string[]; nothing: TextId } {
  const data = item.data;
  if (item.funid === Data.ITEM_USE_FUNID_13)
    return { entries: sortEntries(boxContents(item).entries), nothing: NO_HERO_TEXT };
  if (item.funid !== Data.ITEM_USE_FUNID_14) return { entries: sortEntries(choicesOf(data)), nothing: 0 };
  const [kind, grade] = data.split(':');
  const { HeroData, CampData } = ManageBasis.classes;
  if (kind === 'armyquality') {
    const troops = CampData.inst.getArmyData().filter((troop) => troop.quality === Number(grade));
    return { entries: sortEntries(troops.map(({ id }) => `${Data.COST_TYPE_ARMY}:${id}:1`)), nothing: NO_TROOP_TEXT };
  }
  const heroes = Object.values(HeroData.getHero()).filter(
    ({ id }) => Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential) === Number(grade),
  );
  return { entries: sortEntries(heroes.map(({ id }) => `${Data.COST_TYPE_HERO}:${id}:1`)), nothing: NO_HERO_TEXT };
}
