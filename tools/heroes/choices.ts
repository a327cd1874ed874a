import { isBoss } from '../../src/battle/isBoss';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { runBattle } from '../../src/battle/sim/runBattle';
import type { BattleSetup, CampaignHeroAndArmyInfo, Row } from '../../src/battle/sim/types';
import { battleTables, rowsOf, sampleSetup } from '../../src/battle/testing/sampleBattle';
import { readProps } from '../../src/core/readProps';
import { seeded } from '../../src/core/seeded';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { sitePercent, grantFactor } from '../../src/hero/tactics/tacticRules';
import { matchOf, SHARE_FACTORS } from '../../src/hero/troops/troopRules';
import { readTable } from '../content/tables';

/**
 * Prints how often a team wins because of one good choice. Two teams of equal level and grades fight, and only one of
 * them makes the choice. That team attacks in every second battle. `npx tsx tools/heroes/choices.ts`
 */
const battles = Number(process.argv[2] ?? 400);
/** Grades of the heroes that fight. */
const GRADES = [2, 3, 4, 5, 6];
const FRONT = 3;
const HERO_LEVEL = 60;
/**
 * Share by which a hero's attributes rise if his troop suits him fully and two rows of the troop's support sites
 * (upgrade steps) are complete.
 */
const SUPPORT_BONUS = 0.12;
const FATE_LEVEL = 5;

console.debug = () => {};

const read = (name: string) => rowsOf(name, { [name]: readTable(name) });
const heroes = rowsOf('Hero').filter((hero) => !isBoss(hero));
const heroById = new Map(heroes.map((hero) => [Number(hero.id), hero]));
const armies = rowsOf('Army');

/** The team that makes the choice, or its opponents. */
type Side = 'chooser' | 'opponent';

interface Choice {
  /** Chooses heroes of the same grades as these opponents, against whom they fight. */
  chooseAgainst?(opponents: readonly Row[], pick: Pick): Row[];
  /** Chooses heroes without a look at the opponents. They fight against random heroes of the same grades. */
  chooseTeam?(pick: Pick, seed: number): Row[];
  troopOf?(hero: Row, side: Side, pick: Pick): Row;
  /** Adds the other effects of the choice to a team. */
  prepare?(team: CampaignHeroAndArmyInfo[], side: Side, setup: BattleSetup): void;
}
type Pick = <T>(list: readonly T[]) => T;

/** Raises a hero's attributes by `factor` times the values in a text such as "atk_500_20" (5 % and 20 points). */
function addAttributes({ heroInfo }: CampaignHeroAndArmyInfo, text: string, factor = 1): void {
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
function measure(name: string, choice: Choice): void {
  let won = 0;
  for (let seed = 1; seed <= battles; seed++) if (isWonByChooser(choice, seed)) won++;
  console.log(`${((100 * won) / battles).toFixed(0)} %  ${name}`);
}

measure('chance (for comparison)', {});

const weakerKind = new Map(rowsOf('HeroJob').map(({ id, restraintId }) => [id, restraintId]));
measure('heroes whose kind is strong against the opponents', {
  chooseAgainst: (against, pick) => {
    const team: Row[] = [];
    for (const { potential } of against) {
      // Close fighters stand in front, as in any team.
      const range = team.length < FRONT ? 1 : 2;
      const free = heroes.filter((hero) => hero.potential === potential && hero.type === range && !team.includes(hero));
      const advantage = ({ job }: Row) =>
        against.filter((enemy) => enemy.job === weakerKind.get(job)).length -
        against.filter((enemy) => job === weakerKind.get(enemy.job)).length;
      const most = Math.max(...free.map(advantage));
      team.push(pick(free.filter((hero) => advantage(hero) === most)));
    }
    return team;
  },
});

const matchWith = (army: Row, hero: Row) => matchOf(String(army.addition), hero as never);
measure('troops that suit their heroes', {
  troopOf: (hero, side, pick) => {
    const equals = armies.filter(({ quality }) => quality === Math.max(3, hero.potential));
    return side === 'chooser'
      ? equals.reduce((best, army) => (matchWith(army, hero) > matchWith(best, hero) ? army : best))
      : pick(equals);
  },
  prepare: (team) => {
    for (const unit of team) {
      const army = armies.find(({ id }) => id === unit.armyInfo!.defId)!;
      const share =
        (matchWith(army, heroById.get(unit.heroInfo.defId)!) / 100) * SHARE_FACTORS[army.quality] * SUPPORT_BONUS;
      addAttributes(unit, `atk_${10_000 * share},def_${10_000 * share},maxhp_${10_000 * share}`);
    }
  },
});

const fates = read('HeroYuan').map(({ heroStr, prop }) => ({
  bound: String(heroStr).split(',').map(Number),
  prop: String(prop).split('|')[FATE_LEVEL - 1],
}));
/** Strengthens the heroes of a fate if all of them are in the team. */
function applyFates(team: CampaignHeroAndArmyInfo[]): void {
  const ids = team.map(({ heroInfo }) => heroInfo.defId);
  for (const { bound, prop } of fates)
    if (bound.every((id) => ids.includes(id)))
      for (const unit of team) if (bound.includes(unit.heroInfo.defId)) addAttributes(unit, prop);
}
measure(`heroes with a common fate of level ${FATE_LEVEL}`, {
  chooseTeam: (pick, seed) => {
    const team = fates[seed % fates.length].bound.map((id) => heroById.get(id)!);
    while (team.length < MAX_TEAM_HEROES) team.push(pick(heroes.filter((hero) => !team.includes(hero))));
    return team;
  },
  prepare: applyFates,
});

const sites = read('Method').filter(({ id, prop }) => id < 2000 && prop);
const siteFactor = (site: Row, fits: boolean) =>
  grantFactor(sitePercent(0, fits ? site.ban_addition1 + site.ban_addition2 + site.ban_addition3 : 0));
measure('a tactic with the required heroes on its sites, against one with others', {
  prepare: (team, side) => {
    const fits = side === 'chooser';
    for (const unit of team) for (const site of sites) addAttributes(unit, String(site.prop), siteFactor(site, fits));
  },
});
measure('a tactic, against a team without one', {
  prepare: (team, side, setup) => {
    if (side === 'opponent') return;
    const isAttacker = setup.atkInfos === team;
    (isAttacker ? setup.atkBaseArr : setup.defBaseArr)![0].baseMap = {
      [BattleConfig.UNIT_TYPE_EQUIP]: { idStr: '0', skills: { 8000011: 1 } },
    };
    for (const unit of team) for (const site of sites) addAttributes(unit, String(site.prop), siteFactor(site, false));
  },
});

const recommended = read('LineupRecommend').filter(
  ({ heroid }) => String(heroid).split(',').length === MAX_TEAM_HEROES,
);
for (const { title, heroid } of recommended)
  measure(`"${title}", as it is recommended`, {
    chooseTeam: () =>
      String(heroid)
        .split(',')
        .map((id) => heroById.get(Number(id))!),
    prepare: applyFates,
  });
