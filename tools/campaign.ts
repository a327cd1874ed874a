import { readFileSync, writeFileSync } from 'node:fs';
import { siegeOf } from '../server/battle/battles';
import { startServer } from '../server/main';
import { strongestTeam } from '../server/heroes/teams';
import { battleRands, npcTeam, type NpcTeam } from '../src/battle/rules';
import { runBattle, useTables } from '../src/battle/sim/runBattle';
import type { BattleSetup } from '../src/battle/sim/types';
import { battleTables } from '../src/battle/testing/sampleBattle';
import { BattleType } from '../src/core/BattleType';
import { DAY, HOUR } from '../src/core/day';
import { seeded } from '../src/core/seeded';
import { cityOfStage, teamSeed, WITH_SOLDIERS } from '../src/worldmap/rules';
import { readTable, rowsOf } from './content/tables';
import { LAZY, Lord, USUAL } from './pace/Lord';

/**
 * Writes how strong the campaign's opponents are, and who stands with their chief: `npx tsx tools/campaign.ts`. Of the teams that
 * chance offers it takes one against which players fare as against others of its power, so that no stage is much harder than the
 * one after it.
 */

/** The power of each city's keep with its soldiers, in thousands. */
const KEEPS = [
  60, 112, 190, 240, 275, 335, 400, 465, 530, 595, 660, 730, 798, 862, 919, 973, 1026, 1078, 1128, 1176, 1222, 1266,
  1308, 1348,
];
/** A city begins where the one before it has ended, and a step above. */
const FIRST_STEP = 0.2;
/** The hero of a city is harder to beat than his keep. */
const HERO_FIGHTS = [1.03, 1.07, 1.12];
/** The last stages of these cities have chiefs whom nobody passes when they bring all their power. */
const STRONG_CHIEFS = [12, 19, 20, 23];
const HELD_BACK = 0.95;
/** The first cities are made by hand: newcomers win there. */
const BY_HAND = 4;
/** Neighbours, so many at a time. */
const REGION = 4;
const regionOf = (stage: number) => Math.ceil(cityOfStage(stage) / REGION);
const PLAYED_DAYS = 30;
const LUCKS = [1, 2];
/** Players who try each team. */
const TESTERS = 20;
const FIRST_TESTERS = 8;
const MOST_TRIES = 40;
/** Whoever comes to the end of his road tries each stage several times: there a team must not be invincible, nor a walkover. */
const LOST = 0.8;
/** So far from it is fair enough. */
const FAIR = 0.06;
/** So far from it after the first testers, a team is out. */
const HOPELESS = 0.25;
const shown = (power: number) => 100 * Math.round(power / WITH_SOLDIERS / 100);

/** A player's team as it was on some day. */
interface Tester {
  power: number;
  side: Pick<BattleSetup, 'atkInfos' | 'atkBaseArr'>;
}

/** Lords play the game as it is; their teams are not like those that chance makes. */
async function testers(): Promise<Tester[]> {
  const found: Tester[] = [];
  const anybody: NpcTeam = { stage: '', level: 1, power: 1 };
  for (const luck of LUCKS) {
    Math.random = seeded(luck);
    const server = await startServer({ tutorial: true });
    const lords = [USUAL, LAZY].map((habits, i) => new Lord(server, server.addLord(1001 + i), habits));
    for (let day = 0; day < PLAYED_DAYS; day++) {
      for (const lord of lords) {
        lord.habits.hours.forEach((hour, visit) => {
          server.clockOffset = server.openedAt + day * DAY + hour * HOUR - Date.now() / 1000;
          lord.play(!visit);
        });
        const { player } = lord;
        const { atkInfos, atkBaseArr } = siegeOf(player, strongestTeam(player), anybody, BattleType.COMBAT_TYPE_ZX);
        const power = atkInfos.reduce(
          (sum, { heroInfo, armyInfo }) => sum + (heroInfo.power ?? 0) + (armyInfo?.power ?? 0),
          0,
        );
        found.push({ power, side: { atkInfos, atkBaseArr } });
      }
    }
    await server.close();
  }
  return found.sort((a, b) => a.power - b.power);
}

/** How often players lose to this team when it has `edge` times their power. */
function strength(team: NpcTeam, players: readonly Tester[], edge: number): number {
  const lost = players.filter(({ power, side }, i) => {
    const mask = `${team.stage}-${i}`;
    const setup: BattleSetup = {
      type: 100,
      mapId: 1,
      mask,
      rands: battleRands(mask),
      ...structuredClone(side),
      defInfos: npcTeam({ ...team, power: edge * power }),
      defBaseArr: [{}],
    };
    return !runBattle(setup, battleTables()).star;
  });
  return lost.length / players.length;
}

