import { isBoss } from '../../src/battle/isBoss';
import { numbersIn, type Row, rowsOf } from './rows';
import type { Tables } from './tables';

const SKILLS_PER_HERO = 4;
/** Most kinds of skills that two heroes may have in common. With more, they would feel the same in battle. */
const MOST_COMMON_KINDS = 2;

/** Checks that every hero has texts, a fate, a talent and different skills, and that players can get him. */
export function lintHeroes(tables: Tables): string[] {
  const heroes = rowsOf(tables, 'Hero').filter((hero) => !isBoss(hero));
  const skills = new Map(rowsOf(tables, 'Skill').map((row) => [String(row.id), row]));
  // Rewards such as "4:1001:1": type 4 is a hero.
  const recruitable = new Set(
    ['RateShow', 'RateGod']
      .flatMap((name) => rowsOf(tables, name).map(({ item }) => String(item).split(':')))
      .flatMap(([type, id]) => (type === '4' ? [id] : [])),
  );
  const soulsFromBattles = new Set(
    rowsOf(tables, 'FBCityHero').flatMap(({ rewards_show1 }) => numbersIn(rewards_show1)),
  );
  const heroesWithStory = new Set(rowsOf(tables, 'Conversation_A').map(({ hero }) => hero));
  const cityHeroes = new Set(rowsOf(tables, 'City').map(({ heroId }) => heroId));
  const heroesWithKinds = heroes.map((hero) => ({ hero, kinds: kindsOf(hero, skills) }));
  return heroesWithKinds.flatMap(({ hero, kinds }, i) => {
    const faults = {
      'players cannot get this hero': !recruitable.has(String(hero.id)) && !soulsFromBattles.has(String(hero.needSoul)),
      'Desc is missing: a line about his character': !hero.Desc,
      'his story is missing in Conversation_A.json': !heroesWithStory.has(hero.id),
      'fight is missing: what he says to visitors of his city': cityHeroes.has(hero.id) && !hero.fight,
      'heroYuan is missing: his fate with other heroes': !hero.heroYuan,
      'talentSkill is missing': !hero.talentSkill,
      [`he needs ${SKILLS_PER_HERO} skills of different kinds`]: kinds.size < SKILLS_PER_HERO,
    };
    const place = `content/tables/Hero.json, row ${hero.id} (${hero.name})`;
    // Each pair of heroes is compared once.
    const similarHeroes = heroesWithKinds
      .slice(0, i)
      .filter((other) => [...kinds].filter((kind) => other.kinds.has(kind)).length > MOST_COMMON_KINDS);
    return [
      ...Object.entries(faults).flatMap(([fault, isPresent]) => (isPresent ? [`${place}: ${fault}`] : [])),
      ...similarHeroes.map(({ hero: other }) => `${place}: too many of his skills work like those of ${other.name}`),
    ];
  });
}

/** What the hero's skills do and when, without the amounts. */
function kindsOf(hero: Row, skills: Map<string, Row>): Set<string> {
  // "0:1401001,1:1411001|1421001,2:201": group 1 has the skills that he uses in battle beside his plain attack.
  const ids = String(hero.sk).split(',')[1]?.split(':')[1]?.split('|') ?? [];
  return new Set(
    ids.map((id) => {
      const { when, judge, object, objParam, action, actParam } = skills.get(id) ?? {};
      const buff = action === 'addbuff' ? String(actParam).split(/[,-]/)[0] : '';
      return [when, judge, object, object === 'by_prop' ? objParam : '', action, buff].join(' ');
    }),
  );
}
