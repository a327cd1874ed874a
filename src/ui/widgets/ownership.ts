import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';

/** Value of `funid` for troop items that count as owned as soon as the bag contains one. */
const WHOLE_TROOP_FUNID = 2;
/** Mark in a slot that says whether the player owns its content; pages of the controller "c_herostate". */
export enum OwnerMark {
  NONE,
  MISSING,
  OWNED,
}

interface Ownership {
  mark: OwnerMark;
  /** Whether the entry is a talent stone for a hero whom the player owns. Such stones have their own mark. */
  isStoneOfOwnHero: boolean;
}

/**
 * Whether the player owns what a reward entry gives. Souls count as owned if he has their hero or troop type. Other
 * items have no mark, except equipment.
 */
export function ownership(entry: string): Ownership {
  const [kind, id] = entry.split(':').map(Number);
  const unmarked: Ownership = { mark: OwnerMark.NONE, isStoneOfOwnHero: false };
  const marked = (isOwned: boolean): Ownership => ({
    mark: isOwned ? OwnerMark.OWNED : OwnerMark.MISSING,
    isStoneOfOwnHero: false,
  });

  if (kind === Data.COST_TYPE_HERO) return marked(hasHero(id));
  if (kind === Data.COST_TYPE_ARMY) return marked(hasTroop(id));

  const item = kind === Data.COST_TYPE_ITEM ? TemplateReader.getTemplateById(TemplateReader.ITEM, id) : undefined;
  if (!item) return unmarked;
  // For souls and talent stones: the hero or troop type to which they belong.
  const [unitId] = (item.data ?? '').split(':');
  const isInBag = ManageBasis.classes.BagData.inst.getItemNum(id) > 0;
  switch (item.type) {
    case Data.ITEM_TYPE_EQUIP:
      return marked(isInBag);
    case Data.ITEM_TYPE_HERO_FRAGMENT:
      return marked(hasHero(unitId));
    case Data.ITEM_TYPE_ARMY_FRAGMENT:
      return marked(hasTroop(unitId) || (item.funid === WHOLE_TROOP_FUNID && isInBag));
    case Data.HERO_TALENT_STO:
      return { mark: OwnerMark.NONE, isStoneOfOwnHero: hasHero(unitId) };
    default:
      return unmarked;
  }
}

function hasHero(id: string | number): boolean {
  return !!ManageBasis.classes.HeroData.inst.getHeroById(Number(id));
}

function hasTroop(id: string | number): boolean {
  return (ManageBasis.classes.CampData.inst.getCamp(Number(id))?.uid ?? 0) >= 1;
}
