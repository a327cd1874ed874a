import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { skillName } from '../core/names';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { skillLists } from '../hero/heroes/skillSets';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from './ActivityItemInfo';
import { getActivityGodRecruitHeroID, getActivityRecruitID } from './featured';

/** Rewards for one star (upgrade) of the featured hero or troop type: a free one, and one that costs money. */
export interface StarCard {
  free: RowOf<'StarCard'>;
  paid: RowOf<'StarCard'>;
  star: number;
  status: { free: number; paid: number };
  rewards: { free: string; paid: string };
}

const TALENT_STONE = '14';
/** Ids of troop types have three digits, ids of heroes have more. */
const FIRST_HERO_ID = 1000;

export function featuredTarget(): { id: number; isHero: boolean } {
  const id = getActivityRecruitID() || getActivityGodRecruitHeroID();
  return { id, isHero: id >= FIRST_HERO_ID };
}

export function starCardReward(card: RowOf<'StarCard'>): string {
  const { id, isHero } = featuredTarget();
  const hero = isHero ? TemplateReader.getTemplateById(TemplateReader.HERO, id) : undefined;
  const troop = TemplateReader.getTemplateById(TemplateReader.ARMY, hero?.army2 ?? id);
  const things = hero ? [hero.needSoul, `${TALENT_STONE}${id}`, hero.army2, troop?.needSoul] : [troop?.needSoul];
  return ComFunConfig.formate(isHero ? card.hero : card.army, ...things);
}

/**
 * Rewards for the stars of the hero or troop type that the event features. Stars with a reward to claim come first,
 * claimed ones last.
 */
export function starCardsOf(activity: ActivityInfo): StarCard[] {
  const { mapItem } = activity;
  const statusOf = (card: RowOf<'StarCard'>) => mapItem.get(card.id)?.status ?? WAITING;
  const rewardOf = (card: RowOf<'StarCard'>) => activity.ownReward(card.id) ?? starCardReward(card);
  const rows = TemplateReader.getTemplateArray(TemplateReader.StarCard).filter((card) => mapItem.has(card.id));
  const cards = rows
    .filter(({ rechargeid }) => !rechargeid)
    .flatMap((free) => {
      const paid = rows.find((card) => card.rechargeid && card.star === free.star);
      if (!paid) return [];
      const status = { free: statusOf(free), paid: statusOf(paid) };
      return {
        free,
        paid,
        star: free.star,
        status,
        rewards: { free: rewardOf(free), paid: rewardOf(paid) },
      };
    });
  return cards.sort((a, b) => placeOf(a) - placeOf(b) || a.star - b.star);
}

function placeOf({ status: { free, paid } }: StarCard): number {
  if (free === CLAIMED && paid === CLAIMED) return 2;
  return free === CLAIMABLE || paid === CLAIMABLE ? 0 : 1;
}

// Values of the columns `chero` and `carmy`: the kind of skill that the star brings.
const SKILL = 1;
const TROOP_SKILL = 2;
const AWAKENED = 3;
const ALSO_SKILL = 4;
/** The skill that each star brings: number of the list in `skillLists`, and index in that list. */
const UNLOCKED_SKILLS = [[1, 0], [1, 1], [2, 1], [1, 2], [1, 3], [1, 3]] as const; // prettier-ignore
const FIRST_AWAKENED = 7;

export interface StarSkill {
  /** The skill as text for an item icon, "type:id:count". */
  entry: string;
  name: string;
  isTroops: boolean;
  /** Text like `entry`, for the hero skill that an awakened skill improves. */
  former?: string;
}

/** The skill that a star brings, or null if the star brings none. */
export function skillOf({ paid, star }: StarCard): StarSkill | null {
  const { id, isHero } = featuredTarget();
  const hero = isHero ? TemplateReader.getTemplateById(TemplateReader.HERO, id) : undefined;
  const lists = skillLists(hero);
  const kind = isHero ? paid.chero : paid.carmy;
  if (kind === SKILL || kind === ALSO_SKILL) {
    const [list, at] = UNLOCKED_SKILLS[star] ?? UNLOCKED_SKILLS[0];
    const skill = lists[list][at];
    const isAffair = list === 2;
    const name = TemplateReader.getTemplateById(isAffair ? TemplateReader.SKILLS : TemplateReader.SKILL, skill)?.name;
    return name ? { entry: `${isAffair ? ComSlot.SKILLS : ComSlot.SKILL}:${skill}:1`, name, isTroops: false } : null;
  }
  if (kind === AWAKENED) {
    const former = lists[1][star - FIRST_AWAKENED];
    const skill = former + GameDataConfig.HERO_UP_SKILL;
    const name = skillName(skill);
    const entryOf = (id: number) => `${ComSlot.SKILL}:${id}:1`;
    return name ? { entry: entryOf(skill), name, isTroops: false, former: entryOf(former) } : null;
  }
  if (kind !== TROOP_SKILL) return null;
  const lastSkill = (TemplateReader.getTemplateById(TemplateReader.ARMY, hero?.army2 ?? id)?.sk1 ?? '')
    .split('|')
    .at(-1);
  const skill = 100 * Number(lastSkill) + 2;
  const name = TemplateReader.getTemplateById(TemplateReader.ARMYSKILL, skill)?.name;
  return name ? { entry: `${ComSlot.A_SKILLS}:${skill}:1`, name, isTroops: true } : null;
}
