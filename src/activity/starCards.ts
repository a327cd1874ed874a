import { ComFunConfig } from '../core/ComFunConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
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

/** The hero or troop type that the recruitment event features. */
export function featuredTarget(): { id: number; isHero: boolean } {
  const id = getActivityRecruitID() || getActivityGodRecruitHeroID();
  return { id, isHero: id >= FIRST_HERO_ID };
}

/** Reward of a card. Its placeholders are filled with the items that belong to the featured hero or troop type. */
export function starCardReward(card: RowOf<'StarCard'>): string {
  const { id, isHero } = featuredTarget();
  const hero = isHero ? TemplateReader.getTemplateById(TemplateReader.HERO, id) : undefined;
  const troop = TemplateReader.getTemplateById(TemplateReader.ARMY, hero?.army2 ?? id);
  const fillings = hero ? [hero.needSoul, `${TALENT_STONE}${id}`, hero.army2, troop?.needSoul] : [troop?.needSoul];
  return ComFunConfig.formate(isHero ? card.hero : card.army, ...fillings);
}

/**
 * Rewards for the stars of the hero or troop type that the event features. Stars with a reward to claim come first,
 * claimed ones last.
 */
export function starCardsOf(activity: ActivityInfo): StarCard[] {
  const allRows = TemplateReader.getTemplateArray(TemplateReader.StarCard);
  const rows = allRows.filter(({ id }) => activity.mapItem.has(id));
  // The table has two rows for each star: one with the free reward, one with the paid reward.
  const freeRows = rows.filter(({ rechargeid }) => !rechargeid);
  const cards = freeRows.flatMap((free) => {
    const paid = rows.find((row) => row.rechargeid && row.star === free.star);
    return paid ? cardOf(activity, free, paid) : [];
  });
  return cards.sort((a, b) => placeOf(a) - placeOf(b) || a.star - b.star);
}

/** Joins the two rows of a star, with the player's progress. */
function cardOf(activity: ActivityInfo, free: RowOf<'StarCard'>, paid: RowOf<'StarCard'>): StarCard {
  const statusOf = ({ id }: RowOf<'StarCard'>) => activity.mapItem.get(id)?.status ?? WAITING;
  // A reward that the player already has stays the same when the event features another hero.
  const rewardOf = (row: RowOf<'StarCard'>) => activity.ownReward(row.id) ?? starCardReward(row);
  return {
    free,
    paid,
    star: free.star,
    status: { free: statusOf(free), paid: statusOf(paid) },
    rewards: { free: rewardOf(free), paid: rewardOf(paid) },
  };
}

/** Cards with a lower place come first. */
function placeOf({ status: { free, paid } }: StarCard): number {
  if (free === CLAIMED && paid === CLAIMED) return 2;
  return free === CLAIMABLE || paid === CLAIMABLE ? 0 : 1;
}
