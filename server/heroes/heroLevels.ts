import { Text } from '../../src/core/texts';
import { clamp } from '../../src/engine/clamp';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { ITEM, countInBag, pay } from '../player/rewards';
import { row } from '../core/tables';
import { heroOf, sendHeroProps } from './heroUpdates';

// Experience books raise the level of a hero or of a troop type.

/** `mode` of requests that raise more than one level. */
const AS_MANY_LEVELS_AS_POSSIBLE = 1;
/** Experience books, the smallest first. */
const EXPERIENCE_BOOKS = [20077, 20078, 20079, 20080];

on('ProtoHero_HeroUseItemUpLvReq', ({ heroUid, mode }, context) => {
  const hero = heroOf(context.player, heroUid);
  useExperienceBooks(context, hero, 'HEROLV', mode === AS_MANY_LEVELS_AS_POSSIBLE);
  sendHeroProps(context, [hero]);
  return { heroUid, lv: hero.level, exp: hero.exp };
});

/**
 * Raises a hero or troop type to the next level, or with `asManyAsPossible` to the highest possible one. Uses up the
 * player's experience books. Surplus experience counts towards the following level.
 */
export function useExperienceBooks(
  context: Context,
  unit: { level: number; exp: number },
  levelTable: 'HEROLV' | 'ARMYLV',
  asManyAsPossible: boolean,
): void {
  const { player } = context;
  const books = EXPERIENCE_BOOKS.map((id): Books => {
    return { id, exp: Number(row('ITEM', id)?.data), left: countInBag(player, id), used: 0 };
  });
  // No hero and no troop type can have a higher level than the player.
  const highestLevel = attributesOf(player)[LEVEL];
  need(unit.level < highestLevel, Text.PLAYER_LEVEL_FIRST);
  const goal = asManyAsPossible ? highestLevel : unit.level + 1;
  const { level, exp } = raisedBy(books, unit, levelTable, goal);
  const costs = books.filter(({ used }) => used).map(({ id, used }) => `${ITEM}:${id}:${used}`);
  // Surplus experience may be enough for a level without any book.
  need(costs.length || level > unit.level, Text.NOT_ENOUGH);
  pay(context, costs.join(','));
  unit.level = level;
  unit.exp = exp;
}

/** The level and experience that a hero or troop type reaches with these books, up to the level `goal`. */
function raisedBy(
  books: readonly Books[],
  { level, exp }: { level: number; exp: number },
  levelTable: 'HEROLV' | 'ARMYLV',
  goal: number,
) {
  while (level < goal) {
    const neededExp = Number(row(levelTable, level + 1)?.exp);
    exp += useBooks(books, neededExp - exp);
    const isReached = exp >= neededExp;
    if (!isReached) break;
    exp -= neededExp;
    level++;
  }
  return { level, exp };
}

interface Books {
  id: number;
  /** Experience in each of these books. */
  exp: number;
  left: number;
  used: number;
}

/** Uses up books, the smallest first, until the missing experience is reached. Returns the experience gained. */
function useBooks(allBooks: readonly Books[], missingExp: number): number {
  let gainedExp = 0;
  for (const books of allBooks) {
    const count = clamp(Math.ceil((missingExp - gainedExp) / books.exp), 0, books.left);
    books.left -= count;
    books.used += count;
    gainedExp += count * books.exp;
  }
  return gainedExp;
}
