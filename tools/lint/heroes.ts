import { isBoss } from '../../src/battle/isBoss';
import { numbersIn, type Row, rowsOf } from './rows';
import type { Tables } from './tables';

const SKILLS_PER_HERO = 4;
/** Most kinds of skills that two heroes may have in common. With more, they would feel the same in battle. */
const MOST_COMMON_KINDS = 2;

/** What the tables say about getting heroes, and about their stories and cities. */
function readHeroFacts(tables: Tables) {
  // Rewards such as "4:1001:1": type 4 is a hero.
  const heroRewards = ['RateShow', 'RateGod']
    .flatMap((name) => rowsOf(tables, name).map(({ item }) => String(item).split(':')))
    .filter(([type]) => type === '4');
  return {
    recruitable: new Set(heroRewards.map(([, id]) => id)),
    soulsFromBattles: new Set(rowsOf(tables, 'FBCityHero').flatMap(({ rewards_show1 }) => numbersIn(rewards_show1))),
    heroesWithStory: new Set(rowsOf(tables, 'Conversation_A').map(({ hero }) => hero)),
    cityHeroes: new Set(rowsOf(tables, 'City').map(({ heroId }) => heroId)),
  };
}

/** What is missing for a hero. `kinds` are the kinds of his skills. */
function faultsOf(hero: Row, kinds: Set<string>, facts: ReturnType<typeof readHeroFacts>): string[] {
  const { recruitable, soulsFromBattles, heroesWithStory, cityHeroes } = facts;
  const isAvailable = recruitable.has(String(hero.id)) || soulsFromBattles.has(String(hero.needSoul));
  const faults = {
    'players cannot get this hero': !isAvailable,
    'Desc is missing: a line about his character': !hero.Desc,
    'his story is missing in Conversation_A.json': !heroesWithStory.has(hero.id),
    'fight is missing: what he says to visitors of his city': cityHeroes.has(hero.id) && !hero.fight,
    'heroYuan is missing: his fate with other heroes': !hero.heroYuan,
    'talentSkill is missing': !hero.talentSkill,
    [`he needs ${SKILLS_PER_HERO} skills of different kinds`]: kinds.size < SKILLS_PER_HERO,
  };
  return Object.entries(faults).flatMap(([fault, isPresent]) => (isPresent ? [fault] : []));
}

/** Checks that every hero has texts, a fate, a talent and different skills, and that players can get him. */
export function lintHeroes(tables: Tables): string[] {
  const facts = readHeroFacts(tables);
  const skills = new Map(rowsOf(tables, 'Skill').map((row) => [String(row.id), row]));
  const heroes = rowsOf(tables, 'Hero')
    .filter((hero) => !isBoss(hero))
    .map((hero) => ({ hero, kinds: kindsOf(hero, skills) }));
  return heroes.flatMap(({ hero, kinds }, i) => {
    const isSimilar = (other: { kinds: Set<string> }) =>
      [...kinds].filter((kind) => other.kinds.has(kind)).length > MOST_COMMON_KINDS;
    // Each pair of heroes is compared once.
    const similarHeroes = heroes.slice(0, i).filter(isSimilar);
    const problems = [
      ...faultsOf(hero, kinds, facts),
      ...similarHeroes.map(({ hero: other }) => `too many of his skills work like those of ${other.name}`),
    ];
    return problems.map((problem) => `content/tables/Hero.json, row ${hero.id} (${hero.name}): ${problem}`);
  });
}

/**
 * The skills that a hero uses in battle beside his plain attack: group 1 in a cell such as
 * "0:1401001,1:1411001|1421001,2:201".
 */
const battleSkillIds = (hero: Row): string[] => String(hero.sk).split(',')[1]?.split(':')[1]?.split('|') ?? [];

/** What the hero's skills do and when, without the amounts. Skills of the same kind have equal texts. */
function kindsOf(hero: Row, skills: Map<string, Row>): Set<string> {
  const kinds = battleSkillIds(hero).map((id) => {
    const { when, judge, object, objParam, action, actParam } = skills.get(id) ?? {};
    // "by_prop" chooses its targets by what this parameter names, such as the fewest hit points.
    const targetProperty = object === 'by_prop' ? objParam : '';
    const buff = action === 'addbuff' ? String(actParam).split(/[,-]/)[0] : '';
    return [when, judge, object, targetProperty, action, buff].join(' ');
  });
  return new Set(kinds);
}
