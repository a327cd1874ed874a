import { isBoss } from '../../src/battle/isBoss';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { runBattle } from '../../src/battle/sim/runBattle';
import type { BattleSetup, CampaignHeroAndArmyInfo, Row } from '../../src/battle/sim/types';
import { battleTables, rowsOf, sampleSetup } from '../../src/battle/testing/sampleBattle';
import { readProps } from '../../src/core/readProps';
import { seeded } from '../../src/core/seeded';
import { dutyPercent, grantFactor } from '../../src/hero/tactics/tacticRules';
import { matchOf, SHARE_FACTORS } from '../../src/hero/troops/troopRules';
import { readTable } from '../content/tables';

/**
 * What a good choice is worth: of two teams of equal level and grades one makes it, by turns attacking and defending.
 * `npx tsx tools/heroes/choices.ts`
 */
const battles = Number(process.argv[2] ?? 400);
const TEAM = 5;
const FRONT = 3;
const LEVEL = 60;
/** What two finished rows of support give a hero who suits his troop fully. */
const SUPPORT = 0.12;
const FATE_LEVEL = 5;

console.debug = () => {};

const read = (name: string) => rowsOf(name, { [name]: readTable(name) });
const heroes = rowsOf('Hero').filter((hero) => !isBoss(hero));
const heroById = new Map(heroes.map((hero) => [Number(hero.id), hero]));
const armies = rowsOf('Army');

interface Choice {
  /** Who goes into battle against those others; else chance chooses. */
  lineup?(against: readonly Row[], pick: Pick, seed: number): Row[];
  troopOf?(hero: Row, wise: boolean, pick: Pick): Row;
  /** What else the choice brings the team. */
  prepare?(team: CampaignHeroAndArmyInfo[], wise: boolean, setup: BattleSetup): void;
}
type Pick = <T>(list: readonly T[]) => T;

function raise({ heroInfo }: CampaignHeroAndArmyInfo, text: string, factor = 1): void {
  const props = heroInfo.props!;
  for (const { key, share, flat } of readProps(text))
    props[key] = Math.round((props[key] ?? 0) * (1 + (factor * share) / 10_000) + factor * flat);
  props.hp = props.maxhp;
}

function show(name: string, { lineup, troopOf, prepare }: Choice): void {
  let won = 0;
  for (let seed = 1; seed <= battles; seed++) {
    const random = seeded(seed);
    const pick: Pick = (list) => list[Math.floor(random() * list.length)];
    const others: Row[] = [];
    const equal = (grade: number, team: readonly Row[]) =>
      pick(heroes.filter((hero) => hero.potential === grade && !team.includes(hero)));
    while (others.length < TEAM) others.push(equal(pick([2, 3, 4, 5, 6]), others));
    const chosen = lineup?.(others, pick, seed) ?? [];
    // Who has chosen his heroes meets others of the same grades.
    if (lineup) chosen.forEach(({ potential }, i) => (others[i] = equal(potential, others.slice(0, i))));
    else for (const { potential } of others) chosen.push(equal(potential, chosen));
    const attacks = seed % 2 === 0;
    const teams = [chosen, others].map((team) => team.map(({ id }) => Number(id)));
    const troops = new Map<Row, number>();
    if (troopOf)
      for (const [team, wise] of [
        [others, false],
        [chosen, true],
      ] as const)
        for (const hero of team) troops.set(hero, Number(troopOf(hero, wise, pick).id));
    const setup = sampleSetup({
      seed,
      level: LEVEL,
      lineups: attacks ? teams : teams.reverse(),
      ...(troopOf && { troopOf: (hero: Row) => troops.get(heroById.get(Number(hero.id))!)! }),
    });
    const [mine, theirs] = attacks ? [setup.atkInfos, setup.defInfos] : [setup.defInfos, setup.atkInfos];
    prepare?.(mine, true, setup);
    prepare?.(theirs, false, setup);
    won += Number(runBattle(setup, battleTables()).star > 0 === attacks);
  }
  console.log(`${((100 * won) / battles).toFixed(0)} %  ${name}`);
}

