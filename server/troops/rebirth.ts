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

/** Rebirth price at this level. The table lists one price per quality, from quality 3 on. An empty list means free. */
function price(table: LevelTable, level: number, grade: number): string {
  const prices = (row(table, level)?.rebirth ?? '').split(',');
  return prices[Math.min(Math.max(grade - 3, 0), prices.length - 1)];
}

/** Converts the experience of all levels into experience books, the largest first. */
function booksOf(table: LevelTable, { level, exp }: { level: number; exp: number }): string[] {
  let experience = exp;
  for (let reached = 2; reached <= level; reached++) experience += Number(row(table, reached)?.exp);
  return BOOKS.flatMap((id) => {
    const worth = Number(row('ITEM', id)?.data);
    const count = Math.floor(experience / worth);
    experience -= count * worth;
    return count ? [`${ITEM}:${id}:${count}`] : [];
  });
}

/** Materials spent on skills and training. Silver is not returned. */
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

function sumItems(costs: readonly string[]): string[] {
  const counts = new Map<number, number>();
  for (const { id, count } of parseRewards(costs.join(',')))
    if (id !== SILVER) counts.set(id, (counts.get(id) ?? 0) + count);
  return [...counts].filter(([, count]) => count > 0).map(([id, count]) => `${ITEM}:${id}:${count}`);
}

/** Resets a hero (type 1) or a troop type (type 2) to level 1 and returns what its levels and skills have cost. */
on('ProtoBarracks_ArmyRebirthReq', ({ type, uid }, context) => {
  const { player } = context;
  const hero = type === 1 ? heroesOf(player)[String(uid)] : undefined;
  const troop = type === 2 ? troopsOf(player)[troopId(player, Number(uid))] : undefined;
  const unit = hero ?? troop;
  need(unit && unit.level > 1);
  const table = hero ? 'HEROLV' : 'ARMYLV';
  pay(context, price(table, unit.level, hero ? qualityOf(hero) : Number(row('ARMY', unit.id)?.quality)));
  const item = sumItems([...booksOf(table, unit), ...(hero ? materialsOf(hero) : [])]);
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
