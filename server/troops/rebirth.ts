import { splitList } from '../../src/core/splitList';
import { clamp } from '../../src/engine/clamp';
import { SILVER } from '../player/attributes';
import { on } from '../core/handlers';
import { heroesOf, qualityOf, type Hero } from '../heroes/heroes';
import { troopId, troopsOf } from './troops';
import { need } from '../core/Refusal';
import { give, ITEM, pay, parseRewards } from '../player/rewards';
import { row } from '../core/tables';
import { paidForSkills } from '../heroes/skillLevels';
import { trainingRow } from '../heroes/heroBonuses';
import { heroRecord } from '../heroes/heroRecords';
import { troopRecord } from '../heroes/troopRecords';

// The rebirth of a hero or troop type: he begins again at level 1, and the player gets back what his levels and skills
// have cost.

/** Experience books, the largest first. */
const BOOKS = [20080, 20079, 20078, 20077];
/** Values of `type` in the request. */
const REBORN_HERO = 1;
const REBORN_TROOP = 2;
/** The table lists one price per quality, from this one on. */
const LOWEST_PRICED_QUALITY = 3;

type LevelTable = 'HEROLV' | 'ARMYLV';

/** Resets a hero or a troop type to level 1 and returns what its levels and skills have cost. */
on('ProtoBarracks_ArmyRebirthReq', ({ type, uid }, context) => {
  const { player } = context;
  const hero = type === REBORN_HERO ? heroesOf(player)[String(uid)] : undefined;
  const troop = type === REBORN_TROOP ? troopsOf(player)[troopId(player, Number(uid))] : undefined;
  const unit = hero ?? troop;
  need(unit && unit.level > 1);
  const table = hero ? 'HEROLV' : 'ARMYLV';
  const quality = hero ? qualityOf(hero) : Number(row('ARMY', unit.id)?.quality);
  const prices = (row(table, unit.level)?.rebirth ?? '').split(',');
  pay(context, prices[clamp(quality - LOWEST_PRICED_QUALITY, 0, prices.length - 1)]);

  const costs = [...booksOf(table, unit), ...(hero ? materialsOf(hero) : [])];
  const counts = new Map<number, number>();
  for (const { id, count } of parseRewards(costs.join(','))) counts.set(id, (counts.get(id) ?? 0) + count);
  // Silver is not returned.
  counts.delete(SILVER);
  const item = [...counts].filter(([, count]) => count > 0).map(([id, count]) => `${ITEM}:${id}:${count}`);
  give(context, item.join(','));

  unit.level = 1;
  unit.exp = 0;
  if (hero)
    Object.assign(hero, {
      rank: 1,
      trained: [0, 0, 0, 0],
      skills: hero.skills.map((level) => Math.min(level, 1)),
      paidForSkills: {},
    });
  return {
    type,
    item,
    ...(hero ? { heroInfo: heroRecord(player, hero) } : {}),
    ...(troop ? { armyInfo: troopRecord(player, troop) } : {}),
  };
});

/** Converts the experience of all levels of a hero or troop type into experience books, the largest first. */
function booksOf(table: LevelTable, { level, exp }: { level: number; exp: number }): string[] {
  // `exp` is what he has collected for the next level.
  let experienceLeft = exp;
  for (let reachedLevel = 2; reachedLevel <= level; reachedLevel++)
    experienceLeft += Number(row(table, reachedLevel)?.exp);

  return BOOKS.flatMap((id) => {
    const experienceInBook = Number(row('ITEM', id)?.data);
    const count = Math.floor(experienceLeft / experienceInBook);
    experienceLeft -= count * experienceInBook;
    return count ? [`${ITEM}:${id}:${count}`] : [];
  });
}

/** What the player has paid for the skills and the training of a hero. */
function materialsOf(hero: Hero): string[] {
  const skillCosts = Object.entries(paidForSkills(hero)).map(([id, count]) => `${ITEM}:${id}:${count}`);
  const ranks = Array.from({ length: hero.rank }, (_, i) => i + 1);
  const trainingCosts = ranks.flatMap((rank) => {
    const training = trainingRow(row('HERO', hero.id)?.job, rank);
    const costsOfSlots = [training?.item1, training?.item2, training?.item3, training?.item4];
    // All slots of earlier ranks are filled.
    return costsOfSlots.filter((_cost, slot) => rank < hero.rank || hero.trained[slot]);
  });
  return [...skillCosts, ...trainingCosts.flatMap((cost) => splitList(cost))];
}
