import { Text } from '../../src/core/texts';
import { claimPack, type Pack, packState, sellPack } from '../activities/packs';
import { type RunProgress, fillText, type Granted, rewardStatus } from '../activities/state';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import type { Purchase } from '../shop/payments';
import { need } from '../core/Refusal';
import { existingRow, type Row, row, table } from '../core/tables';

// Star cards: packs that open when the player's featured hero has a number of stars. For each star there is a free pack
// and one that is sold for money. The wheel and the hero call offer them.

/** Stars of the player's hero, -1 if he does not have him. */
const starOf = (player: Player, hero: number): number =>
  Object.values(heroesOf(player)).find(({ id }) => id === hero)?.star ?? -1;

/** The contents of a star card for the featured hero: his souls, talent stones and troops. */
function packOf({ id, rechargeid, hero: text }: Row<'StarCard'>, hero: number): Pack {
  const { needSoul: heroSoul, army2: troop } = existingRow('HERO', hero);
  const talentStone = `14${hero}`;
  const troopSoul = row('ARMY', troop)?.needSoul;
  const rewards = fillText(text, String(heroSoul), talentStone, String(troop), String(troopSoul));
  return { id, rechargeid, rewards, varies: true };
}

/** All star cards, and whether the player can claim or buy them. */
export function starCards(player: Player, hero: number, progress: RunProgress) {
  const stars = starOf(player, hero);
  const statusOf = (card: Row<'StarCard'>) => {
    const isFree = !card.rechargeid;
    return isFree ? rewardStatus(!!progress.taken[card.id], stars >= card.star) : packState(progress, card).status;
  };
  return [...table('StarCard').values()].map((card) => [card.id, { status: statusOf(card) }] as const);
}

/** Gives a star card: one that the player has bought, or a free one if the featured hero has enough stars. */
export function claimStarCard(
  player: Player,
  featuredHero: number,
  progress: RunProgress,
  card: Row<'StarCard'>,
): Granted {
  const isSoldForMoney = !!card.rechargeid;
  if (isSoldForMoney) {
    // In worlds of older versions, a counter holds the hero for whom the card was bought.
    const hero = progress.counters[`heroOf_${card.id}`] ?? featuredHero;
    return claimPack(progress, packOf(card, hero));
  }
  const { id, rewards } = packOf(card, featuredHero);
  need(!progress.taken[id] && starOf(player, featuredHero) >= card.star, Text.NOT_REACHED);
  progress.taken[id] = 1;
  // When another hero is featured, the client still shows what the player has received.
  (progress.chosen ??= {})[id] = rewards;
  return { row: id, reward: rewards };
}

/**
 * Sells a star card: a pack for players whose featured hero has reached a number of stars. For each number there is a
 * free card, too. A player who has claimed it can buy the other one even after another hero has been featured.
 */
export function sellStarCard(
  player: Player,
  hero: number,
  progress: RunProgress,
  card: Row<'StarCard'>,
  product: Row<'RECHARGE'>,
): Purchase {
  const hasStars = starOf(player, hero) >= card.star;
  // The table has two rows for each number of stars: the free card, then the card that is sold.
  const freeCard = card.id - 1;
  const hasClaimedFreeCard = !!progress.taken[freeCard];
  const reasonToRefuse = hasStars || hasClaimedFreeCard ? undefined : Text.NOT_REACHED;
  return { ...sellPack(progress, packOf(card, hero), product), closed: reasonToRefuse };
}
