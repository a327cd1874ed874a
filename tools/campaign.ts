import { readFileSync, writeFileSync } from 'node:fs';
import { battleRands, npcTeam, type NpcTeam } from '../src/battle/rules';
import { runBattle, useTables } from '../src/battle/sim/runBattle';
import type { BattleSetup } from '../src/battle/sim/types';
import { battleTables } from '../src/battle/testing/sampleBattle';
import { cityOfStage, teamSeed, WITH_SOLDIERS } from '../src/worldmap/rules';
import { readTable, rowsOf } from './content/tables';

/**
 * Writes how strong the campaign's opponents are, and who stands with their chief: `npx tsx tools/campaign.ts`. Of the teams that
 * chance offers it takes one that is as good as others of its power, so that no stage is much harder than the one after it.
 */

/** The power of each city's keep with its soldiers, in thousands. */
const KEEPS = [
  60, 112, 190, 240, 290, 385, 465, 525, 582, 640, 696, 750, 804, 859, 914, 969, 1024, 1079, 1134, 1189, 1244, 1299,
  1354, 1409,
];
/** A city begins where the one before it has ended, and a step above. */
const FIRST_STEP = 0.2;
/** The hero of a city is harder to beat than his keep. */
const HERO_FIGHTS = [1.03, 1.07, 1.12];
/** The first cities are made by hand: newcomers win there. */
const BY_HAND = 4;
const OPPONENTS = 48;
const MOST_TRIES = 9;
/** So far from winning every other battle is fair enough. */
const FAIR = 0.1;
const shown = (power: number) => 100 * Math.round(power / WITH_SOLDIERS / 100);

/** How often this team wins against any others of the same power. */
function strength(team: NpcTeam): number {
  let won = 0;
  for (let i = 0; i < OPPONENTS; i++) {
    const mask = `${team.stage}-${i}`;
    const setup: BattleSetup = {
      ...{ type: 100, mapId: 1, mask, rands: battleRands(mask) },
      atkInfos: npcTeam({ ...team, stage: mask, chief: undefined }),
      defInfos: npcTeam(team),
      ...{ atkBaseArr: [{}], defBaseArr: [{}] },
    };
    won += Number(!runBattle(setup, battleTables()).star);
  }
  return won / OPPONENTS;
}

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

console.debug = () => {};
useTables(battleTables());
const stages = rowsOf('FBCity_A').map(({ id, Img }) => ({ id: Number(id), chief: Number(Img) }));
const powers = new Map<number, number>();
const teams = new Map<number, number>();
for (const { id, chief } of stages) {
  const city = cityOfStage(id);
  if (city <= BY_HAND) continue;
  const places = stages.filter((stage) => cityOfStage(stage.id) === city).length;
  const way = FIRST_STEP + ((1 - FIRST_STEP) * ((id % 100) - 1)) / (places - 1);
  const power = 1000 * (KEEPS[city - 2] + way * (KEEPS[city - 1] - KEEPS[city - 2]));
  powers.set(id, shown(power));
  let best = 1;
  for (let team = 0; team < MOST_TRIES && best > FAIR; team++) {
    const distance = Math.abs(0.5 - strength({ stage: teamSeed({ id, team }), level: 2 * city, power, chief }));
    if (distance < best) teams.set(id, team);
    best = Math.min(best, distance);
  }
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
