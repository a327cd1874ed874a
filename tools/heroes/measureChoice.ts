import { isBoss } from '../../src/battle/isBoss';
import { runBattle } from '../../src/battle/sim/runBattle';
import type { BattleSetup, CampaignHeroAndArmyInfo, Row } from '../../src/battle/sim/types';
import { battleTables, rowsOf, sampleSetup } from '../../src/battle/testing/sampleBattle';
import { readProps } from '../../src/core/readProps';
import { seeded } from '../../src/core/seeded';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';

// Measures how much a good choice is worth. Two teams of equal level and grades fight, and only one of them makes the
// choice.

const battles = Number(process.argv[2] ?? 400);
/** Grades of the heroes that fight. */
const GRADES = [2, 3, 4, 5, 6];
const HERO_LEVEL = 60;

console.debug = () => {};

export const heroes = rowsOf('Hero').filter((hero) => !isBoss(hero));

/** The team that makes the choice, or its opponents. */
type Side = 'chooser' | 'opponent';

/**
 * What is measured. A choice concerns the heroes (`chooseAgainst` or `chooseTeam`), their troops (`troopOf`) or other
 * bonuses (`prepare`). The functions are called in this order, and whatever is missing is equal or random for both
 * teams.
 */
interface Choice {
  /** Chooses heroes of the same grades as these opponents, against whom they fight. */
  chooseAgainst?(opponents: readonly Row[], pick: Pick): Row[];
  /** Chooses heroes without a look at the opponents. They fight against random heroes of the same grades. */
  chooseTeam?(pick: Pick, seed: number): Row[];
  /** Returns the troop type that a hero leads. */
  troopOf?(hero: Row, side: Side, pick: Pick): Row;
  /** Adds the other effects of the choice to a team. */
  prepare?(team: CampaignHeroAndArmyInfo[], side: Side, setup: BattleSetup): void;
}

/** Returns a random entry of a list. */
export type Pick = <T>(list: readonly T[]) => T;

/** Raises a hero's attributes by `factor` times the values in a text such as "atk_500_20" (5 % and 20 points). */
export function addAttributes({ heroInfo }: CampaignHeroAndArmyInfo, text: string, factor = 1): void {
  const props = heroInfo.props!;
  for (const { key, share, flat } of readProps(text))
    props[key] = Math.round((props[key] ?? 0) * (1 + (factor * share) / 10_000) + factor * flat);
  props.hp = props.maxhp;
}

/** The heroes of both teams. */
type Teams = Record<Side, Row[]>;

/** Chooses random heroes. `gradeAt` gives the grade of the hero in each place. */
function randomTeam(pick: Pick, gradeAt: (place: number) => number): Row[] {
  const team: Row[] = [];
  while (team.length < MAX_TEAM_HEROES) {
    const grade = gradeAt(team.length);
    team.push(pick(heroes.filter((hero) => hero.potential === grade && !team.includes(hero))));
  }
  return team;
}

/** Chooses random heroes with the same grades as those of another team, for a fair fight. */
const equalTeam = (other: readonly Row[], pick: Pick): Row[] => randomTeam(pick, (place) => other[place].potential);

/** Chooses the heroes of both teams. If the choice to be measured does not concern heroes, they are random. */
function chooseTeams({ chooseAgainst, chooseTeam }: Choice, pick: Pick, seed: number): Teams {
  if (chooseTeam) {
    const chooser = chooseTeam(pick, seed);
    return { chooser, opponent: equalTeam(chooser, pick) };
  }
  const opponent = randomTeam(pick, () => pick(GRADES));
  return { opponent, chooser: chooseAgainst ? chooseAgainst(opponent, pick) : equalTeam(opponent, pick) };
}

/** Troop ids by hero id. A hero who is in both teams has the troop that the choosing team gives him. */
function chooseTroops(troopOf: NonNullable<Choice['troopOf']>, teams: Teams, pick: Pick): Map<number, number> {
  const troops = new Map<number, number>();
  for (const hero of teams.opponent) troops.set(Number(hero.id), Number(troopOf(hero, 'opponent', pick).id));
  for (const hero of teams.chooser) troops.set(Number(hero.id), Number(troopOf(hero, 'chooser', pick).id));
  return troops;
}

/**
 * Fights one battle between a team that makes a good choice, such as better troops, and one that does not. Returns
 * whether the team with the choice wins.
 */
function isWonByChooser(choice: Choice, seed: number): boolean {
  const { troopOf, prepare } = choice;
  const random = seeded(seed);
  const pick: Pick = (list) => list[Math.floor(random() * list.length)];
  const teams = chooseTeams(choice, pick, seed);
  const troops = troopOf && chooseTroops(troopOf, teams, pick);
  // The team with the choice attacks in every second battle.
  const isAttacking = seed % 2 === 0;
  const attackersAndDefenders = isAttacking ? [teams.chooser, teams.opponent] : [teams.opponent, teams.chooser];
  const setup = sampleSetup({
    seed,
    level: HERO_LEVEL,
    lineups: attackersAndDefenders.map((team) => team.map(({ id }) => Number(id))),
    troopOf: troops && ((hero) => troops.get(Number(hero.id))!),
  });
  const { atkInfos, defInfos } = setup;
  const [chooserInfos, opponentInfos] = isAttacking ? [atkInfos, defInfos] : [defInfos, atkInfos];
  // Adds the effects of choices that concern neither heroes nor troops.
  prepare?.(chooserInfos, 'chooser', setup);
  prepare?.(opponentInfos, 'opponent', setup);
  const hasAttackerWon = runBattle(setup, battleTables()).star > 0;
  return hasAttackerWon === isAttacking;
}

/** Fights all battles for one choice and prints how often the team that makes it wins. */
export function measure(name: string, choice: Choice): void {
  let won = 0;
  for (let seed = 1; seed <= battles; seed++) if (isWonByChooser(choice, seed)) won++;
  console.log(`${((100 * won) / battles).toFixed(0)} %  ${name}`);
}