/** Those whose power is nearest to that of a stage. */
const nearest = (all: readonly Tester[], power: number) =>
  all.toSorted((a, b) => Math.abs(a.power - power) - Math.abs(b.power - power)).slice(0, TESTERS);

/** Changes one column of a table, row by row, and nothing else. */
function write(table: string, column: string, cells: ReadonlyMap<number, number>): void {
  const path = `content/tables/${table}.json`;
  const at = readTable(table).key.indexOf(column);
  const lines = readFileSync(path, 'utf8')
    .split('\n')
    .map((line) => {
      const cell = cells.get(Number(/^\[(\d+),/.exec(line)?.[1]));
      if (cell === undefined) return line;
      const row = JSON.parse(line.replace(/,$/, '')) as unknown[];
      row[at] = cell;
      return `[${row.map((cell) => JSON.stringify(cell)).join(', ')}]${line.endsWith(',') ? ',' : ''}`;
    });
  writeFileSync(path, lines.join('\n'));
}

console.debug = console.warn = () => {};
const players = await testers();
useTables(battleTables());
const stages = rowsOf('FBCity_A').map(({ id, Img }) => ({ id: Number(id), chief: Number(Img) }));
const powers = new Map<number, number>();
const teams = new Map<number, number>();
const opponents = stages
  .filter(({ id }) => cityOfStage(id) > BY_HAND)
  .map(({ id, chief }) => {
    const city = cityOfStage(id);
    const places = stages.filter((stage) => cityOfStage(stage.id) === city).length;
    const way = FIRST_STEP + ((1 - FIRST_STEP) * ((id % 100) - 1)) / (places - 1);
    const power = 1000 * (KEEPS[city - 2] + way * (KEEPS[city - 1] - KEEPS[city - 2]));
    const share = way === 1 && STRONG_CHIEFS.includes(city) ? HELD_BACK : 1;
    return { id, level: 2 * city, power: share * power, chief };
  });
/** How many times a player's power the opponents of these cities need to win so many battles: it differs, as teams grow up. */
function edgeOf(cities: number): number {
  const sample = opponents.filter(({ id }, i) => i % 2 === 0 && regionOf(id) === cities);
  let edge = 1;
  for (let step = 0.25; step > 0.01; step /= 2) {
    const lost = sample.reduce(
      (sum, { id, ...team }) =>
        sum + strength({ ...team, stage: String(id) }, nearest(players, team.power / edge).slice(0, 8), edge),
      0,
    );
    edge += lost > sample.length * LOST ? -step : step;
  }
  console.log(
    `region ${cities}: with ${edge.toFixed(2)} times a player's power they win ${100 * LOST} % of the battles`,
  );
  return edge;
}
const edges = new Map([...new Set(opponents.map(({ id }) => regionOf(id)))].map((region) => [region, edgeOf(region)]));
for (const { id, ...opponent } of opponents) {
  const edge = edges.get(regionOf(id))!;
  powers.set(id, shown(opponent.power));
  const sides = nearest(players, opponent.power / edge);
  let best = 1;
  for (let team = 0; team < MOST_TRIES && best > FAIR; team++) {
    const stage = { ...opponent, stage: teamSeed({ id, team }) };
    const apart = (sides: Tester[]) => {
      const beyond = strength(stage, sides, edge) - LOST;
      // Nobody passes a team that always wins.
      return beyond > 0 ? 2 * beyond : -beyond;
    };
    const first = apart(sides.slice(0, FIRST_TESTERS));
    const distance = first > HOPELESS ? first : apart(sides);
    if (distance < best) teams.set(id, team);
    best = Math.min(best, distance);
  }
  console.log(`stage ${id}: team ${teams.get(id)}, ${best.toFixed(2)} off`);
}
for (const name of ['FBCity_A', 'FBCity_B']) {
  write(name, 'power_show', powers);
  write(name, 'team', teams);
}
const heroFights = readTable('FBCityHero').data.map(([id]) => Number(id));
write(
  'FBCityHero',
  'power_show',
  new Map(
    heroFights
      .filter((id) => cityOfStage(id) > BY_HAND)
      .map((id) => [id, shown(1000 * KEEPS[cityOfStage(id) - 1] * HERO_FIGHTS[(id % 100) - 1])]),
  ),
);
process.exit(0);
