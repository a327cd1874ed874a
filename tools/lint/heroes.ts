import { isBoss } from '../../src/battle/isBoss';
import { numbersIn, type Row, rowsOf } from './rows';
import type { Tables } from './tables';

const SKILLS = 4;
/** More skills of one kind, and two heroes feel the same. */
const MOST_ALIKE = 2;

/** Every hero has all that a player expects of him: words, bonds, talents, skills of his own and a way to be won. */
export function lintHeroes(tables: Tables): string[] {
  const heroes = rowsOf(tables, 'Hero').filter((hero) => !isBoss(hero));
  const skills = new Map(rowsOf(tables, 'Skill').map((row) => [String(row.id), row]));
  const called = new Set(
    ['RateShow', 'RateGod']
      .flatMap((name) => rowsOf(tables, name).map(({ item }) => String(item).split(':')))
      .flatMap(([type, id]) => (type === '4' ? [id] : [])),
  );
  const souls = new Set(rowsOf(tables, 'FBCityHero').flatMap(({ rewards_show1 }) => numbersIn(rewards_show1)));
  const speakers = new Set(rowsOf(tables, 'Conversation_A').map(({ hero }) => hero));
  const hosts = new Set(rowsOf(tables, 'City').map(({ heroId }) => heroId));
  const playing = heroes.map((hero) => ({ hero, kinds: kindsOf(hero, skills) }));
  return playing.flatMap(({ hero, kinds }, i) => {
    const faults = {
      'nobody can win him': !called.has(String(hero.id)) && !souls.has(String(hero.needSoul)),
      'he has no line of character': !hero.Desc,
      'he tells no story in Conversation_A.json': !speakers.has(hero.id),
      'he has nothing to say to the visitors of his city': hosts.has(hero.id) && !hero.fight,
      'he has no fate': !hero.heroYuan,
      'he has no talent': !hero.talentSkill,
      [`he needs ${SKILLS} skills of different kinds`]: kinds.size < SKILLS,
    };
    const place = `content/tables/Hero.json, row ${hero.id} (${hero.name})`;
    return [
      ...Object.entries(faults).flatMap(([fault, is]) => (is ? [`${place}: ${fault}`] : [])),
      ...playing
        .slice(0, i)
        .filter((other) => [...kinds].filter((kind) => other.kinds.has(kind)).length > MOST_ALIKE)
        .map((other) => `${place}: he fights like ${other.hero.name}`),
    ];
  });
}

/** What his skills do and when, without how much. */
function kindsOf(hero: Row, skills: Map<string, Row>): Set<string> {
  const ids = String(hero.sk).split(',')[1]?.split(':')[1]?.split('|') ?? [];
  return new Set(
    ids.map((id) => {
      const { when, judge, object, objParam, action, actParam } = skills.get(id) ?? {};
      const buff = action === 'addbuff' ? String(actParam).split(/[,-]/)[0] : '';
      return [when, judge, object, object === 'by_prop' ? objParam : '', action, buff].join(' ');
    }),
  );
}
