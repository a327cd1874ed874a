import { splitList } from '../../src/core/splitList';
import { SILVER } from '../player/attributes';
import { on } from '../core/handlers';
import { heroesOf, heroRecord, qualityOf, troopId, troopRecord, troopsOf, type Hero } from '../heroes/heroes';
import { need } from '../core/Refusal';
import { give, ITEM, pay, parseRewards } from '../player/rewards';
import { row } from '../core/tables';
import { paidForSkills } from '../heroes/heroRequests';

const BOOKS = [20080, 20079, 20078, 20077];

type LevelTable = 'HEROLV' | 'ARMYLV';

/** The price at this level: one for each quality from the third, none when the list is empty. */
function price(table: LevelTable, level: number, grade: number): string {
  const prices = (row(table, level)?.rebirth ?? '').split(',');
  return prices[Math.min(Math.max(grade - 3, 0), prices.length - 1)];
}

/** The experience of all levels in books, the largest first. */
function booksOf(table: LevelTable, { level, exp }: { level: number; exp: number }): string[] {
  let left = exp;
  for (let reached = 2; reached <= level; reached++) left += Number(row(table, reached)?.exp);
  return BOOKS.flatMap((id) => {
    const worth = Number(row('ITEM', id)?.data);
    const count = Math.floor(left / worth);
    left -= count * worth;
    return count ? [`${ITEM}:${id}:${count}`] : [];
  });
}

/** What skills and training have taken; silver stays spent. */
function materialsOf(hero: Hero): string[] {
  const skills = Object.entries(paidForSkills(hero)).map(([id, count]) => `${ITEM}:${id}:${count}`);
  const training = Array.from({ length: hero.rank }, (_, i) => i + 1).flatMap((rank) => {
    const cells = row('HEROTRAIN', 1000 * Number(row('HERO', hero.id)?.job) + rank);
    return [cells?.item1, cells?.item2, cells?.item3, cells?.item4].filter(
      (_cost, slot) => rank < hero.rank || hero.trained[slot],
    );
  });
  return [...skills, ...training.flatMap((cost) => splitList(cost))];
}

function sum(costs: readonly string[]): string[] {
  const counts = new Map<number, number>();
  for (const { id, count } of parseRewards(costs.join(',')))
    if (id !== SILVER) counts.set(id, (counts.get(id) ?? 0) + count);
  return [...counts].filter(([, count]) => count > 0).map(([id, count]) => `${ITEM}:${id}:${count}`);
}

/** Heroes (1) and troop types (2) return to their first level; what they have learned by then comes back. */
on('ProtoBarracks_ArmyRebirthReq', ({ type, uid }, context) => {
  const { player } = context;
  const hero = type === 1 ? heroesOf(player)[String(uid)] : undefined;
  const troop = type === 2 ? troopsOf(player)[troopId(player, Number(uid))] : undefined;
  const unit = hero ?? troop;
  need(unit && unit.level > 1);
  const table = hero ? 'HEROLV' : 'ARMYLV';
  pay(context, price(table, unit.level, hero ? qualityOf(hero) : Number(row('ARMY', unit.id)?.quality)));
  const item = sum([...booksOf(table, unit), ...(hero ? materialsOf(hero) : [])]);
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
