import { readFileSync, writeFileSync } from 'node:fs';
import { table } from '../server/core/tables';
import { useTables } from '../src/battle/sim/runBattle';
import { battleTables } from '../src/battle/testing/sampleBattle';
import { cityOfStage } from '../src/worldmap/rules';
import { readTable } from './content/tables';
import { type Opponents, type Stage, measureOpponents, shownAt } from './campaign/measure';
import { neededForHero, neededOnMainLine, CITY_OF_FIRST_LOSS, CITY_SET_BY_HAND } from './campaign/neededPower';
import { simulateFirstLoss, simulateTesters } from './campaign/testers';

/**
 * Computes the strength of the campaign's opponents and writes it into the tables: `npx tsx tools/campaign.ts`. Teams
 * of equal power are not equally hard to beat. Each stage therefore gets the strongest team that players with a tenth
 * more power than the stage shows still beat in nine of ten battles. The same constants always give the same tables.
 */

/** Half of the simulated players are new to such games, and miss this share of the possible improvements. */
const MISSED_BY_BEGINNERS = 0.5;
/**
 * Strength of all opponents, in percent, while the players are simulated. The final strengths are computed afterwards.
 */
const STRENGTH_WHILE_PLAYING = 90;

// The game server would print a warning for each battle.
console.debug = console.warn = () => {};

const mainLine = stagesOf('FBCITY', neededOnMainLine);
const heroFights = stagesOf('FBCITYHERO', neededForHero);
const testerAfterLoss = await simulateFirstLoss();
const bots = [...(await simulateTesters(MISSED_BY_BEGINNERS)), ...(await simulateTesters(0))];

useTables(battleTables());
const stageOfFirstLoss = mainLine.findLast(({ id }) => cityOfStage(id) === CITY_OF_FIRST_LOSS)!.id;
const measureStages = (stages: readonly Stage[]) =>
  new Map(
    stages.map((stage) => [
      stage.id,
      stage.id === stageOfFirstLoss
        ? measureOpponents(stage, [[testerAfterLoss]], testerAfterLoss.power / (1000 * stage.needed))
        : measureOpponents(stage, bots),
    ]),
  );
const cities = measureStages(mainLine);
for (const name of ['FBCity_A', 'FBCity_B']) writeColumns(name, cities);
writeColumns('FBCityHero', measureStages(heroFights));
process.exit(0);

/** The stages of a table with the power that each needs. */
function stagesOf(name: 'FBCITY' | 'FBCITYHERO', neededAt: (id: number) => number): Stage[] {
  const rows = [...table(name).values()].filter(({ id }) => cityOfStage(id) > CITY_SET_BY_HAND);
  // The simulated players fight against these values, not against those that an earlier run wrote into the table.
  for (const stage of rows)
    Object.assign(stage, { power_show: shownAt(neededAt(stage.id)), strength: STRENGTH_WHILE_PLAYING });
  return rows.map(({ id }) => ({ id, needed: neededAt(id) }));
}

/**
 * Writes the new power and strength of each stage into its row of a table. `cells` has them by the id of the row. The
 * rest of the file stays as it is. Each row is a line such as `[90300101, "Gate", 5000],`.
 */
function writeColumns(table: string, cells: ReadonlyMap<number, Opponents>): void {
  const path = `content/tables/${table}.json`;
  const { key } = readTable(table);
  const lines = readFileSync(path, 'utf8')
    .split('\n')
    .map((line) => {
      const rowId = Number(/^\[(\d+),/.exec(line)?.[1]);
      const newCells = cells.get(rowId);
      if (!newCells) return line;
      const row = JSON.parse(line.replace(/,$/, '')) as unknown[];
      for (const [column, cell] of Object.entries(newCells)) row[key.indexOf(column)] = cell;
      const comma = line.endsWith(',') ? ',' : '';
      return `[${row.map((cell) => JSON.stringify(cell)).join(', ')}]${comma}`;
    });
  writeFileSync(path, lines.join('\n'));
}