show('chance (for comparison)', {});

const restrained = new Map(rowsOf('HeroJob').map(({ id, restraintId }) => [id, restraintId]));
show('heroes whose kind is strong against the enemies', {
  lineup: (against, pick) => {
    const team: Row[] = [];
    for (const { potential } of against) {
      // Close fighters in front, as in any team.
      const range = team.length < FRONT ? 1 : 2;
      const free = heroes.filter((hero) => hero.potential === potential && hero.type === range && !team.includes(hero));
      const reach = ({ job }: Row) =>
        against.filter((enemy) => enemy.job === restrained.get(job)).length -
        against.filter((enemy) => job === restrained.get(enemy.job)).length;
      const most = Math.max(...free.map(reach));
      team.push(pick(free.filter((hero) => reach(hero) === most)));
    }
    return team;
  },
});

const suits = (army: Row, hero: Row) => matchOf(String(army.addition), hero as never);
show('troops that suit their heroes', {
  troopOf: (hero, wise, pick) => {
    const equals = armies.filter(({ quality }) => quality === Math.max(3, hero.potential));
    return wise ? equals.reduce((best, army) => (suits(army, hero) > suits(best, hero) ? army : best)) : pick(equals);
  },
  prepare: (team) => {
    for (const unit of team) {
      const army = armies.find(({ id }) => id === unit.armyInfo!.defId)!;
      const share = (suits(army, heroById.get(unit.heroInfo.defId)!) / 100) * SHARE_FACTORS[army.quality] * SUPPORT;
      raise(unit, `atk_${10_000 * share},def_${10_000 * share},maxhp_${10_000 * share}`);
    }
  },
});

const fates = read('HeroYuan').map(({ heroStr, prop }) => ({
  bound: String(heroStr).split(',').map(Number),
  prop: String(prop).split('|')[FATE_LEVEL - 1],
}));
/** A fate strengthens those whom it binds when all of them are there. */
function bind(team: CampaignHeroAndArmyInfo[]): void {
  const ids = team.map(({ heroInfo }) => heroInfo.defId);
  for (const { bound, prop } of fates)
    if (bound.every((id) => ids.includes(id)))
      for (const unit of team) if (bound.includes(unit.heroInfo.defId)) raise(unit, prop);
}
show(`heroes whom a fate of level ${FATE_LEVEL} binds`, {
  lineup: (_against, pick, seed) => {
    const team = fates[seed % fates.length].bound.map((id) => heroById.get(id)!);
    while (team.length < TEAM) team.push(pick(heroes.filter((hero) => !team.includes(hero))));
    return team;
  },
  prepare: bind,
});

const sites = read('Method').filter(({ id, prop }) => id < 2000 && prop);
const duty = (site: Row, fits: boolean) =>
  grantFactor(dutyPercent(0, fits ? site.ban_addition1 + site.ban_addition2 + site.ban_addition3 : 0));
show('a tactic whose sites are held by whom they ask for, against any others', {
  prepare: (team, wise) => {
    for (const unit of team) for (const site of sites) raise(unit, String(site.prop), duty(site, wise));
  },
});
show('a tactic, against none', {
  prepare: (_team, wise, setup) => {
    if (!wise) return;
    const isAttacker = setup.atkInfos === _team;
    (isAttacker ? setup.atkBaseArr : setup.defBaseArr)![0].baseMap = {
      [BattleConfig.UNIT_TYPE_EQUIP]: { idStr: '0', skills: { 8000011: 1 } },
    };
    for (const unit of _team) for (const site of sites) raise(unit, String(site.prop), duty(site, false));
  },
});

const recommended = read('LineupRecommend').filter(({ heroid }) => String(heroid).split(',').length === TEAM);
for (const { title, heroid } of recommended)
  show(`"${title}", as it is recommended`, {
    lineup: () =>
      String(heroid)
        .split(',')
        .map((id) => heroById.get(Number(id))!),
    prepare: bind,
  });
